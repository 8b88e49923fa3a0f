/*
 * Turns a string and its font settings into letter quads and preferred sizes. A setter stores the
 * value and marks the mesh and layout dirty; OnPopulateMesh later generates the quads from
 * ShownText, which is parsed on demand and cached. Once enabled, a text is also entered under its
 * font in a table shared by all texts, through which a rebuilt font texture or a new default font
 * reaches it. It stays there until it is destroyed or changes its font.
 */
#include "ui/text/Text.h"

#include <unordered_map>
#include <unordered_set>

#include "base/Format.h"
#include "engine/FieldVisitor.h"
#include "ui/canvas/Canvas.h"
#include "ui/graphics/UIData.h"
#include "ui/graphics/UIDefaults.h"
#include "ui/text/LetterCorners.h"

using engine::Ref;

void Text::Fields(engine::FieldVisitor& v) {
    MaskableGraphic::Fields(v);
    v("text", text);
    fontData.Fields(v);
    v("textStrId", textStrId);
    v("fontDataIndex", fontDataIndex);
    // The visitor may have written a new string.
    OutdateShownText();
}

void Text::ReadData(UIData& table) {
    MaskableGraphic::ReadData(table);
    // StoreText marks nothing dirty, unlike SetText, but it does outdate the parsed text.
    StoreText(table.GetString(textStrId));
    fontData = table.GetFontData(fontDataIndex);
}

// ---- which text shows which font ----------------------------------------------------------------

namespace {

// One subscription to a font serves all its texts. Those without any font are known, too.
struct Followers {
    // Kept because the same delegate is needed to unsubscribe.
    base::Delegate<void()> onRebuilt;
    std::unordered_set<Ref<Text>> texts;
};
// The null font is a key, too: SetDefaultFont finds there the texts that had no font at all.
std::unordered_map<Ref<engine::Font>, Followers> followers;
Ref<engine::Font> defaultFont;

// A copy: what is done to them may change whom they follow.
std::unordered_set<Ref<Text>> TextsWith(const Ref<engine::Font>& font) {
    const auto all = followers.find(font);
    return all == followers.end() ? std::unordered_set<Ref<Text>>() : all->second.texts;
}

}  // namespace

// Moves the text to the set of the font that it uses now. `followedFont` is optional because
// following the null font differs from not following yet. The first text of a real font subscribes
// to it.
void Text::FollowFont() {
    const Ref<engine::Font> font = UsedFont();
    if (followedFont == font) return;
    UnfollowFont();
    followedFont = font;
    Followers& all = followers[font];
    if (all.texts.empty() && font) {
        all.onRebuilt = [font] {
            for (const auto& text : TextsWith(font)) text->OnFontTextureRebuilt();
        };
        font->textureRebuilt += all.onRebuilt;
    }
    all.texts.insert(this);
}

void Text::UnfollowFont() {
    if (!followedFont) return;
    // Copied, since the reset destroys the one in the member. The last text to go takes the
    // subscription and the entry with it.
    const Ref<engine::Font> font = *followedFont;
    followedFont.reset();
    const auto all = followers.find(font);
    all->second.texts.erase(this);
    if (!all->second.texts.empty()) return;
    if (font) font->textureRebuilt -= all->second.onRebuilt;
    followers.erase(all);
}

// Hidden ones, too: they keep their mesh.
void Text::OnFontTextureRebuilt() {
    // The text whose own layout made the font rebuild skips this, or it would mark the mesh dirty
    // that it is just making. The font's other texts are marked.
    if (!isGenerating) SetVerticesDirty(GraphicDirtyType::fontData);
}

const Ref<engine::Font>& FontData::DefaultFont() { return defaultFont; }

void FontData::SetDefaultFont(const Ref<engine::Font>& font) {
    // The new default is in place before the loop, so FollowFont already sees it; the walk is over
    // the followers of the old one. Some of those have that font as their own and stay.
    for (const auto& text : TextsWith(std::exchange(defaultFont, font))) {
        if (text->Font()) continue;
        text->FollowFont();
        text->SetAllDirty(Graphic::GraphicDirtyType::fontData);
    }
}

void Text::OnEnable() {
    MaskableGraphic::OnEnable();
    FollowFont();
}
void Text::OnDestroy() {
    // Without this the shared table would go on holding a destroyed text.
    UnfollowFont();
    MaskableGraphic::OnDestroy();
}

