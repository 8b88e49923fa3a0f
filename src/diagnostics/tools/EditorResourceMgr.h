// The editor's direct way to assets. Scripts written for the editor ask it here, too, and go on by the
// archives.
#pragma once

#include <string>

#include "engine/AsyncOperation.h"
#include "engine/SceneObject.h"

class EditorResourceMgr {
public:
    using Name = const std::string&;
    using Object = const engine::Ref<engine::SceneObject>&;

    static bool IsExistsAsset(Name /*bundleName*/, Name /*assetName*/) { return true; }
    static engine::Ref<engine::SceneObject> LoadSceneObject(Name /*bundleName*/, Name /*assetName*/) {
        return nullptr;
    }
    static engine::Ref<engine::Object> LoadObject(Name, Name, const base::TypeInfo*) { return nullptr; }
    static bool LoadLevelSync(Name, Name, int32_t /*loadSceneMode*/) { return false; }
    static std::shared_ptr<engine::AsyncOperation> LoadLevelAsync(Name, Name, int32_t) { return nullptr; }
    static void CacheOrginalInstanceMapping(Object /*instance*/, Object /*sceneTemplate*/) {}
    static void SweepOriginalInstanceIdMap() {}
    static bool IsCanLoadAssetInSceneObj(Object, Name, Name) { return true; }
};
