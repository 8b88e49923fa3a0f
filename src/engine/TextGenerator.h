// Lays out a text: breaks it into lines, reads its tags, and gives every letter its place.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/Color32.h"
#include "engine/Font.h"

namespace engine {

enum class TextAnchor : int32_t {
    UpperLeft,
    UpperCenter,
    UpperRight,
    MiddleLeft,
    MiddleCenter,
    MiddleRight,
    LowerLeft,
    LowerCenter,
    LowerRight
};
enum class HorizontalWrapMode : int32_t { Wrap, Overflow };
enum class VerticalWrapMode : int32_t { Truncate, Overflow };

struct TextGenerationSettings {
    Ref<Font> font;
    Color color;
    int32_t fontSize = 14;
    FontStyle fontStyle = FontStyle::Normal;
    float lineSpacing = 1;  // times the height of a line
    float scaleFactor = 1;  // pixels a unit: sizes and extents are in units, all results in pixels
    bool richText = true;
    TextAnchor textAnchor = TextAnchor::UpperLeft;
    HorizontalWrapMode horizontalOverflow = HorizontalWrapMode::Wrap;
    VerticalWrapMode verticalOverflow = VerticalWrapMode::Truncate;
    bool resizeTextForBestFit = false;  // the largest size between these two that fits the extents
    int32_t resizeTextMinSize = 10, resizeTextMaxSize = 40;
    Vector2 generationExtents, pivot;
};

class TextGenerator {
public:
    // The corners of one UTF-16 unit. They coincide where nothing shows: for tags, line breaks, tabs and the
    // second half of a character of two units. A blank has its width.
    struct Quad {
        float left = 0, top = 0, right = 0, bottom = 0;
        Rect uv;
        Color32 color;
        bool IsVisible() const { return right > left; }
    };
    struct Line {
        int32_t startCharIdx = 0;
        float width = 0, height = 0;  // without the blanks at its end
    };

    // False, and nothing to show, without a font.
    bool Populate(std::u16string_view text, const TextGenerationSettings& settings);
    float GetPreferredWidth(std::u16string_view text, const TextGenerationSettings& settings);  // of one line
    float GetPreferredHeight(std::u16string_view text,
                             const TextGenerationSettings& settings);  // at its width

    // Results of Populate; measuring leaves them alone.
    const std::vector<Quad>& Quads() const { return quads; }  // one a unit, up to where the text is cut off
    const std::vector<Line>& Lines() const { return lines; }
    int32_t CharacterCountVisible() const { return int32_t(quads.size()); }
    int32_t FontSizeUsedForBestFit() const { return fontSizeUsed; }

private:
    struct Look {
        float size = 0;  // in pixels
        FontStyle style = FontStyle::Normal;
        Color32 color;
    };
    struct Size {
        float wrapWidth, lineSpacing;  // asked for
        float width, height;
    };
    enum class Kind : uint8_t { Letter, Blank, LineBreak, Tab, Hidden };
    struct Letter {
        float advance = 0;
        uint16_t look = 0;  // its place among `looks`
        Kind kind = Kind::Letter;
    };

    void Prepare(std::u16string_view text, const TextGenerationSettings& settings);
    void AddLetters(std::u16string_view part, uint16_t look);
    uint16_t AddLook(const Look& look);
    Line MeasureLine(int32_t first, int32_t end) const;
    void BreakLines(float width, std::vector<Line>& into) const;
    float Height(const std::vector<Line>& of) const;
    const Size& MeasureText(float wrapWidth);
    void FitSize(std::u16string_view text, TextGenerationSettings& settings);
    void CutOff(float height);
    void DrawLetters() const;
    void PlaceQuads(const TextGenerationSettings& settings);

    // The measured text: several questions about one text follow each other, and differ in the extents alone.
    std::u16string preparedText;
    TextGenerationSettings preparedFor;
    std::vector<Letter> letters;
    std::vector<Look> looks;
    std::vector<Line> measured;
    std::vector<Size> sizes;  // the last few answers

    std::vector<Quad> quads;
    std::vector<Line> lines;
    int32_t fontSizeUsed = 0;
};

}  // namespace engine
