#include "app/Client.h"

#include <nlohmann/json.hpp>
#include <stdexcept>

#include "app/ObjectLayers.h"
#include "assets/RegisterTypes.h"
#include "core/QELEngine.h"
#include "core/RegisterTypes.h"
#include "core/Scheduler.h"
#include "core/UpdateOrder.h"
#include "core/WebGLLogs.h"
#include "delivery/RegisterTypes.h"
#include "diagnostics/FPSSampler.h"
#include "engine/AuthoredData.h"
#include "engine/JavaBridge.h"
#include "engine/Resources.h"
#include "platform/RegisterTypes.h"
#include "platform/SdkScheduler.h"
#include "platform/WebGLPlatSetting.h"
#include "render/RegisterTypes.h"
#include "root/GameRoot.h"
#include "script/ListenTrigger.h"
#include "script/LuaLooper.h"
#include "ui/RegisterTypes.h"

namespace app {

static void RegisterTypes(engine::Types& types) {
    RegisterCoreTypes(types);
    RegisterDeliveryTypes(types);
    RegisterRenderTypes(types);
    RegisterAssetTypes(types);
    platform::RegisterTypes(types);
    ui::RegisterTypes(types);
    types.Add<GameRoot>(UpdateOrder::GameRoot);
    types.Add<LuaLooper>();
    types.Add<ListenTrigger>();
    types.Add<TrailRendererController>();
    types.Add<FPSSampler>();
}

static engine::Ref<WebGLPlatSetting> ReadSettings(const std::string& text) {
    auto asset = engine::ReadAsset(nlohmann::json::parse(text), engine::ResolvePackaged);
    auto settings = engine::Cast<WebGLPlatSetting>(asset);
    if (!settings) throw std::runtime_error("not a WebGLPlatSetting");
    return settings;
}

Client::Client(engine::Engine& engine, const std::string& settings) {
    RegisterTypes(engine.types);
    auto record = ReadSettings(settings);
    engine.resources->Put("WebGLPlatSetting", record);
    engine.device.isDebugBuild = record->isDebug;
    engine.log.onError = [](engine::LogLevel, std::string_view) {
        QelEngine::WebGL::WebGLLogs::OnEngineErrorMessageReceived();
    };
    java.Register(*engine.java);
    engine.onFirstSceneLoaded = {&QelEngine::QELEngine::OnFirstSceneLoaded,
                                 &Kestrel::Scheduler::CheckInstance, &Kestrel::SdkScheduler::CheckInstance};
    engine.layers = ObjectLayers();
    engine.scenes = {"first"};
    engine.LoadScene(0);
}

Client::~Client() {
    if (GameRoot::Instance) GameRoot::Instance->Shutdown();
}

}  // namespace app
