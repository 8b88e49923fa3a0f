/*
 * Brings the client up, drives it once a frame and tears it down for a restart or the end of the
 * engine. Awake prepares logging, crash reports and the singleton; Start readies the services and
 * the Lua state and begins the load, whose result reaches OnLoadComplete and there either starts
 * the game or leaves the phase at Failed. Update serves the scripts first and the service lists
 * after them, and breaks off once restartDone is false. Restart clears that flag and stops the
 * services, but leaves the old Lua state and the scene load to a delayed callback. Shutdown shares
 * StopServices with it.
 */
#include "root/GameRoot.h"

#include "base/Format.h"
#include "core/QELEngine.h"
#include "core/RunNumber.h"
#include "core/Scheduler.h"
#include "core/SystemInfos.h"
#include "core/WebGLLoginLog.h"
#include "core/WebGLProfiles.h"
#include "delivery/WebGLLoadUtility.h"
#include "delivery/WebGLUpdateUrl.h"
#include "diagnostics/window/ProfileWindow.h"
#include "engine/Archive.h"
#include "engine/AuthoredData.h"
#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "platform/ChannelAgent.h"
#include "platform/WebGLChannelAgent.h"
#include "platform/WebGLDevice.h"
#include "platform/WebGLPlayerPrefs.h"
#include "platform/WebGLTouch.h"
#include "root/LuaBundleLoader.h"
#include "root/LuaCall.h"
#include "root/ServiceOrder.h"
#include "root/TweenBridge.h"
#include "root/WebGLLoaderView.h"
#include "scene/SceneOptimizeMgr.h"
#include "script/LuaLooper.h"
#include "script/ScriptCall.h"
#include "script/WebGLLuaConfuse.h"
#include "ui/canvas/Canvas.h"
#include "ui/graphics/Graphic.h"
#include "ui/graphics/UIDefaults.h"

using namespace QelEngine;
using namespace QelEngine::WebGL;

// Set in Awake and cleared in OnDestroy. Static functions such as GetAssetVersion go through it,
// so they need a living root.
engine::Ref<GameRoot> GameRoot::Instance;
std::string GameRoot::ReportUrl;

// Both are defined here because the header only forward-declares WebGLLoaderView, and the
// unique_ptr to it needs the complete type to delete it.
GameRoot::GameRoot() = default;
GameRoot::~GameRoot() = default;

// Visits the authored references alone; what is made at run time, such as loadingGo or luaState,
// stays out.
void GameRoot::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("loadingTemplate", loadingTemplate);
    v("defaultUIShader", defaultUIShader);
    v("defaultWhiteUIShader", defaultWhiteUIShader);
    v("defaultWhiteUIFontShader", defaultWhiteUIFontShader);
    v("defaultWhiteUIMaskShader", defaultWhiteUIMaskShader);
    v("profileViewGo", profileViewGo);
    v("wasmSplitViewGo", wasmSplitViewGo);
    v("CanvasTemplate", CanvasTemplate);
}

// ---- start --------------------------------------------------------------------------------------

void GameRoot::Awake() {
    RunNumber::Begin();
    WebGLLoginLog::LogStep("[GameRoot] Awake");
    UpdateLogEnable(false);
    // Guarded, so that a failing crash reporter doesn't keep the rest of Awake from running, which
    // still has to set Instance.
    engine::Guarded([this] { InitCrashReportSDK(); });
    engine::Current().device.neverSleep = true;
    Instance = this;
    // The root outlives scene loads, which is why Restart has to destroy its owner explicitly
    // before it loads scene 0.
    engine::Current().KeepOnSceneLoad(&Owner());
    QELEngine::isAutoUpdate = false;
}

void GameRoot::Start() {
    phase = Phase::Failed;  // unless the load gets under way
    WebGLLoginLog::LogStep("[GameRoot] Start");
    SystemInfos::s_isAssetBundle = true;
    for (auto [kind, shader] :
         {std::pair(UIDefaults::Default, defaultUIShader), std::pair(UIDefaults::White, defaultWhiteUIShader),
          std::pair(UIDefaults::WhiteFont, defaultWhiteUIFontShader),
          std::pair(UIDefaults::WhiteMask, defaultWhiteUIMaskShader)})
        UIDefaults::Material(kind)->shader = shader;
    UIDefaults::SetCanvasTemplate(CanvasTemplate);

    ServiceOrder::Run(ServiceOrder::platformStart);
    // Restart takes this registration back with RemoveExectuter before the root is destroyed.
    Executers::Instance().AddExecuter(this, true);
    const auto& setting = WebGLChannelAgent::platSetting;
    SystemInfos::s_DebugMode = setting && setting->isDebug;
    SystemInfos::s_isIosWeb = WebGLDevice::IsIosWeb();
    // Through this interface the downloads reach UploadFile and GetReportTitle of this object.
    WebGLLoadUtility::SetWebGlLoadInterface(engine::Ref<GameRoot>(this));
    WebGLLoadUtility::SetDelDiskCacheFileAction(WebGLDevice::DelFile);
    ServiceOrder::Run(ServiceOrder::start);

    webGLLoader = std::make_unique<WebGLLoader>();
    luaLoader = std::make_shared<LuaBundleLoader>();
    WebGLLuaConfuse::Clear();  // what the state registers by itself has the same names in every run
    luaState = std::make_shared<LuaState>();
    luaLoader->SetLuaState(luaState);
    WebGLTouch::Initialize();
    TweenBridge::Initialize();
    try {
        StartupWebGLLoad();
    } catch (const std::exception& e) {
        engine::LogException(e.what());
        OnLoadComplete({});  // the loading screen offers another start
    }
}

