/*
 * Hands the settings of the pipeline asset to the renderer and answers the engine's questions for
 * default materials and shaders. GetSetting fills a PipelineContext and, while the asset or one of
 * its running features is dirty, brings the running features in line with the configured list.
 * MarkDirty asks for that work, and GetSetting clears the mark when it is done. For defaults the
 * user's resources go before the built-in ones.
 */
#include "render/TarnRenderPipelineAsset.h"

#include <algorithm>

#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "render/BaseScriptableRender.h"
#include "render/PipelineContext.h"
#include "render/TarnRenderPipeline.h"

namespace QelEngine {

// One list for all assets, with 32 entries, empty until renderingLayerMaskNames() has them filled
// in.
std::vector<std::string> TarnRenderPipelineAsset::layerMaskNames(32);

engine::Ref<TarnRenderPipelineAsset> TarnRenderPipelineAsset::GetPipelineAsset() {
    return engine::Cast<TarnRenderPipelineAsset>(engine::Current().graphics->PipelineAsset());
}

void TarnRenderPipelineAsset::Fields(engine::FieldVisitor& v) {
    v("builtinResources", builtinResources);
    v("userResources", userResources);
    v("qelFeaturesSetting", qelFeaturesSetting);
    v("featuresSetting", featuresSetting);
    v("terrainSetting", terrainSetting);
    v("clusterSetting", clusterSetting);
    v("cullingSetting", cullingSetting);
    v("modulesSetting", modulesSetting);
    v("lodSetting", lodSetting);
    v("optimizeSetting", optimizeSetting);
    v("gpuDrivenFlag", gpuDrivenFlag);
    v("useQELBatch", useQELBatch);
    v("depthmap", depthmap);
    v("shadow", shadow);
    v("postProcessing", postProcessing);
    v("quality", quality);
    v("analyzeSetting", analyzeSetting);
    v("renderFeatures", renderFeatures);
    v("enableLimitFrameRate", enableLimitFrameRate);
    v("resetFrameTime", resetFrameTime);
}

std::unique_ptr<engine::RenderPipeline> TarnRenderPipelineAsset::CreatePipeline() {
    // A new pipeline starts with everything marked as changed, so the next GetSetting goes through
    // the features again even if nobody touched the asset.
    MarkDirty();
    return std::make_unique<TarnRenderPipeline>(this);
}

// Stages can't do without these groups: an asset that lacks one draws with its defaults.
template <class T>
static void TakeOver(engine::Ref<T>& inUse, const engine::Ref<T>& group) {
    // A group that is set wins. Without one, the context keeps what it already holds, and a
    // default is created only if it holds nothing, so repeated calls don't create one after
    // another.
    if (group) inUse = group;
    if (!inUse) inUse = engine::CreateAsset<T>("default");
}

void TarnRenderPipelineAsset::GetSetting(PipelineContext& context) {
    TakeOver(context.resources, builtinResources);
    // This and the other addresses taken below point into the asset itself, so the asset must
    // outlive the context's use of them. Edits to these settings show through without another
    // call.
    context.quality = &quality;
    TakeOver(context.optimize, optimizeSetting);
    context.postProcessing = &postProcessing;
    context.featuresSetting = featuresSetting;
    context.qelFeaturesSettings = qelFeaturesSetting;
    context.terrainSetting = terrainSetting;
    context.clusterSetting = clusterSetting;
    TakeOver(context.cullingSetting, cullingSetting);
    TakeOver(context.modulesSetting, modulesSetting);
    context.lodSetting = lodSetting;
    context.depthMapOption = depthmap;
    context.shadowSetting = &shadow;
    context.analyzeSetting = &analyzeSetting;
    context.gpuDrivenFlag = gpuDrivenFlag;
    // Must come before isDirty is cleared: it reads the mark to decide whether there is anything
    // to do, and may set it itself.
    TryAddConfigureFeatures();
    isDirty = false;
    shadow.Update();
}

void TarnRenderPipelineAsset::TryAddConfigureFeatures() {
    // A running feature that has become dirty makes the whole asset dirty. Only features started
    // earlier are looked at here, so an edit of the renderFeatures list needs MarkDirty to be
    // noticed.
    for (const auto& feature : lastRenderFeautes)
        if (feature && feature->isDirty) isDirty = true;
    if (!isDirty) return;
    // The old list is moved out and left empty for the loop below to fill again. With A and B
    // running and B and C configured, A is stopped, B and C get Startup, and the list ends as B,
    // C. Startup must therefore bear a call on a feature that already runs.
    for (const auto& feature : std::exchange(lastRenderFeautes, {}))
        if (feature &&
            std::find(renderFeatures.begin(), renderFeatures.end(), feature) == renderFeatures.end())
            feature->Stop();  // the others only change their places
    for (const auto& feature : renderFeatures) {
        if (!feature) continue;
        feature->Startup();
        lastRenderFeautes.push_back(feature);
    }
}

void TarnRenderPipelineAsset::RemoveConfigureFeatures() {
    // The list is emptied as it is read, so a second call stops nothing twice.
    for (const auto& feature : std::exchange(lastRenderFeautes, {}))
        if (feature) feature->Stop();
}

void TarnRenderPipelineAsset::MarkDirty() {
    // The groups keep marks of their own, so each one that is set has to be told separately.
    isDirty = true;
    if (terrainSetting) terrainSetting->MarkDirty();
    if (clusterSetting) clusterSetting->MarkDirty();
    if (lodSetting) lodSetting->MarkDirty();
    if (modulesSetting) modulesSetting->MarkDirty();
}

// ---- what the engine asks -----------------------------------------------------------------------

template <class T>
static engine::Ref<T> Answer(const TarnRenderPipelineAsset& asset,
                             engine::Ref<T> (BasePipelineResources::*ask)()) {
    // `ask` is the question as a pointer to a member function. A null answer from the user's
    // resources counts as no answer and falls through to the built-in ones; with neither, the
    // result is null.
    if (asset.userResources)
        if (engine::Ref<T> own = (asset.userResources.Get()->*ask)()) return own;
    return asset.builtinResources ? (asset.builtinResources.Get()->*ask)() : nullptr;
}
engine::Ref<engine::Material> TarnRenderPipelineAsset::defaultMaterial() const {
    return Answer(*this, &BasePipelineResources::defaultMaterial);
}
engine::Ref<engine::Material> TarnRenderPipelineAsset::defaultParticleMaterial() const {
    return Answer(*this, &BasePipelineResources::defaultParticleMaterial);
}
engine::Ref<engine::Material> TarnRenderPipelineAsset::defaultTerrainMaterial() const {
    return Answer(*this, &BasePipelineResources::defaultTerrainMaterial);
}
engine::Ref<engine::Material> TarnRenderPipelineAsset::defaultUIMaterial() const {
    return Answer(*this, &BasePipelineResources::defaultUIMaterial);
}
engine::Ref<engine::Shader> TarnRenderPipelineAsset::defaultShader() const {
    return Answer(*this, &BasePipelineResources::defaultShader);
}
engine::Ref<engine::Shader> TarnRenderPipelineAsset::terrainDetailGrassShader() const {
    return Answer(*this, &BasePipelineResources::terrainDetailGrassShader);
}

const std::vector<std::string>& TarnRenderPipelineAsset::renderingLayerMaskNames() const {
    // Both write into the same shared list, the user's resources second, so their names can
    // replace the built-in ones. The caller gets a reference to that list, which the next call may
    // rewrite.
    if (builtinResources) builtinResources->GetRenderingLayerMaskNames(layerMaskNames);
    if (userResources) userResources->GetRenderingLayerMaskNames(layerMaskNames);
    return layerMaskNames;
}

}  // namespace QelEngine
