#include "scene/SceneObjectAttach.h"

#include "engine/SceneObject.h"
#include "script/Binding.h"

void BindSceneObjectAttach(script::ClassTree& tree) {
    using Game::SceneObjectAttach;
    tree.Class<SceneObjectAttach>()
        .Fn<&SceneObjectAttach::ChangeAsset>("ChangeAsset")
        .Fn<&SceneObjectAttach::OnLoadComplete>("OnLoadComplete")
        .Fn<&SceneObjectAttach::SetIsDisableEffect>("SetIsDisableEffect")
        .Fn<script::Opt<&SceneObjectAttach::SetIsSceneOptimize, -1>>("SetIsSceneOptimize")
        .Property<&SceneObjectAttach::GetBundleName, &SceneObjectAttach::SetBundleName>("BundleName")
        .Property<&SceneObjectAttach::GetAssetName, &SceneObjectAttach::SetAssetName>("AssetName");
}
