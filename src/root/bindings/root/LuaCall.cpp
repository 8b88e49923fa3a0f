#include "root/LuaCall.h"

#include "script/Binding.h"
#include "ui/text/Text.h"

void BindLuaCall(script::ClassTree& tree) {
    tree.Class<LuaCall>()
        .Fn<&LuaCall::Initialize>("Initialize")
        .Fn<&LuaCall::C2LuaGetSceneName>("C2LuaGetSceneName")
        .Fn<&LuaCall::SetGoName>("SetGoName")
        .Fn<&LuaCall::SetTextStr>("SetTextStr")
        .Fn<&LuaCall::SetIsUseLuaLogLimit>("SetIsUseLuaLogLimit")
        .Fn<&LuaCall::IsStealLoadCollecting>("IsStealLoadCollecting")
        .Fn<&LuaCall::SetIsUseSharedPropertyBlock>("SetIsUseSharedPropertyBlock")
        .Fn<&LuaCall::SetLoadUpdateLoopInHighPriority>("SetLoadUpdateLoopInHighPriority")
        .Fn<&LuaCall::SetSetalDownloadSettingId>("SetSetalDownloadSettingId")
        .Fn<&LuaCall::OpenShaderPrecisionOptimize>("OpenShaderPrecisionOptimize")
        .Fn<&LuaCall::SetDonotDestroyGoAndAttach>("SetDonotDestroyGoAndAttach");
}
