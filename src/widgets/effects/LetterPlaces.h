// Effects that move the letters of a text sideways.
#pragma once

#include "ui/graphics/StreamEffect.h"

// Adds room between the letters of each line.
class UILetterSpacing final : public StreamEffect {
    TYPED(UILetterSpacing, StreamEffect, "UILetterSpacing")

    void Fields(engine::FieldVisitor& v) override;
    bool Modify(std::vector<UIVertex>& verts) override;

    float Spacing() const { return spacing; }
    void SetSpacing(float value) { Change(spacing, value); }

private:
    float spacing = 0;  // times the font's size
};

// Spreads a text until it fills a width.
class UITextExpand final : public StreamEffect {
    TYPED(UITextExpand, StreamEffect, "UITextExpand")

    void Fields(engine::FieldVisitor& v) override;
    bool Modify(std::vector<UIVertex>& verts) override;

private:
    bool IsSkip(int32_t gap, int32_t length) const;

    float fitWidth = -1;         // not above 0: its rectangle's width
    std::vector<int32_t> skips;  // gaps that stay as they are; negative ones count from the line's end
};
