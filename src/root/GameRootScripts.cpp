// The root component's side towards the scripts: their start, and the functions they lend the client.
#include <lua.hpp>

#include "assets/WebGLStealLoad.h"
#include "base/Format.h"
#include "core/QELEngine.h"
#include "core/WebGLLoginLog.h"
#include "delivery/WebGLDiskCache.h"
#include "delivery/WebGLUpdateUrl.h"
#include "diagnostics/FPSSampler.h"
#include "diagnostics/window/ProfileWindow.h"
#include "engine/Bind.h"
#include "engine/Engine.h"
#include "engine/Http.h"
#include "engine/Resources.h"
#include "platform/ChannelAgent.h"
#include "platform/CrashReport.h"
#include "platform/UtilClient.h"
#include "platform/WebGLChannelAgent.h"
#include "platform/WebGLDevice.h"
#include "root/GameRoot.h"
#include "root/LuaBinder.h"
#include "root/LuaBundleLoader.h"
#include "root/LuaCall.h"
#include "root/WebGLLoaderView.h"
#include "script/DelegateFactory.h"
#include "script/LuaLog.h"
#include "script/LuaLooper.h"
#include "script/LuaRoutines.h"
#include "script/ScriptCall.h"
#include "script/StructLibrary.h"
#include "widgets/events/ClickSound.h"
#include "widgets/orders/OverrideOrderGroupMgr.h"
#include "widgets/screen/PCWebViewFitter.h"

extern "C" {
// C linkage is needed for these names to match the symbols of the C libraries.
int luaopen_cjson(lua_State* L);
int luaopen_cjson_safe(lua_State* L);
int luaopen_mime_core(lua_State* L);
}

using namespace QelEngine::WebGL;

// create_cfg_ud(metatable): an empty userdata that carries the metatable.
static int CreateConfigValue(lua_State* L) {
    // Raises a Lua error for anything but a table, nil included, so the lines below can rely on
    // one.
    luaL_checktype(L, 1, LUA_TTABLE);
    lua_newuserdata(L, 0);
    // lua_setmetatable pops the table it sets, so a copy goes on top. The stack runs from table to
    // table, userdata, then table, userdata, table, and ends as table, userdata, whose top is the
    // result.
    lua_pushvalue(L, 1);
    lua_setmetatable(L, -2);
    return 1;
}

// Fills the fresh state with the native modules, before LuaBinder adds the client's classes and
// before any script runs. mime.core is put among the preloads, so it is opened at its first
// require, while both cjson modules are opened right here.
static void OpenScriptLibraries(LuaState& state) {
    lua_State* L = state.L;
    state.OpenLibs(OpenStructLibrary);
    state.OpenLibs(luaopen_bit);
    state.BeginPreLoad();
    state.RegFunction("mime.core", luaopen_mime_core);
    state.EndPreLoad();
    // In this table require looks for modules that are already loaded, so entries made here are
    // found without a search for a file.
    lua_getfield(L, LUA_REGISTRYINDEX, "_LOADED");
    for (const luaL_Reg& module :
         {luaL_Reg{"cjson", luaopen_cjson}, luaL_Reg{"cjson.safe", luaopen_cjson_safe}}) {
        state.OpenLibs(module.func);
        // The opened module lies on top and _LOADED just below it, at -2. Setting the field pops
        // the module, which leaves _LOADED on top for the next round. The dot in "cjson.safe" is
        // part of the key and makes no nested table.
        lua_setfield(L, -2, module.name);
    }
    LuaLog::OpenLibs(state);
    lua_pushcfunction(L, CreateConfigValue);
    lua_setglobal(L, "create_cfg_ud");
    // Drops _LOADED and whatever else the openers left on the stack.
    lua_settop(L, 0);
}

// Called by OnLoadComplete after a successful load. Libraries, bindings, delegates, routines and
// the global flags all have to be in place before the entry script runs, since it may use them
// from its first line.
void GameRoot::StartGame() {
    WebGLLoginLog::LogStep("[GameRoot] StartGame Start");
    OverrideOrderGroupMgr::Instance()->OnGameStartup();
    // Restart empties the luaState member, so this copy keeps the state alive until the end of the
    // function.
    std::shared_ptr<LuaState> state = luaState;  // the scripts may ask for a restart right away
    OpenScriptLibraries(*state);
    LuaBinder::Bind(*state);
    DelegateFactory::Init();
    LuaRoutines::Register(*state, this);
    looper = Owner().AddComponent<LuaLooper>();
    looper->SetState(state);
    for (const char* flag : {"GAME_ASSETBUNDLE", "PLATFORM_ANDROID"}) {
        lua_pushboolean(state->L, true);
        lua_setglobal(state->L, flag);
    }
    state->Start();
    // Set ahead of the entry script, so that a restart asked for within it finds the state open
    // and still raises StopEvent.
    luaStateStarted = true;
    try {
        RunEntryScript(*state);
    } catch (const ScriptError& e) {
        engine::LogError(e.what());
        // A script error at this point may come from damaged copies of the script files. Once they
        // are replaced, OnScriptsReplaced restarts the client if the player isn't in the game yet.
        webGLLoader->ReplaceOldCopies([this] { OnScriptsReplaced(); });
    }
    ProfileWindow::StartGame(state);
}

