/*
 * Turns a signal into calls: Receive collects the listeners of the matching reactions and runs
 * them together. Those of the template pass through Fields; the added functions don't.
 */
#include "engine/SignalReceiver.h"

#include <stdexcept>

#include "engine/FieldVisitor.h"
#include "engine/Log.h"

namespace engine {

void SignalReceiver::Listener::Fields(FieldVisitor& v) {
    v("target", target);
    v("method", method);
    v("argument", argument);
}
void SignalReceiver::Listener::Call() const {
    if (target) target->CallByName(method, argument);
}
void SignalReceiver::Reaction::Fields(FieldVisitor& v) {
    v("signal", signal);
    v("listeners", listeners);
}
void SignalReceiver::Fields(FieldVisitor& v) {
    Component::Fields(v);
    v("reactions", reactions);
}

// Negative indices are caught before the cast to size_t, which would make them huge.
SignalReceiver::Reaction& SignalReceiver::At(int32_t index) {
    if (index < 0 || size_t(index) >= reactions.size())
        throw std::out_of_range(Name() + " has no signal reaction " + std::to_string(index));
    return reactions[size_t(index)];
}

void SignalReceiver::Receive(const Ref<SignalAsset>& signal) {
    if (!signal) return;
    std::vector<std::function<void()>> due;
    for (const Reaction& reaction : reactions) {
        if (reaction.signal != signal) continue;
        // Listeners are copied, so that a call which changes the reactions leaves those still due
        // intact.
        for (const Listener& listener : reaction.listeners) due.push_back([listener] { listener.Call(); });
        due.insert(due.end(), reaction.added.begin(), reaction.added.end());
    }
    RunAll(std::move(due));
}

}  // namespace engine
