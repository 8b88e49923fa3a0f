#include "scene/RSceneEngine.h"

#include "root/bindings/Bindings.h"
#include "script/Binding.h"

using QelEngine::WebGL::RSceneEngine;

static void SetGetSceneNameAction(const GetSceneNameDelegate& action) {
    RSceneEngine::getSceneNameAction = action;
}

void BindRSceneEngine(script::ClassTree& tree) {
    tree.Library("RSceneEngine", "QelEngine.WebGL.RSceneEngine")
        .Fn<&SetGetSceneNameAction>("SetGetSceneNameAction")
        .Callback<GetSceneNameDelegate>("GetSceneNameDelegate");
}
