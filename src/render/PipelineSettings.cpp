/*
 * Passes the members of the pipeline's setting groups to a visitor, each under a name, and does
 * the small computations on the shadow settings. Groups nest: an outer Fields passes an inner
 * group as one member, and that group lists its own members in a Fields of its own. For shadows,
 * Update rewrites the stored splits to suit the cascade option, while two getters turn enum values
 * into the numbers they stand for.
 */
#include "render/PipelineSettings.h"

#include <algorithm>

#include "engine/FieldVisitor.h"

namespace QelEngine {

using engine::FieldVisitor;

void MinMaxFloat::Fields(FieldVisitor& v) {
    v("min", min);
    v("max", max);
}

// ---- resources ----------------------------------------------------------------------------------

void PipelineResources::DefaultMaterials::Fields(FieldVisitor& v) {
    v("pbrLit", pbrLit);
    v("phongLit", phongLit);
    v("particle", particle);
    v("terrainPbrLit", terrainPbrLit);
    v("uiDefault", uiDefault);
}
void PipelineResources::FeatureMaterials::Fields(FieldVisitor& v) {
    v("blur", blur);
    v("lensFlare", lensFlare);
    v("ssao", ssao);
}
void PipelineResources::PostShaders::Fields(FieldVisitor& v) {
    v("bloom", bloom);
    v("depthOfField", depthOfField);
    v("colorLut", colorLut);
    v("uber", uber);
    v("ambientOcclusion", ambientOcclusion);
}
void PipelineResources::BuiltinShaders::Fields(FieldVisitor& v) {
    v("pbrLit", pbrLit);
    v("phongLit", phongLit);
    v("blit", blit);
    v("blendBlit", blendBlit);
    v("finalBlit", finalBlit);
    v("copyDepth", copyDepth);
    v("copyDepthCS", copyDepthCS);
}
void PipelineResources::TerrainShaders::Fields(FieldVisitor& v) { v("grass", grass); }

// Names need to be unique only within their group: pbrLit is a material in defaultMaterials and a
// shader in builtinShaders.
void PipelineResources::Fields(FieldVisitor& v) {
    v("defaultMaterials", defaultMaterials);
    v("featureMaterials", featureMaterials);
    v("postShaders", postShaders);
    v("builtinShaders", builtinShaders);
    v("terrainShaders", terrainShaders);
    v("renderingLayerMaskNames", renderingLayerMaskNames);
}

// ---- quality, optimisation, post-processing -----------------------------------------------------

void PipelineQualitySetting::Fields(FieldVisitor& v) {
    v("qualityLevel", qualityLevel);
    v("isHDR", isHDR);
    // Both formats are passed whatever isHDR says, so the visitor meets the same fields for every
    // asset.
    v("hdrColorFormat", hdrColorFormat);
    v("colorFormat", colorFormat);
    v("shaderQuality", shaderQuality);
    v("masterTextureLimit", masterTextureLimit);
    v("mainCameraResolution", mainCameraResolution);
    v("mainCameraTransparentResolution", mainCameraTransparentResolution);
    v("uiCameraResolution", uiCameraResolution);
    v("mainCameraDepthBit", mainCameraDepthBit);
    v("uiCameraDepthBit", uiCameraDepthBit);
}

void PipelineOptimizeSetting::PreZSetting::Fields(FieldVisitor& v) {
    v("usePreZ", usePreZ);
    v("onlyAlphaTest", onlyAlphaTest);
}
void PipelineOptimizeSetting::SortSettting::Fields(FieldVisitor& v) {
    v("useSortOptimize", useSortOptimize);
    v("opaqueSortingCriteria", opaqueSortingCriteria);
    v("transparentSortingCriteria", transparentSortingCriteria);
}
void PipelineOptimizeSetting::Fields(FieldVisitor& v) {
    v("desc", desc);
    v("useRenderBuffAction", useRenderBuffAction);
    v("useForwardMidLod", useForwardMidLod);
    v("preZSetting", preZSetting);
    // The visitor gets this string, not the C++ name, so renaming the member alone leaves what it
    // sees unchanged.
    v("sortSettting", sortSettting);
}

void PipelinePostProcessingSetting::Fields(FieldVisitor& v) {
    v("scenePostProcessing", scenePostProcessing);
    v("uiPostProcessing", uiPostProcessing);
    v("bloomPrefilterSize", bloomPrefilterSize);
    v("bloomPyramidFormat", bloomPyramidFormat);
    v("bloomPyramidSize", bloomPyramidSize);
    v("bloomFrameRate", bloomFrameRate);
}

void PipelineAnalyzeSetting::LuaMemorySetting::Fields(FieldVisitor& v) {
    v("runCount", runCount);
    // A range goes through as one member and brings its min and max with it through
    // MinMaxFloat::Fields.
    v("precisionRange", precisionRange);
    v("memoryRange", memoryRange);
}
void PipelineAnalyzeSetting::Fields(FieldVisitor& v) {
    v("profillingLevel", profillingLevel);
    v("luaMemorySetting", luaMemorySetting);
}

// ---- shadows ------------------------------------------------------------------------------------

void PipelineShadowSetting::Fields(FieldVisitor& v) {
    v("isSupportShadow", isSupportShadow);
    v("isSupportSoftShadow", isSupportSoftShadow);
    v("renderingLayerMask", renderingLayerMask);
    v("shadowDepthBias", shadowDepthBias);
    v("shadowNormalBias", shadowNormalBias);
    v("shadowDistance", shadowDistance);
    v("shadowmapResolution", shadowmapResolution);
    v("shadowCascades", shadowCascades);
    // The splits are passed as stored, all three for every cascade option; Update is not called
    // from here.
    v("csSplit1", csSplit1);
    v("csSplit2", csSplit2);
    v("csSplit3", csSplit3);
    v("useScreenShadow", useScreenShadow);
    v("screenShadowShader", screenShadowShader);
    v("screenShadowIntensity", screenShadowIntensity);
}

// Between the bounds; the lower one wins where they cross.
static float Within(float value, float low, float high) { return value < low ? low : std::min(value, high); }

// Works in place on the stored splits, so the values from before are gone afterwards. The option
// decides how many of them carry a value: three, one, or a fixed set that ignores what was stored.
void PipelineShadowSetting::Update() {
    switch (shadowCascades) {
        case ShadowCascadesOption::FourCascades:
            // The order matters: this line measures against csSplit2 as it was stored, the next
            // two against a lower neighbour that has just been adjusted. Splits of 0, 10 and 60
            // become 0.01, 10 and 50, as the second lies between 0.11 and 59.9 and the third is
            // cut at its upper bound.
            csSplit1 = Within(csSplit1, 0.01f, csSplit2 - 0.1f);
            csSplit2 = Within(csSplit2, csSplit1 + 0.1f, csSplit3 - 0.1f);
            csSplit3 = Within(csSplit3, csSplit2 + 0.1f, 50);
            break;
        case ShadowCascadesOption::TwoCascades:
            // With one split there is no neighbour to keep a distance from, only the range from
            // 0.01 to 50, so 60 becomes 50.
            csSplit1 = Within(csSplit1, 0.01f, 50);
            csSplit2 = csSplit3 = 0;
            break;
        case ShadowCascadesOption::NoCascades:
            // Fixed values, whatever was stored before.
            csSplit1 = 1;
            csSplit2 = csSplit3 = 0;
            break;
    }
}

// Tests for two and four only, so NoCascades and any unknown value count as one cascade.
int32_t PipelineShadowSetting::GetCascadesCount() const {
    if (shadowCascades == ShadowCascadesOption::TwoCascades) return 2;
    return shadowCascades == ShadowCascadesOption::FourCascades ? 4 : 1;
}
// The enum's own numbers are 0 and 1, not sizes, so a cast would not do. Everything but
// Resolution1024 gives 2048.
int32_t PipelineShadowSetting::GetShadowmapResoulution() const {
    return shadowmapResolution == ShadowmapResolution::Resolution1024 ? 1024 : 2048;
}

// ---- culling by a depth pyramid -----------------------------------------------------------------

void HizSetting::Fields(FieldVisitor& v) {
    v("useHiz", useHiz);
    v("isGPUDriven", isGPUDriven);
    v("genHizMipmapCS", genHizMipmapCS);
    v("genHizMipmap", genHizMipmap);
    v("hizResolution", hizResolution);
    v("maxMipmapCount", maxMipmapCount);
}
void SizeSetting::Fields(FieldVisitor& v) {
    v("useSize", useSize);
    v("cullingNear", cullingNear);
    v("screenSizeCulling", screenSizeCulling);
}
// hiz and sizeCulling bring their own members along, while useFrustum is a plain value.
void CullingSetting::Fields(FieldVisitor& v) {
    v("hiz", hiz);
    v("sizeCulling", sizeCulling);
    v("useFrustum", useFrustum);
}

}  // namespace QelEngine
