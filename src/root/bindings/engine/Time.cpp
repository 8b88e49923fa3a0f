#include "engine/Engine.h"
#include "root/bindings/Bindings.h"
#include "script/Binding.h"

static engine::Time& Clock() { return engine::Current().time; }

void BindTime(script::ClassTree& tree) {
    tree.Library("Time", "Engine.Time")
        .Get<[] { return Clock().Realtime(); }>("realtimeSinceStartup")
        .Get<[] { return Clock().scaled; }>("time")
        .Get<[] { return Clock().delta; }>("deltaTime")
        .Get<[] { return Clock().unscaledDelta; }>("unscaledDeltaTime")
        .Get<[] { return Clock().fixedDelta; }>("fixedDeltaTime")
        .Get<[] { return Clock().frameCount; }>("frameCount")
        .Property<[] { return Clock().scale; }, [](float value) { Clock().scale = value; }>("timeScale");
}
