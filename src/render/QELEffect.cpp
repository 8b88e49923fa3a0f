/*
 * Decides which renderers of an effect are shown, and keeps their particles, speed and materials
 * in step with that. Each entry of cullingRendererList has a state at the same index, where each
 * criterion (quality, distance, screen size, particle size) records whether it allows the
 * renderer. UpdateRendererActive weighs those bits against the criteria in force and passes
 * changes to SetRenderActive, which hides or shows, counts, and pauses or stops particles.
 * Materials follow in a second step, driven by a dirty flag that Update checks. Awake must come
 * first, as it sizes the states, and the list must keep its length from then on.
 */
#include "render/QELEffect.h"

#include <algorithm>

#include "assets/MaterialMgr.h"
#include "assets/RendererVisibles.h"
#include "assets/Renderers.h"
#include "core/SystemInfos.h"
#include "core/WebGLProfiles.h"
#include "engine/FieldVisitor.h"
#include "engine/Rotations.h"
#include "engine/SceneObject.h"
#include "render/Cameras.h"
#include "render/Effects.h"
#include "render/MaterialPropertyBlocks.h"
#include "render/MeshParticleRenderer.h"

namespace QelEngine {

using engine::Ref;
using engine::Renderer;
using engine::Vector3;
using Criterion = QELEffect::CalcRenderingFlag;
using WebGL::RendererVisibles;
using WebGL::RenderingReason;
using WebGL::WebGLProfiles;

void QELEffect::RenderCullingItem::Fields(engine::FieldVisitor& v) {
    v("renderer", renderer);
    v("size", size);
}
void QELEffect::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("assetMask", assetMask);
    v("cullingFlag", cullingFlag);
    v("cullingNear", cullingNear);
    v("screenSizeCulling", screenSizeCulling);
    v("overdraw", overdraw);
    v("cullingRendererList", cullingRendererList);
}

Ref<engine::SceneObject> QELEffect::GetSceneObject() const { return &Owner(); }

// Looks the asset up at each call, so a changed asset takes effect, and falls back to defaults
// without one. The reference can point into the asset, so use it at once and don't store it.
static const ModulesSetting::WebGLEffectSetting& Setting() {
    static const ModulesSetting::WebGLEffectSetting defaults;
    const auto asset = TarnRenderPipelineAsset::GetPipelineAsset();
    return asset && asset->modulesSetting ? asset->modulesSetting->webGLEffect : defaults;
}

// ---- its life -----------------------------------------------------------------------------------

void QELEffect::Awake() {
    materialAttach = Get<WebGL::MaterialAttach>();
    // One state for each list entry, including those whose renderer is null, so that one index
    // serves both. The total below and its counterpart in OnDestroy count these states.
    states.resize(cullingRendererList.size());
    totalParticleSystemCount += int32_t(states.size());
    // A speed of 1 switches the dynamic speed on; at zero or below UpdateSimulationSpeed returns
    // at once.
    if (SystemInfos::s_isAssetBundle && Setting().useDynaimcSimulationSpeed) simulationSpeed = 1;
    for (const auto& item : cullingRendererList)
        WebGL::Renderers::Add(item.renderer, WebGL::RendererTag::Effect);
    WebGL::MaterialPropertyBlocks::OnEffectAwake(this);
}

