/*
 * Sets an engine up for the client and starts the first scene. The constructor registers the
 * classes of each area, reads the settings record, hands it and the Java side to the engine, and
 * lists the checks to run once the first scene has loaded. The destructor shuts the running root
 * down.
 */
#include "app/Client.h"

#include <nlohmann/json.hpp>
#include <stdexcept>

#include "actors/RegisterTypes.h"
#include "app/ObjectLayers.h"
#include "assets/RegisterTypes.h"
#include "audio/RegisterTypes.h"
#include "core/QELEngine.h"
#include "core/RegisterTypes.h"
#include "core/Scheduler.h"
#include "core/WebGLLogs.h"
#include "delivery/RegisterTypes.h"
#include "diagnostics/RegisterTypes.h"
#include "engine/AuthoredData.h"
#include "engine/JavaBridge.h"
#include "engine/Resources.h"
#include "net/RegisterTypes.h"
#include "platform/RegisterTypes.h"
#include "platform/SdkScheduler.h"
#include "platform/WebGLPlatSetting.h"
#include "render/RegisterTypes.h"
#include "root/Connections.h"
#include "root/GameRoot.h"
#include "root/RegisterTypes.h"
#include "scene/RegisterTypes.h"
#include "script/RegisterTypes.h"
#include "ui/RegisterTypes.h"
#include "ui/events/Gestures.h"
#include "widgets/RegisterTypes.h"

namespace app {

static void RegisterTypes(engine::Types& types) {
    for (auto registerTypes :
         {&core::RegisterTypes, &script::RegisterTypes, &ui::RegisterTypes, &platform::RegisterTypes,
          &delivery::RegisterTypes, &assets::RegisterTypes, &render::RegisterTypes, &scene::RegisterTypes,
          &net::RegisterTypes, &actors::RegisterTypes, &audio::RegisterTypes, &widgets::RegisterTypes,
          &diagnostics::RegisterTypes, &root::RegisterTypes})
        registerTypes(types);
}

static engine::Ref<WebGLPlatSetting> ReadSettings(const std::string& text) {
    auto asset = engine::ReadAsset(nlohmann::json::parse(text), engine::ResolvePackaged);
    // The cast gives null for a record of another type; malformed JSON has already thrown in the
    // parse.
    auto settings = engine::Cast<WebGLPlatSetting>(asset);
    if (!settings) throw std::runtime_error("not a WebGLPlatSetting");
    return settings;
}

Client::Client(engine::Engine& engine, const std::string& settings)
    : errors([](engine::LogLevel level, std::string_view) {
          // Levels below Error don't reach the guard, and the text plays no part.
          if (level >= engine::LogLevel::Error) QelEngine::WebGL::WebGLLogs::OnEngineErrorMessageReceived();
      }) {
    RegisterTypes(engine.types);
    root::ConnectAreas();
    // If this throws, no settings are put into the resources and no scene loads. `errors` and
    // `java` are destroyed, but ~Client doesn't run, since the object was never complete.
    auto record = ReadSettings(settings);
    engine.resources->Put("WebGLPlatSetting", record);
    engine.device.isDebugBuild = record->isDebug;
    java.Register(*engine.java);
    engine.onFirstSceneLoaded = {&QelEngine::QELEngine::OnFirstSceneLoaded,
                                 &Kestrel::Scheduler::CheckInstance, &Kestrel::SdkScheduler::CheckInstance,
                                 &Gestures::CheckInstance};
    engine.layers = ObjectLayers();
    engine.scenes = {"first", "empty"};
    engine.LoadScene(0);
}

Client::~Client() {
    // Instance can be null, as between the two scenes of a restart.
    if (GameRoot::Instance) GameRoot::Instance->Shutdown();
}

}  // namespace app
