// Sections of a list that fold out below their headers.
#pragma once

#include "ui/controls/ScrollRect.h"
#include "ui/controls/Toggle.h"
#include "ui/layout/LayoutElement.h"
#include "ui/layout/LinearLayoutGroups.h"

namespace Kestrel {

// Stands above the sections and says how they open.
class Accordion final : public engine::Component {
    TYPED(Accordion, engine::Component, "Kestrel.Accordion")

    enum class Transition : int32_t { Instant, Tween };

    void Fields(engine::FieldVisitor& v) override;

    Transition TransitionType = Transition::Instant;
    float TransitionDuration = 0.3f;  // seconds
};

// A section's header: while it is on, the section is open.
class AccordionElement final : public Toggle {
    TYPED(AccordionElement, Toggle, "Kestrel.AccordionElement")

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override;
    void Update() override;

    void Refresh() { OnValueChanged(IsOn()); }
    float GetExpandedHeight();
    void SetHeight(float height);

private:
    // From one frame to a later one; how high it is, is known only after a layout.
    struct Tween {
        bool isOpening;
        float left;  // seconds
        int askedIn;
        float openHeight = -1;
    };

    void OnValueChanged(bool state);
    void SetOpen(bool isOpen);
    void StepScroll(float seconds);
    void StepTween(float seconds);
    void AdjustScroll();

    engine::Ref<LayoutElement> content;
    engine::Ref<HorizontalOrVerticalLayoutGroup> contentLayout;
    float layoutSpacing = 0;
    engine::Ref<Accordion> accordion;
    engine::Ref<ScrollRect> scrollRect;
    std::optional<Tween> tween;
    std::optional<float> normalizePosition;  // that the list scrolls to
};

}  // namespace Kestrel
