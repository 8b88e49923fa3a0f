/*
 * Chooses the materials an actor's renderers show, and keeps the renderers off until its materials
 * and meshes can be drawn. With asset bundles, loading waits for a plane test: OnEnable and Update
 * try it until PassPlaneTest starts the loading, after which Update polls UpdateReadiness. Quality
 * and override setters meet in UpdateSharedMaterial, which swaps the materials and fills
 * orignalMaterialSet, by which readiness is judged. Renderers are forced off by reason, and
 * scriptReasons remembers which of these the scripts set. Ghosts may take the renderers' place
 * until ClearGhost.
 */
#include "actors/ActorRender.h"

#include <algorithm>
#include <utility>

#include "actors/ActorAnimController.h"
#include "actors/ActorGhost.h"
#include "actors/ActorRenderEffects.h"
#include "actors/MainViewTest.h"
#include "actors/WebGLActors.h"
#include "assets/MaterialAttach.h"
#include "assets/MaterialDatas.h"
#include "assets/MaterialMgr.h"
#include "assets/MaterialPools.h"
#include "assets/MeshAttach.h"
#include "assets/Renderers.h"
#include "base/Format.h"
#include "core/SystemInfos.h"
#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "engine/Log.h"
#include "scene/SceneObjectAttach.h"

using namespace QelEngine;
using namespace QelEngine::WebGL;
using engine::Ref;

static constexpr auto ForActor = MaterialAttach::EnableTriggerFlag::Actor;

ActorRender::ActorRender() = default;
ActorRender::~ActorRender() = default;

void ActorRender::RenderItem::Fields(engine::FieldVisitor& v) {
    v("renderer", renderer);
    v("highMaterial", highMaterial);
    v("highMaterialId", highMaterialId);
    v("uiMaterial", uiMaterial);
    v("uiMaterialId", uiMaterialId);
    v("notCastShadow", notCastShadow);
}
void ActorRender::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("renderList", renderList);
    v("materialAttach", materialAttach);
    v("meshAttach", meshAttach);
    v("allAttachEffects", allAttachEffects);
}

// ---- life ---------------------------------------------------------------------------------------

void ActorRender::Awake() {
    if (SystemInfos::s_isAssetBundle)
        for (RenderItem& item : renderList) {
            // Taken by id here and released by the same ids in OnDestroy, so the ids must not
            // change in between.
            item.highMaterial = MaterialDatas::GetSharedMaterial(item.highMaterialId);
            item.uiMaterial = MaterialDatas::GetSharedMaterial(item.uiMaterialId);
            Renderers::Add(item.renderer, RendererTag::Actor);
        }
    WebGLActors::AddActor(this);
}

void ActorRender::OnEnable() {
    if (SystemInfos::s_isAssetBundle) {
        isNeedCalcMatRenderering = isNeedCalcMeshRenderering = true;
        // When IsNearMainView has no answer, the present state decides here, while Update counts
        // it as a no.
        if (ignorePlaneTest || IsNearMainView(Transform().Position()).value_or(isPassPlaneTest)) {
            PassPlaneTest();
        } else {
            planeTestTurn.Take(waitPlaneTest);
            // Only a part that has an attach is hidden, as UpdateReadiness lifts each reason only
            // if its attach exists; without one the renderers would stay off.
            if (materialAttach) TrySetForceRenderingOff(true, RenderingReason::Material);
            if (meshAttach) TrySetForceRenderingOff(true, RenderingReason::Mesh);
        }
    }
    WebGLActors::NotifyEnable(this);
}

