/*
 * Draws registered batches of mesh copies with instancing, and lets a scene component register its
 * own. QELScene hands over the addresses of its batches and keeps the keys to withdraw them by. On
 * each draw a batch has its light probes sampled if that is still due, its lightmap looked up, and
 * then its copies drawn in a forward pass. The addresses tie the two classes together: a batch may
 * not move or go while its key is registered.
 */
#include "render/GPUInstances.h"

#include "core/SystemInfos.h"
#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "engine/Graphics.h"
#include "render/ForwardLight.h"
#include "render/ShaderNames.h"

namespace QelEngine {

using engine::Shader;

GPUInstances& GPUInstances::Instance() {
    static GPUInstances instance;
    return instance;
}

int32_t GPUInstances::AddInstancing(const Batch& batch) {
    // Keys start at 1 and grow, and the map is sorted, so batches are drawn in the order of
    // registration.
    instancingInfoDic[++incKey].batch = &batch;
    return incKey;
}
void GPUInstances::RemoveInstancing(int32_t key) { instancingInfoDic.erase(key); }

void GPUInstances::Draw(PipelineContext& context) {
    if (!SystemInfos::IsSupportsInstancing() || !(context.isMainCamera || context.isEditModeCamera)) return;
    if (instancingInfoDic.empty()) return;
    engine::Commands commands("GPUInstances");
    for (auto& [key, info] : instancingInfoDic) {
        // Skipped before the dirty flag is taken, so a batch whose mesh or material is still
        // absent samples its probes once both are there.
        if (!info.batch->mesh || !info.batch->material) continue;
        if (std::exchange(info.isDirty, false)) SampleLightProbes(info);
        UpdateLightmap(info);
        DrawForwardPass(info, *commands);
    }
    // The keyword is global and follows the last batch drawn, so it is reset for whatever draws
    // next.
    commands->SetKeyword("LIGHTMAP_ON", false);
}

void GPUInstances::SampleLightProbes(GPUInstancing& info) {
    std::vector<engine::Vector3> positions;
    // Transforming the origin gives each copy's position. The probe values follow the order of the
    // matrices, one entry for each copy.
    for (const engine::Matrix4x4& matrix : info.batch->matrices) positions.push_back(matrix.Point({}));
    LightProbeUtility::SampleLightProbe(positions, info.propertyBlock);
}

// A scene's lightmaps come after it, and once more in full size.
void GPUInstances::UpdateLightmap(GPUInstancing& info) {
    static const int32_t id = Shader::PropertyToID("_Lightmap");
    const auto& lightmaps = engine::Current().graphics->environment.lightmaps;
    const int32_t index = info.batch->lightmapIndex;
    // Looked up on every draw, so a lightmap that arrives or goes later is picked up. With two
    // lightmaps, index 2 is out of range and the texture is erased, lest the block keep an old
    // one.
    if (index >= 0 && size_t(index) < lightmaps.size() && lightmaps[size_t(index)].color)
        info.propertyBlock.textures[id] = lightmaps[size_t(index)].color;
    else
        info.propertyBlock.textures.erase(id);
}

void GPUInstances::DrawForwardPass(const GPUInstancing& info, engine::CommandBuffer& commands) {
    static const int32_t perDraw = Shader::PropertyToID("InstancingPerDraw");
    engine::Material& material = *info.batch->material;
    int32_t pass = -1;
    for (const char* name :
         {ShaderPassName::Forward, ShaderPassName::Forward_Mid, ShaderPassName::Forward_Low})
        if (pass < 0) pass = material.FindPass(name);
    // Set on the batch's material itself, so other users of that material see it too.
    material.enableInstancing = true;
    commands.SetKeyword("LIGHTMAP_ON", info.batch->lightmapIndex >= 0);
    if (!info.batch->lightmapScaleOffsets.empty())
        commands.SetGlobalVectors(perDraw, info.batch->lightmapScaleOffsets);
    commands.DrawMeshInstanced(info.batch->mesh, info.batch->matrices, info.batch->material, 0, pass,
                               &info.propertyBlock);
}

// ---- a scene's batches --------------------------------------------------------------------------

void GPUInstances::Batch::Fields(engine::FieldVisitor& v) {
    v("mesh", mesh);
    v("material", material);
    v("oddNegativeScaling", oddNegativeScaling);
    v("matrices", matrices);
    v("lightmapIndex", lightmapIndex);
    v("lightmapScaleOffsets", lightmapScaleOffsets);
}
void QELScene::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("assetMask", assetMask);
    v("instancingObjectsBake", instancingObjectsBake);
    v("instances", instances);
}

void QELScene::SetInstances(std::vector<InstancingDrawItem> items) {
    // Must come before the assignment, which destroys the batches that the registered addresses
    // point to. On a disabled component the new ones are only stored, and OnEnable registers them.
    DelInstancing();
    instances = std::move(items);
    if (IsActiveAndEnabled()) CreateInstancing();
}
void QELScene::CreateInstancing() {
    for (const InstancingDrawItem& item : instances)
        instatncingKeys.push_back(GPUInstances::Instance().AddInstancing(item));
}
void QELScene::DelInstancing() {
    // The exchange empties the key list as it hands it over, so a second call finds nothing to
    // remove.
    for (int32_t key : std::exchange(instatncingKeys, {})) GPUInstances::Instance().RemoveInstancing(key);
}

}  // namespace QelEngine