void GameRoot::RunEntryScript(LuaState& state) {
    engine::LogInfo("lib/startup lua");
    state.DoFile("lib/startup.lua");
    WebGLLoginLog::LogStep("[GameRoot] StartGame complete");
    // The lookup follows DoFile so that it sees the functions which the entry script has defined.
    // The forwarders further down depend on it.
    hooks.LookUp(state);
    LuaCall::Initialize(&state);
    if (!restartDone) return;  // the entry script asked for it: all is stopped
    Kestrel::ClickSound::OnClick = engine::Bind<&GameRoot::LuaPlayAudio>(this);
    // The function is handed to the device only on this host and only if the scripts have defined
    // it.
    if (hooks[Hook::GameFocus] && WebGLChannelAgent::IsWeixin())
        WebGLDevice::SetLuaFocusFunction(hooks[Hook::GameFocus]);
    PCWebViewFitter::Initialize(state.GetFunction("ScreenSizeChange", true));
}

// ---- forwarded to the scripts -------------------------------------------------------------------

void GameRoot::ExecuteGm(const std::string& gm) { script::Invoke(hooks[Hook::ExecuteGm], gm); }
void GameRoot::LuaConsoleGm(const std::string& sz) { script::Invoke(hooks[Hook::SendInfoToLuaConsole], sz); }
// The result is converted to the type in the template argument, here a double; the other
// forwarders that return something work the same way.
double GameRoot::Collectgarbage(const std::string& param) {
    return script::Invoke<double>(hooks[Hook::Collectgarbage], param);
}
int GameRoot::GetMainRoleLevel() { return script::Invoke<int>(hooks[Hook::GetMainRoleLevel]); }
engine::Vector2 GameRoot::GetLuaMemoryInfo() {
    return script::Invoke<engine::Vector2>(hooks[Hook::GetLuaMemoryInfo]);
}
void GameRoot::LuaWebGLRuntimeAnalyzeCallback(const std::string& analyzeType, const std::string& param1,
                                              const std::string& param2) {
    script::Invoke(hooks[Hook::WebGLRuntimeAnalyzeCallback], analyzeType, param1, param2);
}
void GameRoot::LuaFileChange(const std::string& codePath) {
    script::Invoke(hooks[Hook::OnLuaFileChange], codePath);
}
// RunEntryScript binds this to ClickSound::OnClick, so click sounds are played by the scripts too.
void GameRoot::LuaPlayAudio(const std::string& bundleName, const std::string& assetName) {
    script::Invoke(hooks[Hook::PlayAudio], bundleName, assetName);
}
std::string GameRoot::GetDebugTrackback() {
    return script::Invoke<std::string>(hooks[Hook::GetDebugTrackback]);
}
std::string GameRoot::GetReportTitle() { return script::Invoke<std::string>(hooks[Hook::GetLuaProfileName]); }

// ---- asked by the scripts -----------------------------------------------------------------------

void GameRoot::UpdateLogEnable(bool isForceClose) {
    engine::Engine& engine = engine::Current();
    if (isForceClose)
        engine.log.enabled = false;
    else
        engine.log.onlyErrors = !(engine.device.isDebugBuild && Kestrel::ChannelAgent::GetOutlog());
}

// Needs the loader, which Start creates, so it can't be called as early as Awake.
std::string GameRoot::GetAssetVersion() { return Instance->webGLLoader->GetAssetVersion(); }
std::string GameRoot::GetBuildVersoin() const { return webGLLoader->buildVersion; }
std::shared_ptr<Json::Analysis::JsonObject> GameRoot::GetQueryContentTab() const {
    return webGLLoader ? webGLLoader->GetQueryContentTab() : nullptr;
}
std::string GameRoot::GetQueryContent() { return Instance->webGLLoader->GetQueryContent(); }
std::string GameRoot::GetUpdateUrl() { return WebGLUpdateUrl::GetUpdateUrl(); }

// Repeated calls give the same sampler, as one is added only if the owner has none.
engine::Ref<FPSSampler> GameRoot::GetFPSSampler() { return Owner().GetOrAdd<FPSSampler>(); }

