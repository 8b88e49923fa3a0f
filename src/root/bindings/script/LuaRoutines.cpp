#include "script/LuaRoutines.h"

#include "engine/AsyncOperation.h"
#include "engine/Engine.h"
#include "script/Binding.h"
#include "script/CallbackTypes.h"

static engine::Ref<engine::Component> routineHost;

template <class Wait>
static engine::Routine After(Wait wait, Callback resume) {
    co_await wait;
    resume();
}

static void Start(engine::Routine routine) {
    if (!routineHost) throw script::MissingObject();
    routineHost->StartRoutine(std::move(routine));
}
static void AfterSeconds(float seconds, const Callback& resume) {
    Start(After(engine::Seconds{seconds}, resume));
}
static void AtNextFrame(const Callback& resume) { Start(After(engine::NextFrame{}, resume)); }
static void AtEndOfFrame(const Callback& resume) { Start(After(engine::EndOfFrame{}, resume)); }
static void WhenDone(const std::shared_ptr<engine::AsyncOperation>& operation, const Callback& resume) {
    Start(After(engine::Until{[operation] { return !operation || operation->IsDone(); }}, resume));
}

void LuaRoutines::Register(LuaState& state, const engine::Ref<engine::Component>& host) {
    routineHost = host;
    script::ClassTree tree(state);
    tree.Module("", [&] {
        tree.Library("LuaRoutines")
            .Fn<&AfterSeconds>("AfterSeconds")
            .Fn<&AtNextFrame>("AtNextFrame")
            .Fn<&AtEndOfFrame>("AtEndOfFrame")
            .Fn<&WhenDone>("WhenDone");
    });
}
