#include "script/LuaReRegister.h"

#include "core/NameCache.h"
#include "script/Binding.h"

// Sample hooks for scripts; nothing listens in this build.
class LuaProfileCall : public base::Typed {
    TYPED(LuaProfileCall, base::Typed, "LuaProfileCall")
    static void AddProfileBeginSample(const std::string&) {}
    static void AddProfileEndSample(const std::string&) {}
};

static std::string GetName(engine::Object& object) {
    return ObjectNameMgr::Instance().GetObjectName(&object);
}
static void SetName(engine::Object& object, const std::string& name) {
    ObjectNameMgr::Instance().SetObjectName(&object, name);
}

void LuaReRegister::Register(LuaState& state) {
    script::ClassTree tree(state);
    tree.Module("", [&] {
        tree.Module("Engine", [&] { tree.Class<engine::Object>().Property<&GetName, &SetName>("name"); });
        tree.Class<LuaProfileCall>()
            .Fn<&LuaProfileCall::AddProfileBeginSample>("AddProfileBeginSample")
            .Fn<&LuaProfileCall::AddProfileEndSample>("AddProfileEndSample")
            .Ctor<[] { return std::make_shared<LuaProfileCall>(); }>();
    });
}
