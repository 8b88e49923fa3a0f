// The emoji of all texts: their table and material come with the start-up load, their large texture with the
// first text that shows one.
#pragma once

#include "engine/Archive.h"
#include "engine/Material.h"

namespace EmojiTextSpace {

// A living text, as far as this service speaks to it.
class IEmojiText {
public:
    virtual ~IEmojiText() = default;
    virtual void OnLayoutDirty() = 0;     // fits its rectangle to what it shows
    virtual void ForceSetAllDirty() = 0;  // reads and draws its text anew
};

class EmojiTexts {
public:
    static void LoadAndBuildEmojiSetting(engine::Archive& misc);  // throws on a bad table
    static void OnGameStop();

    static void TryLoadEmojiTexture();  // for whoever shows an emoji
    static bool HasTexture();
    static const engine::Ref<engine::Material>& EmojiMaterial();

    static void AddEmojiText(const engine::Ref<IEmojiText>& text);
    static void RemoveEmojiText(const engine::Ref<IEmojiText>& text);
    static void OnPixelRatioChanged();
};

}  // namespace EmojiTextSpace
