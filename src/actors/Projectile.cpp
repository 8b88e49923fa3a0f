/*
 * Flies projectiles to a target that may move or vanish, and reports the hit and the end through
 * callbacks. Projectile keeps the target, its last known place and the callbacks; ProjectileSingle
 * moves its own object, while ProjectileMulitiply steers several ProjectileObjects whose visible
 * part is a separately loaded effect. Each frame a Way is built from start, present place and
 * goal, which gives the step, the arrival and the progress that the curves are read at. Effects
 * come through ShowEffect, possibly after the flight has ended, so their functions hold copies or
 * a shared Flight instead of the projectile.
 */
#include "actors/Projectile.h"

#include <utility>

#include "assets/SceneObjects.h"
#include "core/Extensions.h"
#include "engine/Bind.h"
#include "engine/FieldVisitor.h"

using engine::Vector3;
using Kestrel::EffectControl;
using QelEngine::WebGL::SceneObjects;

// ---- the way ------------------------------------------------------------------------------------

static constexpr Vector3 Up{0, 1, 0};
static constexpr float Here = 1e-5f;  // nearer than that there is no direction

namespace {
// The rest of a flight, as seen from its present place. From a start at 0, a place at 6 and a goal
// at 10, distance is 4 and progress 0.6. Progress is measured against the present goal, so it can
// jump or fall back when the target moves.
struct Way {
    Way(Vector3 start, Vector3 from, Vector3 goal)
        : direction(engine::Normalized(goal - from)), distance((goal - from).Length()) {
        // A goal at the start itself leaves progress at 0 instead of dividing by zero.
        const float whole = (goal - start).Length();
        if (whole > 0) progress = 1 - distance / whole;
    }
    // A step that would reach or pass the goal doesn't count as going on; the callers then end the
    // flight at the goal, so nothing overshoots.
    bool GoesOnAfter(Vector3 step) const { return distance > Here && distance > step.Length(); }

    Vector3 direction;
    float distance;
    float progress = 0;
};
}  // namespace

// The shift from the straight way at the present progress: sideways on the level, and upwards. It
// is added only to the shown position and never to normalPosition, or it would pile up from frame
// to frame. Straight up or down there is no sideways direction, and the cross product is zero.
template <class P>
static Vector3 Aside(const P& flying, const Way& way) {
    Vector3 aside;
    if (flying.moveXMultiplier != 0)
        aside =
            Cross(way.direction, Up) * (flying.moveXMultiplier * flying.moveXCurve.Evaluate(way.progress));
    if (flying.moveYMultiplier != 0)
        aside = aside + Up * (flying.moveYMultiplier * flying.moveYCurve.Evaluate(way.progress));
    return aside;
}

// ---- effects ------------------------------------------------------------------------------------

// Shows an effect until its end, if `place` still wants it when it has come.
static void ShowEffect(const Kestrel::AssetID& asset, Vector3 scale,
                       std::function<bool(const engine::Ref<EffectControl>&)> place,
                       const Callback& finished = {}) {
    if (asset.IsEmpty()) return;
    const Kestrel::AssetID name = asset.LowerCase();
    const Projectile::Target parent = Projectile::getEffectLayer ? Projectile::getEffectLayer() : nullptr;
    auto show = [scale, place = std::move(place), finished](int32_t id,
                                                            const engine::Ref<engine::SceneObject>& object) {
        const auto effect = object ? object->Get<EffectControl>() : nullptr;
        // An object that came without an EffectControl, or that is no longer wanted, goes straight
        // back.
        if (!effect || !place(effect)) return SceneObjects::Release(id);
        object->Transform().SetLocalScale(scale);
        effect->Reset();
        // `finished` runs before the release, so its owner lets go of the effect before another
        // user can get it.
        effect->WaitFinsh([id, finished] {
            finished();
            SceneObjects::Release(id);
        });
        // Shown only now that place and scale are set, so it doesn't appear where it was last
        // used.
        object->SetActive(true);
        effect->Play();
    };
    SceneObjects::Create(name.bundleName, name.assetName, true, std::move(show),
                         QelEngine::WebGL::LoadPriority::AttachEffect, parent);
}

// ---- Projectile ---------------------------------------------------------------------------------

void Projectile::Awake() { SceneObjects::pooled += engine::Bind<&Projectile::OnPooled>(this); }
// Takes back what Awake added, since the shared event would otherwise call into a destroyed
// object. A subclass with its own Awake has to call this class's Awake too.
void Projectile::OnDestroy() { SceneObjects::pooled -= engine::Bind<&Projectile::OnPooled>(this); }