void QELEffect::OnEnable() {
    // OnDisable leaves Disable behind, not None, so this is true only for the first enabling.
    const bool isFirst = std::exchange(activeState, ActiveState::Enable) == ActiveState::None;
    // Starts from the full count and must be set before anything is hidden, because
    // SetRenderActive moves it, and the total, by one for each change.
    if (isFirst) actParticleSystemCount = int32_t(states.size());
    totalActParticleSystemCount += actParticleSystemCount;
    // A level set before Awake found no states to go through, so only the flag and the number were
    // kept. The pass is made up for here.
    if (isFirst && (usingCalcRenderingFlag & int32_t(Criterion::Quality)))  // wished for before it woke
        CalcRenderersQualityActive(overrideQualityLevel < 0 ? qualityLevel : overrideQualityLevel,
                                   Criterion::Quality);
    // Effects of the UI stay out of the shared list and get neither the asset's quality level nor
    // the culling by particle size.
    if (isFirst && !Has(assetMask, AssetMaskFlag::UI)) {
        Effects::Instance().AddEffect(this);
        if (const auto asset = TarnRenderPipelineAsset::GetPipelineAsset())
            SetQualityLevel(asset->quality.qualityLevel);
        CalcPartilceAvageSize();
    }
    isDirtyScreenSizeCulling = true;
    WebGLProfiles::OnEffectEnable(this);
    isNeedUpdateMatActState = true;
    // None makes UpdateMaterialState ask for the textures anew after each enabling.
    for (RendererState& state : states) state.material = MaterialActiveState::None;
    // With reduced textures in use, everything is hidden first and the following Updates show each
    // renderer as its material becomes ready.
    if (Effects::isUseLodTexture)
        TrySetAllMaterialRenderingOff();
    else
        UpdateMaterialStates();
}

void QELEffect::Update() {
    UpdateSimulationSpeed();
    UpdateMaterialStates();
}

void QELEffect::OnDisable() {
    activeState = ActiveState::Disable;
    isDirtyScreenSizeCulling = true;
    WebGLProfiles::OnEffectDisable(this);
    // Takes off just what is shown at present; OnEnable adds the same count back, with whatever
    // changed in between.
    totalActParticleSystemCount -= actParticleSystemCount;
}

void QELEffect::OnDestroy() {
    totalParticleSystemCount -= int32_t(states.size());
    for (const auto& item : cullingRendererList) {
        WebGL::Renderers::Remove(item.renderer);
        RendererVisibles::UnRegister(item.renderer);
    }
    WebGL::MaterialPropertyBlocks::OnEffectDestroy(this);
    WebGLProfiles::OnEffectDestroy(this);
    Effects::Instance().RemoveEffect(this);
    // The boxes were registered with a pointer to this effect, so they have to go before it does.
    // False leaves the renderers as they are.
    TryDisableScreenSizeCulling(false);
}

// ---- which renderers show -----------------------------------------------------------------------

// Each criterion in force has a say.
bool QELEffect::CalcIsRendererActive(size_t index) const {
    const int32_t inForce = InForce();
    if (inForce & int32_t(Criterion::ForceRenderingOff)) return false;
    // Whatever remains is in force but not allowed. With criteria 0110 in force and 0010 allowed,
    // 0100 is left and the renderer is hidden. A bit that isn't in force has no effect, even when
    // it is clear.
    return (inForce & ~states[index].allowed) == 0;
}

// Only records the verdict. UpdateRendererActive has to follow before anything on the screen
// changes.
void QELEffect::Allow(size_t index, Criterion flag, bool allowed) {
    int32_t& bits = states[index].allowed;
    bits = allowed ? bits | int32_t(flag) : bits & ~int32_t(flag);
}

// Returns a cost for callers that add up the work of a frame: 0 for a renderer that is gone,
// otherwise 10 whether or not anything changed.
int32_t QELEffect::UpdateRendererActive(size_t index) {
    if (!cullingRendererList[index].renderer) return 0;
    const int32_t inForce = InForce();
    const bool active = CalcIsRendererActive(index);
    // What is only small or far comes back soon and goes on from there; the rest begins anew.
    constexpr int32_t lasting = int32_t(Criterion::Quality) | int32_t(Criterion::ParticleSize);
    // Hidden by screen size or distance alone, the particles may pause; hidden by quality,
    // particle size or force, they are stopped.
    const bool forceStop = !active && ((inForce & int32_t(Criterion::ForceRenderingOff)) ||
                                       (inForce & lasting & ~states[index].allowed));
    SetRenderActive(index, active, forceStop);
    return 10;
}

