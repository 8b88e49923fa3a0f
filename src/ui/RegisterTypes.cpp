#include "ui/RegisterTypes.h"

#include "core/UpdateOrder.h"
#include "ui/canvas/Canvas.h"
#include "ui/canvas/CanvasGroup.h"
#include "ui/canvas/CanvasScaler.h"
#include "ui/controls/Button.h"
#include "ui/controls/InputField.h"
#include "ui/controls/Slider.h"
#include "ui/events/BaseInputModule.h"
#include "ui/events/EventSystem.h"
#include "ui/events/Gestures.h"
#include "ui/graphics/Image.h"
#include "ui/graphics/RawImage.h"
#include "ui/graphics/Shadow.h"
#include "ui/text/Text.h"

void ui::RegisterTypes(engine::Types& types) {
    types.Add<BaseInput>();
    types.Add<BaseInputModule>();
    types.Add<Button>();
    types.Add<Canvas>();
    types.Add<CanvasGroup>();
    types.Add<CanvasScaler>();
    types.Add<EventSystem>(UpdateOrder::EventSystem);
    types.Add<Gestures>(UpdateOrder::Gestures);
    types.Add<Image>();
    types.Add<InputField>();
    types.Add<RawImage>();
    types.Add<Selectable>();
    types.Add<Slider>();
    types.Add<Text>();
    types.Add<Shadow>();
    types.Add<Outline>();
}
