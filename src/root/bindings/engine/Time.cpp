#include <algorithm>
#include <cmath>

#include "engine/Engine.h"
#include "script/Binding.h"

static engine::Time& Clock() { return engine::Current().time; }

// A script's slip must neither stop the client nor spoil its clock for good.
static void SetTimeScale(float value) {
    if (std::isnan(value)) throw ScriptError("timeScale must be a number");
    Clock().scale = std::clamp(value, 0.f, 100.f);
}

void BindTime(script::ClassTree& tree) {
    tree.Library("Time", "Engine.Time")
        .Get<[] { return Clock().Realtime(); }>("realtimeSinceStartup")
        .Get<[] { return float(Clock().scaled); }>("time")
        .Get<[] { return Clock().delta; }>("deltaTime")
        .Get<[] { return Clock().unscaledDelta; }>("unscaledDeltaTime")
        .Get<[] { return Clock().fixedDelta; }>("fixedDeltaTime")
        .Get<[] { return Clock().frameCount; }>("frameCount")
        .Property<[] { return Clock().scale; }, &SetTimeScale>("timeScale");
}