// Puts up the loading screen first, so that progress and failure have somewhere to show, then
// gathers the load parameters and starts the loader. If something throws before the phase is set
// to Loading, it is still Failed from Start, whose catch then reports the failure.
void GameRoot::StartupWebGLLoad() {
    WebGLLoginLog::LogStep("[GameRoot] StartupWebGLLoad");
    engine::Engine& engine = engine::Current();
    // Without a template both loadingGo and loaderView stay null, which is why later uses of the
    // view test it first.
    if (loadingTemplate) {
        loadingGo = engine::Instantiate(loadingTemplate);
        loadingGo->SetName(loadingTemplate->Name());
        engine.KeepOnSceneLoad(loadingGo);
        loadingGo->SetParent(engine.Find("GameRoot/UILayer"), false);
        auto camera = engine.Find("GameRoot/UICamera");
        if (auto canvas = loadingGo->Get<Canvas>(); canvas && camera)
            canvas->SetWorldCamera(camera->Get<engine::Camera>());
        loaderView = std::make_unique<WebGLLoaderView>(loadingGo);
    }

    LoadParams params;
    params.isLoadAssetBundle = SystemInfos::s_isAssetBundle;
    params.queryUrls = WebGLChannelAgent::GetQueryUrls();
    params.auditQueryUrl = WebGLChannelAgent::GetAuditQueryUrl();
    const WebGLPlatSetting& setting = *WebGLChannelAgent::platSetting;
    params.auditQueryKey = setting.auditQueryKey;
    params.isUseWebGL2 = setting.isUseWebGL2;
    params.isOpenProfile = WebGLChannelAgent::IsOpenProfile();
    WebGLLuaConfuse::isOpenProfile = SystemInfos::s_isOpenProfile = params.isOpenProfile;
    if (params.isOpenProfile)
        engine::LogError("[WebGLLoader] 注意：当前开启了Profile模式, 可能对性能造成影响！");
    params.overrideUpdateUrl = setting.overrideUpdateUrl;
    // Gives the override a closing slash so that paths can be appended: "cdn/a" becomes "cdn/a/",
    // and "cdn/a/" stays. An empty override must stay empty, or it would turn into "/" and no
    // longer read as absent.
    if (!params.overrideUpdateUrl.empty() && !params.overrideUpdateUrl.ends_with('/'))
        params.overrideUpdateUrl += '/';
    params.useDxt = WebGLDevice::IsUseDXT();
    // One match is enough: a listed host counts as mobile web even where the device check says no.
    params.isMobileWeb = WebGLDevice::IsMobileWeb() || WebGLChannelAgent::IsHwQuick() ||
                         WebGLChannelAgent::IsByteGame() || WebGLChannelAgent::IsOPPO() ||
                         WebGLChannelAgent::IsVIVO() || WebGLChannelAgent::IsXIAOMI() ||
                         WebGLChannelAgent::IsMgc() || WebGLChannelAgent::IsAlipay();
    params.luaBundleLoader = luaLoader;
    params.saveFallbackUrlCallback = WebGLChannelAgent::SaveFallbackUrl;
    params.setDataCDNFunc = WebGLDevice::SetDataCDN;
    // UploadFile refuses to send as long as this is empty.
    ReportUrl = setting.reportUrl;
    if (params.isOpenProfile) ProfileWindow::Open(profileViewGo);

    // Set before StartLoad, because OnLoadComplete replaces the phase; set afterwards, it could
    // overwrite a result that came within the call.
    phase = Phase::Loading;
    auto progress = [this](WebGLLoader::LoadStepType step, float part) {
        if (loaderView) loaderView->OnLoadProgress(step, part);
    };
    // Both callbacks hold a bare this, so they may run only while the root lives. The parameters
    // are moved away and must not be read after this call.
    webGLLoader->StartLoad(std::move(params), progress,
                           [this](const auto& result) { OnLoadComplete(result); });
}

void GameRoot::OnLoadComplete(const WebGLLoader::LoadResult& result) {
    std::string reason = result.failedReason.empty() ? " Lua加载失败" : result.failedReason;
    // The phase changes before StartGame, so HasStarted() is already true while the entry script
    // runs.
    phase = result.isSucc ? Phase::Playing : Phase::Failed;
    if (loaderView) loaderView->OnLoadComplete(result.isSucc, reason);
    if (result.isSucc)
        StartGame();
    else
        engine::LogError(base::Format("【游戏启动失败】 {0}", reason));
}

