// Touches of the current frame; app/ or a test feeds them.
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

class Input {
public:
    bool touchSupported = true;
    std::vector<Touch> touches;
};

}  // namespace engine