void Text::OnCanvasHierarchyChanged() {
    MaskableGraphic::OnCanvasHierarchyChanged();
    // The letters were laid out for a certain scale, so a move between canvases of equal scale
    // costs nothing.
    if (!m_MeshCalced || !IsActiveAndEnabled() || generatedAt == PixelsPerUnit()) return;
    SetVerticesDirty(GraphicDirtyType::fontData);
    SetLayoutDirty();
}

// ---- what it says -------------------------------------------------------------------------------

const std::string& Text::GetText() {
    TryReadData();
    return text;
}
void Text::SetText(const std::string& value) {
    // GetText also gets the data read before the new value is stored; a later ReadData would
    // overwrite it.
    if (GetText() == value) return;
    StoreText(value);
    SetVerticesDirty(GraphicDirtyType::text);
    SetLayoutDirty();
}
void Text::StoreText(std::string value) {
    text = std::move(value);
    OutdateShownText();
}
const std::u16string& Text::ShownText() {
    // Comes before the test of the flag, because reading the data may set it.
    const std::string& written = GetText();
    const int32_t font = UsedFont().InstanceId();  // it decides where lines end
    if (!isShownTextStale && parsedFor == font) return shownText;
    isShownTextStale = false;
    parsedFor = font;
    shownText = Parse(base::ToUtf16(written));
    return shownText;
}

const FontData& Text::GetFontData() {
    TryReadData();
    return fontData;
}
void Text::SetFont(const Ref<engine::Font>& value) {
    if (Font() == value) return;
    fontData.font = value;
    // A text not yet enabled follows no font; OnEnable will see to that.
    if (followedFont) FollowFont();
    SetAllDirty(GraphicDirtyType::fontData);
}

// ---- how it is drawn ----------------------------------------------------------------------------

Ref<engine::Material> Text::DefaultMaterial() const { return UIDefaults::Material(UIDefaults::WhiteFont); }

Ref<engine::Texture> Text::MainTexture() {
    const auto& font = UsedFont();
    return font ? font->MainTexture() : nullptr;
}

float Text::PixelsPerUnit() {
    const auto canvas = GetCanvas();
    return canvas ? canvas->RootCanvas()->ScaleFactor() : 1;
}

engine::Vector2 Text::Extents() const {
    const engine::Rect area = GetPixelAdjustedRect();
    return {area.width, area.height};
}

engine::TextGenerationSettings Text::GetGenerationSettings(engine::Vector2 extents) {
    auto settings = GetFontData().GetGenerationSettings(extents, PixelsPerUnit());
    settings.color = Color();
    if (const engine::RectTransform* place = Transform().AsRect()) settings.pivot = place->Pivot();
    return settings;
}

bool Text::IsNeedRecalcMesh() const {
    return MaskableGraphic::IsNeedRecalcMesh() ||
           m_VertexDirtyFlag & (Bit(GraphicDirtyType::text) | Bit(GraphicDirtyType::fontData));
}

// The letters that it asks the font for may have the font's picture made anew.
bool Text::Generate(const engine::TextGenerationSettings& settings) {
    isGenerating = true;
    // Noted for OnCanvasHierarchyChanged, which compares it with the canvas's scale.
    generatedAt = settings.scaleFactor;
    const bool isGenerated = generator.Populate(ShownText(), settings);
    isGenerating = false;
    return isGenerated;
}

void Text::OnPopulateMesh(VertexBuilder& builder) {
    const auto settings = GetGenerationSettings(Extents());
    if (!Generate(settings)) return;
    // The generator works in pixels: at a scale of 2, a letter's left edge at 30 becomes 15 units.
    for (const auto& letter : generator.Quads())
        SetLetterCorners(builder.AddUIVertexQuadPosColorUV0(), letter, 1 / settings.scaleFactor);
}

// ---- the room that it would like ----------------------------------------------------------------

float Text::MeasureHeight(std::u16string_view shown, float width) {
    const auto settings = GetGenerationSettings({width, 0});
    return generator.GetPreferredHeight(shown, settings) / settings.scaleFactor;
}

float Text::PreferredWidth() {
    const auto settings = GetGenerationSettings({});
    return generator.GetPreferredWidth(ShownText(), settings) / settings.scaleFactor;
}
// Depends on the rectangle's present width, so the width has to be settled before the height is
// asked for.
float Text::PreferredHeight() { return MeasureHeight(ShownText(), Extents().x); }

LayoutSize Text::GetLayoutSize(int axis) {
    // A minimum of 0 lets the layout shrink the text below what it would like.
    return {.min = 0, .preferred = axis ? PreferredHeight() : PreferredWidth()};
}
