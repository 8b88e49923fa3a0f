#include "engine/Engine.h"
#include "script/Binding.h"

static engine::Device& Device() { return engine::Current().device; }

void BindApplication(script::ClassTree& tree) {
    tree.Library("Application", "Engine.Application")
        .Get<[] { return Device().appVersion; }>("version")
        .Get<[] { return Device().platform; }>("platform")
        .Get<[] { return Device().isMobile; }>("isMobilePlatform")
        .Get<[] { return engine::Current().folders.persistent.string(); }>("persistentDataPath")
        .Property<[] { return Device().targetFrameRate; },
                  [](int32_t value) { Device().targetFrameRate = value; }>("targetFrameRate")
        .Property<[] { return Device().runInBackground; },
                  [](bool value) { Device().runInBackground = value; }>("runInBackground");
}

void BindScreen(script::ClassTree& tree) {
    tree.Library("Screen", "Engine.Screen")
        .Get<[] { return Device().screenWidth; }>("width")
        .Get<[] { return Device().screenHeight; }>("height")
        .Property<[] { return Device().neverSleep; }, [](bool value) { Device().neverSleep = value; }>(
            "neverSleep");
}

void BindSystemInfo(script::ClassTree& tree) {
    tree.Library("SystemInfo", "Engine.SystemInfo")
        .Get<[] { return Device().model; }>("deviceModel")
        .Get<[] { return Device().operatingSystem; }>("operatingSystem")
        .Get<[] { return Device().processorType; }>("processorType")
        .Get<[] { return Device().systemMemoryMb; }>("systemMemorySize");
}
