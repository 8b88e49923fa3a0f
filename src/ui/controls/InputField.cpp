/*
 * Keeps a text within a limit and shows it, or a placeholder while it is empty. Being selected
 * gives it focus if it can be used; submitting gives up the selection, and losing that ends the
 * edit. EndEdit can be reached from OnDisable and from a deselection, but reports only while there
 * is focus to give up.
 */
#include "ui/controls/InputField.h"

#include "base/Format.h"
#include "engine/FieldVisitor.h"
#include "ui/events/EventSystem.h"
#include "ui/text/Text.h"

void InputField::Fields(engine::FieldVisitor& v) {
    Selectable::Fields(v);
    v("text", text);
    v("characterLimit", characterLimit);
    v("textComponent", textComponent);
    v("placeholder", placeholder);
}

void InputField::OnEnable() {
    Selectable::OnEnable();
    Show();
}
void InputField::OnDisable() {
    EndEdit();
    Selectable::OnDisable();
}
void InputField::OnSelect(const UIEvent& eventData) {
    Selectable::OnSelect(eventData);
    isFocused = IsInteractable();
}
void InputField::OnDeselect(const UIEvent& eventData) {
    Selectable::OnDeselect(eventData);
    EndEdit();
}
void InputField::OnSubmit(const UIEvent&) {
    if (isFocused) EventSystem::SetSelectedObject(nullptr);
}
void InputField::EndEdit() {
    if (!std::exchange(isFocused, false)) return;
    // Copied first, so that own listeners can't change which scripts are told; the text is read
    // anew for them.
    const base::Event<EventAction_string> scripts = onEndEdit;
    onEndEdit.own.Raise(std::string(text));  // they may change it
    scripts.Raise(std::string(text));
}

// A character of two units stays or goes whole.
static std::string Limited(const std::string& text, int32_t limit) {
    if (limit <= 0 || base::Utf16Length(text) <= limit) return text;
    std::u16string units = base::ToUtf16(text).substr(0, size_t(limit));
    // With a limit of 3, two letters and a pair are cut within the pair; its lone first half goes,
    // leaving the two letters.
    if ((units.back() & 0xFC00) == 0xD800) units.pop_back();
    return base::ToUtf8(units);
}
void InputField::SetText(const std::string& value) {
    std::string limited = Limited(value, characterLimit);
    // Compared after the cut, so adding to a full text raises nothing.
    if (text == limited) return;
    text = limited;
    Show();
    onValueChanged.Raise(limited);
}
void InputField::SetCharacterLimit(int32_t value) {
    characterLimit = value;
    SetText(std::string(text));
}
void InputField::Show() {
    if (textComponent) textComponent->SetText(text);
    if (placeholder) placeholder->SetEnabled(text.empty());
}
