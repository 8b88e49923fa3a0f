// Shakes the camera that it sits on, or whatever else it sits on.
#pragma once

#include "engine/SceneObject.h"
#include "script/CallbackTypes.h"

class CameraShake final : public engine::Component {
    TYPED(CameraShake, engine::Component, "CameraShake")

    struct Settings {
        int32_t numberOfShakes = 2;               // back and forth
        engine::Vector3 shakeAmount{1, 1, 1};     // by how many `distance` on each axis
        engine::Vector3 rotationAmount{1, 1, 1};  // degrees
        float distance = 0.1f;
        float speed = 50;    // radians a second; a shake is a whole circle
        float decay = 0.2f;  // the part that each shake is weaker than the one before
        bool multiplyByTimeScale = true;
    };

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override { instance = this; }
    void Update() override { PutBack(); }
    void LateUpdate() override;
    void OnDisable() override { End(); }
    void OnDestroy() override;

    // On the instance; without one the callback comes at once. However a shake ends, its callback is told.
    static void Shake(const Callback& callback);  // with the instance's own settings
    static void Shake(const Settings& settings, const Callback& callback);
    static void CancelShake(float time);  // fades out for so many seconds

    static inline engine::Ref<CameraShake> instance;

    Settings settings;

private:
    void End();
    void PutBack();
    void Displace(float amount);

    Settings current;
    Callback done;
    bool shaking = false;
    float phase = 0;                   // radians
    float fadeTime = 0, fadeLeft = 0;  // seconds; none while it isn't cancelled

    // Where it belongs, and where the shake has put it.
    bool displaced = false;
    engine::Vector3 restPlace, shakenPlace;
    engine::Quaternion restRotation, shakenRotation;
};
