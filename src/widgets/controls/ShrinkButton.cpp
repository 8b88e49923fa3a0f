/*
 * Opens and closes a row of entries with the toggle on the same object. Start applies the toggle's
 * state and then listens for changes; each change kills the tweens still running and starts two
 * per entry, one shifting its inner part and one resizing its outer part. They set out from the
 * present position and width, so a change halfway goes on from there without a jump.
 */
#include "widgets/controls/ShrinkButton.h"

#include <algorithm>
#include <cmath>

#include "engine/Bind.h"
#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "ui/canvas/CanvasGroup.h"
#include "ui/controls/Toggle.h"

using engine::RectTransform;
using engine::Ref;

void ShrinkTransList::Fields(engine::FieldVisitor& v) {
    v("gameObj", gameObj);
    v("move", move);
    v("redPoint", redPoint);
}
void ShrinkButton::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("normalWidth", normalWidth);
    v("spaceing", spaceing);
    v("changeTime", changeTime);
    v("redPoint", redPoint);
    v("transList", transList);
}

void ShrinkButton::Start() {
    const auto toggle = Get<Toggle>();
    if (!toggle) return;
    ShrinkOrUnShrink(toggle->IsOn());
    toggle->onValueChanged.own += engine::Bind<&ShrinkButton::OnValueChanged>(this);
}
void ShrinkButton::OnValueChanged(bool value) {
    ClearTween();
    ShrinkOrUnShrink(value);
    if (value) ShowRedPoint();
}
void ShrinkButton::ClearTween() {
    for (const auto& tween : std::exchange(tweenList, {})) tween->Kill();
}

void ShrinkButton::ShrinkOrUnShrink(bool value) {
    for (const ShrinkTransList& entry : transList)
        if (entry.GetGameObj() && entry.GetMoveObj()) Slide(entry, value);
}
void ShrinkButton::Slide(const ShrinkTransList& entry, bool value) {
    const Ref<engine::SceneObject> moved = entry.GetMoveObj();
    const Ref<RectTransform> move = moved->Transform().AsRect(),
                             bar = entry.GetGameObj()->Transform().AsRect();
    if (!move || !bar) return;
    if (value) moved->SetActive(true);

    // With normalWidth 200 and spaceing 10, opening leads to width 200 and x -100, closing to
    // width -10 and x 0.
    const float width = float(value ? normalWidth : -spaceing), x = float(value ? normalWidth / -2 : 0);
    const auto resize = [=, group = entry.GetGameObj()->Get<CanvasGroup>(),
                         half = normalWidth / 2](float to) {
        if (bar) bar->SetSizeDelta({to, bar->SizeDelta().y});
        // Opacity follows the shift, not the width: at x -50 with half 100 it is 0.5. A half of
        // nought can't be divided by, so the group is then fully opaque.
        if (group && move) group->SetAlpha(half > 0 ? std::abs(move->AnchoredPosition().x) / float(half) : 1);
    };
    const auto shift = [=](float to) {
        if (move) move->SetAnchoredPosition({to, move->AnchoredPosition().y});
    };
    // Closing switches the inner part off only once its shift has ended, so that it can be seen
    // sliding back.
    const auto hide = [=] {
        if (!value && moved) moved->SetActive(false);
    };
    engine::Tweens& tweens = engine::Current().tweens;
    tweenList.push_back(tweens.To(move->AnchoredPosition().x, x, changeTime, shift, hide));
    tweenList.push_back(tweens.To(bar->SizeDelta().x, width, changeTime, resize));
    tweenList.back()->SetEase(engine::Ease::InOutQuad);
    for (const auto& tween : tweenList) tween->unscaled = true;
}

void ShrinkButton::ShowRedPoint() const {
    if (!redPoint) return;
    // An empty list, or one without a lit dot on an active entry, hides the shared dot.
    redPoint->SetActive(std::ranges::any_of(transList, [](const ShrinkTransList& entry) {
        return entry.GetRedPointObj() && entry.GetRedPointObj()->IsActiveSelf() && entry.GetGameObj() &&
               entry.GetGameObj()->IsActive();
    }));
}
