#include "widgets/RegisterTypes.h"

#include "widgets/UINameTable.h"

void widgets::RegisterTypes(engine::Types& types) { types.Add<Kestrel::UINameTable>(); }
