// Bolts, arrows and orbs: they fly to a target, maybe in a curve, and show an effect where they hit.
#pragma once

#include <memory>
#include <vector>

#include "actors/EffectControl.h"
#include "core/AssetID.h"
#include "engine/AnimationCurve.h"
#include "engine/SceneObject.h"

class Projectile : public engine::Component {
    TYPED(Projectile, engine::Component, "Projectile")

    using Target = engine::Ref<engine::Transform>;

    void Awake() override;
    void OnDestroy() override;

    // Without a target it flies to the place that was named last. `hited` is called first, then `complete`.
    virtual void Play(engine::Vector3 sourceScale, const Target& target, int32_t layer, const Callback& hited,
                      const Callback& complete) = 0;
    virtual void Play2(engine::Vector3 sourceScale, engine::Vector3 targetPosition, const Target& target,
                       int32_t layer, const Callback& hited, const Callback& complete);

    static inline Target (*getEffectLayer)() = nullptr;  // parent of all effects; filled in by root/

protected:
    void Launch(const Target& newTarget, const Callback& newHited, const Callback& newComplete);
    engine::Vector3 FollowTarget();  // where the target is now, or was last

    bool isFlying = false;
    Callback hited, complete;

private:
    void OnPooled(const engine::Ref<engine::SceneObject>& tree, const engine::Ref<engine::SceneObject>&);

    Target target;
    engine::Vector3 targetPosition;
};

// How far the way leads aside and up, by the part of it that is done.
inline engine::AnimationCurve AlwaysOne() { return engine::AnimationCurve({{0, 1}, {1, 1}}); }

// Flies itself.
class ProjectileSingle final : public Projectile {
    TYPED(ProjectileSingle, Projectile, "ProjectileSingle")

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override;
    void Update() override;

    // Another one during a flight begins anew from there, and the old callbacks are dropped.
    void Play(engine::Vector3 scale, const Target& target, int32_t layer, const Callback& hited,
              const Callback& complete) override;

    float speed = 5, acceleration = 10;
    engine::AnimationCurve moveXCurve = AlwaysOne(), moveYCurve = AlwaysOne();
    float moveXMultiplier = 0, moveYMultiplier = 0;
    Kestrel::AssetID hitEffectAsset;
    bool hitEffectWithRotation = true;

private:
    void Arrive(engine::Vector3 at);

    engine::Vector3 sourceScale;                    // of the effect
    engine::Vector3 startPosition, normalPosition;  // on the straight way
    float currentSpeed = 0;
    engine::Ref<Kestrel::EffectControl> effect;
};

namespace Kestrel {

// One of several that a launcher sends out together; what is seen of it is an effect.
class ProjectileObject {
public:
    void Fields(engine::FieldVisitor& v);

    void Play(engine::Vector3 scale, engine::Vector3 position, int32_t effectLayer);
    void Update(engine::Vector3 targetPosition);
    void Abandon();  // its effect fades out
    bool Playing() const { return playing; }

    AssetID effectAssetID, hitEffectAssetID;
    float delay = 0;  // seconds
    float speedBase = 5, speedMultiplier = 5;
    engine::AnimationCurve speedCurve = AlwaysOne(), moveXCurve = AlwaysOne(), moveYCurve = AlwaysOne();
    float moveXMultiplier = 1, moveYMultiplier = 1;
    engine::Vector3 targetOffset;

private:
    // Shared with the effects under way, which may come after the landing or during the next flight.
    struct Flight {
        bool hasLanded = false;
        engine::Ref<EffectControl> effect;
    };
    void RequestEffect() const;
    void RequestHitEffect() const;

    engine::Vector3 sourceScale;
    int32_t layer = 0;
    float delayTime = 0;
    engine::Vector3 startPosition, normalPosition;
    bool playing = false, started = false;
    std::shared_ptr<Flight> flight;
};

}  // namespace Kestrel

class ProjectileMulitiply final : public Projectile {
    TYPED(ProjectileMulitiply, Projectile, "ProjectileMulitiply")

    void Fields(engine::FieldVisitor& v) override;
    void Update() override;
    void OnDisable() override;  // ends the flight: the next user's would not begin

    // During a flight these are complete at once and change nothing.
    void Play(engine::Vector3 sourceScale, const Target& target, int32_t layer, const Callback& hited,
              const Callback& complete) override;
    void Play2(engine::Vector3 sourceScale, engine::Vector3 targetPosition, const Target& target,
               int32_t layer, const Callback& hited, const Callback& complete) override;

    std::vector<Kestrel::ProjectileObject> projectileObjects;
};
