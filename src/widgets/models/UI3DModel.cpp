/*
 * Lets 3D models be drawn among the graphics of a canvas: it adopts the renderers, effects and
 * attachments below it, gives them UI layers, and changes clones of their materials for queue,
 * clipping and grey. Take and HoldAttachments bring pieces in, LetGo gives them back, and
 * LateUpdate looks for pieces that were moved away or got other materials. The mask supplies the
 * clip rectangle through SetClipRect, and SetOverrideOrder hands out the sorting orders. Changes
 * in what belongs to the model mark its group dirty, so that orders are assigned again.
 */
#include "widgets/models/UI3DModel.h"

#include <algorithm>

#include "actors/ActorAnimController.h"
#include "actors/ActorRender.h"
#include "core/GameLayers.h"
#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "engine/Particles.h"
#include "render/MeshParticleRenderer.h"
#include "render/OptimizeShaderKeywordAsset.h"
#include "ui/masks/RectMask2DMgr.h"
#include "widgets/models/PixelClip.h"
#include "widgets/orders/AssignOrders.h"

using engine::Ref;
using engine::Renderer;
using engine::SceneObject;
using Keywords = OptimizeShaderKeywordAsset;
using QelEngine::WebGL::MaterialMgr;

static constexpr int32_t UIQueue = 3000;  // where orders decide, as among the graphics

void UI3DModel::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("isSupportClip", isSupportClip);
}

// ---- its life -----------------------------------------------------------------------------------

void UI3DModel::OnEnable() {
    group.Join(this);
    Take(Owner());
    HoldAttachments(Owner());
    RectMask2DMgr::SetDirty(*this);
    // Called through a copy, so that the callback may replace OnDisableCall while it runs. It gets
    // true here and false from OnDisable.
    if (const auto call = OnDisableCall) call(true);
}

void UI3DModel::OnDisable() {
    LetGo([](const auto&) { return true; });
    group.Leave();
    // The look is reset too, so that the next use starts without grey, clipping or a wait for the
    // attachment check.
    isGray = false;
    curClipRect = {};
    untilNextCheck = 0;
    LeaveMask();
    if (const auto call = OnDisableCall) call(false);
}

void UI3DModel::OnTransformParentChanged() {
    if (!IsActiveAndEnabled()) return;
    group.Join(this);
    RectMask2DMgr::SetDirty(*this);
}
void UI3DModel::OnCanvasHierarchyChanged() {
    if (IsActiveAndEnabled()) RectMask2DMgr::SetDirty(*this);
}

void UI3DModel::LateUpdate() {
    // Has to come first: it also removes renderers that have been destroyed, and the loop below
    // uses each one without a test.
    LetGoOfWhatLeft();
    bool isReady = true;
    for (Part& part : parts) {
        // The list differs from the remembered one when somebody else has changed the materials
        // since the last refresh.
        if (part.renderer->sharedMaterials != part.materials) RefreshMaterials(part);
        // Ready once no renderer on an active object is forced off; until then the attachments
        // stay hidden, so that they don't appear before the model.
        isReady &= !part.renderer->forceRenderingOff || !part.renderer->Owner().IsActive();
    }
    if (isReady && areAttachesHeld) ReleaseAttachments();
    // Unscaled, so that loaded attachments are taken even while game time stands still.
    untilNextCheck -= engine::Current().time.unscaledDelta;
    if (!sceneObjectAttaches.empty() && untilNextCheck <= 0) TakeLoadedAttachments();
}

// ---- what belongs to it -------------------------------------------------------------------------

void UI3DModel::OnAddSceneObject(const Ref<SceneObject>& targetObj) {
    if (!targetObj) return;
    Take(*targetObj);
    HoldAttachments(*targetObj);
    group.SetDirty();
    if (const auto animation = targetObj->Get<ActorAnimController>()) animation->SetIsInUI(true);
    if (const auto actor = targetObj->Get<ActorRender>()) {
        actor->SetUseLOD(false);
        actor->StartLoadAttachEffect();
    }
}

void UI3DModel::OnRemoveSceneObject(const Ref<SceneObject>& targetObj) {
    if (!targetObj) return;
    // Picks out what hangs in the removed object, the object itself included; the rest of the
    // model stays.
    LetGo([&](const auto& piece) { return piece->Owner().IsPartOf(targetObj.Get()); });
    if (const auto animation = targetObj->Get<ActorAnimController>()) animation->SetIsInUI(false);
}

static bool IsTerrain(const Renderer& renderer) {
    return renderer.Owner().layer == GameLayers::UI3DTerrain();
}
static int32_t LayerFor(const Renderer& renderer) {
    const bool isEffect = renderer.Type().Is(engine::ParticleRenderer::Info) ||
                          renderer.Type().Is(engine::TrailRenderer::Info) ||
                          renderer.Get<QelEngine::Particle::MeshParticleRenderer>();
    return isEffect ? GameLayers::UI3DEffect() : GameLayers::UI3D();
}

