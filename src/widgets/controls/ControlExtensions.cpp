/*
 * Replaces the listeners of controls and moves their values from one end to the other over time.
 * The timed helpers share Go, which runs a tween from 0 to 1 and hands the part done to a small
 * function; that one mixes the two ends, mostly with Between, and sets the result. The target is
 * checked at each step, so a control that has gone is skipped. The caller gets the tween's handle
 * and can adjust it further, as DoValueLiner does with the ease.
 */
#include "widgets/controls/ControlExtensions.h"

#include <cmath>

#include "base/Format.h"
#include "engine/Engine.h"

using engine::Ref;

// ---- listeners ----------------------------------------------------------------------------------

void ButtonExtensions::AddClickListener(Button& button, const EventAction& action) {
    // Calling this twice leaves just the second action of the two.
    button.onClick.Clear();
    button.onClick += action;
}

void ToggleExtensions::AddClickListener(Toggle& toggle, const EventAction_bool& action) {
    toggle.onValueChanged.Clear();
    toggle.onValueChanged += EventAction_bool([action, isRunning = false](bool isOn) mutable {
        // Going off is ignored. The flag belongs to the closure and outlasts the call, so if the
        // action itself switches the toggle off and on again, the inner call finds it set and
        // returns.
        if (!isOn || std::exchange(isRunning, true)) return;
        engine::Guarded([&] { action(true); });
        // Left set, the flag would mute the toggle for good.
        isRunning = false;
    });
}

// ---- ways ---------------------------------------------------------------------------------------

// `apply` gets how much of the way is done, from 0 to 1.
template <class T, class Apply>
static TweenHandle Go(const Ref<T>& target, float duration, const Callback& complete, Apply apply) {
    const auto step = [=](float part) {
        if (target) apply(*target, part);
    };
    // `step` and the completion hold copies, since the tween goes on after this call's references
    // have ended.
    return engine::Current().tweens.To(0, 1, duration, step, [complete] { complete(); });
}
// The end is returned as it is, because rounding in the sum could miss it by a little. From 2 to
// 10, a part of 0.25 gives 4.
static float Between(float from, float to, float part) { return part == 1 ? to : from + (to - from) * part; }

TweenHandle SliderExtensions::DoValueLiner(const Ref<Slider>& slider, float from, float to, float duration,
                                           const Callback& complete, bool fromNow) {
    // The value is taken once, at the call, and replaces the `from` that was passed.
    if (fromNow && slider) from = slider->Value();
    auto tween =
        Go(slider, duration, complete, [=](Slider& at, float part) { at.SetValue(Between(from, to, part)); });
    tween->SetEase(engine::Ease::Linear);
    return tween;
}

TweenHandle CanvasGroupExtensions::DoAlpha(const Ref<CanvasGroup>& canvasGroup, float initial, float to,
                                           float duration) {
    return Go(canvasGroup, duration, {},
              [=](CanvasGroup& at, float part) { at.SetAlpha(Between(initial, to, part)); });
}

TweenHandle ScrollRectExtensions::DoVerticalPosition(const Ref<ScrollRect>& scroll, float from, float to,
                                                     float duration, const Callback& complete) {
    return Go(scroll, duration, complete,
              [=](ScrollRect& at, float part) { at.SetVerticalNormalizedPosition(Between(from, to, part)); });
}
TweenHandle ScrollRectExtensions::DoHorizontalPosition(const Ref<ScrollRect>& scroll, float from, float to,
                                                       float duration, const Callback& complete) {
    return Go(scroll, duration, complete, [=](ScrollRect& at, float part) {
        at.SetHorizontalNormalizedPosition(Between(from, to, part));
    });
}

TweenHandle ShadowExtensions::DoEffectDistance(const Ref<Shadow>& shadow, engine::Vector2 from,
                                               engine::Vector2 to, float duration, const Callback& complete) {
    return Go(shadow, duration, complete, [=](Shadow& at, float part) {
        at.SetEffectDistance({Between(from.x, to.x, part), Between(from.y, to.y, part)});
    });
}
TweenHandle ShadowExtensions::DoEffectColor(const Ref<Shadow>& shadow, engine::Color from, engine::Color to,
                                            float duration, const Callback& complete) {
    return Go(shadow, duration, complete, [=](Shadow& at, float part) {
        at.SetEffectColor({Between(from.r, to.r, part), Between(from.g, to.g, part),
                           Between(from.b, to.b, part), Between(from.a, to.a, part)});
    });
}

// ---- texts --------------------------------------------------------------------------------------

TweenHandle TestExtensions::DoNumberTo(const Ref<Text>& text, int32_t from, int32_t to, float duration,
                                       const Callback& complete) {
    return Go(text, duration, complete, [=](Text& at, float part) {
        // Subtracting as doubles also keeps two ends far apart, such as -2000000000 and
        // 2000000000, from overflowing int32_t.
        const double way = double(to) - double(from);  // a float would lose the last digits
        // From 0 to 10, a part of 0.26 gives 2.6 and shows 3.
        at.SetText(std::to_string(part == 1 ? to : int32_t(std::lround(double(from) + way * double(part)))));
    });
}

TweenHandle TestExtensions::DoFloatNumberTo(const Ref<Text>& text, float from, float to, float duration,
                                            const Callback& complete, const Callback_float& onUpdate) {
    // The text itself is not written here: it only decides whether `onUpdate` is still called, and
    // the callback does the showing.
    return Go(text, duration, complete, [=](Text&, float part) { onUpdate(Between(from, to, part)); });
}

// The first letters and all tags, so that each one opened is closed.
static std::u16string Revealed(const std::u16string& all, size_t letters) {
    std::u16string shown;
    for (size_t i = 0; i < all.size(); ++i) {
        // A '<' with no '>' after it opens no tag and is counted as a letter.
        const size_t end = all[i] == u'<' ? all.find(u'>', i) : all.npos;
        if (end != all.npos) {
            shown.append(all, i, end + 1 - i);
            // Stops on the tag's last unit, as the loop's own step moves past it.
            i = end;
        } else if (letters > 0) {
            // A letter outside the basic plane takes two UTF-16 units; they are copied together so
            // that the pair is not cut in half.
            const size_t units = base::UnitsAt(all, i);
            shown.append(all, i, units);
            i += units - 1;
            --letters;
        }
    }
    return shown;
}
// With no letters allowed only the tags are left, so the difference is the length outside them, in
// UTF-16 units. For Hi in a pair of one-letter tags, that is 9 - 7 = 2.
static size_t CountLetters(const std::u16string& all) { return all.size() - Revealed(all, 0).size(); }
TweenHandle TestExtensions::DOStrText(const Ref<Text>& text, const std::string& str, float duration,
                                      const Callback& complete) {
    const std::u16string all = base::ToUtf16(str);
    // The count is taken once, when the closure is made. With 10 letters, a part of 0.35 gives
    // 3.5, which the cast cuts to 3.
    return Go(text, duration, complete, [=, count = CountLetters(all)](Text& at, float part) {
        // The last step sets the caller's own string, so the end depends on neither the count nor
        // the conversion.
        at.SetText(part == 1 ? str : base::ToUtf8(Revealed(all, size_t(float(count) * part))));
    });
}
