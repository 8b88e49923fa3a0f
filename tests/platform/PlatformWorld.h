// An engine with the platform's types, a settings record and the Java calls the platform layer makes.
#pragma once

#include <gtest/gtest.h>

#include "app/JavaSide.h"
#include "engine/JavaBridge.h"
#include "platform/RegisterTypes.h"
#include "platform/WebGLChannelAgent.h"
#include "platform/WebGLDevice.h"
#include "support/TestEngine.h"
#include "ui/RegisterTypes.h"

namespace test {

// The settings are declared after the engine and so are released before it. The Java side comes
// first and outlives both.
class PlatformWorld : public testing::Test {
protected:
    PlatformWorld() {
        platform::RegisterTypes(engine.types);
        ui::RegisterTypes(engine.types);
        java.deviceTool.statics["getDeviceID"] = [](const auto&) { return std::string("device-7"); };
        // Reads the member at each call, so a test can change `notch` after the setup.
        java.deviceTool.statics["getNotchScreenInfo"] = [this](const auto&) { return notch; };
        java.Register(*engine.java);
        Use(WebGLPlatType::Android);
    }

    void Use(WebGLPlatType type, const std::string& hostName = {}) {
        // Makes the asset once and shares it with the static setting, so later calls change the
        // platform in place.
        if (!setting) WebGLChannelAgent::platSetting = setting = engine::CreateAsset<WebGLPlatSetting>();
        setting->platType = type;
        // A call without a host name overwrites the one that an earlier call set.
        WebGLDevice::platform = hostName;
    }

    app::JavaSide java;
    TestEngine world;
    engine::Engine& engine = world.engine;
    std::string notch = "0_80_1080_2160_1080_2400";
    engine::Ref<WebGLPlatSetting> setting;
};

}  // namespace test
