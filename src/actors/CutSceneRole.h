// Somebody who was put into a cut-scene. With the end of this he is as he was before, whatever ended it.
#pragma once

#include <vector>

#include "actors/AttachTransform.h"
#include "engine/Animator.h"
#include "engine/LODGroup.h"
#include "engine/Renderer.h"

// Animators that rest until this ends.
class PausedAnimators {
public:
    PausedAnimators() = default;
    PausedAnimators(const PausedAnimators&) = delete;
    PausedAnimators& operator=(const PausedAnimators&) = delete;
    ~PausedAnimators() { Resume(); }

    void Pause(const engine::SceneObject& tree);  // those that are on
    void Resume();

private:
    std::vector<engine::Ref<engine::Animator>> animators;
};

class CutSceneRole {
public:
    using Actor = engine::Ref<engine::SceneObject>;

    // `other`, if any, is his role in another cut-scene: what that has changed is not how he was.
    CutSceneRole(const Actor& played, const CutSceneRole* other);
    CutSceneRole(const CutSceneRole&) = delete;
    CutSceneRole& operator=(const CutSceneRole&) = delete;
    ~CutSceneRole();

    const Actor& GetActor() const { return actor; }
    void RememberPlace();
    void ShowInFull();  // in the best level of detail, and moving also out of view

    PausedAnimators paused;

private:
    struct Memory {
        bool activeSelf = true;
        engine::Vector3 localPosition, localScale;
        engine::Quaternion localRotation;

        engine::Ref<engine::LODGroup> switchedOff;  // these two by a cut-scene
        std::vector<engine::Ref<engine::Renderer>> hidden;
        bool restedOutOfView = false;
    };

    void GiveBack();

    Actor actor;
    Memory before;
};
