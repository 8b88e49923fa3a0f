#include "platform/WebGLPlatSetting.h"

#include "script/Binding.h"

void BindWebGLPlatSetting(script::ClassTree& tree) {
    using Setting = WebGLPlatSetting;
    tree.Class<Setting>()
        .Var<&Setting::channelId>("channelId")
        .Var<&Setting::useProfile>("useProfile")
        .Var<&Setting::autoLuaMemProfile>("autoLuaMemProfile")
        .Var<&Setting::isUseWebGL2>("isUseWebGL2")
        .Var<&Setting::isUseRGUI>("isUseRGUI");
}
