/*
 * Runs coroutines that wait by leaving a condition in their promise. Each co_await stores what to
 * wait for and suspends; Step later asks the condition and resumes those that are ready. Start
 * runs a routine at once up to its first wait. Stopping destroys the coroutine's frame, except
 * while the routine is running, when Resume does it afterwards.
 */
#include "engine/Routine.h"

#include <algorithm>

#include "engine/Engine.h"
#include "engine/Http.h"

namespace engine {

void Routine::promise_type::unhandled_exception() {
    try {
        throw;
    } catch (const std::exception& e) {
        LogException(e.what());
    }
}

std::suspend_always Routine::promise_type::WaitFor(std::function<bool()> condition) {
    ready = std::move(condition);
    atEndOfFrame = false;
    return {};
}
std::suspend_always Routine::promise_type::await_transform(EndOfFrame) {
    ready = nullptr;
    atEndOfFrame = true;
    return {};
}
std::suspend_always Routine::promise_type::await_transform(Seconds wait) {
    // The due time is fixed when the wait begins, in scaled time.
    return WaitFor([due = Current().time.scaled + wait.count] { return Current().time.scaled >= due; });
}
std::suspend_always Routine::promise_type::await_transform(const RoutineHandle& other) {
    // No routine at all counts as finished, so waiting for a null handle ends at the next step.
    return WaitFor([other] { return !other || other->IsDone(); });
}

std::suspend_always Routine::promise_type::await_transform(const Fetch& request) {
    return WaitFor([transfer = request.transfer] { return transfer->IsDone(); });
}

RoutineHandle Routines::Start(Routine routine, const Ref<Component>& host) {
    auto state = std::make_shared<RoutineState>(std::move(routine), host);
    states.push_back(state);
    Resume(state);
    return state;
}

void Routines::Resume(const RoutineHandle& state) {
    auto coroutine = state->routine.handle;
    const auto& ready = coroutine.promise().ready;
    state->running = true;  // the condition may stop the routine, too
    // A condition that throws leaves `failed` set, which ends the routine instead of asking again
    // every frame.
    bool goesOn = false, failed = true;
    Guarded([&] {
        goesOn = !ready || ready();
        failed = false;
    });
    if (failed) state->done = true;
    if (goesOn && !state->done) coroutine.resume();
    state->running = false;
    if (state->done || coroutine.done()) {
        state->done = true;
        // Assigning an empty routine destroys the old frame and with it the parameters and locals
        // it owns.
        state->routine = Routine({});
    }
}

void Routines::Stop(const RoutineHandle& state) {
    if (!state || state->done) return;
    state->done = true;
    if (!state->running) state->routine = Routine({});  // a running one goes as soon as it suspends
}

void Routines::StopAll(const Component& host) {
    for (size_t i = 0; i < states.size(); ++i)
        if (states[i]->host.InstanceId() == host.InstanceId()) Stop(RoutineHandle(states[i]));
}

void Routines::Step(bool endOfFrame) {
    size_t count = states.size();  // what starts meanwhile has had its step
    for (size_t i = 0; i < count; ++i) {
        // A copy, because a routine started during Resume may make the vector move its elements.
        RoutineHandle state = states[i];
        if (state->done || state->running) continue;
        if (state->routine.handle.promise().atEndOfFrame == endOfFrame) Resume(state);
    }
    std::erase_if(states, [](const RoutineHandle& state) { return state->done && !state->running; });
}

}  // namespace engine