void ActorRender::Update() {
    // Goes by index and reads the size each time, because a script called from an effect may
    // change the list, which would break an iterator.
    for (size_t i = 0; i < rendEffects.size(); ++i) rendEffects[i]->UpdateEffect();  // calls scripts
    // An actor that nobody has given a quality gets its first materials here.
    if (materialQuality < 0) SetMaterialQuality(0);
    if (!SystemInfos::s_isAssetBundle) return;
    if (isPassPlaneTest) {
        if (!IsLoading()) return;
        loadingTime += engine::Current().time.delta;
        return UpdateReadiness();
    }
    if (!planeTestTurn.IsTurn()) return;
    if (IsNearMainView(Transform().Position()).value_or(false))
        PassPlaneTest();
    else
        planeTestTurn.Take(waitPlaneTest);
}

void ActorRender::OnDisable() {
    WebGLActors::NotifyDisable(this);
    if (!SystemInfos::s_isAssetBundle) return;
    planeTestTurn.Leave();
    isPassPlaneTest = false;
    for (const auto& effect : allAttachEffects)
        if (effect) effect->WaitForStart();
}

void ActorRender::OnDestroy() {
    WebGLActors::NotifyDestroy(this);
    ClearGhost();
    // Who hides the actor's renderers later finds none.
    for (const RenderItem& item : std::exchange(renderList, {})) {
        // Done in both modes; the releases below match what Awake took, which it does only with
        // asset bundles.
        RendererVisibles::UnRegister(item.renderer);
        if (!SystemInfos::s_isAssetBundle) continue;
        MaterialDatas::ReleaseSharedMaterial(item.uiMaterialId);
        MaterialDatas::ReleaseSharedMaterial(item.highMaterialId);
        Renderers::Remove(item.renderer);
    }
}

void ActorRender::Init(bool isMainRole_, int32_t sortingOrder, int32_t meshLodLevel_,
                       int32_t materialLodLevel_, bool ignorePlaneTest_, int32_t materialQuality_,
                       bool isDisableAllAttachEffect_, int32_t effectQualityLevel_, bool isCastShadow,
                       bool isGray_, int32_t boneWeight) {
    // The LOD levels come before the steps that use them: SetIgnorePlaneTest may start loading at
    // once, and SetMaterialQuality enables materials by materialLodLevel.
    SetIsMainRole(isMainRole_);
    SetUseMeshLODLevel(meshLodLevel_);
    SetUseMaterialLODLevel(materialLodLevel_);
    SetIgnorePlaneTest(ignorePlaneTest_);
    SetMaterialQuality(materialQuality_);
    SetIsDisableAllAttachEffects(isDisableAllAttachEffect_, effectQualityLevel_);
    SetIsCastShadow(isCastShadow);
    SetIsGray(isGray_);
    for (const RenderItem& item : renderList) {
        if (!item.renderer) {
            engine::LogError(base::Format("ActorRender Init renderer == null {0}", Name()));
            continue;
        }
        if (sortingOrder >= 0) item.renderer->sortingOrder = sortingOrder;
        if (auto skinned = engine::Cast<engine::SkinnedMeshRenderer>(item.renderer))
            skinned->quality = boneWeight;
    }
}

void ActorRender::ReturnToTemplate(const ActorRender& authored) {
    ClearGhost();
    // Entries are matched by index, so both lists must be in the same order; with 4 here and 3
    // authored, the fourth is left as it is.
    for (size_t i = 0; i < std::min(renderList.size(), authored.renderList.size()); ++i)
        if (renderList[i].renderer && authored.renderList[i].renderer)
            renderList[i].renderer->sortingOrder = authored.renderList[i].renderer->sortingOrder;
    // The set is taken out first, because TrySetForceRenderingOff erases from scriptReasons, which
    // would invalidate the loop's iterator.
    for (RenderingReason reason : std::exchange(scriptReasons, {})) TrySetForceRenderingOff(false, reason);
    for (size_t i = 0; i < std::min(allAttachEffects.size(), authored.allAttachEffects.size()); ++i)
        if (allAttachEffects[i] && authored.allAttachEffects[i])
            allAttachEffects[i]->ReturnToTemplate(*authored.allAttachEffects[i], isDisableAllAttachEffect,
                                                  effectQualityLevel);
}

