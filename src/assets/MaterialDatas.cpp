/*
 * Makes materials from table rows and moves them through a cycle: in use, waiting for cleanup,
 * pooled by shader, in use again. Shared materials are counted by id, and clones are tracked under
 * the shared material they were made of. A release only queues a material; Update resets one per
 * call before it can be reused. ReadDataInBuffer has to come before Initialize, which builds the
 * shader list, and without that list lookups find nothing.
 */
#include "assets/MaterialDatas.h"

#include <string>
#include <unordered_map>
#include <unordered_set>
#include <utility>

#include "assets/MaterialTables.h"
#include "base/Format.h"
#include "core/WebGLLogs.h"
#include "engine/Log.h"

namespace QelEngine::WebGL {

using Material = MaterialDatas::Material;
using Data = MaterialTables::MaterialDataItem;

static constexpr size_t MaxPooledCount = 1000;  // of each shader

namespace {

// refCount is the number of GetSharedMaterial calls not yet released. The clones are listed so
// that textures loaded later can reach them, too.
struct SharedMaterialItem {
    Material material;
    int32_t refCount = 0;
    std::unordered_set<Material> clones;
};
struct CleanupMaterialItem {
    int16_t shaderIndex;
    Material material;
};
struct ShaderItem {
    Material templateMaterial;  // there was none: the shader can't be used
    engine::Ref<engine::Shader> shader;
    std::vector<Material> pooled;  // reset
};

struct State {
    std::vector<ShaderItem> shaders;  // none before the start
    std::unordered_map<int32_t, SharedMaterialItem> sharedMaterialIdDic;
    std::unordered_map<Material, int32_t> sharedMaterialDic;   // their ids
    std::unordered_map<Material, int32_t> clonedSharedMatDic;  // the ids of what was cloned
    std::vector<CleanupMaterialItem> cleanupList;
    std::unordered_map<int32_t, MaterialAttach::Properties> materialAttachTextureDic;
};
State state;
MaterialTables tables;  // outlives a restart: only the next download replaces it

}  // namespace

// ---- service ------------------------------------------------------------------------------------

bool MaterialDatas::ReadDataInBuffer(base::ByteReader section) {
    OnGameStop();  // what was made of the old tables
    tables = {};
    return tables.Read(section);
}

void MaterialDatas::Initialize(const engine::Ref<engine::Archive>& shaderBundle) {
    state.shaders.clear();
    for (const auto& shader : tables.Shaders()) {
        const std::string name = ShaderFileName(shader.name) + ".mat";
        const Material material = shaderBundle ? shaderBundle->Load<engine::Material>(name) : nullptr;
        if (!material)
            engine::LogError(base::Format("[MaterialDatas] Initialize失败， 找不到对应的材质球，{0}, {1}",
                                          state.shaders.size(), name));
        // Pushed even without a template, because table rows refer to a shader by its position
        // here: leaving out the second of three would give the third's rows a wrong index.
        state.shaders.push_back({material, material ? material->shader : nullptr, {}});
    }
}

void MaterialDatas::Update() {
    if (state.cleanupList.empty()) return;
    const auto [shaderIndex, material] = std::move(state.cleanupList.back());
    state.cleanupList.pop_back();
    if (!material) return;
    auto& pooled = state.shaders[size_t(shaderIndex)].pooled;
    if (pooled.size() >= MaxPooledCount) return engine::DestroyImmediate(material);
    // Reset before it is pooled: GetSharedMaterial hands out a pooled material without clearing
    // it, so old textures would show up on the next user.
    tables.ApplyDefaults(tables.Shaders()[size_t(shaderIndex)], *material);
    material->textures.clear();
    material->scaleOffsets.clear();
    pooled.push_back(material);
}

void MaterialDatas::OnGameStop() {
    // state is already empty when the first material is destroyed, so releases that come later
    // find no shaders and return. A material is in at most one of these lists at a time.
    const State old = std::exchange(state, {});
    for (const ShaderItem& shader : old.shaders) {
        engine::DestroyImmediate(shader.templateMaterial);
        for (const Material& material : shader.pooled) engine::DestroyImmediate(material);
    }
    for (const auto& [material, id] : old.sharedMaterialDic) engine::DestroyImmediate(material);
    for (const auto& [clone, id] : old.clonedSharedMatDic) engine::DestroyImmediate(clone);
    for (const CleanupMaterialItem& item : old.cleanupList) engine::DestroyImmediate(item.material);
}

// ---- shared materials ---------------------------------------------------------------------------

static const Data* FindData(int32_t materialId) {
    // Without shaders the index below would be out of range. Getting and releasing both ask here,
    // so an id that gave null is ignored again at its release.
    if (state.shaders.empty()) return nullptr;
    const Data* data = tables.Find(materialId);
    const bool isUsable = data && state.shaders[size_t(data->shaderIndex)].templateMaterial.InstanceId() != 0;
    return isUsable ? data : nullptr;
}

// Null when there is none of the shader.
static Material TakePooled(const Data& data) {
    auto& pooled = state.shaders[size_t(data.shaderIndex)].pooled;
    if (pooled.empty()) return nullptr;
    const Material material = std::move(pooled.back());
    pooled.pop_back();
    return material;
}

static Material NewMaterial(const Data& data) {
    auto material = engine::CreateAsset<engine::Material>(tables.Shaders()[size_t(data.shaderIndex)].name);
    material->shader = state.shaders[size_t(data.shaderIndex)].shader;
    return material;
}

Material MaterialDatas::GetSharedMaterial(int32_t materialId) {
    const Data* data = FindData(materialId);
    if (!data) return nullptr;
    SharedMaterialItem& item = state.sharedMaterialIdDic[materialId];
    // The first call makes the material, the next ones only count: after two calls refCount is 2,
    // and only the second release lets the material go. One destroyed elsewhere is logged, not
    // rebuilt.
    if (++item.refCount > 1) {
        if (!item.material)
            WebGLLogs::LogError(WebGLLogType::Error_One,
                                "[MaterialDatas] GetMaterial Error, BigBug!!!! 材质球被其他地方非法释放");
        return item.material;
    }
    item.material = TakePooled(*data);
    // Null if the pool was empty or its last material has been destroyed elsewhere.
    if (!item.material) item.material = NewMaterial(*data);
    tables.Apply(*data, *item.material);
    state.sharedMaterialDic[item.material] = materialId;
    return item.material;
}

void MaterialDatas::ReleaseSharedMaterial(int32_t materialId) {
    const Data* data = FindData(materialId);
    if (!data) return;
    auto found = state.sharedMaterialIdDic.find(materialId);
    if (found == state.sharedMaterialIdDic.end())
        return WebGLLogs::LogError(
            WebGLLogType::Error_One,
            base::Format(
                "[MaterialData] ReleaseSharedMaterial BigBug!!! 释放的材质球不是通过MaterialData创建: {0}",
                materialId));
    if (--found->second.refCount > 0) return;
    // Moved out because erase ends the entry. The clones are forgotten with it: one released after
    // this is unknown to ReleaseClonedMaterial and gets destroyed instead of pooled, so clones
    // should be released first.
    const SharedMaterialItem item = std::move(found->second);
    state.sharedMaterialIdDic.erase(found);
    state.sharedMaterialDic.erase(item.material);
    for (const Material& clone : item.clones) state.clonedSharedMatDic.erase(clone);
    state.cleanupList.push_back({data->shaderIndex, item.material});
}

MaterialAttach::Properties MaterialDatas::GetSharedMaterialAttachTextures(int32_t materialId) {
    static const auto emptyAttachTextures =
        std::make_shared<const std::vector<MaterialAttach::PropertyItem>>();
    const Data* data = FindData(materialId);
    if (!data || data->textureIndices.empty()) return emptyAttachTextures;
    // Built at the first request, then shared by all who ask for this id until OnGameStop.
    MaterialAttach::Properties& textures = state.materialAttachTextureDic[materialId];
    if (!textures)
        textures =
            std::make_shared<const std::vector<MaterialAttach::PropertyItem>>(tables.TexturesOf(*data));
    return textures;
}

// ---- clones -------------------------------------------------------------------------------------

Material MaterialDatas::GetClonedMaterial(const Material& material) {
    if (!material || IsCloneMaterial(material)) return material;
    auto shared = state.sharedMaterialDic.find(material);
    if (shared == state.sharedMaterialDic.end()) {
        engine::LogError(base::Format(
            "[MaterialData] GetCloneMaterial BigBug!!! 提供的材质球不是通过MaterialData创建, {0}",
            material->Name()));
        return nullptr;
    }
    // Not null: sharedMaterialDic holds only ids that FindData has found, and ReadDataInBuffer
    // empties it before the tables change.
    const Data& data = *FindData(shared->second);
    Material clone = TakePooled(data);
    // A pooled clone has been reset, so it needs the source's textures after the table values. A
    // new one copies the whole source first.
    if (clone) {
        tables.Apply(data, *clone);
        clone->textures = material->textures;
        clone->scaleOffsets = material->scaleOffsets;
    } else {
        clone = NewMaterial(data);
        clone->CopyFrom(*material);
        tables.Apply(data, *clone);
    }
    state.clonedSharedMatDic[clone] = shared->second;
    state.sharedMaterialIdDic[shared->second].clones.insert(clone);
    return clone;
}

void MaterialDatas::ReleaseClonedMaterial(const Material& clone) {
    if (state.shaders.empty()) return;  // stopped: the clones have gone, too
    // Comes before the null check, so that a clone destroyed elsewhere is forgotten as well. The
    // shared entry still exists here, since its release would have removed the clone from
    // clonedSharedMatDic.
    const auto known = state.clonedSharedMatDic.extract(clone);
    if (known) state.sharedMaterialIdDic[known.mapped()].clones.erase(clone);
    if (!clone)
        return WebGLLogs::LogError(
            WebGLLogType::Error_One,
            "[MaterialData] ReleaseClonedMaterial BigBug!!! 克隆材质球已被其他地方非法释放");
    // Without its id the pool it belongs to isn't known, so it can't be queued.
    if (!known) {
        engine::LogError(
            "[MaterialData] ReleaseClonedMaterial "
            "BigBug!!！释放的材质球不是通过GetCloneMaterial创建或重复释放1");
        return engine::DestroyImmediate(clone);
    }
    state.cleanupList.push_back({FindData(known.mapped())->shaderIndex, clone});
}

bool MaterialDatas::IsCloneMaterial(const Material& material) {
    return state.clonedSharedMatDic.contains(material);
}

std::vector<Material> MaterialDatas::TryGetClonedMaterials(const Material& sharedMaterial) {
    auto shared = state.sharedMaterialDic.find(sharedMaterial);
    if (shared == state.sharedMaterialDic.end()) return {};
    const auto& clones = state.sharedMaterialIdDic[shared->second].clones;
    return {clones.begin(), clones.end()};
}

// A shared material counts once, whatever its refCount. Clones and materials waiting for cleanup
// are in neither number.
MaterialDatas::Counts MaterialDatas::GetCounts() {
    Counts counts{int32_t(state.sharedMaterialDic.size())};
    for (const ShaderItem& shader : state.shaders) counts.poolMaterialCount += int32_t(shader.pooled.size());
    return counts;
}

}  // namespace QelEngine::WebGL
