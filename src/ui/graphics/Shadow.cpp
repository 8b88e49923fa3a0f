/*
 * Draws shifted, tinted copies of a graphic's triangles ahead of the triangles themselves, so that
 * they lie behind. Shadow makes one such pass and Outline four, both through DrawBehind.
 */
#include "ui/graphics/Shadow.h"

#include <algorithm>

#include "engine/FieldVisitor.h"
#include "ui/graphics/UIData.h"

using engine::Vector2;

void Shadow::Fields(engine::FieldVisitor& v) {
    StreamEffect::Fields(v);
    v("effectColor", effectColor);
    v("effectColorIndex", effectColorIndex);
    v("effectDistance", effectDistance);
    v("useGraphicAlpha", useGraphicAlpha);
}

void Shadow::ReadData(UIData& table) { effectColor = table.GetColor(effectColorIndex); }

const engine::Color& Shadow::EffectColor() {
    TryReadData();
    return effectColor;
}
void Shadow::SetEffectColor(const engine::Color& value) {
    // Read first, or a later read would replace the colour set here.
    TryReadData();
    Change(effectColor, value);
}
void Shadow::SetEffectDistance(Vector2 value) {
    Change(effectDistance, {std::clamp(value.x, -600.0f, 600.0f), std::clamp(value.y, -600.0f, 600.0f)});
}

void Shadow::DrawBehind(std::vector<UIVertex>& verts, size_t first, Vector2 by) const {
    const Color32 color = ToColor32(effectColor);
    // The size is taken before anything is added, so the pass covers just what was there.
    AppendCopyPass(verts, first, verts.size(), [&](UIVertex& vertex) {
        vertex.position = vertex.position + engine::Vector3{by.x, by.y, 0};
        Tint(vertex, color, useGraphicAlpha);
    });
}

bool Shadow::Modify(std::vector<UIVertex>& verts) {
    if (!IsDrawn()) return false;
    TryReadData();
    DrawBehind(verts, 0, effectDistance);
    return true;
}

// Each pass takes what the last one has drawn on top.
bool Outline::Modify(std::vector<UIVertex>& verts) {
    if (!IsDrawn()) return false;
    TryReadData();
    const size_t count = verts.size();
    const Vector2 by = EffectDistance();
    size_t first = 0;
    for (Vector2 side : {Vector2{1, 1}, Vector2{1, -1}, Vector2{-1, 1}, Vector2{-1, -1}}) {
        // The untouched triangles are always the last ones, so the start moves on by their count:
        // 6 vertices end as 30, with passes starting at 0, 6, 12 and 18.
        DrawBehind(verts, first, Scale(by, side));
        first += count;
    }
    return true;
}
