/*
 * Runs the canvas pass as one fixed sequence, from fitting the root canvases to putting what all
 * canvases draw into the picture.
 */
#include "ui/canvas/CanvasUpdate.h"

#include "ui/canvas/Canvas.h"
#include "ui/controls/SelectableMgr.h"
#include "ui/graphics/Graphic.h"
#include "ui/layout/LayoutMgr.h"
#include "ui/masks/MaskMgr.h"
#include "ui/masks/RectMask2DMgr.h"

void CanvasUpdate::Run() {
    Canvas::FitAll();
    SelectableMgr::Refresh();
    LayoutMgr::Layout();
    MaskMgr::Mask();
    RectMask2DMgr::Cull();
    Graphic::RebuildAll();
    Canvas::PutIntoPicture();
}
