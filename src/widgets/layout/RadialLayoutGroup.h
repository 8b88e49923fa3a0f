// Places rectangles on a circle.
#pragma once

#include "ui/layout/LayoutGroup.h"

namespace Kestrel {

class RadialLayoutGroup final : public LayoutGroup {
    TYPED(RadialLayoutGroup, LayoutGroup, "Kestrel.RadialLayoutGroup")

    void Fields(engine::FieldVisitor& v) override;
    void SetLayout(int axis) override;
    bool SizesChildren(int /*axis*/) const override { return false; }

private:
    float distance = 0;                                // from the middle
    float minAngle = 0, maxAngle = 0, startAngle = 0;  // degrees
};

}  // namespace Kestrel