void QELEffect::SetRenderActive(size_t index, bool active, bool forceStop) {
    // Leaving when nothing changes keeps the counts right: repeated calls with the same answer
    // would otherwise move them again.
    if (std::exchange(states[index].isShown, active) == active) return;
    const int32_t change = active ? 1 : -1;
    actParticleSystemCount += change;
    // While the effect is inactive its count isn't part of the total, so only its own number moves
    // and OnEnable adds the result.
    if (IsActive()) totalActParticleSystemCount += change;
    const Ref<Renderer>& renderer = cullingRendererList[index].renderer;
    RendererVisibles::SetForceRenderingOff(renderer, !active, RenderingReason::Culling);
    // Whether a material is needed depends on whether its renderer shows, so materials are gone
    // through again.
    isNeedUpdateMatActState = true;
    // UpdateSimulationSpeed passes over hidden renderers, so one that returns has to catch up
    // here.
    if (!forceStop && simulationSpeed > 0) GiveSpeed(index);  // it may have changed meanwhile
    if (auto particles = renderer->Get<engine::ParticleSystem>())
        SwitchParticles(*particles, states[index], forceStop);
}

void QELEffect::SwitchParticles(engine::ParticleSystem& particles, RendererState& state, bool forceStop) {
    if (forceStop) {
        // Remembered because a stopped system needs Play on return even when its culling mode
        // wouldn't let it pause.
        state.isStopped = true;
        return particles.Stop();
    }
    const bool wasStopped = std::exchange(state.isStopped, false);
    // Only looping systems start again here. A one-shot in Automatic mode that was stopped falls
    // through to the test below and isn't played a second time.
    if (state.isShown && wasStopped && particles.loop) return particles.Play();
    using engine::ParticleCulling;
    // Automatic pauses loops only; a one-shot runs on while hidden, so it ends on time.
    const bool mayPause = particles.cullingMode == ParticleCulling::Pause ||
                          (particles.cullingMode == ParticleCulling::Automatic && particles.loop);
    if (!mayPause) return;
    if (state.isShown)
        particles.Play();
    else
        particles.Pause();
}

// ---- quality ------------------------------------------------------------------------------------

int32_t QELEffect::SetQualityLevel(QELQualityLevel level) {
    // Only the upper end is limited here; a negative result is caught by the clamp in
    // CalcRenderersQualityActive.
    const int32_t biased = std::min(int32_t(level) + Setting().qualityLodBias, int32_t(QELQualityLevel::Low));
    // The new level is stored before the override is looked at, so that SetOverrideQualityLevel
    // can return to it once the override is dropped.
    if (std::exchange(qualityLevel, biased) == biased || overrideQualityLevel >= 0) return 0;
    usingCalcRenderingFlag |= int32_t(Criterion::Quality);
    return CalcRenderersQualityActive(biased, Criterion::Quality);
}

void QELEffect::SetOverrideQualityLevel(int32_t level) {
    if (std::exchange(overrideQualityLevel, level) == level) return;
    usingCalcRenderingFlag |= int32_t(Criterion::Quality);
    // Below zero means no override, and 0 is a real level: the one that leaves nothing out.
    CalcRenderersQualityActive(level < 0 ? qualityLevel : level, Criterion::Quality);
}

int32_t QELEffect::CalcRenderersQualityActive(int32_t level, Criterion flag) {
    // Each level leaves out one more bit: 32, then 32 + 64, then 32 + 64 + 128. A renderer on 64
    // shows at levels 0 and 1 and is hidden at 2 and 3. Levels beyond 3 count as 3.
    constexpr int32_t excluded[] = {0, 32, 96, 224};  // rendering layers, by level
    const int32_t layers = excluded[std::clamp(level, 0, 3)];
    int32_t cost = 0;
    for (size_t i = 0; i < states.size(); ++i) {
        const Ref<Renderer>& renderer = cullingRendererList[i].renderer;
        if (!renderer) continue;
        // One shared bit is enough to hide it: a mask of 33 is left out from level 1 on.
        Allow(i, flag, !(renderer->renderingLayerMask & layers));
        cost += UpdateRendererActive(i);
    }
    return cost;
}

