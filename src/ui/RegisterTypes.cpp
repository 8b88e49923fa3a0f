/*
 * Adds the UI package's component classes to the engine's type registry in a single call. Most
 * need no more than their type, while four also pass an UpdateOrder value. A component class that
 * is new to the package needs a line here and its header above.
 */
#include "ui/RegisterTypes.h"

#include "core/UpdateOrder.h"
#include "ui/canvas/Canvas.h"
#include "ui/canvas/CanvasGroup.h"
#include "ui/canvas/CanvasScaler.h"
#include "ui/cells/Scroller.h"
#include "ui/controls/Button.h"
#include "ui/controls/Dropdown.h"
#include "ui/controls/InputField.h"
#include "ui/controls/ScrollRect.h"
#include "ui/controls/Slider.h"
#include "ui/controls/Toggle.h"
#include "ui/events/BaseInputModule.h"
#include "ui/events/EventSystem.h"
#include "ui/events/EventTrigger.h"
#include "ui/events/Gestures.h"
#include "ui/events/GraphicRaycaster.h"
#include "ui/events/StandaloneInputModule.h"
#include "ui/graphics/Image.h"
#include "ui/graphics/QelGraphic.h"
#include "ui/graphics/RawImage.h"
#include "ui/graphics/Shadow.h"
#include "ui/graphics/UIDataAttach.h"
#include "ui/layout/AspectRatioFitter.h"
#include "ui/layout/ContentSizeFitter.h"
#include "ui/layout/GridLayoutGroup.h"
#include "ui/layout/LayoutElement.h"
#include "ui/layout/LinearLayoutGroups.h"
#include "ui/masks/ClearMaskGraphic.h"
#include "ui/masks/Mask.h"
#include "ui/masks/RectMask2D.h"
#include "ui/scroller/RecyclingScroller.h"
#include "ui/text/Text.h"

void ui::RegisterTypes(engine::Types& types) {
    // The lines follow the alphabet by class name, leaving namespaces aside, so their order says
    // nothing about which component is updated first.
    types.Add<AspectRatioFitter>();
    types.Add<BaseInput>();
    types.Add<BaseInputModule>();
    types.Add<Button>();
    types.Add<Canvas>();
    types.Add<CanvasGroup>();
    types.Add<CanvasScaler>();
    types.Add<ClearMaskGraphic>();
    types.Add<ContentSizeFitter>();
    types.Add<Dropdown>();
    // An explicit order, as for Gestures below, gives input handling a fixed place among the
    // updates.
    types.Add<EventSystem>(UpdateOrder::EventSystem);
    types.Add<EventTrigger>();
    types.Add<Gestures>(UpdateOrder::Gestures);
    types.Add<GraphicRaycaster>();
    types.Add<GridLayoutGroup>();
    types.Add<HorizontalLayoutGroup>();
    types.Add<Image>();
    types.Add<InputField>();
    types.Add<LayoutElement>();
    types.Add<Mask>();
    types.Add<Outline>();
    // One step past Followers gives this graphic a place of its own beside theirs; with the same
    // value, their order would be left open.
    types.Add<QelGraphic>(UpdateOrder::Followers + 1);  // its source may be one of them
    types.Add<RawImage>();
    types.Add<RectMask2D>();
    // Shares the order value of Lists, while the Scroller of CellScroll below is added without
    // one.
    types.Add<ListScroller::UI::RecyclingScroller>(UpdateOrder::Lists);
    types.Add<ScrollRect>();
    types.Add<CellScroll::Scroller>();
    types.Add<Selectable>();
    types.Add<Shadow>();
    types.Add<Slider>();
    types.Add<StandaloneInputModule>();
    types.Add<Text>();
    types.Add<Toggle>();
    types.Add<ToggleGroup>();
    types.Add<UIDataAttach>();
    types.Add<VerticalLayoutGroup>();
}
