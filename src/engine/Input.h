// What the user did in the current frame; app/ or a test feeds it.
#pragma once

#include <algorithm>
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
    bool held = false;
    Vector2 position;  // pixels from the lower left corner
    Vector2 scrollDelta;
};

// Of the keys that the client itself asks for; letters have the codes of their small characters.
namespace KeyCode {
inline constexpr int32_t Return = 13, Space = 32, UpArrow = 273, DownArrow = 274, LeftShift = 304;
}

class Input {
public:
    bool IsHeld(int32_t key) const { return std::ranges::find(heldKeys, key) != heldKeys.end(); }

    bool touchSupported = true;
    std::vector<Touch> touches;
    Mouse mouse;
    std::vector<int32_t> heldKeys;      // by their codes
    std::vector<int32_t> releasedKeys;  // in this frame
};

}  // namespace engine
