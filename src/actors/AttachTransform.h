// What cut-scenes are made of beside their timeline: objects and cameras that ride on others, fog, a next
// part.
#pragma once

#include <vector>

#include "engine/Camera.h"
#include "engine/PlayableDirector.h"
#include "engine/SceneEnvironment.h"
#include "engine/SceneObject.h"

// Puts its object where a target is, after everything has moved.
class AttachTransform final : public engine::Component {
    TYPED(AttachTransform, engine::Component, "AttachTransform")

    void Fields(engine::FieldVisitor& v) override;
    void LateUpdate() override { UpdateImmediately(); }
    void UpdateImmediately();

    engine::Ref<engine::Transform> target;
    engine::Vector3 offset, rotation;  // degrees
    bool KeepRoation = false;          // these two are the world's, not the target's
};

// The same for a camera, which takes on the lens of a camera that it follows, and may turn to a focus.
class CGAttachCamera final : public engine::Component {
    TYPED(CGAttachCamera, engine::Component, "CGAttachCamera")

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
    void LateUpdate() override { UpdateImmediately(); }
    void OnDisable() override;  // gives the lens back
    void UpdateImmediately();

    const engine::Ref<engine::Transform>& Target() const { return _target; }
    void SetTarget(const engine::Ref<engine::Transform>& value);

    engine::Ref<engine::Transform> Focus;
    engine::Vector3 offset, rotation;  // the offset is the focus's, too
    bool KeepRoation = false;
    float SlerpSpeed = 0.5f;

private:
    struct Lens {
        float fieldOfView = 60, nearClipPlane = 1, farClipPlane = 8000;
    };
    static Lens LensOf(const engine::Camera& camera);
    void Use(const Lens& lens);

    engine::Ref<engine::Transform> _target;
    engine::Ref<engine::Camera> m_Camera, m_TargetCamera;
    Lens ownLens;
};

// The fog of the scene while a cut-scene is shown; of several ones the latest is seen.
class CGCameraFog final : public engine::Component {
    TYPED(CGCameraFog, engine::Component, "CGCameraFog")

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
    void OnDisable() override;

    struct Fog {
        engine::Color color;
        int32_t mode = 1;  // linear; 2 exponential, 3 its square
        float start = 0, end = 0;
        bool operator==(const Fog&) const = default;
    };
    Fog fog;

private:
    // What it was taken from: a scene file with an environment, or all that is open beside those.
    struct Source {
        engine::Ref<engine::SceneEnvironment> scene;
        double sceneStart = 0;  // only of the latter
        bool operator==(const Source&) const = default;
        engine::Environment* Find() const;  // null once it is closed
    };

    static inline std::vector<CGCameraFog*> shown;  // in the order in which they came
    Source source;
    Fog covered;
};

// Plays the next timeline when the current one has come to its end and holds there.
class CGNext final : public engine::Component {
    TYPED(CGNext, engine::Component, "CGNext")

    void Fields(engine::FieldVisitor& v) override;
    void Update() override;

    engine::Ref<engine::PlayableDirector> current, next;
};
