#include "widgets/RegisterTypes.h"

#include "widgets/NodeTemplateList.h"
#include "widgets/UINameTable.h"
#include "widgets/images/CircleImage.h"
#include "widgets/images/LoadRawImageURL.h"

void widgets::RegisterTypes(engine::Types& types) {
    types.Add<Kestrel::CircleImage>();
    types.Add<Kestrel::CircleRawImage>();
    types.Add<Kestrel::LoadRawImageURL>();
    types.Add<Kestrel::NodeTemplateList>();
    types.Add<Kestrel::UINameTable>();
}
