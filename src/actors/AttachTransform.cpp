/*
 * Moves objects and cameras with a target in LateUpdate, lays a cut-scene's fog over the scene's
 * while a component is enabled, and passes from one director to the next. Both followers go
 * through PutOn. The fogs share one static list in order of enabling, and each keeps the fog it
 * covered, so that they can end in a different order than they came and still hand the scene's own
 * fog on.
 */
#include "actors/AttachTransform.h"

#include <algorithm>
#include <cmath>

#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "engine/Graphics.h"
#include "engine/Rotations.h"

using engine::Vector3;

// Both kinds have the same settings.
template <class A>
static void PutOn(const engine::Transform& target, const A& attached) {
    const engine::Quaternion turn = engine::Euler(attached.rotation);
    // With KeepRoation the offset and angles count along the world's axes and only the target's
    // position is followed. Without it both turn with the target: an offset of (0, 0, -5) stays 5
    // units behind, whichever way it faces.
    const engine::Quaternion space = attached.KeepRoation ? engine::Quaternion() : target.Rotation();
    attached.Transform().SetRotation(space * turn);
    attached.Transform().SetPosition(target.Position() + space * attached.offset);
}

void AttachTransform::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("target", target);
    v("offset", offset);
    v("rotation", rotation);
    v("KeepRoation", KeepRoation);
}

void AttachTransform::UpdateImmediately() {
    if (target) PutOn(*target, *this);
}

// ---- CGAttachCamera -----------------------------------------------------------------------------

void CGAttachCamera::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("_target", _target);
    v("_focus", Focus);
    v("offset", offset);
    v("rotation", rotation);
    v("KeepRoation", KeepRoation);
    v("SlerpSpeed", SlerpSpeed);
}

CGAttachCamera::Lens CGAttachCamera::LensOf(const engine::Camera& camera) {
    return {camera.fieldOfView, camera.nearClipPlane, camera.farClipPlane};
}
void CGAttachCamera::Use(const Lens& lens) {
    if (!m_Camera) return;
    m_Camera->fieldOfView = lens.fieldOfView;
    m_Camera->nearClipPlane = lens.nearClipPlane;
    m_Camera->farClipPlane = lens.farClipPlane;
}

void CGAttachCamera::OnEnable() {
    m_Camera = Get<engine::Camera>();
    if (m_Camera) ownLens = LensOf(*m_Camera);
}
void CGAttachCamera::OnDisable() {
    SetTarget(nullptr);
    Use(ownLens);
}

void CGAttachCamera::SetTarget(const engine::Ref<engine::Transform>& value) {
    _target = value;
    m_TargetCamera = nullptr;
}

void CGAttachCamera::UpdateImmediately() {
    if (_target) {
        PutOn(*_target, *this);
        // A target without a camera is asked again at each update, so one that is added later is
        // still found.
        if (!m_TargetCamera) m_TargetCamera = _target->Get<engine::Camera>();
        if (m_TargetCamera) Use(LensOf(*m_TargetCamera));
    }
    if (!Focus) return;
    const Vector3 direction = engine::Normalized(Focus->Position() + offset - Transform().Position());
    // At a SlerpSpeed of 0.5 and a frame of 0.02 seconds the part is 0.01: a hundredth of the turn
    // from the present forward to the focus.
    const float part = engine::Current().time.delta * SlerpSpeed;
    Transform().SetForward(engine::Slerp(Transform().Forward(), direction, part));
}

// ---- CGCameraFog --------------------------------------------------------------------------------

void CGCameraFog::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("color", fog.color);
    v("mode", fog.mode);
    v("start", fog.start);
    v("end", fog.end);
}

static CGCameraFog::Fog FogOf(const engine::Environment& scene) {
    return {scene.fogColor, scene.fogMode, scene.fogStart, scene.fogEnd};
}
static void SetFog(engine::Environment& scene, const CGCameraFog::Fog& fog) {
    scene.fogColor = fog.color;
    scene.fogMode = fog.mode;
    scene.fogStart = fog.start;
    scene.fogEnd = fog.end;
}

engine::Environment* CGCameraFog::Source::Find() const {
    // The id outlives its scene environment, so a closed one gives null here instead of falling
    // through to the main environment.
    if (scene.InstanceId()) return scene ? &scene->Live() : nullptr;
    return sceneStart == engine::Current().time.sceneStart ? &engine::SceneEnvironment::Main() : nullptr;
}

void CGCameraFog::OnEnable() {
    engine::Environment& scene = engine::Current().graphics->environment;
    source.scene = engine::SceneEnvironment::Seen();
    source.sceneStart = source.scene ? 0 : engine::Current().time.sceneStart;
    // Must be read before the own fog goes in; it may be the fog of a component that came earlier.
    covered = FogOf(scene);
    SetFog(scene, fog);
    shown.push_back(this);
}

// A later one gets what this one covered. A fog that a scene has set since stays.
void CGCameraFog::OnDisable() {
    // Say A covers the scene's S and B covers A. If A ends first, B takes over S as what it
    // covered and the scene goes on showing B; when B ends, S is set.
    auto next = shown.erase(std::ranges::find(shown, this));
    next =
        std::find_if(next, shown.end(), [this](const CGCameraFog* later) { return later->source == source; });
    if (next != shown.end()) {
        if ((*next)->covered == fog) (*next)->covered = covered;
    } else if (engine::Environment* scene = source.Find(); scene && FogOf(*scene) == fog) {
        SetFog(*scene, covered);
    }
}

// ---- CGNext -------------------------------------------------------------------------------------

void CGNext::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("current", current);
    v("next", next);
}

void CGNext::Update() {
    if (!current || !next || !current->IsPlaying()) return;
    if (!(std::fabs(current->Time() - current->Duration()) < 0.0001)) return;
    // Ends IsPlaying, so later updates return early and do not start the next part again.
    current->Stop();
    next->Play();
    engine::LogInfo("Play: " + next->Name());
}
