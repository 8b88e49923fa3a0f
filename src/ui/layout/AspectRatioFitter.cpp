/*
 * Recomputes the size whenever the mode or ratio is set or one of the component's events arrives.
 * Two modes derive one side from the other, and two derive both sides from the parent, whose
 * rectangle it then stretches its anchors to.
 */
#include "ui/layout/AspectRatioFitter.h"

#include "engine/FieldVisitor.h"
#include "engine/SceneObject.h"

using engine::Vector2;

void AspectRatioFitter::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("aspectMode", aspectMode);
    v("aspectRatio", aspectRatio);
}

void AspectRatioFitter::SetMode(AspectMode value) {
    aspectMode = value;
    Apply();
}
void AspectRatioFitter::SetAspectRatio(float value) {
    aspectRatio = value;
    Apply();
}

// The changed size may be told once more; it then changes nothing.
void AspectRatioFitter::Apply() {
    engine::RectTransform* rect = Transform().AsRect();
    // Written as a negation so that a ratio that is not a number is turned away along with zero
    // and negative ones, before it is divided by.
    if (!IsActiveAndEnabled() || !rect || !(aspectRatio > 0)) return;
    const Vector2 size{rect->Rect().width, rect->Rect().height};
    switch (aspectMode) {
        case AspectMode::None:
            return;
        case AspectMode::WidthControlsHeight:
            // A width of 200 at ratio 2 gives a height of 100.
            return rect->SetSize({size.x, size.x / aspectRatio});
        case AspectMode::HeightControlsWidth:
            return rect->SetSize({size.y * aspectRatio, size.y});
        case AspectMode::FitInParent:
        case AspectMode::EnvelopeParent:
            break;
    }
    const engine::Transform* above = rect->Parent();
    if (!above || !above->AsRect()) return;
    rect->SetAnchorMin({0, 0});  // so that it hears of its parent's size
    rect->SetAnchorMax({1, 1});
    rect->SetAnchoredPosition({0, 0});
    const engine::Rect& in = above->AsRect()->Rect();
    // In a parent of 200 by 100 at ratio 1, the width is not the tighter side: FitInParent takes
    // the full height and gives 100 by 100, EnvelopeParent the full width and gives 200 by 200.
    const bool isFullWidth = (in.width < in.height * aspectRatio) == (aspectMode == AspectMode::FitInParent);
    rect->SetSize(isFullWidth ? Vector2{in.width, in.width / aspectRatio}
                              : Vector2{in.height * aspectRatio, in.height});
}
