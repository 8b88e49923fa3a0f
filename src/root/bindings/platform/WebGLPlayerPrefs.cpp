#include "platform/WebGLPlayerPrefs.h"

#include "script/Binding.h"

void BindWebGLPlayerPrefs(script::ClassTree& tree) {
    using Prefs = WebGLPlayerPrefs;
    using script::Opt;
    tree.Class<Prefs>()
        .Fn<&Prefs::SetInt>("SetInt")
        .Fn<Opt<&Prefs::GetInt, 0>>("GetInt")
        .Fn<&Prefs::SetString>("SetString")
        .Fn<Opt<&Prefs::GetString, script::none>>("GetString")
        .Fn<&Prefs::SetFloat>("SetFloat")
        .Fn<Opt<&Prefs::GetFloat, 0>>("GetFloat")
        .Fn<&Prefs::DeleteKey>("DeleteKey")
        .Fn<&Prefs::HasKey>("HasKey")
        .Fn<&Prefs::Save>("Save");
}