// Without a state the value is dropped, not remembered, and a new state after a restart has to be
// told again.
void GameRoot::SetLuaDelayGCEnable(bool value) {
    if (luaState) luaState->translator.SetDelayGCEnable(value);
}

// ---- content ------------------------------------------------------------------------------------

using Step = WebGLLoader::PreLoadStepType;

void GameRoot::DestoryLoaderView() {
    if (loaderView) loaderView->DestorySdkBg();
}
void GameRoot::SetWXDiskInterval(float interval, int32_t cacheCount, int32_t maxCountPerFrame) {
    WebGLDiskCache::SetInterval(interval, cacheCount, maxCountPerFrame);
}

// The answer is the reverse of the loader's: full paths are needed exactly when scripts aren't
// read from bundles.
bool GameRoot::RequieNeedUseFullPath() { return !luaLoader->ReadLuaFileInBundle(); }
void GameRoot::OnEnterGameScene() { Instance->luaLoader->OnEnterGameScene(); }
void GameRoot::OnExtendedListCreateSucc() { Instance->luaLoader->OnExtendedListCreateSucc(); }

void GameRoot::AddPreloadSteps(std::initializer_list<Step> steps) {
    for (Step step : steps) webGLLoader->AddPreloadStep(step);
}

void GameRoot::StartPreloadLoginCg() {
    // This is a reference to the loader's own list, so the names are in place before the step is
    // added. Clearing it first keeps a second call from doubling them. Two by four makes eight
    // names, from "cg/r31_cg_chuangjue_nan_daoren_prefab" to
    // "cg/r31_cg_chuangjue_nv_qimen_prefab".
    std::vector<std::string>& names = webGLLoader->GetPreloadParams().loginCgs;
    names.clear();
    for (const char* sex : {"nan", "nv"})
        for (const char* profession : {"daoren", "yuhun", "fangshi", "qimen"})
            names.push_back(base::Format("cg/r31_cg_chuangjue_{0}_{1}_prefab", sex, profession));
    AddPreloadSteps({Step::LoginCgAB});
}
void GameRoot::StopPreloadLoginCg() { webGLLoader->StopPreloadStep(Step::LoginCgAB); }

// Only queues steps for the loader. DownloadLuaBundles later stops the first of them,
// XinshouLuaLzma, to fetch those scripts itself, and adds the other six again, so it also works
// without this call.
void GameRoot::PreDownloadLuaBundles(const Callback_float&, const Callback_bool&) {
    AddPreloadSteps({Step::XinshouLuaLzma, Step::GamebaseLzma, Step::GamebaseXinshouLzma,
                     Step::GameAttachLzma, Step::GameAttachXinshouLzma, Step::FontDefaultTTF,
                     Step::SmallGameLzma});
    WebGLStealLoad::useStealLoadProfSexXinshou0 = true;
}
void GameRoot::PreDownloadGameLuaBundles(const Callback_float&, const Callback_bool&) {
    AddPreloadSteps({Step::GameLuaLzma});
}

void GameRoot::DownloadLuaBundles(const Callback_float& progress, const Callback_bool& complete) {
    // Each stage lets go of the one before: the login scripts are released here, and those loaded
    // here are released in DownloadGameLuaBundles.
    luaLoader->ReleaseLuaAbBuffer(ScriptPacks::loginLuaLzmaName, DestroyType::Delay);
    webGLLoader->StopPreloadStep(Step::XinshouLuaLzma);
    AddPreloadSteps({Step::GamebaseLzma, Step::GamebaseXinshouLzma, Step::GameAttachLzma,
                     Step::GameAttachXinshouLzma, Step::SmallGameLzma, Step::FontDefaultTTF});
    DownloadScripts(progress, complete, true);
}
void GameRoot::DownloadGameLuaBundles(const Callback_float& progress, const Callback_bool& complete) {
    luaLoader->ReleaseLuaAbBuffer(ScriptPacks::xinshouLuaLzmaName, DestroyType::Delay);
    webGLLoader->StopPreloadStep(Step::GameLuaLzma);
    DownloadScripts(progress, complete, false);
}
void GameRoot::DownloadScripts(const Callback_float& progress, const Callback_bool& complete,
                               bool isXinshou) {
    // The callbacks come in as references but are captured by copy, because the download may end
    // after the caller's objects are gone. A failed download reports false at once and skips the
    // unpacking; otherwise complete is passed on and is answered by the unpacking. Progress serves
    // both stages.
    auto downloaded = [=, this](bool ok) {
        if (!ok) return complete(false);
        webGLLoader->DeCompressLuaLzmaBundles(progress, complete, isXinshou);
    };
    webGLLoader->LoadLuaLzmaBundles(progress, downloaded, isXinshou);
}