void ActorRender::Clear() {
    // Quality goes back before the override is lifted. The other way round, an actor at UIQuality
    // would first choose its UI materials again, and then those for 0.
    SetMaterialQuality(0);
    SetRenderOverrideMaterial(nullptr);
    SetIsCastShadow(false);
    SetIsDisableAllAttachEffects(false, -1);
    SetIsMultiColor(false, {});
    SetPostEffect(false, 0, {});
    SetIsGray(false);
    SetIsHdTexture(false);
    StopAllRenderEffects();
    SetRenderQueue(0);
    SetIsMainRole(false);
    SetIgnorePlaneTest(false);
    ClearGhost();
    loadingTime = 0;
    if (AnimController()) AnimController()->Clear();
}

// ---- loading ------------------------------------------------------------------------------------

// From now on it loads what it shows.
void ActorRender::PassPlaneTest() {
    isPassPlaneTest = true;
    planeTestTurn.Leave();
    if (meshAttach && meshLodLevel >= 0) meshAttach->TryDynamicEnable(meshLodLevel);
    TryEnableMaterialAttach();
    UpdateReadiness();
    StartLoadAttachEffect();
}

void ActorRender::TryEnableMaterialAttach() {
    // Catches up on materials that UpdateSharedMaterial chose, but did not enable, while the plane
    // test had not passed.
    if (!materialAttach || !isNeedCalcMatRenderering) return;
    for (const Material& material : orignalMaterialSet)
        materialAttach->EnableMaterial(material, ForActor, materialLodLevel > 0);
}

bool ActorRender::IsLoading() const {
    // A flag counts only with its attach. UpdateReadiness can't clear it otherwise, and loading
    // would seem to go on for ever.
    return (isNeedCalcMatRenderering && materialAttach) || (isNeedCalcMeshRenderering && meshAttach);
}

bool ActorRender::IsMaterialReady(bool withoutLost) const {
    // An empty set counts as ready. materialAttach must exist, which the caller checks. With
    // withoutLost, a material whose asset has been given up no longer holds the actor back.
    return std::ranges::all_of(orignalMaterialSet, [=, this](const Material& material) {
        return material == overrideMaterial || materialAttach->IsMaterialCanRendering(material) ||
               (withoutLost && MaterialPools::IsMatAssetGivenUp(material));
    });
}

// After a while it is shown without what couldn't be had, but goes on looking for it.
void ActorRender::UpdateReadiness() {
    if (isNeedCalcMatRenderering && materialAttach) {
        // Suppose one of three materials can't be had. The flag stays true, so loading goes on,
        // and the reason keeps the renderers off; once IsLate holds and the other two are ready,
        // the reason is lifted while the flag stays.
        isNeedCalcMatRenderering = !IsMaterialReady(false);
        TrySetForceRenderingOff(isNeedCalcMatRenderering && !(IsLate() && IsMaterialReady(true)),
                                RenderingReason::Material);
    }
    if (isNeedCalcMeshRenderering && meshAttach) {
        isNeedCalcMeshRenderering = !meshAttach->IsCanRendering();
        TrySetForceRenderingOff(isNeedCalcMeshRenderering && !(IsLate() && meshAttach->IsGivenUp()),
                                RenderingReason::Mesh);
    }
    if (!IsLoading()) loadingTime = 0;
}

void ActorRender::SetIgnorePlaneTest(bool value) {
    // Acts only on the change from false to true with the test not yet passed; switching it off
    // later hides nothing.
    if (std::exchange(ignorePlaneTest, value) || !value || isPassPlaneTest) return;
    if (IsActiveAndEnabled())
        PassPlaneTest();
    else
        StartLoadAttachEffect();  // with the next enabling
}

void ActorRender::SetUseMeshLODLevel(int32_t value) {
    meshLodLevel = value;
    if (meshAttach) meshAttach->TryDynamicEnable(value);
}

void ActorRender::SetIsUseLODCulling(bool useCulling, int32_t lodLevelBias) {
    WebGLActors::SetIsUseLODCulling(this, useCulling, lodLevelBias);
}

