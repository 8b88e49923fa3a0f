#include "scene/SceneLoads.h"

#include "script/Binding.h"

using QelEngine::WebGL::SceneLoads;

void BindSceneLoads(script::ClassTree& tree) {
    tree.Class<SceneLoads>()
        .Fn<&SceneLoads::Initialize>("Initialize")
        .Fn<&SceneLoads::OnGameStop>("OnGameStop")
        .Fn<&SceneLoads::Update>("Update")
        .Fn<&SceneLoads::UnloadScene>("UnloadScene")
        .Fn<&SceneLoads::LoadScene>("LoadScene");
}
