// Gives a cut-scene its sound, for as long as the object is enabled or a part of that.
#pragma once

#include "audio/AudioBackend.h"
#include "engine/Component.h"

class WebGLWXAudioSource final : public engine::Component {
    TYPED(WebGLWXAudioSource, engine::Component, "WebGLWXAudioSource")

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
    void Update() override;
    void OnDisable() override;

    std::string path;
    bool isLoop = false;
    float startTime = 0, endTime = 0;  // seconds after the enabling; 0: at once, and never
    bool autoSeek = false;             // to where the cut-scene is, for a sound that starts at once
    bool profDiffer = false;           // these two are only kept
    int32_t prof = 0;

private:
    void OnPlayStart();
    void SeekToDirector();
    void StopSound();

    AudioBackend::Handler clipItem;
    bool isPlaying = false;
    bool isOver = false;  // the end time has come
    bool hasStarted = false;
    float cgEnableTime = 0;
};
