/*
 * Holds the functions that Lua calls for every bound member. Each takes its ScriptMember from the
 * closure, notes the state it runs on, and goes through a function pointer to the typed code that
 * Caller or Access made. Methods first choose an overload by count and, where needed, by type.
 */
#include "script/Binding.h"

#include <fmt/format.h>

namespace script {

// Works only inside a closure that carries the bound member as its first upvalue.
static const ScriptMember& MemberAt(lua_State* L) {
    return *static_cast<const ScriptMember*>(lua_touserdata(L, lua_upvalueindex(1)));
}

// The object counts too: a method with two parameters, the last one defaulted, accepts 2 to 3.
static bool Accepts(const Overload& overload, int count) {
    return overload.least <= count && count <= overload.most;
}

// Among overloads of one count only those arguments are looked at in which they differ; a wrong one elsewhere
// fails with its own error.
static bool Fits(lua_State* L, const Member& member, const Overload& overload, int count) {
    for (int i = 0; i < count; ++i) {
        // For (object, int) and (object, string) the checks differ only at the second argument, so
        // only that one is tested.
        bool tells = member.choice == Choice::ByType;
        for (const Overload& other : member.overloads)
            tells |= Accepts(other, count) && other.checks[i] != overload.checks[i];
        if (tells && !overload.checks[i](L, i + 1)) return false;
    }
    return true;
}

// The overload for the arguments on the stack; throws when there is none.
static const Overload& Choose(lua_State* L, const Member& member, const ScriptMember& bound, int count) {
    const Overload& first = member.overloads.front();
    // A lone overload is taken by its count; wrong types then show when Caller reads the
    // arguments.
    if (member.overloads.size() == 1 && member.choice != Choice::ByType) {
        if (Accepts(first, count)) return first;
        if (first.least == first.most && member.choice == Choice::ByCount)
            throw ScriptError(fmt::format("no overload for method takes '{}' arguments", count));
    } else {
        // The first that fits wins, so the order of registration matters where several do.
        for (const Overload& overload : member.overloads)
            if (Accepts(overload, count) && Fits(L, member, overload, count)) return overload;
    }
    throw ScriptError((member.choice == Choice::Constructor ? "invalid arguments to ctor method: "
                                                            : "invalid arguments to method: ") +
                      bound.fullName);
}

int CallMember(lua_State* L) {
    return Protect(L, [L] {
        const ScriptMember& bound = MemberAt(L);
        RunningOn running(*bound.state, L);
        // Taken before anything is pushed; Caller uses it to tell which trailing parameters need
        // their defaults.
        int count = lua_gettop(L);
        const Overload& overload = Choose(L, *static_cast<const Member*>(bound.member), bound, count);
        return overload.call(L, overload.function, count);
    });
}

static int CallVariable(lua_State* L, Accessor Variable::*accessor) {
    return Protect(L, [=] {
        const ScriptMember& bound = MemberAt(L);
        RunningOn running(*bound.state, L);
        try {
            // The call pointer is set here, because ClassBuilder registers no getter or setter for
            // an empty accessor.
            const Accessor& access = static_cast<const Variable*>(bound.member)->*accessor;
            return access.call(L, access.place);
        } catch (const MissingObject&) {
            throw ScriptError(fmt::format("attempt to index {} on a nil value", bound.name));
        }
    });
}
int CallGetter(lua_State* L) { return CallVariable(L, &Variable::get); }
int CallSetter(lua_State* L) { return CallVariable(L, &Variable::set); }

void NoPlainAssignment(lua_State* L) {
    const std::string& event = MemberAt(L).fullName;
    // The type is the full name up to its last dot: "A.B.changed" gives "A.B".
    throw ScriptError(
        fmt::format("The event '{}' can only appear on the left hand side of += or -= when used outside "
                    "of the type '{}'",
                    event, event.substr(0, event.rfind('.'))));
}

}  // namespace script
