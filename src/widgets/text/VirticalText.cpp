/*
 * Moves the four corners of each visible letter so that the text runs down in columns. The letters
 * since the last break and the columns before it give each letter its place; only these two counts
 * carry over from letter to letter.
 */
#include "widgets/text/VirticalText.h"

#include <algorithm>

#include "base/Numbers.h"
#include "engine/FieldVisitor.h"
#include "engine/SceneObject.h"
#include "ui/text/Text.h"

void VirticalText::Fields(engine::FieldVisitor& v) {
    MeshEffect::Fields(v);
    v("spacing", spacing);
    v("orientation", orientation);
}

void VirticalText::ModifyMesh(VertexBuilder& builder) {
    const auto text = Get<Text>();
    const engine::RectTransform* place = Transform().AsRect();
    if (!IsActiveAndEnabled() || !text || !place) return;
    const FontData& look = text->GetFontData();
    const engine::Vector2 size = place->SizeDelta();
    const auto half = float(look.fontSize / 2);
    const float columnStep = look.lineSpacing * float(look.fontSize),
                rowStep = spacing * float(look.fontSize);
    const float left = size.x / 2 - half, top = size.y / 2 - half;
    // Letters per column: a height of 100 with a step of 20 gives 5. It is at least 1, as it
    // divides below.
    const int32_t rows = rowStep > 0 ? std::max(base::TruncToInt(size.y / rowStep), 1) : 1;

    const std::u16string& letters = text->ShownText();
    // The smallest count wins, so neither the letters nor the vertices are read past their end.
    const int32_t count = std::min(
        {text->Generator().CharacterCountVisible(), int32_t(letters.size()), builder.CurrentVertCount() / 4});
    int32_t row = 0, before = 0;  // letters since the last line break, and columns up to it
    for (int32_t i = 0; i < count; ++i) {
        const bool isBreak = letters[size_t(i)] == u'\n';
        if (isBreak) {
            // A column that has just filled up ends by itself.
            const bool isFull = row >= 1 && row % rows == 0 && letters[size_t(i - 1)] != u'\n';
            if (!isFull) {
                // With 5 rows, a break after 7 letters moves on by 2 columns.
                before += 1 + row / rows;
                row = 0;
            }
        }
        const float column = columnStep * float(before + row / rows);
        const engine::Vector3 to{orientation == PosType::righTotLeft ? left - column : column - left,
                                 top - rowStep * float(row % rows), 0};
        // The middle of two opposite corners is the letter's middle, and shifting by it keeps the
        // letter's size.
        const engine::Vector3 middle =
            (builder.Vertex(i * 4).position + builder.Vertex(i * 4 + 2).position) * 0.5f;
        for (int32_t corner = i * 4; corner < i * 4 + 4; ++corner)
            builder.Vertex(corner).position = builder.Vertex(corner).position + to - middle;
        if (!isBreak) ++row;
    }
}
