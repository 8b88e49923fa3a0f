/*
 * Ties together areas of the program that otherwise reach each other through hooks. The tables
 * list named steps for starting, updating and stopping the engine core's modules, and for what
 * happens when the scripts report events such as a role's login or a loading screen. ConnectAreas
 * at the end puts the tables and the remaining callbacks in place. Callbacks that need the game
 * root look it up when they are called and answer with an empty value while there is none.
 */
#include "root/Connections.h"

#include "actors/Projectile.h"
#include "assets/MaterialDatas.h"
#include "assets/SceneObjects.h"
#include "assets/ShaderWarmup.h"
#include "assets/TextWarmup.h"
#include "assets/WebGLAssetPools.h"
#include "assets/WebGLBaseRes.h"
#include "assets/WebGLStealLoad.h"
#include "core/QELEngine.h"
#include "core/QELScheduler.h"
#include "core/SystemInfos.h"
#include "core/WebGLGameEngineEvent.h"
#include "core/WebGLLoginLog.h"
#include "core/WebGLProfiles.h"
#include "delivery/WebGLDiskCache.h"
#include "delivery/WebGLInitCfgLzmaBundle.h"
#include "delivery/WebGLJSGC.h"
#include "delivery/WebGLLoadUtility.h"
#include "delivery/WebGLSharedBuffers.h"
#include "delivery/WebGLStealDownload.h"
#include "diagnostics/RootAccess.h"
#include "diagnostics/profiles/Profiles.h"
#include "engine/Engine.h"
#include "net/BaseNetClient.h"
#include "platform/JsToGame.h"
#include "platform/WebGLChannelAgent.h"
#include "render/Effects.h"
#include "render/Features.h"
#include "render/GPUInstances.h"
#include "render/QualityConfig.h"
#include "render/RenderTextures.h"
#include "render/ShadowProjector.h"
#include "render/TarnRenderPipeline.h"
#include "render/TarnRenderPipelineAsset.h"
#include "render/WebGLBoundsCullings.h"
#include "root/GameRoot.h"
#include "root/WebGLJobs.h"
#include "scene/RSceneEngine.h"
#include "scene/RSceneLogicDatas.h"
#include "scene/SceneOptimizeMgr.h"
#include "ui/canvas/CanvasUpdate.h"
#include "widgets/emoji/EmojiTexts.h"

using namespace QelEngine;
using namespace QelEngine::WebGL;

// ---- the engine core's modules ------------------------------------------------------------------

// In use when the core first started; a stopped core gives it back to the engine.
static engine::Ref<TarnRenderPipelineAsset> defaultRenderPipleineAsset;

static void KeepPipeline() {
    // Only the first asset found is kept, so a restarted core doesn't replace it. If the engine
    // uses another kind of pipeline, this stays null and the next start tries again.
    if (!defaultRenderPipleineAsset) defaultRenderPipleineAsset = TarnRenderPipelineAsset::GetPipelineAsset();
}
static void EndPipeline() {
    engine::Graphics& graphics = *engine::Current().graphics;
    // Leaves a pipeline of another kind alone; the cast is null for that, and also when there is
    // no pipeline.
    if (dynamic_cast<TarnRenderPipeline*>(graphics.CurrentPipeline())) graphics.SetPipelineAsset(nullptr);
}
static void GivePipelineBack() {
    // Nothing was kept if no start found an asset of this kind; the engine's setting then stays as
    // EndPipeline left it.
    if (!defaultRenderPipleineAsset) return;
    engine::Graphics& graphics = *engine::Current().graphics;
    graphics.qualityPipelineAsset = defaultRenderPipleineAsset;
    graphics.SetPipelineAsset(defaultRenderPipleineAsset);
}

// The order matters: WebGLBoundsCullings registers itself with Executers, so Executers comes up
// before it. ModulesStop takes the modules down in the reverse order.
static constexpr ServiceStep ModulesStart[] = {
    {"RenderTextures", &RenderTextures::Initialize},
    {"Executers", [] { Executers::Instance().Initialize(); }},
    {"Features", [] { Features::Instance().Initialize(); }},
    {"Effects", [] { Effects::Instance().Initialize(); }},
    {"QELScheduler", [] { QELScheduler::Instance().Initialize(); }},
    {"WebGLBoundsCullings", [] { WebGLBoundsCullings::Instance().Initialize(); }},
    {"WebGLJobs", [] { WebGLJobs::Instance().Initialize(); }},
    {"defaultRenderPipleineAsset", &KeepPipeline},
};

// Only RenderTextures has work of its own to do here.
static constexpr ServiceStep ModulesUpdate[] = {
    {"RenderTextures", &RenderTextures::Update},
};