void ActorRender::SetIsDisableAllAttachEffects(bool isDisable, int32_t qualityLevel) {
    if (isDisable == isDisableAllAttachEffect && qualityLevel == effectQualityLevel) return;
    isDisableAllAttachEffect = isDisable;
    effectQualityLevel = qualityLevel;
    for (const auto& effect : allAttachEffects)
        if (effect) effect->SetIsSceneOptimize(isDisable, qualityLevel);
}

void ActorRender::StartLoadAttachEffect() {
    for (const auto& effect : allAttachEffects)
        if (effect) effect->StartLoad();
}

// ---- animation ----------------------------------------------------------------------------------

const Ref<ActorAnimController>& ActorRender::AnimController() {
    // Looked up on first use and again on each call until found, so callers must expect null.
    if (!actorAnimController) actorAnimController = Get<ActorAnimController>();
    return actorAnimController;
}

void ActorRender::SetIsMainRole(bool value) {
    if (std::exchange(isMainRole, value) != value && AnimController()) AnimController()->SetIsMainRole(value);
}

void ActorRender::SetAnimatorIsAlwaysAnimate(bool value) {
    if (AnimController()) AnimController()->SetAnimatorIsAlwaysAnimate(value);
}

void ActorRender::PreActiveAnimationClip(const std::string& clipNameStr, bool isForceRenderingOff,
                                         const Callback& action) {
    // Without a controller the action runs at once, so the caller isn't left waiting for it.
    if (AnimController())
        AnimController()->PreActiveClip(clipNameStr, isForceRenderingOff, action);
    else
        action();
}

// ---- materials ----------------------------------------------------------------------------------

const ActorRender::Material& ActorRender::ChooseMaterial(const RenderItem& item, int32_t quality) const {
    // Each kind falls back on the other: UIQuality takes highMaterial when there is no uiMaterial,
    // and any other quality takes uiMaterial when there is no highMaterial. The result is null
    // when the item has neither.
    const bool isUI = quality == UIQuality ? bool(item.uiMaterial) : !item.highMaterial;
    return isUI ? item.uiMaterial : item.highMaterial;
}

void ActorRender::UpdateSharedMaterial() {
    // Under an override orignalMaterialSet stays as it is, so its materials are not disabled and
    // loading is still judged by them.
    if (overrideMaterial) {
        for (const RenderItem& item : renderList)
            MaterialMgr::SetSharedMaterial(item.renderer, overrideMaterial);
        return ApplyLooks();
    }
    // The old set is kept for the comparison below. From A and B to B and C, B and C are enabled
    // first, and then only A is disabled.
    const auto old = std::exchange(orignalMaterialSet, {});
    for (const RenderItem& item : renderList) {
        if (!item.renderer) continue;
        // Baking a ghost switches the renderer off. It comes on here, and Follow, called for each
        // ghost below, switches it off again and copies the new materials.
        item.renderer->SetEnabled(true);
        const Material& chosen = ChooseMaterial(item, materialQuality);
        if (!chosen) continue;  // it keeps what it has
        orignalMaterialSet.insert(chosen);
        if (!materialAttach)
            engine::LogError(
                base::Format("[ActoRenderer] UpdateSharedMaterial, 不存在materialAttach, {0}", Name()));
        else if (isPassPlaneTest)
            materialAttach->EnableMaterial(chosen, ForActor, materialLodLevel > 0);
        isNeedCalcMatRenderering = true;
        MaterialMgr::SetSharedMaterial(item.renderer, chosen);
    }
    // Last, so that what both have in common isn't loaded anew.
    for (const Material& material : old)
        if (materialAttach && isPassPlaneTest && !orignalMaterialSet.contains(material))
            materialAttach->DisableMaterial(material, ForActor);
    if (ghostDic)
        for (const auto& [skinned, ghost] : *ghostDic)
            if (ghost) ghost->Follow();
    ApplyLooks();
}

