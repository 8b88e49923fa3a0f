/*
 * Carries the use of a control to the named signals of its panel. On Awake a binding finds its
 * table, unless one is assigned. Later a pointer, value or key event hands an authored name to
 * Raise, which looks up the signal and invokes it. Without a table or a known name nothing
 * happens. Value bindings are hooked to their control only while enabled.
 */
#include "widgets/tables/UIEventBind.h"

#include <algorithm>

#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "engine/Input.h"

namespace Kestrel {

void UIEventBind::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("eventTable", eventTable);
}
void UIEventBind::RefreshEventTable() {
    if (!eventTable) eventTable = Owner().GetInParents<UIEventTable>(true);
}
std::shared_ptr<Signal> UIEventBind::FindEvent(const std::string& name) const {
    return eventTable ? eventTable->GetEventSignal(name) : nullptr;
}
void UIEventBind::Raise(const std::string& name, const SignalArguments& arguments) const {
    // The local pointer keeps the signal alive during the call, even if a listener removes the
    // table.
    if (const auto signal = FindEvent(name)) signal->Invoke(arguments);
}

// ---- fingers ------------------------------------------------------------------------------------

void UIEventBindPointer::Fields(engine::FieldVisitor& v) {
    UIEventBind::Fields(v);
    v("eventName", eventName);
}
void UIEventBindPointer::Raise() const {
    const auto control = Get<Selectable>();
    // An object without a Selectable counts as usable.
    if (!control || control->Interactable()) UIEventBind::Raise(eventName);
}

void UIEventBindTouch::Fields(engine::FieldVisitor& v) {
    UIEventBind::Fields(v);
    v("downEventName", downEventName);
    v("upEventName", upEventName);
}

// ---- values -------------------------------------------------------------------------------------

void UIEventBindDropdown::Fields(engine::FieldVisitor& v) {
    UIEventBind::Fields(v);
    v("valueChangedEventName", valueChangedEventName);
}
void UIEventBindSlider::Fields(engine::FieldVisitor& v) {
    UIEventBind::Fields(v);
    // The visitor gets another key than the member's name, here and for the toggle; the dropdown
    // and the input field use the member's name.
    v("eventName", valueChangedEventName);
}
void UIEventBindToggle::Fields(engine::FieldVisitor& v) {
    UIEventBind::Fields(v);
    v("eventName", valueChangedEventName);
}
void UIEventBindInputField::Fields(engine::FieldVisitor& v) {
    UIEventBind::Fields(v);
    v("valueChangedEventName", valueChangedEventName);
    v("endEditEventName", endEditEventName);
}
void UIEventBindInputField::OnEnable() {
    // Adds the hook for changed values; without this call only the end of editing would be passed
    // on.
    UIEventBindValue::OnEnable();
    if (const auto field = Get<InputField>())
        field->onEndEdit.own += engine::Bind<&UIEventBindInputField::OnEndEdit>(this);
}
void UIEventBindInputField::OnDisable() {
    // Both hooks must go, or enabling again would add them a second time.
    UIEventBindValue::OnDisable();
    if (const auto field = Get<InputField>())
        field->onEndEdit.own -= engine::Bind<&UIEventBindInputField::OnEndEdit>(this);
}
// A limit beside the field may have cut the text that it ended with.
void UIEventBindInputField::OnEndEdit(const std::string& text) {
    const auto field = Get<InputField>();
    // The field's present text comes first; the one handed in serves only when no field is found.
    Raise(endEditEventName, {field ? field->GetText() : text});
}

// ---- keys ---------------------------------------------------------------------------------------

void UIEventBindInputFieldKey::FocusKeyEvent::Fields(engine::FieldVisitor& v) {
    v("eventName", eventName);
    v("keyCode", keyCode);
}
void UIEventBindInputFieldKey::Fields(engine::FieldVisitor& v) {
    UIEventBind::Fields(v);
    v("keyEvents", keyEvents);
}
void UIEventBindInputFieldKey::Awake() {
    // Looks for the table first, as without one each name below would count as unknown.
    UIEventBind::Awake();
    for (const FocusKeyEvent& entry : keyEvents)
        if (!FindEvent(entry.eventName)) engine::LogWarning("Can not find event: " + entry.eventName);
}
void UIEventBindInputFieldKey::Update() {
    const std::vector<int32_t>& released = engine::Current().input->releasedKeys;
    if (released.empty()) return;
    const auto field = Get<InputField>();
    if (!field || !field->IsFocused()) return;
    // Entries that share a key are all raised, in the order of the list.
    for (const FocusKeyEvent& entry : keyEvents)
        if (std::ranges::find(released, entry.keyCode) != released.end()) Raise(entry.eventName);
}

}  // namespace Kestrel
