// A bound member beside a hand-written C function that makes the same checks.
#include <benchmark/benchmark.h>

#include "engine/Engine.h"
#include "script/Binding.h"

struct Mover : base::Typed {
    TYPED(Mover, base::Typed, "Mover")
    float at = 0;
    float Step(Mover* other, int32_t count, float by) { return at = other->at + float(count) * by; }
};

// luaL_error doesn't return, so the cast is reached only with an object that isn't null and whose
// type is Mover.
static Mover* MoverAt(lua_State* L, int i) {
    ScriptInstance* instance = InstanceAt(L, i);
    base::Typed* object = instance ? instance->Get() : nullptr;
    if (!object || !object->Type().Is(Mover::Info)) luaL_error(L, "Mover expected");
    return static_cast<Mover*>(object);
}
static int StepByHand(lua_State* L) {
    if (lua_gettop(L) != 4) return luaL_error(L, "4 arguments expected");
    Mover *self = MoverAt(L, 1), *other = MoverAt(L, 2);
    // lua_type is strict: a string such as "5" is refused, where lua_isnumber would accept it.
    if (lua_type(L, 3) != LUA_TNUMBER || lua_type(L, 4) != LUA_TNUMBER)
        return luaL_error(L, "number expected");
    // Through int64_t a number too big for int32_t wraps instead of being undefined: 3000000000
    // becomes -1294967296.
    lua_pushnumber(L, self->Step(other, int32_t(int64_t(lua_tonumber(L, 3))), float(lua_tonumber(L, 4))));
    return 1;
}

static void Run(benchmark::State& run, const char* call) {
    engine::Engine engine({std::filesystem::temp_directory_path(), std::filesystem::temp_directory_path()});
    engine.log.enabled = false;
    LuaState state;
    state.BeginModule("");
    {
        script::ClassTree tree(state);
        tree.Class<Mover>("Mover").Fn<&Mover::Step>("Step").Ctor<[] { return std::make_shared<Mover>(); }>();
    }
    state.RegFunction("StepByHand", StepByHand);
    state.EndModule();
    // The functions and both movers are fetched once and kept as upvalues, so the timed loop looks
    // nothing up by name. b stays at 0, so the last call sets a to 1000 * 0.5 = 500.
    std::string chunk =
        "local a, b, bound, byHand = Mover.New(), Mover.New(), Mover.Step, StepByHand\n"
        "return function() for i = 1, 1000 do " +
        std::string(call) + "(a, b, i, 0.5) end end";
    if (luaL_loadstring(state.L, chunk.c_str()) || lua_pcall(state.L, 0, 1, 0))
        return run.SkipWithError("script");
    for (auto _ : run) {
        // lua_call pops the function, so a copy is pushed and the original stays for the next
        // round.
        lua_pushvalue(state.L, -1);
        lua_call(state.L, 0, 0);
    }
    run.SetItemsProcessed(run.iterations() * 1000);
}
BENCHMARK_CAPTURE(Run, bound, "bound");
BENCHMARK_CAPTURE(Run, byHand, "byHand");
