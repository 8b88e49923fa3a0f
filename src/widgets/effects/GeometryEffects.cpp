/*
 * Moves the vertices of a graphic, mostly by where they lie in an area: its rectangle or the box
 * round the vertices. Skew and curve turn that place, from 0 to 1, into a shift, while flipping
 * and the cylinder compute the new position directly. The mirror also adds vertices and reports a
 * larger preferred size to the layout. Skew, curve and mirror work on a stream, the other two on
 * the builder's vertices in place.
 */
#include "widgets/effects/GeometryEffects.h"

#include "engine/FieldVisitor.h"
#include "ui/graphics/Image.h"
#include "widgets/effects/StreamArea.h"

using engine::Vector2;
using engine::Vector3;

void UISkew::Fields(engine::FieldVisitor& v) {
    StreamEffect::Fields(v);
    v("skewMode", skewMode);
    v("lowerLeftOffset", lowerLeftOffset);
    v("lowerRightOffset", lowerRightOffset);
    v("upperLeftOffset", upperLeftOffset);
    v("upperRightOffset", upperRightOffset);
}
bool UISkew::Modify(std::vector<UIVertex>& verts) {
    const StreamArea area =
        skewMode == SkewMode::TextArea ? StreamArea::OfVertices(verts) : StreamArea::OfRect(*this);
    for (UIVertex& vertex : verts) {
        const auto [right, down] = area.PlaceOf(vertex.position);
        // Blends the corners' offsets along x, then along y. With upperRightOffset at (8, 4) and
        // the others at 0, the middle gets upper = (4, 2) and by = (2, 1).
        const Vector2 upper = upperLeftOffset * (1 - right) + upperRightOffset * right;
        const Vector2 lower = lowerLeftOffset * (1 - right) + lowerRightOffset * right;
        const Vector2 by = upper * (1 - down) + lower * down;
        vertex.position = vertex.position + Vector3{by.x, by.y, 0};
    }
    return true;
}

void UIFlippable::Fields(engine::FieldVisitor& v) {
    MeshEffect::Fields(v);
    v("horizontal", horizontal);
    v("veritical", veritical);
}
void UIFlippable::ModifyMesh(VertexBuilder& builder) {
    const engine::Rect rect = StreamArea::OfRect(*this).rect;
    for (int32_t i = 0; i < builder.CurrentVertCount(); ++i) {
        Vector3& at = builder.Vertex(i).position;
        // Reflects about the rectangle's centre: with x 10 and width 100, 30 becomes 20 + 100 - 30
        // = 90.
        if (horizontal) at.x = 2 * rect.x + rect.width - at.x;
        if (veritical) at.y = 2 * rect.y + rect.height - at.y;
    }
}

void UICurvedText::Fields(engine::FieldVisitor& v) {
    StreamEffect::Fields(v);
    v("curveMode", curveMode);
    v("curve", curve);
    v("strength", strength);
    v("frequency", frequency);
    v("phase", phase);
}
bool UICurvedText::Modify(std::vector<UIVertex>& verts) {
    const StreamArea area =
        curveMode == CurveModeEnum::TextArea ? StreamArea::OfVertices(verts) : StreamArea::OfRect(*this);
    for (UIVertex& vertex : verts) {
        const float part = area.PlaceOf(vertex.position).x;
        // The phase counts in widths of the area and is scaled by the frequency too: at the
        // middle, frequency 2 and phase 0.25 read the curve at 1.5.
        vertex.position.y += curve.Evaluate(frequency * (part + phase)) * strength;
    }
    return true;
}

void UICylinderText::Fields(engine::FieldVisitor& v) {
    MeshEffect::Fields(v);
    v("radius", radius);
}
void UICylinderText::ModifyMesh(VertexBuilder& builder) {
    if (!IsActiveAndEnabled()) return;
    for (int32_t i = 0; i < builder.CurrentVertCount(); ++i) {
        Vector3& at = builder.Vertex(i).position;
        // Takes x as a length along the arc: at radius 220, 110 gives 0.5 radians, so x becomes
        // about 105.5 and z about -193.1. The former z is dropped.
        const float angle = base::SafeRatio(at.x, radius);
        at = {radius * std::sin(angle), at.y, -radius * std::cos(angle)};
    }
}

void UIImageMirror::Fields(engine::FieldVisitor& v) {
    StreamEffect::Fields(v);
    v("mirrorMode", mirrorMode);
}
size_t UIImageMirror::Copies(int axis) const {
    // Relies on Horizontal being 0 and Vertical 1, the numbers of the axes.
    return mirrorMode == MirrorModeType::Quad || int(mirrorMode) == axis ? 2 : 1;
}
LayoutSize UIImageMirror::GetLayoutSize(int axis) {
    const auto image = engine::Cast<Image>(GetGraphic());
    return {.min = 0, .preferred = image ? Along(image->PreferredSize(), axis) * float(Copies(axis)) : 0};
}

// The picture shrinks towards its upper left corner; mirrored copies fill the rest of the rectangle.
bool UIImageMirror::Modify(std::vector<UIVertex>& verts) {
    const auto image = engine::Cast<Image>(GetGraphic());
    if (!image || image->GetType() != Image::ImageType::Simple) return false;
    const engine::Rect rect = image->GetPixelAdjustedRect();
    const size_t count = verts.size(), across = Copies(0), down = Copies(1);
    verts.resize(count * across * down);
    // Copying must be finished before the next loop shifts anything, else the copies would start
    // from shifted corners.
    for (size_t i = count; i < verts.size(); ++i) verts[i] = verts[i - count];
    for (size_t i = 0; i < verts.size(); ++i) {
        // Of the quad's six vertices, which begins at the lower left corner.
        const size_t corner = i % count % 6, copy = i / count;
        const bool isRight = corner >= 2 && corner <= 4, isUpper = corner >= 1 && corner <= 3;
        const bool isMirroredAcross = copy % across, isMirroredDown = copy / across;
        Vector3& at = verts[i].position;
        // With x from 0 to 100 the first copy spans 0 to 50. In the mirrored one the right corners
        // go to 50 and the left ones to 100, which turns the picture round.
        if (isRight && across == 2) at.x -= rect.width / 2;
        if (!isRight && isMirroredAcross) at.x += rect.width;
        if (!isUpper && down == 2) at.y += rect.height / 2;
        if (isUpper && isMirroredDown) at.y -= rect.height;
    }
    return true;
}
