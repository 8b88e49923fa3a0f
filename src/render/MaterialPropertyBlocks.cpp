/*
 * Keeps a block of shader values for each renderer that sets some, marks the renderer dirty on a
 * write and copies the dirty blocks over when a render begins. Effects wait in a set after they
 * awake; Update then groups them by template, so that renderers at the same list position in
 * different instances get the same block id. A shared write looks that id up and takes the first
 * value written since the last render began. The tables live in one global `state` without
 * locking, so calls belong on one thread.
 */
#include "render/MaterialPropertyBlocks.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>
#include <utility>

#include "assets/SceneObjects.h"
#include "base/Format.h"
#include "engine/Log.h"
#include "engine/Particles.h"
#include "render/MeshParticleRenderer.h"

namespace QelEngine::WebGL {

using engine::MaterialPropertyBlock;
using engine::Ref;
using engine::Renderer;
using engine::SceneObject;
using engine::Vector4;

// Only the threshold of the leak message; blocks beyond it are still created.
static constexpr size_t ExpectedBlocks = 10'000;

namespace {

struct GroupItem {
    int32_t groupId = 0;  // the block of the effect's first renderer
    // Instances grouped under the template; the group is removed when this falls to 0.
    int32_t effectCount = 0;
};
// The sorting order is that of the renderer that wrote first in the frame; the values fill up name
// by name.
struct SharedPropertyBlockItem {
    int32_t sortingOrder = 0;
    MaterialPropertyBlock values;
};

struct State {
    // Blocks outlive the frame, so a renderer that changes one value still hands over its others.
    // Entries stay until UnRegister or OnGameStop.
    std::unordered_map<Ref<Renderer>, MaterialPropertyBlock> propertyBlockDic;
    std::unordered_set<Ref<Renderer>> dirtyRenderers;
    bool isWarmingLog = true;

