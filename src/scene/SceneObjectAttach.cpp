/*
 * Shows one instance of a named scene object under this component's transform, and replaces or
 * removes it as settings change. UpdateAttachObj waits for the delay and then calls
 * DoUpdateAttachObj, which releases the old instance and asks for a new one; OnCreated passes on
 * the answer and plans a retry after a failure. Two values tell late calls that they are outdated:
 * releaseCount for delayed builds, goItemId for retries.
 */
#include "scene/SceneObjectAttach.h"

#include <utility>

#include "assets/SceneObjects.h"
#include "core/AssetID.h"
#include "core/QELScheduler.h"
#include "core/SystemInfos.h"
#include "delivery/StringPool.h"
#include "engine/Bind.h"
#include "engine/FieldVisitor.h"
#include "platform/WebGLChannelAgent.h"
#include "platform/WebGLDevice.h"
#include "render/QELEffect.h"

namespace Game {

using QelEngine::SystemInfos;
using QelEngine::WebGL::LoadPriority;
using QelEngine::WebGL::SceneObjects;
using QelEngine::WebGL::StringPool;

void SceneObjectAttach::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("bundleNameStrId", bundleNameStrId);
    v("assetNameStrId", assetNameStrId);
    v("delayTime", delayTime);
    v("isDisableEffect", isDisableEffect);
    v("effectOverrideQualityLevel", effectOverrideQualityLevel);
    v("hideInWx", hideInWx);
    v("bundleName", bundleName);
    v("assetName", assetName);
    v("isAutoEnable", isAutoEnable);
}

void SceneObjectAttach::OnEnable() {
    if (!isAutoEnable) return;
    UpdateAttachObj();
    isDisabled = false;
}

void SceneObjectAttach::OnDisable() {
    // Besides freeing the instance this raises releaseCount, so a build that still waits for its
    // delay won't run after the component was disabled.
    ReleaseAttachObj(true);
    isForceRendereringOff = false;
    isDisabled = true;
}

void SceneObjectAttach::OnDestroy() { ReleaseAttachObj(true); }

// ---- names --------------------------------------------------------------------------------------

// Those in the string pool count once; a name that is set later stays.
void SceneObjectAttach::TryReadData() {
    if (!SystemInfos::s_isAssetBundle || std::exchange(isDataReaded, true)) return;
    if (bundleNameStrId <= 0 || assetNameStrId <= 0) return;
    bundleName = StringPool::GetString(bundleNameStrId);
    assetName = StringPool::GetString(assetNameStrId);
}

const std::string& SceneObjectAttach::GetBundleName() {
    TryReadData();
    return bundleName;
}
void SceneObjectAttach::SetBundleName(const std::string& value) {
    // The pool is read before the new value is set; otherwise the first getter would read it later
    // and overwrite the value.
    TryReadData();
    bundleName = value;
}
const std::string& SceneObjectAttach::GetAssetName() {
    TryReadData();
    return assetName;
}
void SceneObjectAttach::SetAssetName(const std::string& value) {
    TryReadData();
    assetName = value;
}

// ---- the instance -------------------------------------------------------------------------------

void SceneObjectAttach::UpdateAttachObj() {
    using namespace QelEngine::WebGL;
    if (isDisableEffect || (hideInWx && (WebGLChannelAgent::IsWeixin() || WebGLDevice::IsMobileWeb())))
        return;
    // The count is taken at the time of the request. If it was 4 and a release made it 5, the
    // build does nothing. Of two requests made at 4 only the first builds, since its own release
    // raises the count. The reference covers a component that is gone by then.
    auto rebuild = [self = engine::Ref<SceneObjectAttach>(this), releases = releaseCount] {
        if (self && self->releaseCount == releases) self->DoUpdateAttachObj();
    };
    QelEngine::QELScheduler::Instance().Delay(rebuild, delayTime);
}

void SceneObjectAttach::DoUpdateAttachObj() {
    // Comes before the checks, so that switching rendering off or clearing the name also removes
    // the present instance.
    ReleaseAttachObj(false);
    if (isDisabled || isDisableEffect || isForceRendereringOff) return;
    auto name = Kestrel::AssetID(GetBundleName(), GetAssetName()).LowerCase();
    if (name.IsEmpty()) return;
    std::string& asset = name.assetName;
    if (!asset.ends_with(SceneObjects::templateExtension)) asset += SceneObjects::templateExtension;

    attachLoaded = false;
    goItemId =
        SceneObjects::Create(name.bundleName, asset, true, engine::Bind<&SceneObjectAttach::OnCreated>(this),
                             LoadPriority::AttachEffect, &Transform());
    // No request exists, so OnCreated is called by hand to answer the waiting callback. As
    // goItemId is 0, it plans no retry.
    if (goItemId == 0) OnCreated(0, nullptr);  // nobody else will tell
}

