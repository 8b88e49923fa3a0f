// A text with emoji, links, underlined and flashing letters, written in markup. Its rectangle fits what it
// shows.
#pragma once

#include <map>

#include "script/CallbackTypes.h"
#include "ui/events/Handlers.h"
#include "ui/text/Text.h"
#include "widgets/emoji/EmojiTextMesh.h"
#include "widgets/emoji/EmojiTexts.h"

namespace EmojiTextSpace {

class EmojiText final : public Text,
                        public IEmojiText,
                        public IPointerDownHandler,
                        public IPointerUpHandler,
                        public IPointerClickHandler {
    TYPED(EmojiText, Text, "EmojiTextSpace.EmojiText")

    ~EmojiText() override;
    void Fields(engine::FieldVisitor& v) override;
    void Awake() override;
    void OnEnable() override;
    void OnDestroy() override;
    engine::Ref<engine::Material> DefaultMaterial() const override;
    void OnPopulateMesh(VertexBuilder& builder) override;
    void SetLayoutDirty() override;
    void OnRectTransformDimensionsChange() override;
    float PreferredHeight() override;

    void SetText(const std::string& value) override;
    void Clear();  // what is drawn stays until the next change
    void OnLayoutDirty() override { CalculateRect(); }
    void ForceSetAllDirty() override;
    bool HasEmoji();
    engine::Vector2 GetRectSize() const { return Extents(); }
    const EmojiTextMesh& Mesh() const { return mesh; }

    // Gets the place that was pressed, in pixels.
    void AddClickListener(const Callback_float_float& action, int32_t index);
    void RemoveClickListener(int32_t index) { callBackDir.erase(index); }
    // Only its links catch rays.
    bool Raycast(engine::Vector2 screenPoint, const engine::Ref<engine::Camera>& camera) override;
    // Whoever handles the press gets the click.
    void OnPointerDown(const PointerEvent& eventData) override;
    void OnPointerUp(const PointerEvent&) override {}
    void OnPointerClick(const PointerEvent& eventData) override;

    // Sizes of emoji, of that of the letters; from the next text on.
    float IconScale() const { return iconScale; }
    void SetIconScale(float value) { SetMeasure(iconScale, value); }
    float TextOffect() const { return look.textOffect; }
    void SetTextOffect(float value) { SetMeasure(look.textOffect, value); }
    float TextOffect_line() const { return look.textOffect_line; }
    void SetTextOffect_line(float value) { look.textOffect_line = std::max(value, 0.0f); }
    bool NotChangeHeight() const { return notChangeHeight; }
    void SetNotChangeHeight(bool value);

    bool is_textOffect = false;  // the drawn text holds an emoji

protected:
    std::u16string Parse(std::u16string written) override;

private:
    void SetMeasure(float& field, float value);
    void CalculateRect();
    engine::Vector2 ToWholePixel(float scaleFactor);  // from its first letter
    float HeightFor(float width);                     // of its rectangle, before it is limited
    bool IsClickButton(engine::Vector2 screenPoint, int32_t& index);

    struct Link {
        int32_t index = -1;
        std::u16string letters;
        bool operator==(const Link&) const = default;
    };
    std::optional<Link> LinkAt(engine::Vector2 screenPoint);
    struct Press {
        double time = 0;
        std::optional<Link> link;
    };

    int32_t emojiHandleID = -1;  // from the first text on
    EmojiTextMesh mesh;
    std::map<int32_t, Callback_float_float> callBackDir;
    std::map<int32_t, Press> presses;  // the last one of each finger

    float workingRowWidth = 200, minRowWidth = 20;  // the rectangle's limits
    float maxHeight = -1;                           // 0 and less: none
    engine::Vector2 padding;
    bool notChangeHeight = false;  // its height is that of the plain letters
    float iconScale = 1, bigIconScale = 1, longIconScale = 1;
    EmojiTextLook look;
    engine::Vector2 buttonScale{1, 1};
};

}  // namespace EmojiTextSpace
