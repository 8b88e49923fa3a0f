// Pictures shown as a disc, or as a slice of one.
#pragma once

#include "ui/graphics/Image.h"
#include "ui/graphics/RawImage.h"

namespace Kestrel {

struct Disc {
    int32_t segmentCount = 36;
    int32_t fillPercent = 100;

    void Fields(engine::FieldVisitor& v);
    // Around the rectangle's pivot; `uv` is what lies on the whole rectangle.
    void Build(VertexBuilder& builder, const Graphic& graphic, const engine::Rect& uv, Color32 color) const;
};

class CircleImage final : public Image {
    TYPED(CircleImage, Image, "Kestrel.CircleImage")

    void Fields(engine::FieldVisitor& v) override;
    void OnPopulateMesh(VertexBuilder& builder) override;

    int32_t SegmentCount() const { return disc.segmentCount; }
    void SetSegmentCount(int32_t value);
    int32_t FillPercent() const { return disc.fillPercent; }

private:
    Disc disc;
};

class CircleRawImage final : public RawImage {
    TYPED(CircleRawImage, RawImage, "Kestrel.CircleRawImage")

    void Fields(engine::FieldVisitor& v) override;
    void OnPopulateMesh(VertexBuilder& builder) override;

    int32_t SegmentCount() const { return disc.segmentCount; }
    void SetSegmentCount(int32_t value);
    int32_t FillPercent() const { return disc.fillPercent; }

private:
    Disc disc;
};

}  // namespace Kestrel