void SceneObjectAttach::OnCreated(int32_t id, const engine::Ref<engine::SceneObject>& go) {
    // Remembered because the callback may call ChangeAsset, which puts another id in goItemId;
    // marking that new request as loaded would be wrong.
    const int32_t loaded = goItemId;
    if (const auto complete = std::exchange(callback, {})) complete(id, go);
    if (goItemId != loaded) return;  // the callback asked for another piece
    attachLoaded = true;
    if (id > 0 || loaded == 0) return;
    // The network may be back by then.
    auto retry = [self = engine::Ref<SceneObjectAttach>(this), loaded] {
        if (self && self->goItemId == loaded) self->DoUpdateAttachObj();
    };
    QelEngine::QELScheduler::Instance().Delay(retry, SceneObjects::GivenUpPause);
}

// What was asked for before, and still waits for its delay, is void.
void SceneObjectAttach::ReleaseAttachObj(bool isDelayDestroy) {
    ++releaseCount;
    // The id is cleared before the release, so a repeated call releases nothing twice.
    if (const int32_t id = std::exchange(goItemId, 0); id > 0) SceneObjects::Release(id, {}, isDelayDestroy);
}

// ---- for owners and scripts ---------------------------------------------------------------------

void SceneObjectAttach::StartLoad() {
    // Starts a piece that OnEnable left alone because isAutoEnable was off. If the object is
    // inactive now, the flag is enough: the next OnEnable will load it.
    if (!isDisabled) return;
    isAutoEnable = true;
    if (!IsActiveAndEnabled()) return;
    UpdateAttachObj();
    isDisabled = false;
}

void SceneObjectAttach::ChangeAsset(int32_t bundleNameId, int32_t assetNameId,
                                    const Callback_int_SceneObject& complete) {
    const std::string bundle = StringPool::LuaText(bundleNameId), asset = StringPool::LuaText(assetNameId);
    // Unchanged names end the call without an answer to `complete`. The getters also have the pool
    // names read, so the names written directly below aren't overwritten by them.
    if (bundle == GetBundleName() && asset == GetAssetName()) return;
    bundleName = bundle;
    assetName = asset;
    if (!bundle.empty() && !asset.empty()) callback = complete;
    // Skips delayTime, unlike UpdateAttachObj. With an empty name this only removes the old
    // instance.
    DoUpdateAttachObj();
}

void SceneObjectAttach::OnLoadComplete(const engine::Ref<engine::SceneObject>& effect) const {
    if (!effect) return;
    if (const auto shown = effect->Get<QelEngine::QELEffect>())
        shown->SetOverrideQualityLevel(effectOverrideQualityLevel);
}

void SceneObjectAttach::SetIsDisableEffect(bool value) {
    isDisableEffect = value;
    // Disabling removes the instance at once, while enabling goes through the delay.
    value ? ReleaseAttachObj(false) : UpdateAttachObj();
}

void SceneObjectAttach::SetIsSceneOptimize(bool disableEffect, int32_t qualityLevel) {
    effectOverrideQualityLevel = qualityLevel;
    SetIsDisableEffect(disableEffect);
}

void SceneObjectAttach::ReturnToTemplate(const SceneObjectAttach& authored, bool disableEffect,
                                         int32_t qualityLevel) {
    bundleName = authored.bundleName;
    assetName = authored.assetName;
    // Lets the pool ids be read again at the next use, in place of any name set since. Nothing is
    // released or built here.
    isDataReaded = false;
    callback = {};
    // The caller can disable the effect but can't enable one that was authored as disabled. A
    // quality level of -1 takes the authored one, while 0 already counts as a choice.
    isDisableEffect = authored.isDisableEffect || disableEffect;
    effectOverrideQualityLevel = qualityLevel < 0 ? authored.effectOverrideQualityLevel : qualityLevel;
}

void SceneObjectAttach::SetIsForceRenderingOff(bool value) {
    // Only a real change rebuilds, and only while active. Switching on removes the instance,
    // switching off asks for a new one without delay; OnDisable clears the flag.
    if (std::exchange(isForceRendereringOff, value) != value && IsActiveAndEnabled()) DoUpdateAttachObj();
}

}  // namespace Game
