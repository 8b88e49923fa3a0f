/*
 * Stands in for the Java classes that the client calls, with tables of methods by name. Most
 * answer with a fixed value; the rest keep the event listener, call it on initialize, describe the
 * screen, warn about web pages or note that the client wants to end. The constructor fills the
 * tables and Register hands them to the bridge, with the agent reached through getInstance.
 */
#include "app/JavaSide.h"

#include "base/Format.h"
#include "engine/Engine.h"

namespace app {

using engine::JavaArguments;
using engine::JavaMethod;
using engine::JavaObject;
using engine::JavaValue;

// The value is fixed when the table is filled; the arguments are ignored.
static JavaMethod Answer(JavaValue value) {
    return [value](const JavaArguments&) { return value; };
}
static JavaMethod Nothing() { return Answer({}); }

// The whole screen: there is no notch.
static JavaValue ScreenInfo(const JavaArguments&) {
    const engine::Device& device = engine::Current().device;
    // Read at each call, so a changed screen size counts: 1920 by 1080 gives
    // 0_0_1920_1080_1920_1080.
    return base::Format("0_0_{0}_{1}_{0}_{1}", device.screenWidth, device.screenHeight);
}

static JavaValue OpenPage(const JavaArguments&) {
    engine::LogWarning("this platform has no web view");
    return {};
}

JavaSide::JavaSide() : channelAgent(std::make_shared<JavaObject>()) {
    channelAgent->className = "com.kestrel.channel.ChannelAgent";
    auto& agent = channelAgent->methods;
    agent["getChannelID"] = Answer(std::string("dev"));
    for (const char* method : {"getAgentID", "getInitUrl", "getInitData"})
        agent[method] = Answer(std::string());
    for (const char* method : {"login", "reserve", "logout", "pay", "reportEnterZone", "reportCreateRole",
                               "reportLoginRole", "reportLogoutRole", "reportLevelUp", "gameCommunity"})
        agent[method] = Nothing();
    // This method holds `this` and writes to this very object; in a copy it would still work on
    // the first one.
    agent["setEventListener"] = [this](const JavaArguments& arguments) {
        channelListener = std::any_cast<std::shared_ptr<JavaObject>>(arguments.at(0));
        return JavaValue();
    };
    agent["initialize"] = [this](const JavaArguments&) {
        // Needs the listener that setEventListener stored, and calls it before initialize returns.
        channelListener->Call("onInitialized", true);
        return JavaValue();
    };

    auto& tool = deviceTool.statics;
    tool["getDeviceID"] = Answer(std::string("desktop"));
    tool["getNetworkAccessibility"] = Answer(true);
    tool["getScreenBrightness"] = Answer(1.0f);
    tool["setScreenBrightness"] = Nothing();
    tool["getNotchScreenHeight"] = Answer(0.0f);
    tool["getNotchScreenInfo"] = ScreenInfo;
    tool["isEmulator"] = Answer(false);
    tool["isEmulator2"] = Answer(std::string());
    tool["UpdateApk"] = Answer(false);
    tool["openWeb"] = OpenPage;
    tool["finish"] = [this](const JavaArguments&) {
        isFinished = true;
        return JavaValue();
    };
    webView.statics["open"] = OpenPage;
}

void JavaSide::Register(engine::JavaBridge& java) const {
    engine::JavaClass agentClass;
    agentClass.statics["getInstance"] = Answer(channelAgent);
    java.Register(channelAgent->className, agentClass);
    java.Register("com.kestrel.android.DeviceTool", deviceTool);
    java.Register("com.kestrel.android.GameWebView", webView);
}

}  // namespace app
