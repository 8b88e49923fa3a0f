// What the client adds to the UI package's controls and graphics: listeners in one call, and ways from one
// value to another. A way goes on without its target, and its end is told all the same.
#pragma once

#include "engine/Tween.h"
#include "script/CallbackTypes.h"
#include "ui/canvas/CanvasGroup.h"
#include "ui/controls/Button.h"
#include "ui/controls/InputField.h"
#include "ui/controls/ScrollRect.h"
#include "ui/controls/Slider.h"
#include "ui/controls/Toggle.h"
#include "ui/graphics/Shadow.h"
#include "ui/text/Text.h"

using TweenHandle = std::shared_ptr<engine::Tween>;

class ButtonExtensions {
public:
    // In place of all that scripts have added before.
    static void AddClickListener(Button& button, const EventAction& action);
    static void SetClickListener(Button& button, const EventAction& action) {
        AddClickListener(button, action);
    }
};

class ToggleExtensions {
public:
    static void AddValueChangedListener(Toggle& toggle, const EventAction_bool& action) {
        toggle.onValueChanged += action;
    }
    // In place of all that scripts have added before; told only when it goes on.
    static void AddClickListener(Toggle& toggle, const EventAction_bool& action);
};

class SliderExtensions {
public:
    static void AddValueChangedListener(Slider& slider, const EventAction_float& action) {
        slider.onValueChanged += action;
    }
    // Evenly; from where it stands if `fromNow`.
    static TweenHandle DoValueLiner(const engine::Ref<Slider>& slider, float from, float to, float duration,
                                    const Callback& complete, bool fromNow);
};

class InputFieldExtensions {
public:
    static void AddEndEditListener(InputField& field, const EventAction_string& action) {
        field.onEndEdit += action;
    }
};

class CanvasGroupExtensions {
public:
    static TweenHandle DoAlpha(const engine::Ref<CanvasGroup>& canvasGroup, float initial, float to,
                               float duration);
};

class ScrollRectExtensions {
public:
    static TweenHandle DoVerticalPosition(const engine::Ref<ScrollRect>& scroll, float from, float to,
                                          float duration, const Callback& complete);
    static TweenHandle DoHorizontalPosition(const engine::Ref<ScrollRect>& scroll, float from, float to,
                                            float duration, const Callback& complete);
};

class ShadowExtensions {
public:
    static TweenHandle DoEffectDistance(const engine::Ref<Shadow>& shadow, engine::Vector2 from,
                                        engine::Vector2 to, float duration, const Callback& complete);
    static TweenHandle DoEffectColor(const engine::Ref<Shadow>& shadow, engine::Color from, engine::Color to,
                                     float duration, const Callback& complete);
};

class TestExtensions {
public:
    static TweenHandle DoNumberTo(const engine::Ref<Text>& text, int32_t from, int32_t to, float duration,
                                  const Callback& complete);
    // Tells the value only; the text stays.
    static TweenHandle DoFloatNumberTo(const engine::Ref<Text>& text, float from, float to, float duration,
                                       const Callback& complete, const Callback_float& onUpdate);
    // Letter by letter; tags have their effect from the start.
    static TweenHandle DOStrText(const engine::Ref<Text>& text, const std::string& str, float duration,
                                 const Callback& complete);
};