    // The effects, and which block each of their renderers shares.
    std::unordered_set<Ref<QELEffect>> waitGroupEffectSet;
    std::unordered_map<Ref<QELEffect>, Ref<SceneObject>> effectTemplateDic;
    std::unordered_map<Ref<SceneObject>, bool> isCanUseSharedBlockDic;
    std::unordered_map<Ref<SceneObject>, GroupItem> groupIdDic;
    // The next free block id. It only grows, so the ids of a removed group are not given out again
    // before OnGameStop.
    int32_t incGroupId = 0;
    std::unordered_map<Ref<Renderer>, int32_t> rendererBlockIdDic;
    std::unordered_map<int32_t, SharedPropertyBlockItem> sharedPropertyBlockDic;  // of this frame
};
State state;

}  // namespace

// ---- values -------------------------------------------------------------------------------------

static MaterialPropertyBlock& GetOrNewMaterialPropertyBlock(const Ref<Renderer>& renderer) {
    MaterialPropertyBlock& block = state.propertyBlockDic[renderer];
    // The size is tested first, so the flag is used up only when the count really passes the
    // threshold. After one message it stays quiet until OnGameStop resets the state.
    if (state.propertyBlockDic.size() > ExpectedBlocks && std::exchange(state.isWarmingLog, false))
        engine::LogError(base::Format(
            "[MaterialPropertyBlocks] GetOrNewMaterialPropertyBlock, 数量超过预期值10000，可能已经泄漏！{0}",
            state.propertyBlockDic.size()));
    return block;
}

// The value that all instances show in this frame; `own` if it is the first, or not for this renderer.
static Vector4 SharedValue(const Ref<Renderer>& renderer, int32_t nameId, Vector4 own) {
    auto id = state.rendererBlockIdDic.find(renderer);
    if (id == state.rendererBlockIdDic.end()) return own;
    auto& shared =
        state.sharedPropertyBlockDic.try_emplace(id->second, SharedPropertyBlockItem{renderer->sortingOrder})
            .first->second;
    // Instances drawn at another order than the frame's first writer keep their own value: if the
    // first has order 5, one with order 6 does not share.
    if (shared.sortingOrder != renderer->sortingOrder) return own;
    // try_emplace leaves an existing entry alone: if the first instance wrote 0.2, a later one
    // that offers 0.3 gets 0.2 back.
    return shared.values.vectors.try_emplace(nameId, own).first->second;
}

void MaterialPropertyBlocks::SetPropertyBlockVector(const Ref<Renderer>& renderer, int32_t nameId,
                                                    Vector4 vector, bool isShared) {
    if (!renderer) return;
    state.dirtyRenderers.insert(renderer);
    GetOrNewMaterialPropertyBlock(renderer).vectors[nameId] =
        isShared && isUseSharedProperytBlock ? SharedValue(renderer, nameId, vector) : vector;
}

void MaterialPropertyBlocks::SetPropertyBlockColor(const Ref<Renderer>& renderer, int32_t nameId,
                                                   engine::Color color, bool isShared) {
    SetPropertyBlockVector(renderer, nameId, {color.r, color.g, color.b, color.a}, isShared);
}

void MaterialPropertyBlocks::UnRegister(const Ref<Renderer>& renderer) {
    state.dirtyRenderers.erase(renderer);
    state.rendererBlockIdDic.erase(renderer);
    state.propertyBlockDic.erase(renderer);
}

void MaterialPropertyBlocks::OnPipelineMonitorRenderBegin() {
    // Shared values last from one render begin to the next; without this the first value ever
    // written would stick.
    state.sharedPropertyBlockDic.clear();
    // Copies the whole block, not just the changed names. Renderers that were not written to since
    // the last time keep the block they have.
    for (const auto& renderer : state.dirtyRenderers)
        if (renderer) renderer->propertyBlock = state.propertyBlockDic[renderer];
    state.dirtyRenderers.clear();
}

// ---- effects ------------------------------------------------------------------------------------

static bool IsLooping(const QELEffect::RenderCullingItem& item) {
    // An empty slot cannot stand in the way of sharing.
    if (!item.renderer) return true;
    auto particles = item.renderer->Get<engine::ParticleSystem>();
    auto mesh = item.renderer->Get<Particle::MeshParticleRenderer>();
    // A renderer with neither kind of particle component counts as looping; one that has both
    // needs both to loop.
    return (!particles || particles->loop) && (!mesh || mesh->isLoop);
}

static bool CalcIsCanUseSharedPropertyBlock(const Ref<SceneObject>& templateObject) {
    auto known = state.isCanUseSharedBlockDic.find(templateObject);
    if (known != state.isCanUseSharedBlockDic.end()) return known->second;
    auto effect = templateObject->Get<QELEffect>();
    // This answer is not cached, so the template is asked again for its next instance.
    if (!effect) return false;
    const auto& renderers = effect->cullingRendererList;
    return state.isCanUseSharedBlockDic[templateObject] =
               std::all_of(renderers.begin(), renderers.end(), IsLooping);
}

static void Group(const Ref<QELEffect>& effect) {
    auto templateObject = SceneObjects::TryGetGoTemplate(&effect->Owner());
    if (!templateObject || !CalcIsCanUseSharedPropertyBlock(templateObject)) return;
    state.effectTemplateDic.emplace(effect, templateObject);
    const auto& renderers = effect->cullingRendererList;
    // The first instance reserves one id per list position. If the first template has 3 renderers
    // it gets 0 to 2 and the next template starts at 3; position 1 of any instance of the first is
    // then id 1.
    const auto [group, isNew] = state.groupIdDic.try_emplace(templateObject, GroupItem{state.incGroupId});
    if (isNew) state.incGroupId += int32_t(renderers.size());
    ++group->second.effectCount;
    for (size_t i = 0; i < renderers.size(); ++i)
        if (renderers[i].renderer)
            state.rendererBlockIdDic[renderers[i].renderer] = group->second.groupId + int32_t(i);
}

void MaterialPropertyBlocks::OnEffectAwake(const Ref<QELEffect>& effect) {
    // Only queued here. Until Update has grouped the effect, its renderers have no block id and
    // shared writes use their own value.
    if (isUseSharedProperytBlock) state.waitGroupEffectSet.insert(effect);
}

void MaterialPropertyBlocks::OnEffectDestroy(const Ref<QELEffect>& effect) {
    state.waitGroupEffectSet.erase(effect);
    const auto known = state.effectTemplateDic.extract(effect);
    // Effects that were never grouped, because they still waited or their template does not share,
    // end here.
    if (!known) return;
    // Reads the effect's list, so the effect must still be intact when this is called.
    for (const auto& item : effect->cullingRendererList) state.rendererBlockIdDic.erase(item.renderer);
    // The lookup succeeds because Group fills both tables together and the group goes only with
    // its last counted effect.
    auto group = state.groupIdDic.find(known.mapped());
    if (--group->second.effectCount > 0) return;
    state.groupIdDic.erase(group);
    state.isCanUseSharedBlockDic.erase(known.mapped());
}

// ---- service ------------------------------------------------------------------------------------

void MaterialPropertyBlocks::Update() {
    // The set is swapped out before the loop, so an effect that awakes during grouping joins the
    // next Update instead of changing the set being walked.
    for (const auto& effect : std::exchange(state.waitGroupEffectSet, {}))
        if (effect) Group(effect);
}

// The old tables are destroyed only after `state` is fresh, so a destructor that calls back into
// this class meets empty tables. The isUseSharedProperytBlock switch is not part of the state and
// keeps its value.
void MaterialPropertyBlocks::OnGameStop() { auto old = std::exchange(state, {}); }

}  // namespace QelEngine::WebGL
