// Resumable routines: coroutines hosted by a component and stepped once a frame.
#pragma once

#include <coroutine>
#include <functional>
#include <memory>

#include "engine/Component.h"

namespace engine {

class Fetch;

struct NextFrame {};
struct EndOfFrame {};
struct Seconds {
    float count;  // of scaled time
};
struct Until {
    std::function<bool()> condition;  // asked once a frame
};

// Parameters by value, no capturing lambdas: the frame must own what it uses.
class Routine {
public:
    struct promise_type {
        Routine get_return_object() {
            return Routine(std::coroutine_handle<promise_type>::from_promise(*this));
        }
        std::suspend_always initial_suspend() noexcept { return {}; }
        std::suspend_always final_suspend() noexcept { return {}; }
        void return_void() {}
        void unhandled_exception();  // logged; ends the routine

        std::suspend_always await_transform(NextFrame) { return WaitFor(nullptr); }
        std::suspend_always await_transform(EndOfFrame);
        std::suspend_always await_transform(Seconds wait);
        std::suspend_always await_transform(Until wait) { return WaitFor(std::move(wait.condition)); }
        std::suspend_always await_transform(const RoutineHandle& other);
        std::suspend_always await_transform(const Fetch& request);

        std::suspend_always WaitFor(std::function<bool()> condition);

        std::function<bool()> ready;  // empty: at the next step
        bool atEndOfFrame = false;
    };

    Routine(Routine&& other) noexcept : handle(std::exchange(other.handle, nullptr)) {}
    Routine& operator=(Routine other) noexcept {
        std::swap(handle, other.handle);
        return *this;
    }
    ~Routine() {
        if (handle) handle.destroy();
    }

private:
    friend class Routines;
    friend class RoutineState;
    explicit Routine(std::coroutine_handle<promise_type> h) : handle(h) {}
    std::coroutine_handle<promise_type> handle;
};

class RoutineState {
public:
    RoutineState(Routine r, const Ref<Component>& h) : routine(std::move(r)), host(h) {}
    bool IsDone() const { return done; }

private:
    friend class Routines;
    Routine routine;
    Ref<Component> host;
    bool running = false;
    bool done = false;
};

// All routines under way, stepped by the engine.
class Routines {
public:
    RoutineHandle Start(Routine routine, const Ref<Component>& host);
    void Stop(const RoutineHandle& state);
    void StopAll(const Component& host);
    void Step(bool endOfFrame);

private:
    void Resume(const RoutineHandle& state);
    std::vector<RoutineHandle> states;
};

}  // namespace engine