// The pipeline ends first, so that it no longer draws with modules that are being disposed of, and
// the screen turns black in its place. Then the modules go in reverse order of their start, with
// WebGLBoundsCullings leaving Executers while that still stands. The kept asset returns last, when
// the modules are down. GPUInstances is stopped here although it has no step in ModulesStart.
static constexpr ServiceStep ModulesStop[] = {
    {"TarnRenderPipeline", &EndPipeline},
    {"ClearColor", &TarnRenderPipeline::ClearColor},
    {"WebGLJobs", [] { WebGLJobs::Instance().Dispose(); }},
    {"WebGLBoundsCullings", [] { WebGLBoundsCullings::Instance().Dispose(); }},
    {"QELScheduler", [] { QELScheduler::Instance().Dispose(); }},
    {"GPUInstances", [] { GPUInstances::Instance().Dispose(); }},
    {"Effects", [] { Effects::Instance().Dispose(); }},
    {"Features", [] { Features::Instance().Dispose(); }},
    {"Executers", [] { Executers::Instance().Dispose(); }},
    {"RenderTextures", &RenderTextures::Dispose},
    {"defaultRenderPipleineAsset", &GivePipelineBack},
};

// ---- what the scripts' reports set off ----------------------------------------------------------

using Hub = WebGLGameEngineEvent;

// Ends the shader warmup that ReqRoleLogin began, along with the text warmup, before unused shared
// buffers are destroyed. The two steps for the login log come last, after the others have run.
static constexpr ServiceStep EnterGameScene[] = {
    {"WebGLDiskCache", &WebGLDiskCache::OnEnterGameScene},
    {"WebGLJSGC", &WebGLJSGC::OnEnterGameScene},
    {"WebGLLoadUtility", &WebGLLoadUtility::CalcBackgroundLoadingPriority},
    {"ShaderWarmup", &ShaderWarmup::StopWarmup},
    {"TextWarmup", &TextWarmup::StopWarmup},
    {"WebGLSharedBuffers", &WebGLSharedBuffers::DestroyAllUnused},
    {"WebGLLoginLog", &WebGLLoginLog::TryCompleteLoginLog},
    {"WebGLSharedBuffers.TryCompleteLoginLog", &WebGLSharedBuffers::TryCompleteLoginLog},
};

static void PreloadBornScene() {
    // Only a role of level 1 or below preloads the scene of birth, chosen by its profession and
    // sex as the hub holds them at this moment.
    if (Hub::roleLevel <= 1) WebGLBaseRes::TryAddBornScenePreloadAsset(Hub::roleProf, Hub::roleSex);
}
// Runs between the request to log a role in and the entry into the scene, where EnterGameScene
// stops the warmup again.
static constexpr ServiceStep ReqRoleLogin[] = {
    {"WebGLBaseRes", &PreloadBornScene},
    {"ShaderWarmup", [] { ShaderWarmup::StartWarmup(0.3f, 0.3f); }},
};

// Each step reacts by itself to the new level; none is handed the level as an argument.
static constexpr ServiceStep RoleLevelUp[] = {
    {"WebGLStealDownload", &WebGLStealDownload::OnRoleLevelChange},
    {"WebGLStealLoad", &WebGLStealLoad::OnRoleLevelChange},
    {"WebGLDiskCache", &WebGLDiskCache::OnRoleLevelChange},
    {"WebGLLoadUtility", &WebGLLoadUtility::CalcBackgroundLoadingPriority},
};

// What the loading screen hides may load without limits.
template <bool value>
static void UseBudgets() {
    // The value is a template argument because a step holds a plain function without parameters;
    // UseBudgets<false> and UseBudgets<true> are two such functions. Assets, scene objects and the
    // network client are switched together.
    WebGLAssetPools::isUseBudgetLimit = SceneObjects::isUseBudgetLimit = value;
    BaseNetClient::SetUseProcessBudgetLimit(value);
}
static constexpr ServiceStep OpenLoadingSceneView[] = {{"Budgets", &UseBudgets<false>}};
// Must follow each opening, or loading goes on without limits during play. HubStop does the same
// in case the core stops in between.
static constexpr ServiceStep CloseLoadingSceneView[] = {{"Budgets", &UseBudgets<true>}};

static void SetUrgency() {
    // Reads the hub's flag instead of taking an argument, so the hub has to update it before it
    // runs this step. The priority is worked out after the new flag is set.
    WebGLLoadUtility::SetIsUseUIHighPriority(Hub::isInFullScreenView);
    WebGLLoadUtility::CalcBackgroundLoadingPriority();
}
static constexpr ServiceStep FullScreenView[] = {{"WebGLLoadUtility", &SetUrgency}};

// The next run must not begin in a view that nobody will close.
static constexpr ServiceStep HubStop[] = {{"WebGLLoadUtility", &SetUrgency}, {"Budgets", &UseBudgets<true>}};

