/*
 * Runs the listeners that the entries list for an event.
 */
#include "ui/events/EventTrigger.h"

#include "engine/FieldVisitor.h"
#include "engine/Log.h"

void EventTrigger::Entry::Fields(engine::FieldVisitor& v) {
    v("eventID", eventID);
    v("listeners", listeners);
}
void EventTrigger::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("triggers", triggers);
}

void EventTrigger::Run(EventID id) const {
    // The matching listeners are copied before the first one runs, so one that changes the
    // triggers can't upset the loops.
    std::vector<std::function<void()>> due;
    for (const Entry& entry : triggers)
        if (entry.eventID == id)
            for (const auto& listener : entry.listeners) due.push_back([listener] { listener.Call(); });
    engine::RunAll(std::move(due));
}
