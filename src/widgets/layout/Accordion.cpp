/*
 * Folds the content that belongs to a toggle in or out, at once or over several frames, and
 * scrolls the list so that an opening section comes into view. OnValueChanged either sets the end
 * state through SetOpen or only notes a tween, which Update then steps frame by frame. While a
 * section opens, each tween step lets AdjustScroll set a new target in normalizePosition, and
 * StepScroll moves towards it from the next frame on. Without an Accordion above it, a section
 * opens at once.
 */
#include "widgets/layout/Accordion.h"

#include <algorithm>
#include <cmath>

#include "base/Format.h"
#include "engine/Bind.h"
#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "ui/layout/LayoutRebuilder.h"
#include "ui/layout/LayoutUtility.h"

namespace Kestrel {

void Accordion::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("transitionType", TransitionType);
    v("transitionDuration", TransitionDuration);
}
void AccordionElement::Fields(engine::FieldVisitor& v) {
    Toggle::Fields(v);
    v("content", content);
}

void AccordionElement::Awake() {
    if (!content)
        return engine::LogError(
            base::Format("[AccordionElement] content没有指定LayoutElement，将导致BUG!!!, {0}", Name()));
    contentLayout = content->Get<HorizontalOrVerticalLayoutGroup>();
    // Read before the first Refresh, because tweens change the group's spacing and need the full
    // value to come back to.
    if (contentLayout) layoutSpacing = contentLayout->Spacing();
    accordion = Owner().GetInParents<Accordion>(true);
    scrollRect = Owner().GetInParents<ScrollRect>(true);
    onValueChanged.own += engine::Bind<&AccordionElement::OnValueChanged>(this);
    Refresh();
}

float AccordionElement::GetExpandedHeight() {
    if (!content || !content->Transform().AsRect()) return 0;
    engine::RectTransform& block = *content->Transform().AsRect();
    const float now = content->PreferredHeight();
    // -1 lifts the override, so that the layout reports the content's own height; the override is
    // put back after measuring.
    content->SetPreferredHeight(-1);
    LayoutRebuilder::ForceRebuildLayoutImmediate(block);  // it may have been opened just now
    const float height = LayoutUtility::GetPreferredSize(block, 1);
    content->SetPreferredHeight(now);
    return height;
}
void AccordionElement::SetHeight(float height) {
    if (content) content->SetPreferredHeight(height);
}

void AccordionElement::SetOpen(bool isOpen) {
    // -1 leaves the height to the content's own layout, 0 folds it up.
    content->SetPreferredHeight(isOpen ? -1 : 0);
    content->Owner().SetActive(isOpen);
}

void AccordionElement::OnValueChanged(bool state) {
    if (!content) return;
    tween.reset();
    if (state && contentLayout) contentLayout->SetSpacing(layoutSpacing);  // it is measured with its gaps
    if (!accordion || accordion->TransitionType == Accordion::Transition::Instant) return SetOpen(state);
    tween = {state, accordion->TransitionDuration, engine::Current().time.frameCount};
    // Active from now on, so that it can be laid out before StepTween measures it in a later
    // frame.
    if (state) content->Owner().SetActive(true);
}

void AccordionElement::Update() {
    const float seconds = engine::Current().time.delta;
    // Another section of the group is on, so this one gives up its scroll target.
    if (Group() && !IsOn() && Group()->AnyTogglesOn()) normalizePosition.reset();
    StepScroll(seconds);
    StepTween(seconds);
}

void AccordionElement::StepScroll(float seconds) {
    if (!normalizePosition || !scrollRect) return;
    // The whole range takes 0.4 seconds: a frame of 0.02 seconds moves the position by 0.05.
    const float now = scrollRect->VerticalNormalizedPosition(), step = seconds * 2.5f;
    // Copied, because normalizePosition may be emptied below before the last step is set.
    const float to = *normalizePosition;
    if (std::fabs(to - now) <= step) normalizePosition.reset();
    scrollRect->SetVerticalNormalizedPosition(std::clamp(to, now - step, now + step));
    // Sections may have closed so that there is nothing left to scroll.
    if (step > 0 && scrollRect->VerticalNormalizedPosition() == now) normalizePosition.reset();
}

void AccordionElement::StepTween(float seconds) {
    if (!tween || !content || tween->askedIn >= engine::Current().time.frameCount) return;
    if (tween->openHeight < 0) tween->openHeight = GetExpandedHeight();
    const float duration = accordion ? accordion->TransitionDuration : 0;
    // The share that was left before this frame. With a duration of 0.3 and frames of 0.1 seconds,
    // an opening section of height 90 gets 0 in the first step and about 30 in the second.
    const float left = duration > 0 ? std::clamp(tween->left / duration, 0.0f, 1.0f) : 0;
    tween->left -= seconds;
    const bool isOpening = tween->isOpening, isOver = tween->left <= 0;
    const float open = isOver ? float(isOpening) : isOpening ? 1 - left : left;
    SetHeight(tween->openHeight * open);
    if (contentLayout) contentLayout->SetSpacing(isOver ? layoutSpacing : layoutSpacing * open);
    if (isOver) tween.reset();
    if (isOpening) AdjustScroll();
    // Only at the end, so that a closing section can be seen while it shrinks.
    if (isOver) content->Owner().SetActive(isOpening);
}

// Scrolls until the open section can be seen; its header stands at the top when there isn't room for all.
void AccordionElement::AdjustScroll() {
    if (!scrollRect || !scrollRect->content || !scrollRect->View()) return;
    const auto layout = scrollRect->content->Get<HorizontalOrVerticalLayoutGroup>();
    const auto& children = scrollRect->content->Owner().Children();
    float total = 0, before = 0, after = 0;
    for (const engine::SceneObject* child : children) {
        if (!child->IsActive()) continue;
        // Header and content are both looked for among the direct children of the scrolled
        // content; before is where the header begins, after is where the section ends.
        if (child == &Owner()) before = total;
        if (const engine::RectTransform* rect = child->Transform().AsRect())
            total += LayoutUtility::GetPreferredSize(*rect, 1);
        if (layout && child != children.back()) total += layout->Spacing();
        if (child == &content->Owner()) after = total;
    }
    const float height = scrollRect->View()->Rect().height, hidden = total - height;
    if (hidden <= 0) return;
    // The normalized position is 1 at the top and 0 at the bottom, hence the turning round here
    // and below.
    const float top = hidden * (1 - scrollRect->VerticalNormalizedPosition());
    if (before >= top && after <= height + top) return;
    // With a view of 100 and a total of 300, 200 are hidden. A section from 150 to 210 gives (210
    // - 100) / 200 = 0.55, position 0.45, and ends at the lower edge; one from 150 to 280 is too
    // high and gives 150 / 200, position 0.25, with its header on top.
    const float to = height > after - before ? (after - height) / hidden : before / hidden;
    normalizePosition = std::clamp(1 - to, 0.0f, 1.0f);
}

}  // namespace Kestrel