// ---- the rest -----------------------------------------------------------------------------------

template <int32_t settingId>
static bool ReadStealLoad(base::ByteReader section) {
    // The setting is fixed at compile time, which lets one function serve two sections whose
    // readers receive nothing but the bytes.
    return WebGLStealLoad::ReadDataInBuffer(section, settingId);
}

static void UploadReport(const std::string& fileName, const std::string& content, const std::string& mimeType,
                         const WebGLLoginLog::ReportCallback& callback) {
    const auto& host = WebGLLoadUtility::WebGlLoadInterface();
    // Without a loading interface the callback is answered at once with a failure, so the sender
    // isn't left waiting.
    if (!host) return callback(false, "");
    host->UploadFile(fileName, content, mimeType, callback);
}

static void GiveDiagnosticsTheRoot() {
    // Looks the root up at each call instead of keeping a pointer, since diagnostics may ask
    // before it exists or after it is gone.
    static constexpr auto root = []() -> GameRoot* { return GameRoot::Instance.Get(); };
    // Without a root, Exists is false, the state is null and the memory info is an empty vector.
    // The state is also null while the root's Lua state isn't open.
    diagnostics::root = {
        .Exists = [] { return root() != nullptr; },
        .OpenState = [] { return root() && root()->IsLuaStateOpening() ? root()->State() : nullptr; },
        .ExecuteGm =
            [](const std::string& gm) {
                // A command without a root is dropped silently.
                if (root()) root()->ExecuteGm(gm);
            },
        .GetLuaMemoryInfo = [] { return root() ? root()->GetLuaMemoryInfo() : engine::Vector2{}; }};
}

// Sets hooks, tables and readers; the steps in the tables aren't run here. The core takes its
// modules from what is set here, so this belongs before its start.
void root::ConnectAreas() {
    GiveDiagnosticsTheRoot();
    diagnostics::ConnectProfiles();
    engine::Current().updateCanvases = &CanvasUpdate::Run;
    // The tables have static storage, so they stay valid however long the engine core refers to
    // them.
    QELEngine::modules = {ModulesStart, ModulesUpdate, ModulesStop};
    Hub::reactions = {.enterGameScene = EnterGameScene,
                      .reqRoleLogin = ReqRoleLogin,
                      .roleLevelUp = RoleLevelUp,
                      .openLoadingSceneView = OpenLoadingSceneView,
                      .closeLoadingSceneView = CloseLoadingSceneView,
                      .fullScreenView = FullScreenView,
                      .gameStop = HubStop};

    using Cfg = WebGLInitCfgLzmaBundle;
    // Two sections go to the same loader and differ only in the setting number, 0 or 1.
    Cfg::SetReader(Cfg::SerializeID::StealLoad, &ReadStealLoad<0>);
    Cfg::SetReader(Cfg::SerializeID::StealLoad1, &ReadStealLoad<1>);
    Cfg::SetReader(Cfg::SerializeID::MaterialDatas, &MaterialDatas::ReadDataInBuffer);
    Cfg::SetReader(Cfg::SerializeID::RSceneLogicDatas, &RSceneLogicDatas::ReadDataInBuffer);

    // The root is checked at each call; null means there is no table to read.
    WebGLChannelAgent::getQueryContentTab = [] {
        return GameRoot::Instance ? GameRoot::Instance->GetQueryContentTab() : nullptr;
    };
    JsToGame::recordGLBufferData = &WebGLJSGC::OnRecordGLBufferData;
    WebGLProfiles::SetLuaCollectgarbageAction([](const std::string& option) {
        // Without a root there is nothing to collect and the answer is 0.
        return GameRoot::Instance ? GameRoot::Instance->Collectgarbage(option) : 0;
    });
    WebGLLoginLog::uploadFile = &UploadReport;
    Kestrel::QualityConfig::onPixelRatioChanged = &EmojiTextSpace::EmojiTexts::OnPixelRatioChanged;
    // Null while there is no root, so the user of this hook must be ready for an effect layer that
    // is missing.
    Projectile::getEffectLayer = [] {
        return GameRoot::Instance ? GameRoot::Instance->G_EffectLayer : nullptr;
    };
    // The source is chosen at each call: RSceneEngine when running from asset bundles,
    // SceneOptimizeMgr otherwise. The shadow rotation below follows the same flag, so light and
    // rotation come from the same side.
    HeroLight::GetHeroLight = [] {
        return SystemInfos::s_isAssetBundle ? RSceneEngine::GetHeroLight() : SceneOptimizeMgr::GetHeroLight();
    };
    HeroLight::GetShadowLightRotation = [] {
        return SystemInfos::s_isAssetBundle ? RSceneEngine::GetShadowLightRotation()
                                            : SceneOptimizeMgr::GetShadowLightRotation();
    };
}