void ActorRender::SetMaterialQuality(int32_t value) {
    // The range is tested before the exchange, so a value outside 0 to UIQuality leaves
    // materialQuality alone, and an equal one causes no new swap.
    if (value >= 0 && value <= UIQuality && std::exchange(materialQuality, value) != value)
        UpdateSharedMaterial();
}

void ActorRender::SetRenderOverrideMaterial(const Material& material) {
    if (material == overrideMaterial) return;
    overrideMaterial = material;
    UpdateSharedMaterial();
}

std::vector<ActorRender::Material> ActorRender::GetMaterialsByQuality(int32_t quality) const {
    // Unlike ChooseMaterial, this never falls back from highMaterial to uiMaterial, so an entry
    // may be null. A missing renderer gets no entry, so indices need not match renderList.
    std::vector<Material> materials;
    for (const RenderItem& item : renderList)
        if (item.renderer)
            materials.push_back(quality == UIQuality && item.uiMaterial ? item.uiMaterial
                                                                        : item.highMaterial);
    return materials;
}

void ActorRender::SetRenderQueue(int32_t renderQueue) {
    constexpr int32_t Transparent = 3000;
    for (const RenderItem& item : renderList) {
        // Below 3000 the renderer goes back to its shared materials, as with the 0 that Clear
        // passes. From 3000 on the queue is written to clones, since a change to a shared material
        // would show on its other users.
        if (renderQueue < Transparent)
            MaterialMgr::ResumeSharedMaterials(item.renderer);
        else
            for (const Material& clone : MaterialMgr::GetClonedMaterials(item.renderer))
                if (clone) clone->renderQueue = renderQueue;
    }
}

// ---- renderers ----------------------------------------------------------------------------------

// Reasons that the client itself has, too, are not the scripts'.
void ActorRender::SetRenderingValue(bool value, RenderingReason reason) {
    // Must be found out before the call below, which sets the reason itself and erases it from
    // scriptReasons. If UpdateReadiness already holds Material, a script's own Material isn't
    // recorded, and ReturnToTemplate won't lift what the loading still needs.
    const bool isClients =
        !scriptReasons.contains(reason) && std::ranges::any_of(renderList, [reason](const RenderItem& item) {
            return RendererVisibles::IsSetForceReneringOff(item.renderer, reason);
        });
    TrySetForceRenderingOff(value, reason);
    if (value && !isClients) scriptReasons.insert(reason);
}

void ActorRender::TrySetForceRenderingOff(bool value, RenderingReason reason) {
    // Each use by the client takes the reason over from the scripts; SetRenderingValue records it
    // again afterwards where it is theirs.
    scriptReasons.erase(reason);
    for (const RenderItem& item : renderList)
        RendererVisibles::SetForceRenderingOff(item.renderer, value, reason);
}

bool ActorRender::IsMatAndMeshReady() const {
    // Asks for the reasons, not the assets, so an actor shown late without its lost parts counts
    // as ready too.
    return std::ranges::none_of(renderList, [](const RenderItem& item) {
        return RendererVisibles::IsSetForceReneringOff(item.renderer, RenderingReason::Material) ||
               RendererVisibles::IsSetForceReneringOff(item.renderer, RenderingReason::Mesh);
    });
}

std::vector<Ref<engine::Renderer>> ActorRender::GetRenderers() const {
    std::vector<Ref<engine::Renderer>> renderers;
    for (const RenderItem& item : renderList) renderers.push_back(item.renderer);
    return renderers;
}

std::vector<Ref<engine::SkinnedMeshRenderer>> ActorRender::GetSkinnedMeshRenderers() const {
    std::vector<Ref<engine::SkinnedMeshRenderer>> renderers;
    for (const RenderItem& item : renderList)
        if (auto skinned = engine::Cast<engine::SkinnedMeshRenderer>(item.renderer))
            renderers.push_back(skinned);
    return renderers;
}

