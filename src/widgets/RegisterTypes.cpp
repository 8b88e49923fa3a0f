#include "widgets/RegisterTypes.h"

#include "widgets/UINameTable.h"
#include "widgets/layout/FlowLayoutGroup2.h"
#include "widgets/layout/RadialLayoutGroup.h"

void widgets::RegisterTypes(engine::Types& types) {
    types.Add<Kestrel::FlowLayoutGroup2>();
    types.Add<Kestrel::RadialLayoutGroup>();
    types.Add<Kestrel::UINameTable>();
}