bool QELEffect::Accepts(CullingFlag flag) const {
    return IsActive() && (int32_t(cullingFlag) & int32_t(flag)) && !cullingRendererList.empty();
}

int32_t QELEffect::UpdateQualityLod(const ModulesSetting::EffectSetting& setting, Vector3 cameraPos,
                                    QELQualityLevel level) {
    if (!Accepts(CullingFlag::QualityLod)) return 0;
    const float distance = (cameraPos - Transform().Position()).Length();
    int32_t lod = overrideQualityLevel >= 0 ? overrideQualityLevel : int32_t(level);
    // The first entry that fits and is coarser than the base level wins, so the order of the list
    // matters. At distance 60 with entries (20, level 1) and (50, level 2) the result is 1; with
    // the farther entry first it is 2.
    for (const auto& item : setting.qualityLods)
        if ((item.assetMask & int32_t(assetMask)) && item.distance < distance &&
            int32_t(item.QualityLevel) > lod) {
            lod = int32_t(item.QualityLevel);
            break;
        }
    // An unchanged level costs 1 and skips the renderers, which keeps the check cheap for effects
    // that stand still.
    if (std::exchange(qualityLodLevel, lod) == lod) return 1;
    usingCalcRenderingFlag |= int32_t(Criterion::QualityLod);
    return CalcRenderersQualityActive(lod, Criterion::QualityLod) + 1;
}

void QELEffect::TryDisableQualityLod() {
    // Zero matches the level that excludes nothing. The recorded bits can stay, as they don't
    // count out of force and a new level writes them afresh.
    qualityLodLevel = 0;
    usingCalcRenderingFlag &= ~int32_t(Criterion::QualityLod);
    for (size_t i = 0; i < states.size(); ++i) UpdateRendererActive(i);
}

// ---- size on the screen -------------------------------------------------------------------------

void QELEffect::CalcCullingSetting(const ModulesSetting::EffectSetting& setting) {
    // The first entry for this kind of asset wins; without one the earlier defaults stay.
    for (const auto& item : setting.cullings)
        if (item.assetMask & int32_t(assetMask)) {
            defaultCullingNear = item.cullingNear;
            defaultCullingSize = item.screenSizeCulling;
            return;
        }
}

QELEffect::Box QELEffect::BoxOf(size_t index) const {
    const RenderCullingItem& item = cullingRendererList[index];
    // The size is a full edge and the extents are half of it: size 4 at scale 1 gives 2. The
    // effect's own near and screen size win over the defaults if above zero. The renderer must not
    // be null, which callers check.
    return {item.renderer->WorldBounds().center, item.renderer->Transform().WorldScale() * (item.size * 0.5f),
            cullingNear > 0 ? cullingNear : defaultCullingNear,
            screenSizeCulling > 0 ? screenSizeCulling : defaultCullingSize};
}

int32_t QELEffect::TryEnableScreenSizeCulling(const ModulesSetting::EffectSetting& setting) {
    // The flag is used up here, so the boxes are built once after each enabling or disabling and
    // later calls cost nothing.
    if (!std::exchange(isDirtyScreenSizeCulling, false)) return 0;
    const bool can = Accepts(CullingFlag::ScreenSize);
    // Old boxes go first, or they would be registered twice. Their renderers are shown again only
    // if culling ends here; otherwise the loop below allows them itself.
    int32_t cost = TryDisableScreenSizeCulling(!can) + 1;
    if (!can) return cost;
    CalcCullingSetting(setting);
    for (size_t i = 0; i < states.size(); ++i) {
        Allow(i, Criterion::ScreenSize, true);
        cost += UpdateRendererActive(i) + 1;
        if (!cullingRendererList[i].renderer) continue;
        const Box box = BoxOf(i);
        // The slot is needed to move or remove the box later, the index to find its renderer; they
        // differ once an entry without a renderer has been skipped.
        cullingIds.push_back({WebGLBoundsCullings::Instance().AddCullingBounds(
                                  box.center, box.extents, box.near, box.size, this, int32_t(i)),
                              i});
        cost += 99;
    }
    // Put in force only after the loop, and only with at least one box, since without boxes nobody
    // would report a size.
    if (!cullingIds.empty()) usingCalcRenderingFlag |= int32_t(Criterion::ScreenSize);
    return cost;
}

