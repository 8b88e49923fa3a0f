/*
 * Binds the emoji text control: its text, icon scale, offsets, measured sizes and click listeners.
 * The quoted names keep their unusual spellings, since scripts look members up by them;
 * Is_textOffect differs from its field in the first letter.
 */
#include "widgets/emoji/EmojiText.h"

#include "script/Binding.h"

void BindEmojiText(script::ClassTree& tree) {
    using T = EmojiTextSpace::EmojiText;
    tree.Class<T>()
        .Fn<&T::Clear>("Clear")
        .Fn<&T::GetRectSize>("GetRectSize")
        .Fn<&T::AddClickListener>("AddClickListener")
        .Fn<&T::HasEmoji>("HasEmoji")
        .Get<&T::PreferredWidth>("preferredWidth")
        .Get<&T::PreferredHeight>("preferredHeight")
        .Property<&T::IconScale, &T::SetIconScale>("IconScale")
        .Property<&T::TextOffect, &T::SetTextOffect>("TextOffect")
        .Property<&T::TextOffect_line, &T::SetTextOffect_line>("TextOffect_line")
        .Property<&T::NotChangeHeight, &T::SetNotChangeHeight>("NotChangeHeight")
        .Var<&T::is_textOffect>("Is_textOffect")
        .Property<&T::GetText, &T::SetText>("text");
}
