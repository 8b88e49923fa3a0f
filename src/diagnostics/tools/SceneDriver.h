// Lets a scene be tried without the game: an actor that keys, taps and a follow camera move about in it.
#pragma once

#include "actors/CameraFollow.h"
#include "actors/MoveableObject.h"
#include "core/AssetID.h"
#include "engine/Animator.h"

class SceneDriver final : public engine::Component {
    TYPED(SceneDriver, engine::Component, "SceneDriver")

    void Awake() override;  // beside the game itself it goes at once
    void Update() override;
    void OnDestroy() override;

    // Only an editor can load the test actor. Any other may be given instead.
    void InitActor();
    const engine::Ref<engine::SceneObject>& Player() const { return player; }
    void SetPlayer(const engine::Ref<engine::SceneObject>& actor);

    void OnJoystickUpdate(float x, float y);
    static engine::Vector2 ActuallyMoveDir(float x, float y);  // on the ground, as the camera looks
    void OnSwipe(const PackageObject& gesture);
    void OnPinch(const PackageObject& gesture);
    void OnSimpleTap(const PackageObject& gesture);

    void DrawFly();  // for a tool's immediate-mode interface
    void UpdateFlyHeight(float value);
    void RemoveWing();
    void InitShadowProjector() {}
    static std::string GetAnimatorOCPath(const std::string& /*asset*/, const std::string& /*single*/) {
        return "Game/Actors/Role/1201/1201Shared/1201_Controller2";
    }

private:
    void FollowWithCamera();
    void MoveTo(engine::Vector3 target);
    float GroundHeight(engine::Vector3 at) const;
    void ChangeFlyHeight(float by);

    static constexpr float minFlyOffset = 2, maxFlyHeight = 120;  // above the ground; in the world
    static constexpr float moveSpeed = 5, turnSpeed = 10;

    Kestrel::AssetID actorAsset;
    engine::Ref<CameraFollow> cameraFollow;
    engine::Ref<engine::SceneObject> player, wing;
    engine::Ref<engine::Animator> animator;
    engine::Ref<MoveableObject> moveable;
    float curFlyHeight = 0;
    bool isFly = false, isFlyUp = false, isFlyDown = false;
};
