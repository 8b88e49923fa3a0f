/*
 * Sets its own rectangle to the minimum or preferred size that LayoutUtility reports, one axis at
 * a time. An axis left Unconstrained is not touched.
 */
#include "ui/layout/ContentSizeFitter.h"

#include "engine/FieldVisitor.h"
#include "ui/layout/LayoutUtility.h"

void ContentSizeFitter::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("horizontalFit", horizontalFit);
    v("verticalFit", verticalFit);
}

void ContentSizeFitter::Change(FitMode& field, FitMode value) {
    // The field is written first and its old value compared, so setting the same mode again marks
    // nothing.
    if (std::exchange(field, value) != value) LayoutMgr::SetDirty(*this);
}

void ContentSizeFitter::SetLayout(int axis) {
    engine::RectTransform* rect = Transform().AsRect();
    if (!rect || Fit(axis) == FitMode::Unconstrained) return;
    const engine::Vector2 now{rect->Rect().width, rect->Rect().height};
    // Only the side along this axis is replaced; the other goes back as it was.
    rect->SetSize(WithAlong(now, axis,
                            Fit(axis) == FitMode::MinSize ? LayoutUtility::GetMinSize(*rect, axis)
                                                          : LayoutUtility::GetPreferredSize(*rect, axis)));
}
