// Touches of the current frame; app/ or a test feeds them.
#pragma once

#include <vector>

#include "engine/Math.h"

namespace engine {

enum class TouchPhase { Began, Moved, Stationary, Ended, Canceled };

struct Touch {
    int32_t fingerId = 0;
    Vector2 position;  // pixels from the lower left corner
    Vector2 delta;
    TouchPhase phase = TouchPhase::Began;
};

class Input {
public:
    bool touchSupported = true;
    std::vector<Touch> touches;
};

}  // namespace engine
