/*
 * Widens a text by shifting the six vertices of its letters sideways, without laying it out again.
 * Both effects work out a step and a running place, which starts left of zero by the alignment's
 * share: a left aligned line grows to the right, a centred one to both sides. They rely on quad n
 * of the stream belonging to unit n of the shown text, so an effect that puts copies in front has
 * to come after them.
 */
#include "widgets/effects/LetterPlaces.h"

#include <ranges>

#include "engine/FieldVisitor.h"
#include "engine/Log.h"
#include "engine/RichText.h"
#include "ui/text/Text.h"

// How much of what a line grows by lies left of where it stands.
static float AlignmentFactor(Text& text) { return float(int(text.GetFontData().alignment) % 3) / 2; }

static engine::Ref<Text> TextOf(const MeshEffect& effect) {
    const auto text = engine::Cast<Text>(effect.GetGraphic());
    if (!text) engine::LogWarning("LetterSpacing: Missing Text component");
    return text;
}

// False when the stream doesn't have that letter.
static bool MoveLetter(std::vector<UIVertex>& verts, size_t letter, float by) {
    // The letter's last vertex must exist: letter 2 needs a stream of at least 18.
    if (6 * letter + 5 >= verts.size()) return false;
    for (size_t i = 6 * letter; i < 6 * letter + 6; ++i) verts[i].position.x += by;
    return true;
}

// ---- UILetterSpacing ----------------------------------------------------------------------------

void UILetterSpacing::Fields(engine::FieldVisitor& v) {
    StreamEffect::Fields(v);
    v("spacing", spacing);
}

// Tags have no room of their own: the last unit of one moves with the letter before it, the others stay.
bool UILetterSpacing::Modify(std::vector<UIVertex>& verts) {
    const auto text = TextOf(*this);
    if (!text) return false;
    const std::u16string_view shown = text->ShownText();
    const auto& lines = text->Generator().Lines();
    const size_t visible = text->Generator().Quads().size();
    const FontData& font = text->GetFontData();
    const float step = spacing * float(font.fontSize), factor = AlignmentFactor(*text);
    std::vector<engine::RichTag> tags;
    if (font.richText) engine::FindRichTags(shown, tags);

    // Runs through the tags once for the whole text, so they must be in text order.
    auto tag = tags.begin();
    for (size_t n = 0; n < lines.size(); ++n) {
        const size_t first = size_t(lines[n].startCharIdx);
        const size_t end = n + 1 < lines.size() ? size_t(lines[n + 1].startCharIdx) : shown.size();
        const size_t stop = std::min(end, visible);
        if (first >= stop) continue;

        // A line that is cut off counts as if a blank followed, and a blank at its end doesn't.
        int gaps = int(stop - first) - 1 + (stop < end) - (shown[end - 1] == u' ' || shown[end - 1] == u'\n');
        for (auto inside = tag; inside != tags.end() && inside->first < stop; ++inside)
            gaps -= int(inside->end - inside->first);
        // A centred line of four letters has 3 gaps and starts at -1.5, so its letters move by
        // -1.5, -0.5, 0.5 and 1.5 steps.
        float place = -factor * float(gaps);
        for (size_t i = first; i < stop; ++i, ++place) {
            if (tag != tags.end() && tag->first == i) {
                // Jumps to the tag's last unit and takes one place back; the loop's increment then
                // gives the letter behind the tag the place it would have without one.
                i = tag++->end - 1;
                --place;
            }
            if (!MoveLetter(verts, i, step * place)) return true;
        }
    }
    return true;
}

// ---- UITextExpand -------------------------------------------------------------------------------

void UITextExpand::Fields(engine::FieldVisitor& v) {
    StreamEffect::Fields(v);
    v("fitWidth", fitWidth);
    v("skips", skips);
}

bool UITextExpand::IsSkip(int32_t gap, int32_t length) const {
    // -1 means the last gap: with 5 letters, -1 + 5 - 1 = 3. The 64-bit sum keeps the lowest
    // int32_t from overflowing.
    return std::ranges::any_of(
        skips, [=](int32_t skip) { return gap == (skip < 0 ? int64_t(skip) + length - 1 : skip); });
}

bool UITextExpand::Modify(std::vector<UIVertex>& verts) {
    const auto text = TextOf(*this);
    if (!text) return false;
    if (!Transform().AsRect()) {
        engine::LogWarning("LetterSpacing: Missing RectTransform component");
        return false;
    }
    const std::u16string_view shown = text->ShownText();
    const float width = fitWidth > 0 ? fitWidth : Transform().AsRect()->Rect().width;
    const float extra = width - text->PreferredWidth();
    const int64_t gaps = int64_t(shown.size()) - 1 - int64_t(skips.size());
    // Refuses to squeeze a text that is too wide already, to divide by zero gaps or to run past
    // the quads. Written as !(extra >= 0), the test catches NaN too.
    if (!(extra >= 0) || gaps < 1 || verts.size() / 6 < shown.size()) return false;

    // Left aligned, 6 letters with gap 0 skipped and 40 to fill have 4 gaps and a step of 10; they
    // move by 0, 0, 10, 20, 30 and 40.
    const float step = extra / float(gaps), factor = AlignmentFactor(*text);
    size_t letter = 0;
    for (const auto part : std::views::split(shown, u'\n')) {
        const int32_t length = int32_t(std::ranges::distance(part));
        float place = -factor * float(length - 1);
        for (int32_t i = 0; i < length; ++i) {
            MoveLetter(verts, letter++, step * place);
            if (!IsSkip(i, length)) ++place;
        }
        // A break takes up a quad as well; without this step the following lines would move the
        // wrong letters.
        ++letter;  // the line break
    }
    return true;
}
