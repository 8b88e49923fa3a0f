// Stands in a template for a piece that it doesn't carry itself, mostly an effect, and gets an instance from
// the pool while it is enabled.
#pragma once

#include <cstdint>
#include <string>

#include "engine/Component.h"
#include "script/CallbackTypes.h"

namespace Game {

class SceneObjectAttach final : public engine::Component {
    TYPED(SceneObjectAttach, engine::Component, "Game.SceneObjectAttach")

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;

    void StartLoad();                              // for one that doesn't load by itself
    void WaitForStart() { isAutoEnable = false; }  // from the next enabling on
    // Another piece, named by numbers of the string pool's ring; `complete` is told once about its instance.
    void ChangeAsset(int32_t bundleNameId, int32_t assetNameId, const Callback_int_SceneObject& complete);
    // For whom the instance was handed to.
    void OnLoadComplete(const engine::Ref<engine::SceneObject>& effect) const;

    void SetIsDisableEffect(bool value);
    void SetIsSceneOptimize(bool disableEffect, int32_t qualityLevel);
    bool IsSceneOptimize() const { return isDisableEffect; }
    // Of a pooled actor, with its own switches; loads nothing.
    void ReturnToTemplate(const SceneObjectAttach& authored, bool disableEffect, int32_t qualityLevel);
    void SetIsForceRenderingOff(bool value);  // until the component is disabled
    bool AttachIsLoaded() const { return goItemId > 0 && attachLoaded; }

    const std::string& GetBundleName();
    void SetBundleName(const std::string& value);
    const std::string& GetAssetName();
    void SetAssetName(const std::string& value);

private:
    void TryReadData();
    void UpdateAttachObj();
    void DoUpdateAttachObj();
    void ReleaseAttachObj(bool isDelayDestroy);
    void OnCreated(int32_t id, const engine::Ref<engine::SceneObject>& go);

    int32_t bundleNameStrId = 0, assetNameStrId = 0;
    float delayTime = 0;
    bool isDisableEffect = false;
    int32_t effectOverrideQualityLevel = -1;
    bool hideInWx = false;
    std::string bundleName, assetName;
    bool isAutoEnable = true;

    bool isDataReaded = false;
    bool isDisabled = true;  // also before the first enabling
    bool isForceRendereringOff = false;
    bool attachLoaded = false;
    int32_t goItemId = 0;
    uint32_t releaseCount = 0;
    Callback_int_SceneObject callback;
};

}  // namespace Game
