/*
 * Forwards the frame steps of a component to script tables and functions. SetState has to come
 * before Start, which looks up the three beats; without an open state the steps do nothing.
 * LuaUpdate lets the state release objects between the update beat and GameUpdate.
 */
#include "script/LuaLooper.h"

#include "base/Format.h"
#include "engine/Engine.h"
#include "script/ScriptCall.h"

bool LuaLooper::IsOpen() const { return luaState && !luaState->IsClosed(); }

ScriptRef LuaLooper::Beat(const char* name) {
    lua_State* L = luaState->L;
    lua_getglobal(L, name);
    bool found = lua_istable(L, -1);
    ScriptRef beat = found ? luaState->Reference(L, -1) : ScriptRef();
    lua_pop(L, 1);
    if (!found) throw ScriptError(base::Format("Lua table {0} not exists", name));
    return beat;
}

void LuaLooper::Start() {
    if (!IsOpen()) return;
    try {
        updateEvent = Beat("UpdateBeat");
        lateUpdateEvent = Beat("LateUpdateBeat");
        fixedUpdateEvent = Beat("FixedUpdateBeat");
    } catch (const ScriptError&) {
        // One missing beat is enough to give up the component, and the caller still gets the
        // error.
        engine::Destroy(this);
        throw;
    }
    // Unlike a beat, a missing GameUpdate neither throws nor is logged; the reference stays empty.
    luaUpdate = luaState->GetFunction("GameUpdate", false);
}

void LuaLooper::LuaUpdate() {
    if (!IsOpen()) return;
    // OnDestroy clears luaState, so Collect below has to go through this copy.
    const std::shared_ptr<LuaState> state = luaState;  // a listener may destroy this component
    const engine::Time& time = engine::Current().time;
    script::Invoke(updateEvent, time.delta, time.unscaledDelta);
    state->Collect();
    script::Invoke(luaUpdate);
}

void LuaLooper::LateUpdate() {
    if (IsOpen()) script::Invoke(lateUpdateEvent);
}

void LuaLooper::FixedUpdate() {
    if (IsOpen()) script::Invoke(fixedUpdateEvent, engine::Current().time.fixedDelta);
}

void LuaLooper::OnDestroy() {
    for (ScriptRef* beat : {&updateEvent, &lateUpdateEvent, &fixedUpdateEvent}) beat->Dispose();
    luaState = nullptr;
}
