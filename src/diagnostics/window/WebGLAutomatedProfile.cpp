/*
 * Keeps a list of clicks, each as the clicked object's path and its time since recording began.
 */
#include "diagnostics/window/WebGLAutomatedProfile.h"

#include "base/Format.h"
#include "core/QELTime.h"

namespace QelEngine::WebGL {

std::string WebGLAutomatedProfile::GetTransformPath(const engine::Ref<engine::SceneObject>& sceneObject) {
    std::string path;
    // Walks up from the object and puts each parent in front, so the topmost one comes first.
    for (const engine::SceneObject* at = sceneObject.Get(); at; at = at->Parent())
        path = base::Format(path.empty() ? "{0}|{1}" : "{0}|{1}/{2}", at->Name(), at->SiblingIndex(), path);
    return path;
}

void WebGLAutomatedProfile::TrackClick(const engine::Ref<engine::SceneObject>& sceneObject) {
    if (!isOpen || !sceneObject) return;
    std::string path = GetTransformPath(sceneObject);
    if (path.find("ProfileWindow") != path.npos) return;
    const float time = QELTime::GetFrameTime() - startRecordTime;
    // The same object reported twice within one frame counts once.
    if (!recordList.empty() && recordList.back().path == path && recordList.back().time == time) return;
    recordList.push_back({std::move(path), time});
}

}  // namespace QelEngine::WebGL
