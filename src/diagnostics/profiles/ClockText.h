// The time of day in reports.
#pragma once

#include <chrono>
#include <string>

#include "base/Format.h"
#include "core/QELTime.h"

namespace QelEngine::WebGL {

inline std::string ClockText() {  // "9:05:00"
    const LocalTime now = QELTime::GetFrameDateTimeNow();
    // Taking away midnight leaves the time since then, cut to whole seconds: 9:05:00.7 gives 9, 5
    // and 0.
    const std::chrono::hh_mm_ss clock(
        std::chrono::floor<std::chrono::seconds>(now - std::chrono::floor<std::chrono::days>(now)));
    // Pads minutes and seconds, 5 to "05"; the hour is written as it is.
    auto two = [](int64_t part) { return (part < 10 ? "0" : "") + std::to_string(part); };
    return base::Format("{0}:{1}:{2}", clock.hours().count(), two(clock.minutes().count()),
                        two(clock.seconds().count()));
}

}  // namespace QelEngine::WebGL