// May run again for the same tree: known renderers keep their entry and only have their materials
// refreshed, known effects are not added twice.
void UI3DModel::Take(const SceneObject& tree) {
    constexpr int32_t AfterAllMeshes = 60000;
    for (const auto& renderer : tree.GetInChildren<Renderer>(true)) {
        if (!IsTerrain(*renderer)) renderer->Owner().layer = LayerFor(*renderer);
        auto part = std::ranges::find(parts, renderer, &Part::renderer);
        if (part == parts.end()) {
            const bool isParticles = bool(renderer->Get<engine::ParticleSystem>());
            // The order is noted once, before SetOverrideOrder has it changed. A mesh at 10 stays
            // 10 and particles at 5 become 60005, so they come after it.
            parts.push_back({renderer, renderer->sortingOrder + (isParticles ? AfterAllMeshes : 0), {}});
            // push_back may move the parts in memory, so the iterator is taken anew.
            part = parts.end() - 1;
            // Of the model that it was lent to before.
            for (const auto& clone : MaterialMgr::TryGetClonedMaterials(renderer)) PixelClip::Remove(clone);
        }
        RefreshMaterials(*part);
    }
    for (const auto& effect : tree.GetInChildren<QelEngine::QELEffect>(true)) {
        effect->DisableOptimizeInUI();
        if (std::ranges::find(effects, effect) == effects.end()) effects.push_back(effect);
    }
}

void UI3DModel::HoldAttachments(const SceneObject& tree) {
    areAttachesHeld = true;
    for (const auto& attach : tree.GetInChildren<Game::SceneObjectAttach>(true)) {
        if (!attach) continue;
        if (std::ranges::find(sceneObjectAttaches, attach) == sceneObjectAttaches.end())
            sceneObjectAttaches.push_back(attach);
        attach->SetIsForceRenderingOff(true);
    }
}
void UI3DModel::ReleaseAttachments() {
    areAttachesHeld = false;
    // Goes over a copy, so that the list may change while the attachments are switched on.
    for (const auto& attach : std::vector(sceneObjectAttaches))
        if (attach) attach->SetIsForceRenderingOff(false);
}

void UI3DModel::TakeLoadedAttachments() {
    untilNextCheck = 0.1f;
    const size_t before = sceneObjectAttaches.size();
    // Those still loading stay for the next check, and those that are gone are dropped. Take adds
    // to parts and effects but not to this list, so it can be called in the middle of erasing.
    std::erase_if(sceneObjectAttaches, [this](const auto& attach) {
        if (attach && !attach->AttachIsLoaded()) return false;
        if (attach) Take(attach->Owner());
        return true;
    });
    // The new renderers need orders of their own.
    if (sceneObjectAttaches.size() != before) group.SetDirty();
}

// Removes those that are gone or leave, and returns the latter.
template <class T, class Leaves, class Get>
static std::vector<T> TakeOut(std::vector<T>& from, Leaves leaves, Get get) {
    // Collected first and restored by the caller afterwards, when the list no longer holds them.
    std::vector<T> left;
    std::erase_if(from, [&](T& item) {
        const auto& piece = get(item);
        if (piece && !leaves(piece)) return false;
        if (piece) left.push_back(item);
        return true;
    });
    return left;
}

static void RestoreMaterials(const Ref<Renderer>& renderer) {
    const auto clones = MaterialMgr::TryGetClonedMaterials(renderer),
               shared = MaterialMgr::TryGetSharedMaterials(renderer);
    // Clones and originals are paired by their index, so lists of different lengths can't be
    // matched and are left as they are.
    if (clones.size() != shared.size()) return;
    for (size_t i = 0; i < clones.size(); ++i) {
        if (!clones[i] || !shared[i]) continue;
        clones[i]->renderQueue = shared[i]->renderQueue;
        Keywords::DisablePostEffect(clones[i]);
    }
}

// As they were, unless another model has them by now: then it is that one's business.
template <class Leaves>
void UI3DModel::LetGo(Leaves leaves) {
    const auto isFree = [this](const engine::Component& piece) {
        const auto model = piece.Owner().GetInParents<UI3DModel>(true);
        // Free means under no model, or still under this one, as when it is disabled or an object
        // is removed before it gets another parent.
        return !model || model == this;
    };
    for (const Part& part : TakeOut(parts, leaves, [](const Part& item) { return item.renderer; })) {
        // Take leaves the layer of terrain alone, and RefreshMaterials its materials, so there is
        // nothing to restore.
        if (!isFree(*part.renderer) || IsTerrain(*part.renderer)) continue;
        part.renderer->Owner().layer = GameLayers::Default();
        RestoreMaterials(part.renderer);
    }
    for (const auto& effect : TakeOut(effects, leaves, std::identity()))
        if (isFree(*effect)) effect->ResumeOptimizeInUI();
    // One that is being destroyed itself would only begin to load.
    for (const auto& attach : TakeOut(sceneObjectAttaches, leaves, std::identity()))
        if (attach && attach->life == engine::Life::Alive && isFree(*attach))
            attach->SetIsForceRenderingOff(false);
}