// Scene 101 has its own five steps and ignores the bundle name. For any other, say 102, the name
// is stored first, so that it is there when GameSceneAB is added. StealXinshou follows in both
// cases.
void GameRoot::PreDownloadGameScene(int32_t sceneId, const std::string& bundleName, const std::string&) {
    constexpr int32_t newPlayerScene = 101;
    if (sceneId == newPlayerScene) {
        AddPreloadSteps({Step::GamebaseXinshouLzma, Step::GameAttachXinshouLzma, Step::XinshouSceneLzma,
                         Step::Xinshou0Lzma, Step::Xinshou1Lzma});
    } else {
        webGLLoader->GetPreloadParams().gameSceneBundleName = bundleName;
        AddPreloadSteps({Step::GameSceneAB});
    }
    AddPreloadSteps({Step::StealXinshou});
}

void GameRoot::RegisterGameBaseLzmaLoadSuccCallback(const Callback& callback) {
    webGLLoader->RegisterGameBaseLzmaLoadSuccCallback(callback);
}

// ---- the device, reports ------------------------------------------------------------------------

std::string GameRoot::GetDeviceInfo() {
    const engine::Device& device = engine::Current().device;
    return base::Format("model:{0} cpu:{1} memory:{2}", device.model, device.processorType,
                        device.systemMemoryMb);
}

void GameRoot::SetCrashReportUserID(const std::string& userID) { CrashReport::SetUserId(userID); }
void GameRoot::SetCrashReportSceneID(int sceneID) { CrashReport::SetSceneId(sceneID); }
// Runs from Awake, before the platformStart services, and so loads the platform setting from the
// resources itself instead of using WebGLChannelAgent::platSetting. The setting may be missing,
// hence the test.
void GameRoot::InitCrashReportSDK() {
    CrashReport::Configure(Kestrel::ChannelAgent::GetChannelID(), engine::Current().device.appVersion, "", 0);
    auto setting = engine::Current().resources->Load<WebGLPlatSetting>("WebGLPlatSetting");
    CrashReport::Init(setting ? setting->crashReportAppId : "");
    CrashReport::EnableExceptionHandler();
}

void GameRoot::OnPrepareChangeScene() { QelEngine::QELEngine::OnPrepareChangeScene(); }
void GameRoot::SaveFile(const std::string& fileName, const std::string& content) {
    WebGLDevice::SaveFile(fileName, content);
}
void GameRoot::WriteTextInWxCache(const std::string& textName, const std::string& content) {
    WebGLDevice::WriteTextInWxCache(textName, content);
}

void GameRoot::UploadFile(const std::string& fileName, const std::string& content,
                          const std::string& mimeType, const Callback_bool_string& callback) {
    if (ReportUrl.empty()) {
        engine::LogError(base::Format("[GameRoot] UploadFile失败，没有指点上报地址, {0}", fileName));
        return callback(false, "");  // whoever waits for the report goes on
    }
    // The id is appended as the first query parameter: "host/up" with id 7 gives
    // "host/up?game_id=7". ReportUrl must therefore not carry a query of its own.
    UtilClient::RequestPostForm(
        base::Format("{0}?game_id={1}", ReportUrl, WebGLChannelAgent::platSetting->reportGameId),
        {{"file", fileName, mimeType, content}}, callback, 120);
}

void GameRoot::WarmShader(const engine::Ref<engine::ShaderVariantCollection>& collection,
                          const engine::Ref<engine::Material>& material) {
    if (!collection || !material || !material->shader)
        return engine::LogError(base::Format("WarmShader Fail,  {0} {1}", !collection, !material));
    const std::string& name = material->shader->Name();
    // Each shader name is warmed once per root; insert reports false for a name already in the
    // set. Two shaders that share a name count as one.
    if (!warmupSet.insert(name).second) return;
    // Logged as an error, so the line also gets through when UpdateLogEnable has left onlyErrors
    // set.
    engine::LogError(base::Format("WarmShader Succ {0}", name));
    using A = engine::VertexAttribute;
    using F = engine::VertexFormat;
    // The warm-up names one fixed vertex layout for all shaders; meshes with another layout aren't
    // described by it.
    collection->WarmUp(material->shader, {{A::Position, F::Float16, 4, 0},
                                          {A::TexCoord0, F::Float16, 2, 1},
                                          {A::TexCoord1, F::Float16, 2, 1},
                                          {A::Normal, F::SNorm8, 4, 1},
                                          {A::Tangent, F::SNorm8, 4, 1},
                                          {A::Color, F::UNorm8, 4, 1}});
}