int32_t QELEffect::TryDisableScreenSizeCulling(bool isResetRender) {
    // Cleared before the renderers are updated, so that they are judged without this criterion.
    usingCalcRenderingFlag &= ~int32_t(Criterion::ScreenSize);
    if (cullingIds.empty()) return 0;
    int32_t cost = 1;
    // The list is emptied before the loop runs, so a second call finds nothing to remove.
    for (const CullingBox& box : std::exchange(cullingIds, {})) {
        WebGLBoundsCullings::Instance().RemoveCullingBounds(box.slot);
        if (isResetRender) cost += SetRendererCullingState(int32_t(box.renderer), true);
    }
    return cost;
}

int32_t QELEffect::TryCalcBounds(const ModulesSetting::EffectSetting& setting) {
    if (cullingIds.empty() || !Accepts(CullingFlag::ScreenSize)) return 0;
    const Vector3 position = Transform().Position(), scale = Transform().WorldScale();
    // Measured on the effect's own transform; unless its position or scale has changed, the boxes
    // are kept at a cost of 5 instead of 100 for each one.
    if (engine::AreNear(position, oldPositionWS) && engine::AreNear(scale, oldScaleWS)) return 5;
    oldPositionWS = position;
    oldScaleWS = scale;
    CalcCullingSetting(setting);
    int32_t cost = 10;
    for (const CullingBox& known : cullingIds) {
        if (!cullingRendererList[known.renderer].renderer) continue;
        const Box box = BoxOf(known.renderer);
        WebGLBoundsCullings::Instance().UpdateCullingBounds(known.slot, box.center, box.extents, box.near,
                                                            box.size);
        cost += 100;
    }
    return cost;
}

int32_t QELEffect::SetRendererCullingState(int32_t index, bool active) {
    // The sign is tested before the cast, which would turn -1 into a huge index. The renderer may
    // have been destroyed since its box was made.
    if (index < 0 || size_t(index) >= states.size() || !cullingRendererList[size_t(index)].renderer) return 1;
    Allow(size_t(index), Criterion::ScreenSize, active);
    return UpdateRendererActive(size_t(index));
}

// ---- wishes of others ---------------------------------------------------------------------------

void QELEffect::SetOverrideCalcRenderingFlag(int32_t flags) {
    if (std::exchange(overrideCalcRenderingFlag, flags) == flags) return;
    for (size_t i = 0; i < states.size(); ++i) UpdateRendererActive(i);
}
void QELEffect::SetForceRendereringOff(bool off) {
    constexpr int32_t bit = int32_t(Criterion::ForceRenderingOff);
    usingCalcRenderingFlag = off ? usingCalcRenderingFlag | bit : usingCalcRenderingFlag & ~bit;
    if (!IsActive()) return;
    for (size_t i = 0; i < states.size(); ++i) UpdateRendererActive(i);
}
void QELEffect::DisableOptimizeInUI() {
    // Set before the rest, because UpdateMaterialStates reads it to choose full textures over
    // reduced ones.
    isUsingInUI = true;
    SetForceRendereringOff(false);
    SetOverrideQualityLevel(0);
    SetOverrideCalcRenderingFlag(0);
    if (!IsActive()) return;
    isNeedUpdateMatActState = true;  // those that it has may have small textures
    // Forgetting that a material is loaded is what makes UpdateMaterialState ask again, this time
    // for the full one.
    for (RendererState& state : states) state.material = MaterialActiveState::None;
    UpdateMaterialStates();
}
void QELEffect::ResumeOptimizeInUI() {
    isUsingInUI = false;
    // Drops the override, so the stored quality level applies again. Materials already loaded in
    // full stay so until their state is reset.
    SetOverrideQualityLevel(-1);
    SetOverrideCalcRenderingFlag(-1);
}

