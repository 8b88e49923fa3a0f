/*
 * Starts its sound on enabling, or from Update once startTime has passed, and stops it at endTime
 * or on disabling. The flags isPlaying and isOver keep Update from starting it twice. With
 * startTime 2 and endTime 5 it plays from the first frame at 2 seconds after the enabling to the
 * first at 5.
 */
#include "audio/WebGLWXAudioSource.h"

#include <utility>

#include "base/Format.h"
#include "core/ICutScene.h"
#include "core/QELTime.h"
#include "engine/Bind.h"
#include "engine/FieldVisitor.h"
#include "engine/Log.h"
#include "engine/SceneObject.h"

using QelEngine::QELTime;

void WebGLWXAudioSource::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("path", path);
    v("isLoop", isLoop);
    v("startTime", startTime);
    v("endTime", endTime);
    v("autoSeek", autoSeek);
    v("profDiffer", profDiffer);
    v("prof", prof);
}

void WebGLWXAudioSource::OnEnable() {
    cgEnableTime = QELTime::GetFrameTime();
    isOver = hasStarted = false;
    isPlaying = startTime <= 0;
    if (!isPlaying) return;
    clipItem =
        AudioBackend::PlayAudioClip(path, isLoop, {}, engine::Bind<&WebGLWXAudioSource::OnPlayStart>(this));
    // A start inside PlayAudioClip found clipItem still null and skipped its seek, so that is made
    // up for here.
    if (hasStarted) SeekToDirector();
}

void WebGLWXAudioSource::Update() {
    const float time = QELTime::GetFrameTime() - cgEnableTime;
    if (!isPlaying && !isOver && startTime > 0 && time >= startTime) {
        isPlaying = true;
        clipItem = AudioBackend::PlayAudioClip(path, isLoop, {}, {});
    }
    if (isPlaying && endTime > 0 && time >= endTime) {
        // Without isOver the start check above would start a delayed sound again in the next
        // frame.
        isOver = true;
        StopSound();
    }
}

void WebGLWXAudioSource::OnDisable() { StopSound(); }

void WebGLWXAudioSource::StopSound() {
    isPlaying = false;
    AudioBackend::StopAudioClip(std::exchange(clipItem, nullptr));
}

// A clip that is here already starts before its handle is known.
void WebGLWXAudioSource::OnPlayStart() {
    hasStarted = true;
    SeekToDirector();
}

void WebGLWXAudioSource::SeekToDirector() {
    if (!autoSeek || !clipItem) return;
    const auto cutScene = Get<ICutScene>();
    if (!cutScene) return;
    const float time = cutScene->CurDirectorTime();
    engine::LogError(base::Format("Seek CG Audio {0}", time));
    clipItem->Seek(time);
}
