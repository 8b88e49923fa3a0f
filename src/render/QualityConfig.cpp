/*
 * Turns a chosen quality level into engine settings and tells listeners about the change. The
 * level index is static, so it can be set before a config asset is loaded; OnEnable then applies
 * it. SetQualityLevel stores the index, has the loaded config activate the matching QualityLevel
 * and calls the listeners last, so they run after the new settings are in place. A level picks its
 * pipeline asset by platform and also feeds the UI's shadow and outline switches, which full view
 * overrides. The pipeline switches further down bypass the levels and write straight into the
 * asset in use.
 */
#include "render/QualityConfig.h"

#include <algorithm>

#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "platform/WebGLChannelAgent.h"
#include "platform/WebGLDevice.h"
#include "ui/graphics/Shadow.h"

namespace Kestrel {

using QelEngine::TarnRenderPipelineAsset;

// ---- a level ------------------------------------------------------------------------------------

void QualityLevel::Fields(engine::FieldVisitor& v) {
    v("name", name);
    v("editorRenderPipeline", editorRenderPipeline);
    v("androidWebRenderPipeline", androidWebRenderPipeline);
    v("iosWebRenderPipeline", iosWebRenderPipeline);
    v("pcWebRenderPipeline", pcWebRenderPipeline);
    v("appRenderPipeline", appRenderPipeline);
    v("anisotropicFiltering", settings.anisotropicFiltering);
    v("antiAliasing", settings.antiAliasing);
    v("billboardsFaceCameraPosition", settings.billboardsFaceCameraPosition);
    // The key differs from the member here: blendWeights stands for settings.skinWeights.
    v("blendWeights", settings.skinWeights);
    v("vSyncCount", settings.vSyncCount);
    v("lodBias", settings.lodBias);
    v("maximumLODLevel", settings.maximumLODLevel);
    v("particleRaycastBudget", settings.particleRaycastBudget);
    v("maxQueuedFrames", settings.maxQueuedFrames);
    v("asyncUploadTimeSlice", settings.asyncUploadTimeSlice);
    v("asyncUploadBufferSize", settings.asyncUploadBufferSize);
    v("enableOutLine", enableOutLine);
    v("enableShadow", enableShadow);
}

// The order of the checks decides: an app on iOS gets appRenderPipeline, because IsApp is asked
// before the platform's name. A platform that is neither PC web nor one of the two iOS names falls
// through to the Android asset.
const QualityLevel::PipelineAsset& QualityLevel::OfPlatform() const {
    using namespace QelEngine::WebGL;
    if (WebGLChannelAgent::IsApp()) return appRenderPipeline;
    if (WebGLDevice::IsPCWeb()) return pcWebRenderPipeline;
    const bool isIos = WebGLDevice::platform == "ios" || WebGLDevice::platform == "iosWeb";
    return isIos ? iosWebRenderPipeline : androidWebRenderPipeline;
}

void QualityLevel::Active() const {
    engine::Graphics& graphics = *engine::Current().graphics;
    graphics.qualityPipelineAsset = OfPlatform();
    graphics.SetPipelineAsset(OfPlatform());
    // The whole struct is overwritten below, so four values that a level doesn't list in its
    // Fields are first taken over from the engine. They are read after SetPipelineAsset, so that
    // whatever the new pipeline put there survives.
    engine::QualitySettings now = settings;
    now.masterTextureLimit = graphics.quality.masterTextureLimit;  // the pipeline's
    now.shaderLod = graphics.quality.shaderLod;
    now.pipelineBatching = graphics.quality.pipelineBatching;
    now.linearLightIntensity = graphics.quality.linearLightIntensity;
    graphics.quality = now;
    QualityConfig::EnableUIShadow(enableShadow, enableOutLine);
}

// ---- choosing one -------------------------------------------------------------------------------

namespace {

std::vector<QualityConfig::Node> onQualityChanged;

}  // namespace

// Instance is emptied before the destruction starts, so an OnDisable that runs during it no longer
// finds this object there.
void QualityConfig::ClearInstance() { engine::DestroyImmediate(std::exchange(Instance, nullptr)); }

void QualityConfig::Fields(engine::FieldVisitor& v) {
    DataAsset::Fields(v);
    v("levels", levels);
}
void QualityConfig::OnEnable() {
    Instance = this;
    OnQualityLevelChanged();
}
void QualityConfig::OnDisable() {
    // A config enabled later has already replaced Instance; disabling the older one must not clear
    // the newer.
    if (Instance.Get() == this) Instance = nullptr;
}

void QualityConfig::OnQualityLevelChanged() const {
    // An index without a level leaves the engine's settings as they are.
    if (const QualityLevel* level = GetLevel(qualityLevel)) level->Active();
}

void QualityConfig::SetQualityLevel(int32_t value) {
    // The index is stored even while no config is loaded. Setting the current value again ends
    // here, without reapplying the level or calling anyone.
    if (std::exchange(qualityLevel, value) == value) return;
    if (Instance) Instance->OnQualityLevelChanged();
    // Iterates over a copy, because a callback may listen or unlisten and so change the vector.
    // The copied pointers keep the nodes alive; one that is unlistened during the round is still
    // called in it.
    for (const Node& node : std::vector(onQualityChanged)) engine::Guarded([&] { node->callback(); });
}

// Listeners outlive a restart, but not the scripts that they belong to.
QualityConfig::Node QualityConfig::ListenQualityChanged(const Callback& callback) {
    std::erase_if(onQualityChanged, [](const Node& node) { return !(node->callback + Callback()); });
    return onQualityChanged.emplace_back(std::make_shared<QualityListener>(callback));
}
// Compares pointers, not callbacks: listening twice with the same callback gives two nodes, and
// each has to be ended by its own.
void QualityConfig::UnlistenQualtiy(const Node& node) { std::erase(onQualityChanged, node); }

void QualityConfig::OnGameStop() {
    // Assigned directly, so no level is activated and no listener is called; a config enabled
    // afterwards starts with index 2.
    qualityLevel = 2;
    // The old nodes are released at the end of the function, when the static list is already
    // empty.
    auto old = std::exchange(onQualityChanged, {});
    isFullView = false;
    useUIShadow = useUIOutline = true;
}

const QualityLevel* QualityConfig::GetLevel(int32_t index) const {
    // With three levels, index 2 gives the last one, while -1 and 3 give null. The pointer leads
    // into the vector and is valid only until that is resized.
    return index >= 0 && size_t(index) < levels.size() ? &levels[size_t(index)] : nullptr;
}
// Names are compared exactly, and of several levels with the same name the first is found.
const QualityLevel* QualityConfig::GetLevel(const std::string& name) const {
    auto found =
        std::find_if(levels.begin(), levels.end(), [&](const auto& level) { return level.name == name; });
    return found == levels.end() ? nullptr : &*found;
}

// ---- switches of the pipeline in use ------------------------------------------------------------

bool QualityConfig::GetOpenSceneObjCulling() {
    const auto asset = TarnRenderPipelineAsset::GetPipelineAsset();
    return !asset || !asset->modulesSetting ||
           asset->modulesSetting->sceneObjBoundsCullingSetting.useBoundsCulling;
}
void QualityConfig::SetOpenSceneObjCulling(bool value) {
    if (const auto asset = TarnRenderPipelineAsset::GetPipelineAsset(); asset && asset->modulesSetting)
        asset->modulesSetting->sceneObjBoundsCullingSetting.useBoundsCulling = value;
}
bool QualityConfig::GetOpenActorLOD() {
    const auto asset = TarnRenderPipelineAsset::GetPipelineAsset();
    return !asset || !asset->modulesSetting || asset->modulesSetting->actorSetting.useActorLod;
}
void QualityConfig::SetOpenActorLOD(bool value) {
    const auto asset = TarnRenderPipelineAsset::GetPipelineAsset();
    if (!asset || !asset->modulesSetting) return;
    asset->modulesSetting->actorSetting.useActorLod = value;
    // Marks the actor settings as changed, even if the value is the same as before.
    asset->modulesSetting->actorSetting.isDirty = true;
}
bool QualityConfig::GetTerrainDetailsSync() {
    const auto asset = TarnRenderPipelineAsset::GetPipelineAsset();
    return asset && asset->terrainSetting && asset->terrainSetting->detail.cpuSetting.isSync;
}
void QualityConfig::SetTerrainDetailsSync(bool value) {
    if (const auto asset = TarnRenderPipelineAsset::GetPipelineAsset(); asset && asset->terrainSetting)
        asset->terrainSetting->detail.cpuSetting.isSync = value;
}
bool QualityConfig::GetOpenShadowNoCascades() {
    const auto asset = TarnRenderPipelineAsset::GetPipelineAsset();
    return asset && asset->shadow.isSupportShadow;
}
void QualityConfig::SetOpenShadowNoCascades(bool value) {
    const auto asset = TarnRenderPipelineAsset::GetPipelineAsset();
    if (!asset) return;
    asset->shadow.isSupportShadow = value;
    // Switching on also drops the cascades; switching off leaves the cascade option untouched.
    if (value) asset->shadow.shadowCascades = QelEngine::ShadowCascadesOption::NoCascades;
}

// ---- the UI's share -----------------------------------------------------------------------------

void QualityConfig::OnPixelRatioChanged() {
    if (onPixelRatioChanged) onPixelRatioChanged();
}
void QualityConfig::SetIsFullView(bool isInFullScreenView) {
    isFullView = isInFullScreenView;
    UpdateUIShadow();
}
void QualityConfig::EnableUIShadow(bool enableShadow, bool enableOutline) {
    useUIShadow = enableShadow;
    useUIOutline = enableOutline;
    UpdateUIShadow();
}
void QualityConfig::UpdateUIShadow() {
    // Full view wins without overwriting the level's wish: with useUIShadow false the shadows show
    // while isFullView is true, and are off again once it ends.
    Shadow::enabledShadow = isFullView || useUIShadow;
    Outline::enabledOutLine = isFullView || useUIOutline;
}

void QualityControlActive::ControlItem::Fields(engine::FieldVisitor& v) {
    v("Target", Target);
    // The visitor answers with the length to use, which can differ from the one passed in, so the
    // list is resized before its elements are visited.
    EnabledLevels.resize(v.BeginList("EnabledLevels", EnabledLevels.size()));
    // Needs real bool references, which a deque gives and std::vector<bool> doesn't.
    for (bool& enabled : EnabledLevels) v("", enabled);
    v.End();
}
void QualityControlActive::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("controls", controls);
    v("overrideLevel", overrideLevel);
    v("isBestFlagByArt", isBestFlagByArt);
}

}  // namespace Kestrel