// ---- every frame --------------------------------------------------------------------------------

// Measures a frame, however that ends.
struct ProfiledFrame {
    // The destructor closes the measurement on each early return of Update as well.
    ProfiledFrame() { WebGLProfiles::OnGameUpdateBegin(); }
    ~ProfiledFrame() { WebGLProfiles::OnGameUpdateEnd(); }
};

void GameRoot::Update() {
    ProfiledFrame profiled;
    QELEngine::ExecuteUpdate();
    if (!webGLLoader) return;  // the start broke off
    if (IsLuaStateOpening())
        engine::Guarded([this] {  // an error in every frame must not stop the downloads
            luaState->Collect();
            if (looper) looper->LuaUpdate();
        });
    // Whoever asked for a restart, now or in the last frame: everything is stopped.
    if (!restartDone || !ServiceOrder::Run(ServiceOrder::frame)) return;
    // With high priority on and a loop count of 3, the passes list runs three times in this frame,
    // otherwise once. A list that returns false ends the frame at once, and frameEnd is then
    // skipped too.
    const int passes = WebGLLoadUtility::IsUseUIHighPriority() ? LuaCall::updateLoopInHighPriority : 1;
    for (int pass = 0; pass < passes; ++pass)
        if (!ServiceOrder::Run(ServiceOrder::passes)) return;
    ServiceOrder::Run(ServiceOrder::frameEnd);
}

void GameRoot::OnApplicationFocus(bool focused) {
    // Focus changes that come before the scripts have started are dropped, not kept for later;
    // pauses are treated the same way.
    if (IsLuaStateOpening()) script::Invoke(hooks[Hook::GameFocus], focused);
}
void GameRoot::OnApplicationPause(bool paused) {
    if (IsLuaStateOpening()) script::Invoke(hooks[Hook::GamePause], paused);
}
void GameRoot::OnDestroy() { Instance = nullptr; }

void GameRoot::Execute(ProcessStep processStep, PipelineContext&) {
    if (processStep == ProcessStep::MonitorRenderBegin && !QelEngine::SystemInfos::s_isAssetBundle)
        QelEngine::WebGL::SceneOptimizeMgr::OnPipelineMonitorRenderBegin();
}

// ---- restart ------------------------------------------------------------------------------------

void GameRoot::Restart() {
    // The exchange makes a restart happen once per root: the first call reads true and goes on, a
    // second reads false and returns. Nothing here sets the flag back, since the new root starts
    // with its own, which is true.
    if (!std::exchange(restartDone, false)) return;
    RunNumber::Raise();
    Executers::Instance().RemoveExectuter(this);
    QELEngine::UnloadAllAssets();
    if (luaLoader) luaLoader->Dispose();
    if (webGLLoader) webGLLoader->StopLoad();
    if (IsLuaStateOpening()) {
        // The two are guarded separately, so an error in the scripts' GameStop doesn't keep the
        // listeners of StopEvent from being told. Both need the state still open, so they come
        // before the flag is cleared below.
        engine::Guarded([&] { script::Invoke(hooks[Hook::GameStop]); });
        engine::Guarded([&] { StopEvent.Raise(); });
    }
    // From here on IsLuaStateOpening() is false, and Update, focus and pause leave the scripts
    // alone.
    luaStateStarted = false;
    // The callback takes over the old state instead of disposing it here, because the restart may
    // have been asked for by a script that is still running on it. The root is held as a Ref and
    // tested, as it may be gone by then.
    Kestrel::Scheduler::DelayRestart(
        [root = engine::Ref<GameRoot>(this), oldState = std::exchange(luaState, nullptr)] {
            if (oldState) oldState->Dispose();
            if (root) engine::Destroy(&root->Owner());
            engine::Current().LoadScene(0);
            QELEngine::StartUpEngine();
        });
    StopServices();
}

void GameRoot::OnScriptsReplaced() {
    if (luaLoader->IsBeforeGameScene()) Restart();
}

// Tweens go first, so that none goes on moving objects whose services have stopped. Archives are
// unloaded after the engine is disposed, and unused assets after the archives. The looper is null
// if the game never started.
void GameRoot::StopServices() {
    engine::Current().tweens.KillAll();
    ServiceOrder::Run(ServiceOrder::stop);
    QELEngine::DisposeEngine();
    engine::Current().archives->UnloadAll(true);
    engine::Current().UnloadUnusedAssets();
    if (looper) engine::Destroy(looper);
}

// Unlike Restart, this raises neither GameStop nor StopEvent and disposes the Lua state directly,
// though still after the services have stopped.
void GameRoot::Shutdown() {
    if (webGLLoader) webGLLoader->StopLoad();
    StopServices();
    loaderView = nullptr;
    if (luaState) luaState->Dispose();
    luaState = nullptr;
    Graphic::ClearOverrideCanvases();
    UIDefaults::Clear();
}
