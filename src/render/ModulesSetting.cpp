/*
 * Lists the settings' fields for a FieldVisitor, by name and by reference, so that one visitor can
 * go through a whole settings asset. Each asset's method passes its groups on as single values,
 * and each group has a method that names its own members, down to the elements of the lists. The
 * dirty flags are left out everywhere, as they belong to the running program and not to the
 * authored data. Apart from these listings there is one piece of logic, ClusterSetting::MarkDirty,
 * which brings the early Z sizes into line with those of size culling.
 */
#include "render/ModulesSetting.h"

#include <algorithm>

#include "engine/FieldVisitor.h"

namespace QelEngine {

using engine::FieldVisitor;

// Describes one element of EffectSetting's cullings; the list itself is passed there as one value.
void ModulesSetting::CullingItem::Fields(FieldVisitor& v) {
    v("assetMask", assetMask);
    v("cullingNear", cullingNear);
    v("screenSizeCulling", screenSizeCulling);
}
void ModulesSetting::QualityLodItem::Fields(FieldVisitor& v) {
    v("assetMask", assetMask);
    v("distance", distance);
    // The key is the member's name letter for letter, here with a capital; odd spellings elsewhere
    // are kept the same way, so renaming a member does not call for changing its key.
    v("QualityLevel", QualityLevel);
}
void ModulesSetting::BoundsCullingSetting::Fields(FieldVisitor& v) {
    v("useBoundsCpuCulling", useBoundsCpuCulling);
    v("budgetPerFrame", budgetPerFrame);
}
// isDirty is not listed: it tells the effect module to read the group again and would mean nothing
// in stored data.
void ModulesSetting::EffectSetting::Fields(FieldVisitor& v) {
    v("budgetPerFrame", budgetPerFrame);
    v("useOrder", useOrder);
    v("useCulling", useCulling);
    v("useQualityLod", useQualityLod);
    v("cullings", cullings);
    v("qualityLods", qualityLods);
}
void ModulesSetting::WebGLEffectSetting::Fields(FieldVisitor& v) {
    v("qualityLodBias", qualityLodBias);
    v("maxLoopParticleCount", maxLoopParticleCount);
    v("maxParticleCount", maxParticleCount);
    v("useParticleAvageSizeCulling", useParticleAvageSizeCulling);
    v("avageSizeCountLimit", avageSizeCountLimit);
    v("avageSizeCalceSizeLimit", avageSizeCalceSizeLimit);
    v("avageSizePercent", avageSizePercent);
    v("useDynaimcSimulationSpeed", useDynaimcSimulationSpeed);
}
// Same shape as BoundsCullingSetting, but the switch has another key, so the two groups cannot
// share one type.
void ModulesSetting::SceneObjBoundsCullingSetting::Fields(FieldVisitor& v) {
    v("useBoundsCulling", useBoundsCulling);
    v("budgetPerFrame", budgetPerFrame);
}
// As with the effects, isDirty stays out of the listing.
void ModulesSetting::ActorSetting::Fields(FieldVisitor& v) {
    v("useActorLod", useActorLod);
    v("screenSizeFactor", screenSizeFactor);
    v("minDistance", minDistance);
    v("flag", flag);
    v("budgetPerFrame", budgetPerFrame);
}
void ModulesSetting::DynamicResoluctionSetting::Fields(FieldVisitor& v) {
    v("useDynaimcResoluction", useDynaimcResoluction);
    v("useAutoScaleInCameraMove", useAutoScaleInCameraMove);
    v("autoScaleMin", autoScaleMin);
    v("autoScaleSpeed", autoScaleSpeed);
    v("autoResumeSpeed", autoResumeSpeed);
}
// Lists this class's own members only; nothing of DataAsset is visited from here. Keys such as
// budgetPerFrame recur in several groups and are told apart by the group they are in.
void ModulesSetting::Fields(FieldVisitor& v) {
    v("desc", desc);
    v("assetMaskNames", assetMaskNames);
    v("boundsCPUCulling", boundsCPUCulling);
    v("effect", effect);
    v("webGLEffect", webGLEffect);
    v("sceneObjBoundsCullingSetting", sceneObjBoundsCullingSetting);
    v("actorSetting", actorSetting);
    v("dynamicResoluction", dynamicResoluction);
}

void PatchSetting::PatchMeshLod::Fields(FieldVisitor& v) {
    v("level", level);
    v("cameraDistance", cameraDistance);
    v("height", height);
}
void PatchSetting::PatchAnalyze::Fields(FieldVisitor& v) {
    v("off", off);
    v("useBakeInfoInEdit", useBakeInfoInEdit);
}
void PatchSetting::Fields(FieldVisitor& v) {
    v("shader", shader);
    v("cullingShader", cullingShader);
    v("useMeshLod", useMeshLod);
    // Each element is described by PatchMeshLod::Fields.
    v("patchMeshLods", patchMeshLods);
    v("useShaderLod", useShaderLod);
    v("useBakeInfoInMobile", useBakeInfoInMobile);
    v("analyze", analyze);
    v("useGPUDriven", useGPUDriven);
    v("usePreZPass", usePreZPass);
}

void DetailSetting::DetailDensityCulling::Fields(FieldVisitor& v) {
    v("useDensityCulling", useDensityCulling);
    // distance and density are ranges, each passed as one MinMaxFloat and not as two numbers.
    v("distance", distance);
    v("density", density);
    v("mulDensity", mulDensity);
    v("tileSize", tileSize);
}
void DetailSetting::SizeCulling::Fields(FieldVisitor& v) {
    v("useSizeCulling", useSizeCulling);
    v("cullingNear", cullingNear);
    v("screenSizeCulling", screenSizeCulling);
}
// This group and the two after it differ only in the key of their switch: useMeshLod, useShaderLod
// and useLod.
void DetailSetting::MeshLod::Fields(FieldVisitor& v) {
    v("useMeshLod", useMeshLod);
    v("cameraDistance", cameraDistance);
}
void DetailSetting::ShaderLod::Fields(FieldVisitor& v) {
    v("useShaderLod", useShaderLod);
    v("cameraDistance", cameraDistance);
}
void DetailSetting::DetailLod::Fields(FieldVisitor& v) {
    v("useLod", useLod);
    v("cameraDistance", cameraDistance);
}
void DetailSetting::GpuSetting::Fields(FieldVisitor& v) {
    v("cullingShader", cullingShader);
    v("maxCount", maxCount);
    // The CPU group uses the same keys for density and size culling, but they name separate
    // objects, so the two paths are tuned independently.
    v("densityCulling", densityCulling);
    v("sizeCulling", sizeCulling);
    v("detailLod", detailLod);
}
void DetailSetting::CpuSetting::Fields(FieldVisitor& v) {
    v("densityCulling", densityCulling);
    v("sizeCulling", sizeCulling);
    v("meshLod", meshLod);
    v("shaderLod", shaderLod);
    v("maxStrideCost", maxStrideCost);
    v("isSync", isSync);
}
void DetailSetting::DetailAnalyze::Fields(FieldVisitor& v) { v("off", off); }
void DetailSetting::Fields(FieldVisitor& v) {
    v("gpuSetting", gpuSetting);
    v("cpuSetting", cpuSetting);
    v("analyze", analyze);
    v("useGPUDriven", useGPUDriven);
    v("gpuDrivenThresholdCount", gpuDrivenThresholdCount);
    v("instaningThresoldCount", instaningThresoldCount);
    v("usePreZPass", usePreZPass);
}

// The asset's isDirty is not listed; patch and detail carry no flag of their own.
void TerrainSetting::Fields(FieldVisitor& v) {
    v("patch", patch);
    v("detail", detail);
}

void LodSetting::LoadSetting::Fields(FieldVisitor& v) {
    v("loadMeshPerFrame", loadMeshPerFrame);
    v("asyncLoadThreadCount", asyncLoadThreadCount);
    v("cacheTime", cacheTime);
}
void LodSetting::CpuCullingSetting::Fields(FieldVisitor& v) {
    v("screenSizeMulFactor", screenSizeMulFactor);
    v("cullMulFactor", cullMulFactor);
    v("levelOffset", levelOffset);
    v("jobDelayFrame", jobDelayFrame);
    v("updateSceneObjPerFrame", updateSceneObjPerFrame);
    v("minDistance", minDistance);
}
// Shares several keys with the CPU group, screenSizeMulFactor and minDistance among them, yet each
// group stores its own values.
void LodSetting::GpuCullingSetting::Fields(FieldVisitor& v) {
    v("cullingShader", cullingShader);
    v("screenSizeMulFactor", screenSizeMulFactor);
    v("cullMulFactor", cullMulFactor);
    v("shaderMidLodDistance", shaderMidLodDistance);
    v("shaderMidLodScreenSizeMulFactor", shaderMidLodScreenSizeMulFactor);
    v("shadowCasterScreenSizeMulFactor", shadowCasterScreenSizeMulFactor);
    v("budgetPerFrame", budgetPerFrame);
    v("minDistance", minDistance);
}
void LodSetting::LodAnalyze::Fields(FieldVisitor& v) { v("off", off); }
// isDirty is again left out, so visiting the asset neither reads nor changes it.
void LodSetting::Fields(FieldVisitor& v) {
    v("loadSetting", loadSetting);
    v("cpuCullingSetting", cpuCullingSetting);
    v("gpuCullingSetting", gpuCullingSetting);
    v("analyze", analyze);
    v("useGPUDriven", useGPUDriven);
}

void ClusterSetting::SizeSetting::Fields(FieldVisitor& v) {
    v("nearDistance", nearDistance);
    v("nearSize", nearSize);
    v("farDistance", farDistance);
    v("farSize", farSize);
}
void ClusterSetting::CullingSizeSetting::Fields(FieldVisitor& v) {
    v("useSizeCulling", useSizeCulling);
    v("sizeSetting", sizeSetting);
}
// Has a useSizeCulling of its own beside the one in CullingSizeSetting; MarkDirty looks at both.
void ClusterSetting::EarlyZSetting::Fields(FieldVisitor& v) {
    v("useEarlyZ", useEarlyZ);
    v("includeAlphaTest", includeAlphaTest);
    v("useSizeCulling", useSizeCulling);
    v("sizeSetting", sizeSetting);
}
void ClusterSetting::Fields(FieldVisitor& v) {
    v("useCluster", useCluster);
    v("cullingShader", cullingShader);
    v("useTriangleCulling", useTriangleCulling);
    v("triangleCullingShader", triangleCullingShader);
    v("cullingSize", cullingSize);
    // earlyZ is listed as it stands, so after MarkDirty has raised its sizes a visitor meets the
    // raised ones.
    v("earlyZ", earlyZ);
}

// Early Z takes the distances of size culling, and the larger sizes.
void ClusterSetting::MarkDirty() {
    // Set before the early return, so the asset counts as changed even when the sizes need no
    // adjusting.
    isDirty = true;
    // With either switch off there is nothing to reconcile, and the early Z sizes stay as
    // authored.
    if (!cullingSize.useSizeCulling || !earlyZ.useSizeCulling) return;
    // Read only; the sizes of size culling are never altered here.
    const SizeSetting& least = cullingSize.sizeSetting;
    SizeSetting& size = earlyZ.sizeSetting;
    // The list is positional and follows SizeSetting's member order: near distance, near size, far
    // distance, far size. With culling at 200, 25, 1000, 50 and early Z sizes of 10 and 80, the
    // result is 200, 25, 1000, 80. Early Z's own distances are overwritten, since sizes can only
    // be compared at equal distances. A second call changes nothing, but lowering the culling
    // sizes later does not bring raised early Z sizes down again.
    size = {least.nearDistance, std::max(size.nearSize, least.nearSize), least.farDistance,
            std::max(size.farSize, least.farSize)};
}

}  // namespace QelEngine
