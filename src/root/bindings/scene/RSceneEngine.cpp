#include "scene/RSceneEngine.h"

#include "script/Binding.h"

using QelEngine::WebGL::RSceneData, QelEngine::WebGL::RSceneEngine;

static void SetGetSceneNameAction(const GetSceneNameDelegate& action) {
    RSceneEngine::getSceneNameAction = action;
}
static void InitializeScene(const std::string& sceneName, const std::shared_ptr<RSceneData>& sceneData,
                            const Callback_bool& complete) {
    RSceneEngine::InitializeScene(sceneName, sceneData, complete);
}
// Scripts call it like a method, on whatever they have at hand.
static void SetCullingDistanceFactor(const ScriptValue&, float factor) {
    RSceneEngine::SetCullingDistanceFactor(factor);
}

void BindRSceneEngine(script::ClassTree& tree) {
    tree.Class<RSceneEngine>()
        .Fn<&RSceneEngine::Initialize>("Initialize")
        .Fn<&RSceneEngine::OnGameStop>("OnGameStop")
        .Fn<&RSceneEngine::Update>("Update")
        .Fn<&RSceneEngine::SetUnloadUnusedAssetsTime>("SetUnloadUnusedAssetsTime")
        .Fn<&RSceneEngine::GetLinkTransform>("GetLinkTransform")
        .Fn<&RSceneEngine::SetLinkTransformActive>("SetLinkTransformActive")
        .Fn<&RSceneEngine::SetFocusTransform>("SetFocusTransform")
        .Fn<&SetGetSceneNameAction>("SetGetSceneNameAction")
        .Fn<&RSceneEngine::GetReflectionProbe>("GetReflectionProbe")
        .Fn<&RSceneEngine::GetMinimapCamera>("GetMinimapCamera")
        .Fn<&RSceneEngine::GetHeroLight>("GetHeroLight")
        .Fn<&RSceneEngine::GetShadowLightRotation>("GetShadowLightRotation")
        .Fn<&RSceneEngine::TransformWorldToMinimapUV>("TransformWorldToMinimapUV")
        .Fn<&RSceneEngine::TransformMinimapUVToWorld>("TransformMinimapUVToWorld")
        .Fn<&RSceneEngine::GetOrCreateSceneDownloader>("GetOrCreateSceneDownloader")
        .Fn<&RSceneEngine::TryCreateEmptyBaseScene>("TryCreateEmptyBaseScene")
        .Fn<&RSceneEngine::TryCreateEmptyBaseScene>("TryCreateEmptyCrateEngineScene")  // as scripts know it
        .Fn<&InitializeScene>("InitializeScene")
        .Fn<&SetCullingDistanceFactor>("SetCullingDistanceFactor")
        .Callback<GetSceneNameDelegate>("GetSceneNameDelegate");
}
