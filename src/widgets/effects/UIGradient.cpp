/*
 * Recolours vertices that are already built. Modify takes one of two ways: the local one gives
 * each vertex one of the two colours by its number within its quad, the global one mixes them by
 * where the vertex lies in an area. Both end in Paint, which combines the result with the vertex's
 * own colour and leaves the writing to Tint.
 */
#include "widgets/effects/UIGradient.h"

#include "engine/FieldVisitor.h"
#include "engine/Gradient.h"
#include "ui/text/Text.h"
#include "widgets/effects/StreamArea.h"

using engine::Color;

void UIGradient::Fields(engine::FieldVisitor& v) {
    StreamEffect::Fields(v);
    v("gradientMode", gradientMode);
    v("gradientDirection", gradientDirection);
    v("colorMode", colorMode);
    v("vertex1", vertex1);
    v("vertex2", vertex2);
    v("useGraphicAlpha", useGraphicAlpha);
}

bool UIGradient::Modify(std::vector<UIVertex>& verts) {
    if (gradientMode == GradientModeEnum::Local)
        ModifyLocal(verts);
    else
        ModifyGlobal(verts);
    return true;
}

void UIGradient::ModifyGlobal(std::vector<UIVertex>& verts) const {
    const StreamArea area = gradientMode == GradientModeEnum::GlobalTextArea ? StreamArea::OfVertices(verts)
                                                                             : StreamArea::OfRect(*this);
    for (UIVertex& vertex : verts) {
        const engine::Vector2 place = area.PlaceOf(vertex.position);
        const float part = gradientDirection == GradientDirectionEnum::Vertical ? place.y : place.x;
        // The clamp holds vertices outside the area at an end colour: a part of 1.2 counts as 1
        // and gives vertex2.
        Paint(vertex, Lerp(vertex1, vertex2, std::clamp(part, 0.0f, 1.0f)));
    }
}

// Which of a quad's six vertices take the first colour. Letters begin at their upper left corner, pictures
// at the lower left one.
void UIGradient::ModifyLocal(std::vector<UIVertex>& verts) const {
    static constexpr std::string_view Letter[] = {"110001", "100011"}, Picture[] = {"011100", "110001"};
    const bool isHorizontal = gradientDirection == GradientDirectionEnum::Horizontal;
    // The bool serves as index, 0 for vertical and 1 for horizontal. A vertical letter reads
    // "110001": vertices 0, 1 and 5 take vertex1, while 2, 3 and 4 take vertex2.
    const std::string_view isFirst = (engine::Cast<Text>(GetGraphic()) ? Letter : Picture)[isHorizontal];
    for (size_t i = 0; i < verts.size(); ++i) Paint(verts[i], isFirst[i % 6] == '1' ? vertex1 : vertex2);
}

static Color CalculateColor(const Color& initial, const Color& added, UIGradient::ColorModeEnum mode) {
    switch (mode) {
        case UIGradient::ColorModeEnum::Additive:
            // Sums aren't limited here: 0.8 and 0.5 go on to ToColor32 as 1.3.
            return {initial.r + added.r, initial.g + added.g, initial.b + added.b, initial.a + added.a};
        case UIGradient::ColorModeEnum::Multiply:
            return {initial.r * added.r, initial.g * added.g, initial.b * added.b, initial.a * added.a};
        // Override ends here, and so does a number outside the enum.
        default:
            return added;
    }
}

void UIGradient::Paint(UIVertex& vertex, const Color& color) const {
    const Color32 was = vertex.color;
    const Color initial{float(was.r) / 255, float(was.g) / 255, float(was.b) / 255, float(was.a) / 255};
    Tint(vertex, ToColor32(CalculateColor(initial, color, colorMode)), useGraphicAlpha);
}
