/*
 * Cuts a field's text when its editing ends, so that the weights of its characters sum to no more
 * than the limit.
 */
#include "widgets/text/TextInputLimitChar.h"

#include "base/Format.h"
#include "engine/Bind.h"
#include "engine/FieldVisitor.h"
#include "engine/SceneObject.h"

void TextInputLimitChar::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("maxCharacters", maxCharacters);
}

void TextInputLimitChar::Awake() {
    textInput = Get<InputField>();
    if (!textInput) return;
    textInput->SetCharacterLimit(2 * maxCharacters);
    textInput->onEndEdit.own += engine::Bind<&TextInputLimitChar::OnValueChange>(this);
}

// A character of two units weighs 2, and stays or goes whole.
static std::u16string Limited(const std::u16string& text, float limit) {
    float weight = 0;
    for (size_t i = 0, units; i < text.size(); i += units) {
        units = base::UnitsAt(text, i);
        // With a limit of 6, nine ASCII letters weigh 5.85 and stay; a tenth makes 6.5 and is cut
        // with all after it.
        weight += units == 2 ? 2 : text[i] < 0x80 ? 0.65f : 1;
        if (weight > limit) return text.substr(0, i);
    }
    return text;
}

void TextInputLimitChar::OnEditEnd() {
    if (textInput)
        textInput->SetText(base::ToUtf8(Limited(base::ToUtf16(textInput->GetText()), float(maxCharacters))));
}