int32_t QELEffect::UpdateRendererOrder(int32_t startOrder) {
    // Tests whether an offset was ever given, not its value, so a first offset of 0 counts too. A
    // renderer at order 3 goes to 103 with a start of 100, and a second call changes nothing.
    if (orderOffset || cullingRendererList.empty()) return 0;
    orderOffset = startOrder;
    return AddOrderOffset();
}
int32_t QELEffect::AddOrderOffset() {
    int32_t changed = 0;
    for (const auto& item : cullingRendererList)
        if (item.renderer) {
            // Added to the present order, so calling this twice without ReturnOrders in between
            // shifts the renderers twice.
            item.renderer->sortingOrder += orderOffset.value_or(0);
            ++changed;
        }
    return changed;
}

void QELEffect::ReturnOrders(const QELEffect& authored) {
    // Pairs renderers by index and stops at the shorter list. The offset itself is kept:
    // UpdateRendererOrder stays used up, while AddOrderOffset can apply the same offset again.
    for (size_t i = 0; i < std::min(cullingRendererList.size(), authored.cullingRendererList.size()); ++i) {
        const Ref<Renderer>& renderer = cullingRendererList[i].renderer;
        const Ref<Renderer>& own = authored.cullingRendererList[i].renderer;
        if (renderer && own) renderer->sortingOrder = own->sortingOrder;
    }
}

// ---- particles ----------------------------------------------------------------------------------

// Renderers much smaller than the others don't show at all.
void QELEffect::CalcPartilceAvageSize() {
    const auto& setting = Setting();
    if (!(int32_t(cullingFlag) & int32_t(CullingFlag::ParticleAvageSize)) ||
        !setting.useParticleAvageSizeCulling ||
        int32_t(cullingRendererList.size()) <= setting.avageSizeCountLimit)
        return;
    float sum = 0;
    int32_t count = 0;
    for (const auto& item : cullingRendererList)
        if (item.size < float(setting.avageSizeCalceSizeLimit)) {
            sum += item.size;
            ++count;
        }
    // Nothing under the limit means no average, and the division below would be by zero.
    if (count == 0) return;
    const float threshold = sum / float(count) * setting.avageSizePercent;
    usingCalcRenderingFlag |= int32_t(Criterion::ParticleSize);
    for (size_t i = 0; i < states.size(); ++i) {
        Allow(i, Criterion::ParticleSize, threshold <= cullingRendererList[i].size);
        UpdateRendererActive(i);
    }
}

void QELEffect::UpdateSimulationSpeed() {
    if (simulationSpeed <= 0) return;
    const bool isWatched = Has(assetMask, AssetMaskFlag::UI) || isUsingInUI ||
                           Cameras::IsMainCameraEnable() ||
                           Effects::Instance().GetIsDynamicSimulationSpeedOff();
    // Slowed to a tenth while unwatched rather than paused, so the effect still moves on.
    const float target = isWatched ? 1.0f : 0.1f;
    if (std::exchange(simulationSpeed, target) == target) return;
    for (size_t i = 0; i < states.size(); ++i) {
        const Ref<Renderer>& renderer = cullingRendererList[i].renderer;
        if (renderer && states[i].isShown) GiveSpeed(i);
    }
}

