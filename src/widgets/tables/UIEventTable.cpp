/*
 * Makes one shared signal for each authored name on first use, so that those who raise and those
 * who listen meet in the same object.
 */
#include "widgets/tables/UIEventTable.h"

#include "engine/FieldVisitor.h"

namespace Kestrel {

void UIEventTable::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("events", events);
}

const UIEventTable::Signals& UIEventTable::EventTable() {
    // A name listed twice still gets one signal, as try_emplace keeps the first.
    if (eventTable.empty())
        for (const std::string& name : events) eventTable.try_emplace(name, std::make_shared<Signal>());
    return eventTable;
}
std::shared_ptr<Signal> UIEventTable::GetEventSignal(const std::string& name) {
    const auto found = EventTable().find(name);
    // An empty name counts as unknown, even if the list holds one.
    return found == eventTable.end() || name.empty() ? nullptr : found->second;
}

std::shared_ptr<SignalHandle> UIEventTable::ListenEvent(const std::string& name, SignalDelegate callback) {
    const auto signal = GetEventSignal(name);
    return signal ? signal->Add(std::move(callback)) : std::make_shared<SignalHandle>(nullptr, nullptr);
}
void UIEventTable::ClearEvent(const std::string& name) {
    if (const auto signal = GetEventSignal(name)) signal->Clear();
}
void UIEventTable::ClearAllEvents() {
    // The signals stay in the map, so pointers handed out earlier still lead to them.
    for (const auto& [name, signal] : EventTable()) signal->Clear();
}

}  // namespace Kestrel
