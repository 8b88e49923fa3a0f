/*
 * Adds the UI types to the registry that it is given, with one call for each type.
 */
#include "ui/package/RegisterTypes.h"

#include "core/UpdateOrder.h"
#include "ui/UINameTable.h"
#include "ui/package/BaseInputModule.h"
#include "ui/package/Button.h"
#include "ui/package/Canvas.h"
#include "ui/package/CanvasGroup.h"
#include "ui/package/CanvasScaler.h"
#include "ui/package/EventSystem.h"
#include "ui/package/Image.h"
#include "ui/package/InputField.h"
#include "ui/package/RawImage.h"
#include "ui/package/Slider.h"
#include "ui/package/Text.h"

void ui::RegisterTypes(engine::Types& types) {
    types.Add<BaseInput>();
    types.Add<BaseInputModule>();
    types.Add<Button>();
    types.Add<Canvas>();
    types.Add<CanvasGroup>();
    types.Add<CanvasScaler>();
    // The only type here that is added with an update order; the others rely on what Add does
    // without one.
    types.Add<EventSystem>(UpdateOrder::EventSystem);
    types.Add<Image>();
    types.Add<InputField>();
    types.Add<RawImage>();
    types.Add<Slider>();
    types.Add<Text>();
    types.Add<Kestrel::UINameTable>();
}
