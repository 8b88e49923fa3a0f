#include "ui/canvas/CanvasUpdate.h"

#include "engine/Engine.h"
#include "ui/controls/SelectableMgr.h"
#include "ui/graphics/Graphic.h"
#include "ui/layout/LayoutMgr.h"

void CanvasUpdate::Run() {
    engine::Engine& engine = engine::Current();
    SelectableMgr::Refresh();
    engine.TellRects();
    LayoutMgr::Layout();
    engine.TellRects();  // of what the layout has resized
    Graphic::RebuildAll();
}
