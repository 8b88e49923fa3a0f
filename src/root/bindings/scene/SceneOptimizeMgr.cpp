#include "scene/SceneOptimizeMgr.h"

#include "script/Binding.h"

void BindSceneOptimizeMgr(script::ClassTree& tree) {
    using QelEngine::WebGL::SceneOptimizeMgr;
    tree.Class<SceneOptimizeMgr>()
        .Fn<&SceneOptimizeMgr::SetCenterPoint>("SetCenterPoint")
        .Fn<&SceneOptimizeMgr::SetCullDistanceFactor>("SetCullDistanceFactor")
        .Fn<&SceneOptimizeMgr::UnloadSceneAsync>("UnloadSceneAsync")
        .Fn<&SceneOptimizeMgr::DestorySceneData>("DestorySceneData")
        .Fn<&SceneOptimizeMgr::StartLoadEngineMeshs>("StartLoadEngineMeshs");
}