// A target in the pool is as good as gone. The next user of a projectile begins anew.
void Projectile::OnPooled(const engine::Ref<engine::SceneObject>& tree,
                          const engine::Ref<engine::SceneObject>& /*templateObject*/) {
    // The callbacks are dropped without a call.
    if (Owner().IsPartOf(tree.Get())) {
        isFlying = false;
        hited = complete = {};
        target = nullptr;
        targetPosition = {};
    } else if (target && target->Owner().IsPartOf(tree.Get())) {
        // targetPosition stays, so the flight goes on to where the target was last seen.
        target = nullptr;
    }
}

// The position counts only without a target, because Launch overwrites it with the target's place.
void Projectile::Play2(Vector3 sourceScale, Vector3 position, const Target& newTarget, int32_t layer,
                       const Callback& newHited, const Callback& newComplete) {
    targetPosition = position;
    Play(sourceScale, newTarget, layer, newHited, newComplete);
}

void Projectile::Launch(const Target& newTarget, const Callback& newHited, const Callback& newComplete) {
    target = newTarget;
    hited = newHited;
    complete = newComplete;
    isFlying = true;
    FollowTarget();  // it may be gone before the first step
}

Vector3 Projectile::FollowTarget() {
    if (target) targetPosition = target->Position();
    return targetPosition;
}

// ---- ProjectileSingle ---------------------------------------------------------------------------

void ProjectileSingle::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("speed", speed);
    v("acceleration", acceleration);
    v("moveXCurve", moveXCurve);
    v("moveXMultiplier", moveXMultiplier);
    v("moveYCurve", moveYCurve);
    v("moveYMultiplier", moveYMultiplier);
    v("hitEffectAsset", hitEffectAsset);
    v("hitEffectWithRotation", hitEffectWithRotation);
}

void ProjectileSingle::Awake() {
    Projectile::Awake();
    effect = Get<Kestrel::EffectControl>();
}

// The flight begins where the object stands, so it has to be placed before this call.
void ProjectileSingle::Play(Vector3 scale, const Target& newTarget, int32_t /*layer*/,
                            const Callback& newHited, const Callback& newComplete) {
    Launch(newTarget, newHited, newComplete);
    sourceScale = scale;
    startPosition = normalPosition = Transform().Position();
    currentSpeed = speed;
    if (!effect) return;
    effect->Reset();
    effect->Play();
}

void ProjectileSingle::Update() {
    if (!isFlying) return;
    const Vector3 goal = FollowTarget();
    const float seconds = engine::Current().time.delta;
    // The speed grows before the step: with speed 5, acceleration 10 and 0.02 seconds, the first
    // step is made at 5.2 and covers 0.104.
    currentSpeed += acceleration * seconds;
    const Way way(startPosition, normalPosition, goal);
    const Vector3 step = way.direction * (currentSpeed * seconds);
    if (!way.GoesOnAfter(step)) return Arrive(goal);
    normalPosition = normalPosition + step;
    Transform().SetPosition(normalPosition + Aside(*this, way));
    Transform().LookAt(goal);
}

void ProjectileSingle::Arrive(Vector3 at) {
    // Cleared before the callbacks run, so that one of them may start the next flight.
    isFlying = false;
    Transform().SetPosition(at);
    // By the time the effect comes, this object may fly elsewhere.
    ShowEffect(hitEffectAsset, sourceScale,
               [at, withRotation = hitEffectWithRotation,
                rotation = Transform().Rotation()](const engine::Ref<EffectControl>& hit) {
                   hit->Transform().SetPosition(at);
                   if (withRotation) hit->Transform().SetRotation(rotation);
                   return true;
               });
    // Both are taken out of the fields before either runs. A Play from inside `hited` can then
    // store new callbacks, while the old `complete` is still called.
    engine::RunAll(std::vector{std::exchange(hited, {}), std::exchange(complete, {})});
}

// ---- ProjectileObject ---------------------------------------------------------------------------

