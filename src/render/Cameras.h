// The cameras of the frame by what they are for.
#pragma once

#include "engine/Camera.h"

namespace QelEngine {

class Cameras {
public:
    static inline engine::Ref<engine::Camera> s_mainCamera;  // null while the frame has none

    static bool IsMainCameraEnable() { return bool(s_mainCamera); }
};

}  // namespace QelEngine
