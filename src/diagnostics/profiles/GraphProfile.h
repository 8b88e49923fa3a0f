// Base of the profiles that draw a graph over time, with the game's events in it.
#pragma once

#include "base/Numbers.h"
#include "core/QELTime.h"
#include "diagnostics/profiles/ReportingProfile.h"
#include "diagnostics/profiles/Timeline.h"

namespace QelEngine::WebGL {

class GraphProfile : public ReportingProfile {
public:
    void AddEventName(const std::string& eventName) override {
        if (IsOpen()) events.Add(CurrentSecond(), eventName);
    }

protected:
    using ReportingProfile::ReportingProfile;

    static int32_t CurrentSecond() { return base::TruncToInt(QELTime::GetFrameTime()); }

    EventMarks events;
};

}  // namespace QelEngine::WebGL
