// The one component that brings the client up, drives every service once a frame, and restarts it in place.
#pragma once

#include <initializer_list>
#include <memory>
#include <set>
#include <string>

#include "delivery/IWebGLLoad.h"
#include "diagnostics/window/WebGLWasmSplitWindow.h"
#include "engine/Component.h"
#include "engine/Material.h"
#include "engine/Transform.h"
#include "render/Executers.h"
#include "root/ScriptHooks.h"
#include "root/WebGLLoader.h"
#include "script/CallbackTypes.h"

class FPSSampler;
class LuaBundleLoader;
class LuaLooper;
class LuaState;
namespace Json::Analysis {
class JsonObject;
}
namespace QelEngine::WebGL {
class WebGLLoaderView;
}

class GameRoot final : public engine::Component,
                       public QelEngine::IExecute,
                       public QelEngine::WebGL::IWebGLLoad {
    TYPED(GameRoot, engine::Component, "GameRoot")

    GameRoot();
    ~GameRoot() override;

    // ---- authored ----
    engine::Ref<engine::SceneObject> loadingTemplate;
    engine::Ref<engine::Shader> defaultUIShader, defaultWhiteUIShader, defaultWhiteUIFontShader,
        defaultWhiteUIMaskShader;
    engine::Ref<engine::SceneObject> profileViewGo, wasmSplitViewGo;
    engine::Ref<engine::SceneObject> CanvasTemplate;
    void Fields(engine::FieldVisitor& v) override;

    static engine::Ref<GameRoot> Instance;  // null between a restart's destruction and the new root
    static std::string ReportUrl;

    engine::Ref<engine::Transform> G_EffectLayer;  // parent for effect objects, set by the scripts
    base::Event<Callback> StopEvent;               // in a restart, after the scripts' own GameStop
    WebGLWasmSplitWindow wasmSplitWindow;

    // ---- engine callbacks ----
    void Awake() override;
    void Start() override;
    void Update() override;
    void OnDestroy() override;
    void OnApplicationFocus(bool focused) override;
    void OnApplicationPause(bool paused) override;

    // ---- for the scripts ----
    static int GetPackageVersion() { return 20230202; }
    static int GetLuaVersoin() { return 1; }
    static std::string GetAssetVersion();
    static std::string GetUpdateUrl();
    static bool IsLuaFileExist(const std::string&) { return true; }
    static void AddLuaWarning(const std::string& /*note*/, const std::string& /*level*/) {}
    static std::string GetQueryContent();  // once
    static void OnEnterGameScene();
    static void OnStartRequireExtendedList() {}
    static void OnExtendedListCreateSucc();
    void Restart();
    void PruneLuaBundles() {}
    void SetCrashReportUserID(const std::string& userID);
    void UpdateLogEnable(bool isForceClose);
    engine::Ref<FPSSampler> GetFPSSampler();
    std::string GetDebugTrackback();
    void OnLogin() {}
    void SetLuaDelayGCEnable(bool value);
    bool RequieNeedUseFullPath();
    void DestoryLoaderView();
    void SetWXDiskInterval(float interval, int32_t cacheCount, int32_t maxCountPerFrame);

    // ---- content ahead of its use, and the game's scripts ----
    void StartPreloadLoginCg();
    void StopPreloadLoginCg();
    void PreDownloadLuaBundles(const Callback_float& progress, const Callback_bool& complete);  // never told
    void DownloadLuaBundles(const Callback_float& progress, const Callback_bool& complete);
    void PreDownloadGameLuaBundles(const Callback_float& progress,
                                   const Callback_bool& complete);  // never told
    void DownloadGameLuaBundles(const Callback_float& progress, const Callback_bool& complete);
    void PreDownloadGameScene(int32_t sceneId, const std::string& bundleName, const std::string& sceneName);
    void RegisterGameBaseLzmaLoadSuccCallback(const Callback& callback);

    // ---- for the host and developer tools ----
    std::string GetBuildVersoin() const;
    std::shared_ptr<Json::Analysis::JsonObject> GetQueryContentTab()
        const;  // null until the query has answered
    void ExecuteGm(const std::string& gm);
    void LuaConsoleGm(const std::string& sz);
    double Collectgarbage(const std::string& param);
    int GetMainRoleLevel();
    engine::Vector2 GetLuaMemoryInfo();
    void LuaWebGLRuntimeAnalyzeCallback(const std::string& analyzeType, const std::string& param1,
                                        const std::string& param2);
    void LuaFileChange(const std::string& codePath);
    // From the page.
    void OnWasmSplitFetchJs(const std::string& jsLine) { wasmSplitWindow.OnFetchJs(jsLine); }
    void LuaPlayAudio(const std::string& bundleName, const std::string& assetName);
    static std::string GetDeviceInfo();
    void SetCrashReportSceneID(int sceneID);
    void OnPrepareChangeScene();
    void SaveFile(const std::string& fileName, const std::string& content);
    void WriteTextInWxCache(const std::string& textName, const std::string& content);
    void WarmShader(const engine::Ref<engine::ShaderVariantCollection>& collection,
                    const engine::Ref<engine::Material>& material);
    static bool IsUseAndroid64() { return true; }
    static bool IsLua53() { return false; }
    static bool IsReleasableCfg(int) { return false; }
    static double GetEditorTimeStamp() { return 0; }

    // ---- services of the host for the downloads ----
    void UploadFile(const std::string& fileName, const std::string& content, const std::string& mimeType,
                    const Callback_bool_string& callback) override;
    std::string GetReportTitle() override;

    void Execute(QelEngine::ProcessStep processStep, QelEngine::PipelineContext& pipelineContext) override;

    // Stops every service in the same order as a restart does, before the engine ends.
    void Shutdown();
    bool HasStarted() const { return phase == Phase::Playing; }
    bool HasFailed() const { return phase == Phase::Failed; }

    // Sound copies took the place of damaged ones. A player in the game isn't thrown out for them: they serve
    // from the next start.
    void OnScriptsReplaced();

    bool IsLuaStateOpening() const { return luaState && luaStateStarted; }
    LuaState* State() const { return luaState.get(); }
    QelEngine::WebGL::WebGLLoader* Loader() const { return webGLLoader.get(); }
    LuaBundleLoader* ScriptFiles() const { return luaLoader.get(); }

private:
    void InitCrashReportSDK();
    void StartupWebGLLoad();
    void OnLoadComplete(const QelEngine::WebGL::WebGLLoader::LoadResult& result);
    void StartGame();
    void RunEntryScript(LuaState& state);
    void StopServices();
    void AddPreloadSteps(std::initializer_list<QelEngine::WebGL::WebGLLoader::PreLoadStepType> steps);
    void DownloadScripts(const Callback_float& progress, const Callback_bool& complete, bool isXinshou);

    enum class Phase { Starting, Loading, Playing, Failed };

    engine::Ref<engine::SceneObject> loadingGo;
    std::unique_ptr<QelEngine::WebGL::WebGLLoaderView> loaderView;  // null without a loading screen
    std::shared_ptr<LuaState> luaState;                             // null between a restart and the new root
    bool luaStateStarted = false;
    std::unique_ptr<QelEngine::WebGL::WebGLLoader> webGLLoader;
    std::shared_ptr<LuaBundleLoader> luaLoader;
    ScriptHooks hooks;
    engine::Ref<LuaLooper> looper;
    bool restartDone = true;
    Phase phase = Phase::Starting;
    std::set<std::string> warmupSet;  // names of shaders already warmed
};