void QELEffect::GiveSpeed(size_t index) {
    RendererState& state = states[index];
    const auto give = [&](float& speed) {
        // A speed other than the one given last was set by someone else and becomes the new base.
        // Working from the base keeps factors from piling up: 2 becomes 0.2 at 0.1 and returns to
        // 2 at 1.
        if (speed != state.givenSpeed) state.authoredSpeed = speed;
        speed = state.givenSpeed = state.authoredSpeed * simulationSpeed;
    };
    const Renderer& renderer = *cullingRendererList[index].renderer;
    if (auto particles = renderer.Get<engine::ParticleSystem>())
        give(particles->simulationSpeed);
    else if (auto mesh = renderer.Get<Particle::MeshParticleRenderer>())
        give(mesh->simulationSpeed);
}

// ---- materials ----------------------------------------------------------------------------------

void QELEffect::TrySetAllMaterialRenderingOff() {
    // Without the attachment UpdateMaterialStates does nothing, so whatever was hidden here would
    // never be shown again.
    if (!materialAttach) return;
    for (const auto& item : cullingRendererList)
        if (item.renderer)
            RendererVisibles::SetForceRenderingOff(item.renderer, true, RenderingReason::Material);
}

// A renderer stays hidden until its material has its textures, and gives them back while it is hidden.
void QELEffect::UpdateMaterialStates() {
    if (!materialAttach || !isNeedUpdateMatActState) return;
    const bool isUseLod = Effects::isUseLodTexture && !Has(assetMask, AssetMaskFlag::UI) && !isUsingInUI;
    // Cleared before the loop, which sets it again while a material is still loading. Update thus
    // keeps asking until the last one is ready and then stops.
    isNeedUpdateMatActState = false;
    for (size_t i = 0; i < states.size(); ++i) {
        if (!cullingRendererList[i].renderer) continue;
        UpdateMaterialState(i, isUseLod);
        if (states[i].material == MaterialActiveState::EnableAndLoading) isNeedUpdateMatActState = true;
    }
}

// Renderers can share a material, so it may be given back only when none that shows still uses it.
// The caller's own renderer is already inactive by then and doesn't count.
bool QELEffect::IsShownWith(const Ref<engine::Material>& material) const {
    for (size_t i = 0; i < states.size(); ++i)
        if (CalcIsRendererActive(i) &&
            WebGL::MaterialMgr::GetSharedMaterial(cullingRendererList[i].renderer) == material)
            return true;
    return false;
}

void QELEffect::UpdateMaterialState(size_t index, bool isUseLod) {
    using State = MaterialActiveState;
    constexpr auto trigger = WebGL::MaterialAttach::EnableTriggerFlag::QELEffect;
    const Ref<Renderer>& renderer = cullingRendererList[index].renderer;
    const auto material = WebGL::MaterialMgr::GetSharedMaterial(renderer);
    State& state = states[index].material;
    // Held means that the material was asked for and not yet given back. Asking and giving back
    // both hang on this, so they stay in pairs.
    const bool isHeld = state == State::EnableAndLoading || state == State::EnableAndLoaded;
    if (!CalcIsRendererActive(index)) {
        if (!isHeld) return;
        if (!IsShownWith(material)) materialAttach->DisableMaterial(material, trigger);
        state = State::Disable;
        return;
    }
    if (state == State::EnableAndLoaded) return;
    // Asked for once, on the first pass after None or Disable; later passes only look whether it
    // is ready.
    if (!isHeld && isUseLod) materialAttach->EnableMaterial(material, trigger, true);
    if (!isHeld && !isUseLod) materialAttach->EnableFullMaterial(material, trigger);
    const bool isReady = materialAttach->IsMaterialCanRendering(material);
    // The first pass sets the visibility either way. While loading goes on the renderer is already
    // hidden, so it is touched again only when the material is ready.
    if (isReady || !isHeld)
        RendererVisibles::SetForceRenderingOff(renderer, !isReady, RenderingReason::Material);
    state = isReady ? State::EnableAndLoaded : State::EnableAndLoading;
}

}  // namespace QelEngine
