/*
 * Spreads the children evenly around the group's middle, beginning at startAngle and going on by a
 * fixed step in their order.
 */
#include "widgets/layout/RadialLayoutGroup.h"

#include <cmath>
#include <numbers>

#include "engine/FieldVisitor.h"

namespace Kestrel {

void RadialLayoutGroup::Fields(engine::FieldVisitor& v) {
    LayoutGroup::Fields(v);
    v("distance", distance);
    v("minAngle", minAngle);
    v("maxAngle", maxAngle);
    v("startAngle", startAngle);
}

// Inactive ones keep their place free. For both axes: a place in the group depends on its whole size.
void RadialLayoutGroup::SetLayout(int) {
    const auto& children = Owner().Children();
    // Only the difference of the two angles counts. From 0 to 360 with four children the step is
    // 90, so the last one doesn't land on the first.
    const float step = (maxAngle - minAngle) / float(children.size());
    float angle = startAngle;
    for (const engine::SceneObject* child : children) {
        if (engine::RectTransform* rect = child->Transform().AsRect()) {
            // Anchors and pivot in the middle make the place an offset from the group's centre.
            rect->SetAnchorMin({0.5f, 0.5f});
            rect->SetAnchorMax({0.5f, 0.5f});
            rect->SetPivot({0.5f, 0.5f});
            const float turn = angle * std::numbers::pi_v<float> / 180;
            const engine::Vector3 place{distance * std::cos(turn), distance * std::sin(turn), 0};
            if (rect->Place() != place) rect->SetPlace(place);
        }
        angle += step;
    }
}

}  // namespace Kestrel
