// What the user did in the current frame; app/ or a test feeds it.
#pragma once

#include <vector>

#include "engine/Math.h"

namespace engine {

enum class TouchPhase { Began, Moved, Stationary, Ended, Canceled };
enum class TouchType { Direct, Indirect, Stylus };

struct Touch {
    int32_t fingerId = 0;
    Vector2 position;  // pixels from the lower left corner
    Vector2 delta;
    TouchPhase phase = TouchPhase::Began;
    Vector2 rawPosition;  // where it began
    float deltaTime = 0;
    int32_t tapCount = 0;
    float pressure = 0, maximumPossiblePressure = 0;
    TouchType type = TouchType::Direct;
    float radius = 0, radiusVariance = 0, altitudeAngle = 0, azimuthAngle = 0;
};

struct Mouse {
    bool present = false;                    // phones have none
    bool pressed = false, released = false;  // the first button, in this frame
    Vector2 position;                        // pixels from the lower left corner
    Vector2 scrollDelta;
};

class Input {
public:
    bool touchSupported = true;
    std::vector<Touch> touches;
    Mouse mouse;
    std::vector<int32_t> releasedKeys;  // by their codes, in this frame
};

}  // namespace engine
