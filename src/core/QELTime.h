// The frame clock that the client's timers compare against: read once an engine frame, kept across restarts.
#pragma once

#include <chrono>
#include <string>

namespace QelEngine {

using LocalTime = std::chrono::local_time<std::chrono::milliseconds>;

class QELTime {
public:
    static inline int frameCount = 0;  // updates of the engine core since the process began

    static void Update() { ++frameCount; }  // by the engine core only
    static int GetFrameCount() { return frameCount; }
    // These three answer zero, or nothing, before the first update.
    static float GetFrameTime();  // seconds since the process began
    static LocalTime GetFrameDateTimeNow();
    static const std::string& GetLogerTimeStr();  // "【hour:minute:second.millisecond-frame】"
};

}  // namespace QelEngine
