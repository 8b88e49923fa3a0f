#include "widgets/RegisterTypes.h"

#include "widgets/UINameTable.h"
#include "widgets/cells/ScrollViews.h"
#include "widgets/layout/FlowLayoutGroup2.h"
#include "widgets/layout/RadialLayoutGroup.h"

void widgets::RegisterTypes(engine::Types& types) {
    types.Add<CellScroll::K2::Cell>();
    types.Add<CellScroll::K2::CommonCell>();
    types.Add<CellScroll::K2::CommonScrollView>();
    types.Add<CellScroll::K2::ScrollView>();
    types.Add<Kestrel::FlowLayoutGroup2>();
    types.Add<Kestrel::RadialLayoutGroup>();
    types.Add<Kestrel::UINameTable>();
}
