#include "script/Binding.h"

#include <fmt/format.h>

namespace script {

static const BoundMember& MemberAt(lua_State* L) {
    return *static_cast<const BoundMember*>(lua_touserdata(L, lua_upvalueindex(1)));
}

// Among overloads of one count only those arguments are looked at in which they differ; a wrong one elsewhere
// fails with its own error.
static bool Fits(lua_State* L, const Member& member, const Overload& overload) {
    for (int i = 0; i < overload.count; ++i) {
        bool tells = member.choice == Choice::ByType;
        for (const Overload& other : member.overloads)
            tells |= other.count == overload.count && other.checks[i] != overload.checks[i];
        if (tells && !overload.checks[i](L, i + 1)) return false;
    }
    return true;
}

// The overload for the arguments on the stack; throws when there is none.
static const Overload& Choose(lua_State* L, const Member& member, const BoundMember& bound) {
    int count = lua_gettop(L);
    const Overload* match = nullptr;
    int matches = 0;
    for (const Overload& overload : member.overloads)
        if (overload.count == count) {
            match = &overload;
            ++matches;
        }
    if (!match && member.overloads.size() == 1 && member.choice == Choice::ByCount)
        throw ScriptError(fmt::format("no overload for method takes '{}' arguments", count));
    if (match && (matches > 1 || member.choice == Choice::ByType)) {
        match = nullptr;
        for (const Overload& overload : member.overloads)
            if (overload.count == count && Fits(L, member, overload)) {
                match = &overload;
                break;
            }
    }
    if (match) return *match;
    throw ScriptError((member.choice == Choice::Constructor ? "invalid arguments to ctor method: "
                                                            : "invalid arguments to method: ") +
                      bound.fullName);
}

int CallMember(lua_State* L) {
    return Protect(L, [L] {
        const BoundMember& bound = MemberAt(L);
        RunningOn running(*bound.state, L);
        return Choose(L, *static_cast<const Member*>(bound.member), bound).call(L);
    });
}

static int CallVariable(lua_State* L, int (*Variable::*accessor)(lua_State*)) {
    return Protect(L, [=] {
        const BoundMember& bound = MemberAt(L);
        RunningOn running(*bound.state, L);
        try {
            return (static_cast<const Variable*>(bound.member)->*accessor)(L);
        } catch (const MissingObject&) {
            throw ScriptError(fmt::format("attempt to index {} on a nil value", bound.name));
        }
    });
}
int CallGetter(lua_State* L) { return CallVariable(L, &Variable::get); }
int CallSetter(lua_State* L) { return CallVariable(L, &Variable::set); }

void NoPlainAssignment(lua_State* L) {
    const std::string& event = MemberAt(L).fullName;
    throw ScriptError(
        fmt::format("The event '{}' can only appear on the left hand side of += or -= when used outside "
                    "of the type '{}'",
                    event, event.substr(0, event.rfind('.'))));
}

}  // namespace script
