/*
 * Keeps script values reachable from C++ by number. Two registry tables mirror each other,
 * valuesById and idsByValue, while nodes maps each number to its shared node. Reference finds or
 * creates the entry and Push fetches the value back. Letting go or disposing only queues the
 * number under the link's lock; ReleaseReferences clears the tables later, where the Lua state may
 * be touched.
 */
#include "script/ScriptRef.h"

#include <lua.hpp>

#include "script/LuaState.h"

ScriptRefNode::~ScriptRefNode() {
    std::lock_guard guard(link->lock);
    if (link->state) link->released.push_back(id);
}

bool ScriptRef::IsReleased() const { return !node || node->disposed; }
bool ScriptRef::IsStateClosed() const { return node && !node->link->state; }
LuaState* ScriptRef::State() const { return node ? node->link->state : nullptr; }
int ScriptRef::Id() const { return node ? node->id : 0; }
// The number is queued again when the node itself ends; ReleaseReferences skips the second one
// because nodes no longer has it.
void ScriptRef::Dispose() {
    if (!node || node->disposed) return;
    node->disposed = true;
    std::lock_guard guard(node->link->lock);
    if (node->link->state) node->link->released.push_back(node->id);
}

ScriptRef LuaState::Reference(lua_State* at, int index) {
    if (lua_isnoneornil(at, index)) return {};
    lua_pushvalue(at, index);
    lua_rawgeti(at, LUA_REGISTRYINDEX, idsByValue);
    lua_pushvalue(at, -2);
    lua_rawget(at, -2);
    // An unknown value reads as nil, which becomes 0 here, so no node may have the number 0.
    auto known = nodes.find(int(lua_tointeger(at, -1)));
    lua_pop(at, 1);
    // The node can be gone while its number still waits for release. The value then gets a new
    // number, and its entry in idsByValue is overwritten.
    std::shared_ptr<ScriptRefNode> node = known == nodes.end() ? nullptr : known->second.lock();
    if (!node || node->disposed) {  // what was let go of never comes back to life
        node = std::make_shared<ScriptRefNode>(link, ++lastId);
        nodes[lastId] = node;
        lua_pushvalue(at, -2);
        lua_pushinteger(at, lastId);
        lua_rawset(at, -3);
        lua_rawgeti(at, LUA_REGISTRYINDEX, valuesById);
        lua_pushvalue(at, -3);
        lua_rawseti(at, -2, lastId);
        lua_pop(at, 1);
    }
    lua_pop(at, 2);
    return ScriptRef(std::move(node));
}

void LuaState::ReleaseReferences() {
    std::vector<int> released;
    {
        // The lock is held only for the swap, so threads that let go of references don't wait for
        // the Lua work.
        std::lock_guard guard(link->lock);
        released.swap(link->released);
    }
    for (int id : released) {
        if (!nodes.erase(id)) continue;
        lua_rawgeti(L, LUA_REGISTRYINDEX, valuesById);
        lua_rawgeti(L, LUA_REGISTRYINDEX, idsByValue);
        lua_rawgeti(L, -2, id);
        lua_pushvalue(L, -1);
        lua_rawget(L, -3);
        // Say a value was let go of as 4 and referenced again as 7: idsByValue now says 7 and must
        // stay, and only entry 4 of valuesById is cleared.
        bool isLatest = lua_tointeger(L, -1) == id;  // else the value was taken up again meanwhile
        lua_pop(L, 1);
        if (isLatest) {
            lua_pushnil(L);
            lua_rawset(L, -3);
        } else {
            lua_pop(L, 1);
        }
        lua_pushnil(L);
        lua_rawseti(L, -3, id);
        lua_pop(L, 2);
    }
}

void LuaState::Push(lua_State* to, const ScriptRef& ref) {
    // A number means nothing in another state's tables, so a foreign reference becomes nil. `to`
    // may be any coroutine of this state, since they share one registry.
    if (ref.IsReleased() || ref.State() != this) return lua_pushnil(to);
    lua_rawgeti(to, LUA_REGISTRYINDEX, valuesById);
    lua_rawgeti(to, -1, ref.Id());
    lua_remove(to, -2);
}