namespace Kestrel {

void ProjectileObject::Fields(engine::FieldVisitor& v) {
    v("effectAssetID", effectAssetID);
    v("delay", delay);
    v("speedBase", speedBase);
    v("speedCurve", speedCurve);
    v("speedMultiplier", speedMultiplier);
    v("moveXCurve", moveXCurve);
    v("moveXMultiplier", moveXMultiplier);
    v("moveYCurve", moveYCurve);
    v("moveYMultiplier", moveYMultiplier);
    v("targetOffset", targetOffset);
    v("hitEffectAssetID", hitEffectAssetID);
}

void ProjectileObject::Play(Vector3 scale, Vector3 position, int32_t effectLayer) {
    sourceScale = scale;
    layer = effectLayer;
    startPosition = normalPosition = position;
    delayTime = delay;
    playing = true;
    started = false;
    // A new Flight for every launch: effects of the previous one keep theirs and can't mix with
    // this one.
    flight = std::make_shared<Flight>();
}

void ProjectileObject::Update(Vector3 targetPosition) {
    if (!playing) return;
    const float seconds = engine::Current().time.delta;
    if (!started) {
        // The frame in which the delay runs out also makes the first step. A delay of 0 starts in
        // the first Update.
        delayTime -= seconds;
        if (delayTime > 0) return;
        started = true;
        RequestEffect();
    }
    const Vector3 goal = targetPosition + targetOffset;
    const Way way(startPosition, normalPosition, goal);
    // The curve is read by progress, not by time. With the defaults the speed is 5 + 5 * 1 = 10.
    const float speed = speedBase + speedMultiplier * speedCurve.Evaluate(way.progress);
    const Vector3 step = way.direction * (speed * seconds);
    const bool goesOn = way.GoesOnAfter(step);
    if (goesOn) normalPosition = normalPosition + step;
    // The flight doesn't wait for its effect; one that comes late joins at the place reached by
    // then.
    if (const auto& effect = flight->effect) {
        effect->Transform().SetPosition(goesOn ? normalPosition + Aside(*this, way) : goal);
        if (goesOn) effect->Transform().LookAt(goal);
    }
    if (goesOn) return;
    // Landing marks the flight first, so an effect that is still loading is refused. The old
    // effect is at the goal by now, which is where the hit effect looks for its place.
    Abandon();
    RequestHitEffect();
}

void ProjectileObject::Abandon() {
    // Before the first Play there is no flight, and this check keeps the lines below from touching
    // it.
    if (!std::exchange(playing, false)) return;
    flight->hasLanded = true;
    if (flight->effect) flight->effect->Stop();
}

// The flight refers to the effect only while it plays. Clearing it at the end keeps this flight
// from moving an effect that has gone back.
void ProjectileObject::RequestEffect() const {
    ShowEffect(
        effectAssetID, sourceScale,
        [flight = flight](const engine::Ref<EffectControl>& effect) {
            if (flight->hasLanded) return false;
            flight->effect = effect;
            return true;
        },
        [flight = flight] { flight->effect = nullptr; });
}

void ProjectileObject::RequestHitEffect() const {
    ShowEffect(hitEffectAssetID, sourceScale,
               [flight = flight, layer = layer](const engine::Ref<EffectControl>& hit) {
                   // Place and rotation come from the flying effect as it fades. If that never
                   // came or has already ended, there is no hit effect.
                   if (!flight->effect) return false;
                   const engine::Transform& place = flight->effect->Transform();
                   hit->Transform().SetPosition(place.Position());
                   hit->Transform().SetRotation(place.Rotation());
                   SceneObjectExtensions::SetLayerRecursively(hit->Owner(), layer);
                   return true;
               });
}

}  // namespace Kestrel

// ---- ProjectileMulitiply ------------------------------------------------------------------------

void ProjectileMulitiply::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("projectileObjects", projectileObjects);
}

void ProjectileMulitiply::Play(Vector3 sourceScale, const Target& newTarget, int32_t layer,
                               const Callback& newHited, const Callback& newComplete) {
    if (isFlying) return newComplete();
    Launch(newTarget, newHited, newComplete);
    for (auto& object : projectileObjects) object.Play(sourceScale, Transform().Position(), layer);
}
void ProjectileMulitiply::Play2(Vector3 sourceScale, Vector3 position, const Target& newTarget, int32_t layer,
                                const Callback& newHited, const Callback& newComplete) {
    // Checked here as well as in Play, since the base method would first overwrite the goal of the
    // flight under way.
    if (isFlying) return newComplete();
    Projectile::Play2(sourceScale, position, newTarget, layer, newHited, newComplete);
}

// With three objects, the first landing makes `hited` due and the last one `complete`. An empty
// list completes in the first frame without a hit.
void ProjectileMulitiply::Update() {
    if (!isFlying) return;
    const Vector3 goal = FollowTarget();
    bool hasHit = false;
    // Counted anew from the objects, and final before the callbacks run, so that one of them may
    // launch again.
    isFlying = false;
    for (auto& object : projectileObjects) {
        object.Update(goal);
        (object.Playing() ? isFlying : hasHit) = true;
    }
    std::vector<Callback> due;
    // The first landing empties the field, so later ones don't report the hit again.
    if (hasHit) due.push_back(std::exchange(hited, {}));
    if (!isFlying) due.push_back(std::exchange(complete, {}));
    engine::RunAll(std::move(due));
}

// With all objects abandoned, Update finds none playing and makes what is left of both callbacks
// due at once. No hit effects are requested, since an object that isn't playing returns early.
void ProjectileMulitiply::OnDisable() {
    for (auto& object : projectileObjects) object.Abandon();
    Update();
}
