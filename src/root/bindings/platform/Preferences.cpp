#include "engine/Preferences.h"

#include "engine/Engine.h"
#include "script/Binding.h"

static engine::Preferences& Store() { return *engine::Current().preferences; }

void BindPreferences(script::ClassTree& tree) {
    using Name = const std::string&;
    using script::Opt;
    tree.Library("Preferences", "Engine.Preferences")
        .Fn<[](Name key, int32_t value) { Store().SetInt(key, value); }>("SetInt")
        .Fn<Opt<[](Name key, int32_t fallback) { return Store().GetInt(key, fallback); }, 0>>("GetInt")
        .Fn<[](Name key, float value) { Store().SetFloat(key, value); }>("SetFloat")
        .Fn<Opt<[](Name key, float fallback) { return Store().GetFloat(key, fallback); }, 0>>("GetFloat")
        .Fn<[](Name key, Name value) { Store().SetString(key, value); }>("SetString")
        .Fn<Opt<[](Name key, Name fallback) { return Store().GetString(key, fallback); }, script::none>>(
            "GetString")
        .Fn<[](Name key) { return Store().HasKey(key); }>("HasKey")
        .Fn<[](Name key) { Store().DeleteKey(key); }>("DeleteKey")
        .Fn<[] { Store().Save(); }>("Save");
}
