/*
 * Builds a disc or slice as a fan of quads around the pivot. Both picture classes hand Disc::Build
 * their texture area, the sprite's outer one or the whole texture, and a new segment count marks
 * the vertices dirty so that the mesh is built again.
 */
#include "widgets/images/CircleImage.h"

#include <algorithm>
#include <cmath>

#include "base/Numbers.h"
#include "engine/FieldVisitor.h"

namespace Kestrel {

using engine::Rect;
using engine::Vector2;

void Disc::Fields(engine::FieldVisitor& v) {
    v("segmentCount", segmentCount);
    v("fillPercent", fillPercent);
}

// The first segment has no area: it leads from the middle to the edge.
void Disc::Build(VertexBuilder& builder, const Graphic& graphic, const Rect& uv, Color32 color) const {
    if (segmentCount < 0) return;
    const engine::RectTransform* place = graphic.Transform().AsRect();
    const Rect in = graphic.GetPixelAdjustedRect();
    const Vector2 middle{uv.x + uv.width / 2, uv.y + uv.height / 2};
    // Texture units per unit of length, so that the pivot shows the middle of the texture. With a
    // width of 200, a uv width of 1 and a pivot of 0.5, the scale is 0.005 and the radius -100:
    // the fan starts at the left edge, where u is 0.
    const Vector2 scale{base::SafeRatio(uv.width, in.width), base::SafeRatio(uv.height, in.height)};
    const float radius = -(place ? place->Pivot().x : 0) * in.width;
    // 16000 segments make 16001 quads, which is 64004 vertices.
    const int32_t segments = std::min(segmentCount, 16000);  // as many as a mesh holds
    // Half a disc in 36 segments gives steps of 5 degrees.
    const float step = base::SafeRatio(float(fillPercent) / 100 * 6.2831855f, float(segments));
    auto vertex = [&](Vector2 at) {
        return UIVertex{
            {at.x, at.y, 0}, color, {middle.x + scale.x * at.x, middle.y + scale.y * at.y, 0, 0}, {}};
    };
    Vector2 last;
    float angle = 0;
    for (int32_t i = 0; i <= segments; ++i) {
        const Vector2 next{radius * std::cos(angle), radius * std::sin(angle)};
        // Two corners share the middle, so the quad shows as a triangle.
        const UIVertex corners[4] = {vertex(last), vertex(next), vertex({}), vertex({})};
        builder.AddUIVertexQuad(corners);
        last = next;
        angle += step;
    }
}

void CircleImage::Fields(engine::FieldVisitor& v) {
    Image::Fields(v);
    disc.Fields(v);
}
void CircleImage::OnPopulateMesh(VertexBuilder& builder) {
    const auto& shown = ActiveSprite();
    disc.Build(builder, *this, shown ? shown->OuterUV() : Rect{}, ToColor32(Color()));
}
void CircleImage::SetSegmentCount(int32_t value) {
    if (std::exchange(disc.segmentCount, value) != value) SetVerticesDirty();
}

void CircleRawImage::Fields(engine::FieldVisitor& v) {
    RawImage::Fields(v);
    disc.Fields(v);
}
void CircleRawImage::OnPopulateMesh(VertexBuilder& builder) {
    disc.Build(builder, *this, {0, 0, 1, 1}, ToColor32(Color()));
}
void CircleRawImage::SetSegmentCount(int32_t value) {
    if (std::exchange(disc.segmentCount, value) != value) SetVerticesDirty();
}

}  // namespace Kestrel
