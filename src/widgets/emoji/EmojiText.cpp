/*
 * Drives a text whose markup is read by EmojiTextUtil. Parse turns what was written into the
 * letters shown and files what it finds under emojiHandleID; drawing and link lookup later ask by
 * that handle, so the text has to be parsed before them. Each change of the layout fits the
 * rectangle to the shown letters again. Links are hit through mesh.buttonBuilder, which is emptied
 * at the start of each drawing, so hits go by the text as last drawn.
 */
#include "widgets/emoji/EmojiText.h"

#include "engine/FieldVisitor.h"
#include "ui/canvas/RectTransformUtility.h"
#include "ui/layout/LayoutMgr.h"
#include "ui/layout/LayoutUtility.h"

namespace EmojiTextSpace {

using engine::Ref;
using engine::Vector2;

EmojiText::~EmojiText() {
    // At -1 no text was ever parsed, and there is no handle to give back.
    if (emojiHandleID != -1) EmojiTextUtil::ReleaseEmojiTextHandle(emojiHandleID);
}

void EmojiText::Fields(engine::FieldVisitor& v) {
    Text::Fields(v);
    v("workingRowWidth", workingRowWidth);
    v("minRowWidth", minRowWidth);
    v("maxHeight", maxHeight);
    v("padding", padding);
    v("notChangeHeight", notChangeHeight);
    v("iconScale", iconScale);
    v("bigIconScale", bigIconScale);
    v("longIconScale", longIconScale);
    v("buttonScale", buttonScale);
    v("lineMode", look.lineMode);
    v("lineScale", look.lineScale);
    v("lineOffset", look.lineOffset);
    v("textOffect", look.textOffect);
    v("textOffect_line", look.textOffect_line);
}

// ---- its life -----------------------------------------------------------------------------------

void EmojiText::Awake() { EmojiTexts::AddEmojiText(this); }
void EmojiText::OnEnable() {
    Text::OnEnable();  // marks the layout, and so fits the rectangle
    if (HasEmoji()) EmojiTexts::TryLoadEmojiTexture();
}
void EmojiText::OnDestroy() {
    EmojiTexts::RemoveEmojiText(this);
    Clear();
    Text::OnDestroy();
}

// ---- what it says -------------------------------------------------------------------------------

void EmojiText::SetText(const std::string& value) {
    if (value != GetText()) return Text::SetText(value);
    // The same text again needs no work, unless it is empty: Clear empties the stored text without
    // marking anything, so the old letters may still be on screen.
    if (!value.empty()) return;
    SetVerticesDirty(GraphicDirtyType::text);  // it may have been cleared
    SetLayoutDirty();
}

// Link areas and listeners go at once, so letters that are still drawn no longer react to clicks.
void EmojiText::Clear() {
    StoreText({});
    mesh.buttonBuilder.Clear();
    callBackDir.clear();
}

void EmojiText::ForceSetAllDirty() {
    OutdateShownText();
    SetAllDirty(GraphicDirtyType::text);
}

std::u16string EmojiText::Parse(std::u16string written) {
    // One handle serves all texts of this component, one after the other.
    if (emojiHandleID == -1) emojiHandleID = EmojiTextUtil::AllocEmojiTextHandle();
    const EmojiTextSetting setting{.fontSize = GetFontData().fontSize,
                                   .emojiScale = iconScale,
                                   .bigEmojiScale = bigIconScale,
                                   .longEmojiScale = longIconScale,
                                   .workingRowWidth = workingRowWidth,
                                   .textGenerator = &generator,
                                   .generationSettings = GetGenerationSettings({})};
    std::u16string shown = EmojiTextUtil::ParseText(written, setting, emojiHandleID);
    // A text parsed while inactive doesn't load the texture here; OnEnable makes up for it.
    if (IsActiveAndEnabled() && EmojiTextUtil::HasEmoji(emojiHandleID)) EmojiTexts::TryLoadEmojiTexture();
    return shown;
}

bool EmojiText::HasEmoji() {
    // The result is dropped: the call is there for its effect, so that the handle answers for the
    // current text.
    ShownText();
    return EmojiTextUtil::HasEmoji(emojiHandleID);
}

// ---- its rectangle ------------------------------------------------------------------------------

void EmojiText::SetLayoutDirty() {
    Text::SetLayoutDirty();
    CalculateRect();
}

// With notChangeHeight the size tags are left out of the measuring and no spare unit is added. For
// a padding of 4, letters measured at 40 give 45; if they measure 30 without the tags, that mode
// gives 34.
float EmojiText::HeightFor(float width) {
    const std::u16string& shown = ShownText();
    return padding.y + (notChangeHeight ? MeasureHeight(EmojiTextUtil::WithoutSizeTags(shown), width)
                                        : MeasureHeight(shown, width) + 1);
}
void EmojiText::CalculateRect() {
    engine::RectTransform* place = Transform().AsRect();
    if (!place) return;
    // The preferred width is held between minRowWidth and workingRowWidth, then padding and one
    // spare unit are added. With limits of 20 and 200 and no padding, 12 gives 21, 90 gives 91 and
    // 350 gives 201.
    const float preferred = PreferredWidth();
    const float width =
        padding.x + (preferred < minRowWidth ? minRowWidth : std::min(preferred, workingRowWidth)) + 1;
    const float full = HeightFor(width);
    const Vector2 now = Extents();
    if (now.x != width || now.y != full)
        place->SetSizeDelta({width, maxHeight > 0 ? std::min(full, maxHeight) : full});
}
// A layout that decides on the width alone leaves the height to the text, whose lines now end elsewhere.
void EmojiText::OnRectTransformDimensionsChange() {
    Text::OnRectTransformDimensionsChange();
    engine::RectTransform* place = Transform().AsRect();
    if (!LayoutMgr::isTellingSizes || !LayoutUtility::IsDriven(*place, 0) ||
        LayoutUtility::IsDriven(*place, 1))
        return;
    // The width is taken as given. With a maxHeight of 100 a full height of 130 becomes 100; with
    // -1 it stays 130.
    const float full = HeightFor(Extents().x), height = maxHeight > 0 ? std::min(full, maxHeight) : full;
    if (Extents().y == height) return;
    place->SetSize({Extents().x, height});
    LayoutMgr::SetDirty(*this);
}

float EmojiText::PreferredHeight() {
    const float height = Text::PreferredHeight();
    return maxHeight > 0 ? std::min(height, maxHeight) : height;
}

void EmojiText::SetNotChangeHeight(bool value) {
    if (std::exchange(notChangeHeight, value) != value) CalculateRect();
}

// ---- how it is drawn ----------------------------------------------------------------------------

Ref<engine::Material> EmojiText::DefaultMaterial() const {
    const auto& material = EmojiTexts::EmojiMaterial();
    return material ? material : Text::DefaultMaterial();
}

// Negative values are raised to 0 before the comparison, so -1 on a field that holds 0 redraws
// nothing.
void EmojiText::SetMeasure(float& field, float value) {
    value = std::max(value, 0.0f);
    if (std::exchange(field, value) != value) SetVerticesDirty();
}

// The quads are in scaled units, hence the division: a left edge of 10 at a scale of 2 is 5.
// Without a canvas or letters the offset is zero.
Vector2 EmojiText::ToWholePixel(float scaleFactor) {
    const auto canvas = GetCanvas();
    if (!canvas || generator.Quads().empty()) return {};
    const auto& first = generator.Quads().front();
    return canvas->ToWholePixel(Transform(), Vector2{first.left, first.top} * (1 / scaleFactor));
}

void EmojiText::OnPopulateMesh(VertexBuilder& builder) {
    const auto settings = GetGenerationSettings(Extents());
    // Emptied before Generate, so that a failed one leaves no link areas of the former text
    // behind.
    mesh.buttonBuilder.Clear();
    if (!Generate(settings)) return;
    is_textOffect = HasEmoji();
    // Any offset other than zero takes the plain path, which receives neither the handle nor the
    // look.
    if (const Vector2 offset = ToWholePixel(settings.scaleFactor); offset != Vector2{})
        return mesh.BuildPlain(generator, settings.scaleFactor, offset, builder);
    mesh.Build(generator, settings, emojiHandleID, look, EmojiTexts::HasTexture(), builder);
}

// ---- its links ----------------------------------------------------------------------------------

void EmojiText::AddClickListener(const Callback_float_float& action, int32_t index) {
    // Each link number has one listener; a second one replaces the first.
    callBackDir[index] = action;
}

// Takes the point from the screen through the root canvas's camera into the rectangle's own space,
// where the link areas are tested. An early return leaves index as it was, while a miss in the
// builder sets it to -1, so callers should go by the result.
bool EmojiText::IsClickButton(Vector2 screenPoint, int32_t& index) {
    const engine::RectTransform* place = Transform().AsRect();
    const auto canvas = GetCanvas() ? GetCanvas()->RootCanvas() : nullptr;
    if (!place || !canvas || !canvas->WorldCamera()) return false;
    const auto world = RectTransformUtility::ScreenPointToWorldPoint(*place, screenPoint, canvas);
    if (!world) return false;
    const engine::Vector3 local = place->InverseTransformPoint(*world);
    return mesh.buttonBuilder.IsClickButton(local.x, local.y, buttonScale.x, buttonScale.y, index);
}

bool EmojiText::Raycast(Vector2 screenPoint, const Ref<engine::Camera>& camera) {
    int32_t index = -1;
    return Text::Raycast(screenPoint, camera) && IsClickButton(screenPoint, index);
}

// Texts that are reused have the same numbers for other links.
std::optional<EmojiText::Link> EmojiText::LinkAt(Vector2 screenPoint) {
    Link link;
    if (!IsClickButton(screenPoint, link.index)) return std::nullopt;
    // The letters become part of the comparison: link 1 reading "Yes" and a later link 1 reading
    // "No" are different links.
    const std::u16string& shown = ShownText();
    for (int32_t place = 0, index = -1; place < int32_t(shown.size()); ++place)
        if (EmojiTextUtil::TryGetButtonIndex(emojiHandleID, place, index) && index == link.index)
            link.letters += shown[size_t(place)];
    return link;
}

void EmojiText::OnPointerDown(const PointerEvent& eventData) {
    // Replaces the finger's former press. A press beside all links is stored as an empty link,
    // which equals none that is found later and so stops the click as well.
    presses[eventData->pointerId] = {eventData->clickTime, LinkAt(eventData->pressPosition)};
}
void EmojiText::OnPointerClick(const PointerEvent& eventData) {
    if (eventData->button != PointerEventData::InputButton::Left) return;
    // Looks at the place of the press, not of the release, but in the text as it is now.
    const auto link = LinkAt(eventData->pressPosition);
    if (!link) return;
    // The text may have moved on under the finger. What hands on a click needn't hand on its press.
    const auto press = presses.find(eventData->pointerId);
    // Only a press with the same clickTime belongs to this click. If there is none, or just an
    // older one, the click goes through unchecked.
    if (press != presses.end() && press->second.time == eventData->clickTime && press->second.link != link)
        return;
    const auto found = callBackDir.find(link->index);
    if (found == callBackDir.end()) return;
    const Callback_float_float action = found->second;  // it may clear or destroy the text
    engine::Guarded([&] { action(eventData->pressPosition.x, eventData->pressPosition.y); });
}

}  // namespace EmojiTextSpace