engine::Vector3 ActorRender::GetBoundExtents() const {
    engine::Vector3 largest;
    for (const RenderItem& item : renderList) {
        if (!item.renderer) continue;
        const engine::Vector3 extents = item.renderer->WorldBounds().extents;
        // Compares squared lengths and takes one renderer's extents whole: of (3,0,0) and (0,2,2)
        // the first wins with 9 against 8, and the axes are not combined.
        if (Dot(extents, extents) > Dot(largest, largest)) largest = extents;
    }
    return largest;
}

Ref<engine::SceneObject> ActorRender::GetSceneObject() const { return &Owner(); }

void ActorRender::GetAttach(Ref<MeshAttach>& meshes, Ref<MaterialAttach>& materials) const {
    meshes = meshAttach;
    materials = materialAttach;
}

// ---- frozen poses -------------------------------------------------------------------------------

bool ActorRender::TryCreateGhost() {
    if (!IsMatAndMeshReady()) return false;
    if (ghostDic)
        engine::LogWarning(base::Format("TryCreateGhost 尽可能不要多次调用! {0}", Name()));
    else
        ghostDic.emplace();
    bool isAll = true;
    for (const auto& skinned : GetSkinnedMeshRenderers()) {
        // A renderer seen for the first time gets a null entry, which is filled; a known one keeps
        // its ghost, and Bake renews its pose.
        Ref<ActorGhost>& ghost = (*ghostDic)[skinned];
        if (!ghost) ghost = ActorGhost::CreateActorGhost(skinned);
        if (ghost->Bake()) continue;
        // An earlier bake may have left the renderer off. Without a mesh its ghost shows nothing,
        // so the renderer itself must. The others stay frozen though the result is false.
        skinned->SetEnabled(true);
        isAll = false;
    }
    return isAll;
}

void ActorRender::ClearGhost() {
    // The map leaves the member first, so UpdateSharedMaterial finds no ghosts while they go, and
    // a second call does nothing.
    const auto old = std::exchange(ghostDic, {});
    if (!old) return;
    for (const auto& [skinned, ghost] : *old) {
        if (skinned) skinned->SetEnabled(true);
        ActorGhost::DestoryActorGhost(ghost);
    }
}

// ---- report -------------------------------------------------------------------------------------

void ActorRender::DebugLog() const {
    for (const RenderItem& item : renderList) {
        if (!item.renderer) continue;
        const engine::Renderer& renderer = *item.renderer;
        // The words in what become part of the format, so they must hold no braces.
        auto log = [&](const std::string& what, const auto& value) {
            engine::LogError(base::Format(what + ":{0} {1} {2}", Name(), renderer.Name(), value));
        };
        auto nameOf = [](const auto& asset) { return asset ? asset->Name() : std::string(); };
        const engine::SceneObject& object = renderer.Owner();
        log("forceRenderingOff", renderer.forceRenderingOff);
        log("sharedMaterial", nameOf(renderer.SharedMaterial()));
        log("layer", object.layer);
        log("activeSelf", object.IsActiveSelf());
        log("activeInHierarchy", object.IsActive());
        log("renderingLayerMask", renderer.renderingLayerMask);
        if (auto skinned = engine::Cast<engine::SkinnedMeshRenderer>(item.renderer))
            log("sharedMaterial", nameOf(skinned->SharedMesh()));
        if (auto animator = Get<engine::Animator>())
            log("animator", nameOf(animator->avatar) + " " + std::to_string(int32_t(animator->cullingMode)));
        // True marks a reason that now forces this renderer off.
        for (auto [name, reason] : {std::pair("Split", RenderingReason::Split),
                                    {"Anim", RenderingReason::Anim},
                                    {"Mesh", RenderingReason::Mesh},
                                    {"Material", RenderingReason::Material},
                                    {"Culling", RenderingReason::Culling}})
            log(name, RendererVisibles::IsSetForceReneringOff(item.renderer, reason));
    }
}
