// The registry of profiles, each of which measures one aspect of the running client and uploads a report.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "core/ProfileHooks.h"
#include "engine/Object.h"

class Text;
namespace engine {
struct HttpResponse;
}

namespace QelEngine::WebGL {

// One of these collects from Start to Stop, while its flag stands in `collectingProfiles`.
class WebGLBaseProfile {
public:
    using ReportCallback = std::function<void(bool succ, const std::string& info)>;

    virtual ~WebGLBaseProfile() = default;

    virtual void OnGameStop() {}  // gives back what is held outside this object, which goes right after
    // For those with buttons of their own: a template, the window's text line and the profile's button.
    virtual void SetView(const engine::Ref<engine::SceneObject>& /*buttonTemplate*/,
                         const engine::Ref<Text>& /*text*/,
                         const engine::Ref<engine::SceneObject>& /*parentBtn*/) {}
    virtual void Start() {}
    virtual void Stop(const ReportCallback& /*callback*/) {}
    virtual void Update() {}
    virtual void AddEventName(const std::string& /*eventName*/) {}
    virtual void OnEnterGameScene() {}
    // Adds this profile's part to the combined report, then answers exactly once, whatever happens.
    virtual void GenerateReport(const std::shared_ptr<std::string>& /*stringBuilder*/,
                                const ReportCallback& callBack) {
        callBack(true, "");
    }
};

// The moments that concern the report made of all profiles' parts.
struct CombinedReportSteps {
    void (*Update)() = nullptr;
    void (*OnEnterGameScene)() = nullptr;
    void (*OnGameStop)() = nullptr;
};

// Open only in a run that profiles. The hooks below route what the client tells to the profiles concerned.
class WebGLProfiles {
public:
    using Profile = std::shared_ptr<WebGLBaseProfile>;

    static inline bool isOpen = false;
    static inline std::string reportUrl, gameId;

    static void SetFactory(WebGLProfileType profileType, Profile (*create)());
    static inline CombinedReportSteps combinedReport;

    static void OpenProfile();  // all anew
    static void CreateProfile(WebGLProfileType profileType);
    // Never null for a kind there is; also while closed. One without a factory does nothing.
    static Profile GetProfile(WebGLProfileType profileType);
    static void Update();
    static void OnGameStop();

    // Begins the name of every report file. Asked from the host until there is one, then kept.
    static const std::string& GetTitle();
    static void SetReportTitleAction(std::string (*ask)());
    static void SetReportUrl(const std::string& url, const std::string& id);
    static const std::string& GetReportGameId() { return gameId; }
    // A file that an earlier run uploaded. Its status tells one that isn't there from one that failed.
    using DownloadCallback = std::function<void(const engine::HttpResponse& response)>;
    static void DownloadFile(const std::string& fileName, const DownloadCallback& callback);

    // What the host does for the profiles; without it, these do nothing and answer zero.
    static void SetPixelRatioAction(float (*getAction)(), void (*setAction)(float));
    static void SetLuaCollectgarbageAction(double (*action)(const std::string& option));
    using BatteryCallback = std::function<void(int32_t level)>;
    static void SetSystemBatteryAsyncAction(void (*action)(const BatteryCallback&));
    static float GetPixelRatio();
    static void SetPixelRatio(float pixelRatio);
    static double GetLuaMem();
    static void SetLuaGCState(bool isLuaGC);
    static void GetSystemBatteryAsync(const BatteryCallback& callback);

    // ---- hooks ----

    static void OnGameUpdateBegin() {
        if (isOpen) CpuHooks::Begin("GameRoot_Update");
    }
    static void OnGameUpdateEnd() {
        if (isOpen) CpuHooks::End();
    }
    static void OnPipelineMonitorRenderBegin() {
        if (!isOpen) return;
        CpuHooks::Begin("TarnRenderPipeline_Render");
        FrameDebugHooks::OnPipelineMonitorRenderBegin();
    }
    static void OnPipelineMonitorRenderEnd() {
        if (!isOpen) return;
        CpuHooks::End();
        FrameDebugHooks::OnPipelineMonitorRenderEnd();
    }
    static void OnCameraRenderBegin(const engine::Ref<engine::Camera>& camera) {
        if (isOpen) FrameDebugHooks::OnCameraRenderBegin(camera);
    }
    static void OnNetClientProcessReadBufferBegin() {
        if (!isOpen) return;
        FpsHooks::BeginModuleCall(FPSModuleType::Lua);
        CpuHooks::Begin("NetClient_Update");
    }
    static void OnNetClientProcessReadBufferEnd() {
        if (!isOpen) return;
        FpsHooks::EndModuleCall(FPSModuleType::Lua);
        CpuHooks::End();
    }
    static void OnEffectEnable(const engine::Ref<QELEffect>& effect) {
        if (!isOpen) return;
        ParticleSystemHooks::OnEffectEnable(effect);
        SkinHooks::OnEffectEnable(effect);
        EffectHooks::OnEffectEnable(effect);
    }
    static void OnEffectDisable(const engine::Ref<QELEffect>& effect) {
        if (!isOpen) return;
        ParticleSystemHooks::OnEffectDisable(effect);
        SkinHooks::OnEffectDisable(effect);
        EffectHooks::OnEffectDisable(effect);
    }
    static void OnEffectDestroy(const engine::Ref<QELEffect>& effect) {
        if (!isOpen) return;
        ParticleSystemHooks::OnEffectDestroy(effect);
        SkinHooks::OnEffectDestroy(effect);
        EffectHooks::OnEffectDestroy(effect);
    }
    static void OnActorEnable(const engine::Ref<IActorRender>& actorRender) {
        if (isOpen) SkinHooks::OnActorRenderEnable(actorRender);
    }
    static void OnActorDisable(const engine::Ref<IActorRender>& actorRender) {
        if (isOpen) SkinHooks::OnActorRenderDisable(actorRender);
    }
    static void OnActorDestroy(const engine::Ref<IActorRender>& actorRender) {
        if (isOpen) SkinHooks::OnActorRenderDestroy(actorRender);
    }
    static void OnSceneFocusTransformChange(const engine::Ref<engine::Transform>& centerPoint) {
        if (isOpen && setSceneFocusTransform) setSceneFocusTransform(centerPoint);
    }
    // Of the verification runs, which want it also before they start.
    static inline void (*setSceneFocusTransform)(const engine::Ref<engine::Transform>&) = nullptr;

    static void OnLoadSceneBegin(const std::string& sceneName);
    static void OnLoadSceneEnd(const std::string& sceneName) {
        if (isOpen) SceneHooks::OnLoadSceneEnd(sceneName);
    }
    static void OnEnterGameScene();
    static void OnOtherEvent(const std::string& eventName);
    static void OnRoleLevelUp(int32_t level);
};

}  // namespace QelEngine::WebGL
