#include "scene/RSceneLoads.h"

#include "script/Binding.h"

using QelEngine::WebGL::RSceneLoads;

void BindRSceneLoads(script::ClassTree& tree) {
    tree.Class<RSceneLoads>()
        .Fn<&RSceneLoads::Initialize>("Initialize")
        .Fn<&RSceneLoads::OnGameStop>("OnGameStop")
        .Fn<&RSceneLoads::LoadScene>("LoadScene");
}
