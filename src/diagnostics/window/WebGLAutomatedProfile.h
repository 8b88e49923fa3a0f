// Records which objects of the UI a player clicks, and when.
#pragma once

#include <string>
#include <vector>

#include "engine/SceneObject.h"

namespace QelEngine::WebGL {

class WebGLAutomatedProfile {
public:
    struct RecordItem {
        std::string path;
        float time;  // seconds since startRecordTime
    };

    static void TrackClick(const engine::Ref<engine::SceneObject>& sceneObject);
    // "Top|0/Bar|3/Btn|1": names, and places among their siblings.
    static std::string GetTransformPath(const engine::Ref<engine::SceneObject>& sceneObject);

    static inline bool isOpen = false;
    static inline float startRecordTime = 0;
    static inline std::vector<RecordItem> recordList;
};

}  // namespace QelEngine::WebGL
