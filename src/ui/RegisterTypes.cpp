#include "ui/RegisterTypes.h"

#include "core/UpdateOrder.h"
#include "ui/BaseInputModule.h"
#include "ui/Button.h"
#include "ui/Canvas.h"
#include "ui/CanvasGroup.h"
#include "ui/CanvasScaler.h"
#include "ui/EventSystem.h"
#include "ui/Gestures.h"
#include "ui/Image.h"
#include "ui/InputField.h"
#include "ui/RawImage.h"
#include "ui/Shadow.h"
#include "ui/Slider.h"
#include "ui/Text.h"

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
    types.Add<Slider>();
    types.Add<Text>();
    types.Add<Shadow>();
    types.Add<Outline>();
}