// Finds pieces that were moved to another parent without OnRemoveSceneObject, by asking each for
// the nearest model above it.
void UI3DModel::LetGoOfWhatLeft() {
    LetGo(
        [this](const auto& piece) { return piece->Owner().template GetInParents<UI3DModel>(true) != this; });
}

// ---- how it looks -------------------------------------------------------------------------------

void UI3DModel::RefreshMaterials() {
    for (Part& part : parts)
        if (part.renderer) RefreshMaterials(part);
}

void UI3DModel::RefreshMaterials(Part& part) const {
    const Ref<Renderer>& renderer = part.renderer;
    const auto shown = renderer->SharedMaterial();
    if (shown && !IsTerrain(*renderer)) {
        // Somebody has given it others since it got its own.
        if (MaterialMgr::TryGetClonedMaterials(renderer) != renderer->sharedMaterials)
            MaterialMgr::TryDestroyCloneMats(renderer);
        // Asked after outdated clones have been dropped. Where clones are in use they are updated
        // each time, or switching grey or clipping off would not reach them.
        const bool hasClones = !MaterialMgr::TryGetClonedMaterials(renderer).empty();
        // Otherwise a clone is made only when something has to change: a material in queue 2000
        // gets one in 3000, while one in 3100, neither clipped nor grey, stays shared.
        if (hasClones || shown->RenderQueue() < UIQueue || IsClipped() || isGray)
            for (const auto& clone : MaterialMgr::GetClonedMaterials(renderer)) {
                if (!clone) continue;
                clone->renderQueue = UIQueue;
                if (IsClipped())
                    PixelClip::Apply(clone, curClipRect);
                else if (isSupportClip)
                    PixelClip::Remove(clone);
                if (isGray)
                    Keywords::EnableKeyword(clone, "NormalGray", true);
                else
                    Keywords::DisableKeyword(clone, "NormalGray");
            }
    }
    // Noted after the clones are in place, or LateUpdate would take them for somebody else's
    // change and refresh again.
    part.materials = renderer->sharedMaterials;
}

void UI3DModel::SetIsGrey(bool value) {
    if (std::exchange(isGray, value) != value) RefreshMaterials();
}

void UI3DModel::SetIsSupportClip(bool value) {
    // Only asks the mask manager anew; the materials follow when SetClipRect brings a different
    // rectangle.
    if (std::exchange(isSupportClip, value) != value && IsActiveAndEnabled()) RectMask2DMgr::SetDirty(*this);
}

void UI3DModel::SetClipRect(const engine::Rect& clipRect, bool validRect) {
    if (!isSupportClip) return;
    // No valid rectangle gives the same empty value that OnDisable sets. When there is no camera
    // to convert a valid one, the result is nothing, and the old rectangle stays.
    const auto pixels = validRect ? PixelClip::ToPixels(Owner(), clipRect) : engine::Vector4{};
    // An unchanged rectangle ends here, which saves going over the materials of all parts.
    if (!pixels || *pixels == curClipRect) return;
    curClipRect = *pixels;
    RefreshMaterials();
}

void UI3DModel::SetOverrideOrder(int32_t order, int32_t, int32_t maxOrder, int32_t& incOrder) {
    incOrder = 0;
    LetGoOfWhatLeft();  // it may be in the pool by now
    std::vector<OrderedRenderer> items;
    // Takes the noted order and not the renderer's present one, so that repeated calls sort the
    // parts alike.
    for (const Part& part : parts) items.push_back({part.renderer, part.order});
    if (items.empty()) return;
    // The caller learns through incOrder what AssignOrders returned; a model without parts leaves
    // it at 0.
    incOrder = AssignOrders(items, order, maxOrder);

    // What is above the models isn't hidden by their depths.
    const auto& canvas = group.GroupCanvas();
    // The child is looked up by name under the group's canvas, and without it the orders above
    // still stand. It sorts at maxOrder, the same limit that AssignOrders was given.
    const auto clear = canvas ? canvas->Owner().FindChild("UIClearZDepth") : nullptr;
    if (!clear) return;
    clear->SetActive(true);
    if (const auto own = clear ? clear->Get<Canvas>() : nullptr) {
        own->SetOverrideSorting(true);
        own->SetSortingOrder(maxOrder);
    }
}
