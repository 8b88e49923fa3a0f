// Fit backdrops to the screen, and magic circles to a skill.
#pragma once

#include "engine/Animation.h"
#include "engine/Animator.h"
#include "engine/Camera.h"

// Fills the screen, whatever its shape and the camera's angle.
class ScreenAdaptive final : public engine::Component {
    TYPED(ScreenAdaptive, engine::Component, "ScreenAdaptive")

    void Fields(engine::FieldVisitor& v) override;
    void Start() override;
    void LateUpdate() override;

    engine::Vector2 RawSize;    // of the picture
    float RawFieldOfView = 60;  // of the camera that it was made for
    bool AutoUpdate = false;    // fit again and again

private:
    void Fit();

    engine::Ref<engine::Camera> m_Camera;
    engine::Vector3 m_OriginalScale;
};

// Widens a background on screens wider than its picture.
class XuanJueBgAdaptive final : public engine::Component {
    TYPED(XuanJueBgAdaptive, engine::Component, "XuanJueBgAdaptive")

    void Fields(engine::FieldVisitor& v) override;
    void Start() override;

    engine::Vector2 RawImageSize, RawScreenSize;
};

class Fazhen final : public engine::Component {
    TYPED(Fazhen, engine::Component, "Fazhen")

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override;

    void SetSize(engine::Vector2 size);
    void SetRotateY(float angle);
    void SetInitSpeed(float speed) { initSpeed = speed; }
    // The circle lasts as long as the cast, of which `elapseTime` seconds are over.
    void Play(float elapseTime, float totalTime);

    engine::Vector2 originalSize;
    engine::Ref<engine::Animator> animator;

private:
    void PlayAnimations(float totalTime);

    float originalSpeed = 1, originalTime = 0;
    float initSpeed = -1;  // the first animation's own, once it is known
};
