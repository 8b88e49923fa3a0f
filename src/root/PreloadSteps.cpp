/*
 * Works through a fixed table of background loads while the player logs in. Others arm steps, and
 * Update starts the lowest-numbered waiting one when none is loading. RunPreloadStep picks the
 * loader, and its answer comes back through OnCompletePreloadStep, which frees the queue for the
 * next step. Success and failure of a load are treated alike, so a failed download can't hold up
 * the rest. Start clears all states, so steps have to be armed after it.
 */
#include "root/PreloadSteps.h"

#include <algorithm>
#include <utility>

#include "assets/AssetLoadPools.h"
#include "assets/TextWarmup.h"
#include "assets/UILods.h"
#include "assets/UIMinLods.h"
#include "assets/WebGLPreLoad.h"
#include "assets/WebGLStealLoad.h"
#include "base/Format.h"
#include "core/QELTime.h"
#include "core/SystemInfos.h"
#include "core/WebGLGameEngineEvent.h"
#include "core/WebGLLoginLog.h"
#include "delivery/WebGLAliasAtlas.h"
#include "delivery/WebGLBundleCache.h"
#include "delivery/WebGLLoadUtility.h"
#include "delivery/WebGLLzmaBundles.h"
#include "delivery/WebGLStealDownload.h"
#include "engine/SpriteAtlas.h"
#include "root/ScriptPacks.h"

namespace QelEngine::WebGL {

using Step = PreloadSteps::PreLoadStepType;

namespace {

struct PreloadInfo {
    // What the log calls the step when it completes.
    const char* name;
    // Points at a string that is read only when the step runs, so it needn't be constructed before
    // this table. Null sends the step to the switch in RunPreloadStep.
    const std::string* pack = nullptr;  // all that the step is about
    bool isForNewPlayers = false;
};
// Indexed by step number, so the rows must keep the order of PreLoadStepType.
const PreloadInfo PreloadInfos[] = {
    {"LoginBaseLzma", &WebGLLzmaBundles::loginBaseresLzma},
    {"LoginCgAB"},
    {"XinshouLuaLzma"},
    {"GameLuaLzma"},
    {"GamebaseLzma", &WebGLLzmaBundles::gameBaseres_lzma},
    {"GamebaseXinshouLzma", &WebGLLzmaBundles::gameBaseResXinshou_lzma, true},
    {"FontDefaultTTF"},
    {"GameAttachLzma", &WebGLLzmaBundles::gameAttachres_lzma},
    {"GameAttachXinshouLzma", &WebGLLzmaBundles::gameAttachresXinshou_lzma, true},
    {"SmallGameLzma"},  // app builds have no such pack
    {"MainUIAliasSpriteAtlas"},
    {"XinshouSceneLzma", &WebGLLzmaBundles::xinshouscene_lzma},
    {"GameSceneAB"},
    {"Xinshou0Lzma", &WebGLLzmaBundles::xinshou0_lzma},
    {"Xinshou1Lzma", &WebGLLzmaBundles::xinshou1_lzma},
    {"StealXinshou"},
};
// Catches a row too few or too many, but not two rows in the wrong order.
static_assert(std::size(PreloadInfos) == size_t(Step::Max));

constexpr float Pause = 0.05f;  // seconds between two starts
constexpr float ArchiveCacheTime = 60;
constexpr int32_t NewPlayerLevel = WebGLAliasAtlas::aliasAtlasName_Xinshou0_Level;

}  // namespace

// ---- arming -------------------------------------------------------------------------------------

void PreloadSteps::AddPreloadStep(PreLoadStepType step) {
    // A step that is done, cancelled or under way keeps its state, so asking twice doesn't load
    // twice.
    if (StateOf(step) == State::None) StateOf(step) = State::WaitLoad;
}

// What is under way goes on, but the next step needn't wait for it.
void PreloadSteps::StopPreloadStep(PreLoadStepType step) {
    if (StateOf(step) == State::WaitLoad || StateOf(step) == State::Loading)
        StateOf(step) = State::LoadCancel;
}

// True only when all six are done. A step that nobody armed, or that was cancelled while it
// waited, keeps this false.
bool PreloadSteps::IsGameBaseLoaded() {
    return std::ranges::all_of(std::initializer_list<Step>{Step::GamebaseLzma, Step::GamebaseXinshouLzma,
                                                           Step::GameAttachLzma, Step::GameAttachXinshouLzma,
                                                           Step::SmallGameLzma, Step::MainUIAliasSpriteAtlas},
                               [&](Step step) { return StateOf(step) == State::LoadSucc; });
}

// Without asset bundles Update never runs a step, so the callback is answered at once instead of
// waiting forever. Otherwise one slot holds it, and a second registration replaces the first.
void PreloadSteps::RegisterGameBaseLzmaLoadSuccCallback(const Callback& callback) {
    AddPreloadStep(Step::MainUIAliasSpriteAtlas);  // nobody else asks for it
    if (!SystemInfos::s_isAssetBundle || IsGameBaseLoaded()) return callback();
    gameBaseLzmaLoadSuccCallback = callback;
}

// ---- running ------------------------------------------------------------------------------------

void PreloadSteps::Update() {
    if (QELTime::GetFrameTime() < nextPreloadTime || !SystemInfos::s_isAssetBundle) return;
    // The search goes by step number, not by time of request: GamebaseLzma (4) armed late still
    // starts before a waiting GameSceneAB (12).
    const auto next = std::ranges::find(preloadStepDic, State::WaitLoad);
    if (next == preloadStepDic.end() || std::ranges::count(preloadStepDic, State::Loading)) return;
    // Both this and the state are set before the step runs, because some steps complete inside the
    // call. Setting Loading afterwards would overwrite their LoadSucc and block the queue.
    nextPreloadTime = QELTime::GetFrameTime() + Pause;
    *next = State::Loading;
    RunPreloadStep(Step(next - preloadStepDic.begin()));
}

void PreloadSteps::Start() {
    preloadStepDic = {};
    isRunning = true;
}
// Loads under way aren't called back; OnCompletePreloadStep ignores their answers while isRunning
// is false.
void PreloadSteps::Stop() {
    isRunning = false;
    gameBaseLzmaLoadSuccCallback = {};
}

void PreloadSteps::RunPreloadStep(PreLoadStepType step) {
    const PreloadInfo& info = PreloadInfos[size_t(step)];
    const std::string& scene = preloadParams.gameSceneBundleName;
    const int32_t roleLevel = WebGLGameEngineEvent::roleLevel;
    // With no scene named there is nothing to fetch, but the step still has to complete or it
    // would stay Loading and stop all later ones.
    if (step == Step::GameSceneAB && scene.empty()) return OnCompletePreloadStep(step);
    // This start line spells the step differently from the table, whose name the completion line
    // uses.
    std::string what = step == Step::MainUIAliasSpriteAtlas ? "MainUIAliasSpriteAtals" : info.name;
    if (step == Step::GameSceneAB) what += ", " + scene;
    WebGLLoginLog::LogStep("[WebGLLoader] UpdatePreloadStep: " + what);

    // The two level checks overlap at NewPlayerLevel itself: a role of exactly that level gets the
    // new players' packs and the main UI atlas. One level lower gets only the packs, one higher
    // only the atlas.
    if (info.pack && !(info.isForNewPlayers && roleLevel > NewPlayerLevel))
        return LoadLzmaAndLoadAB(*info.pack, step);
    switch (step) {
        case Step::LoginCgAB:
            return LoadLoginCGAB();
        case Step::XinshouLuaLzma:
        case Step::GameLuaLzma:
            // Shares the downloads with whoever else waits for the script packs. The result is
            // ignored, so a failure completes the step too.
            return scriptPacks.LoadLuaLzmaBundles(
                {}, [=, this](bool) { OnCompletePreloadStep(step); }, step == Step::XinshouLuaLzma);
        case Step::FontDefaultTTF:
            return PreloadArchive("font_ttfs", step);
        case Step::GameSceneAB:
            return PreloadArchive(scene, step);
        case Step::MainUIAliasSpriteAtlas:
            if (roleLevel >= NewPlayerLevel) return LoadMainUIAtlas();
            break;
        // These four only get started here; the step completes without waiting for them.
        case Step::StealXinshou:
            WebGLStealLoad::StartSteal();
            WebGLStealDownload::StartStealXinshou();
            UILods::StartSteal();
            UIMinLods::StartLoadLzmas();
            break;
        // Nothing to load: SmallGameLzma, and the new players' packs for a role above their level.
        // They still count as loaded for IsGameBaseLoaded.
        default:
            break;
    }
    OnCompletePreloadStep(step);
}

void PreloadSteps::OnCompletePreloadStep(PreLoadStepType step) {
    if (!isRunning) return;
    StateOf(step) = State::LoadSucc;
    // The slot is emptied before the call, so steps that finish later don't tell the same callback
    // again.
    if (IsGameBaseLoaded()) std::exchange(gameBaseLzmaLoadSuccCallback, {})();
    if (step == Step::FontDefaultTTF) TextWarmup::StartWarmup(0.03f, 0.3f);
    WebGLLoginLog::LogStep(
        base::Format("[WebGLLoader] OnCompletePreloadStep: {0}", PreloadInfos[size_t(step)].name));
}

// ---- what the steps load ------------------------------------------------------------------------

// An archive that travels in a pack brings the whole pack with it.
void PreloadSteps::LoadLzmaAndLoadAB(const std::string& lzmaName, PreLoadStepType step) {
    // One archive out of the pack is enough to ask for. A pack that isn't valid or has no archive
    // completes the step at once.
    const std::string bundleName = WebGLLzmaBundles::GetFirstABName(lzmaName);
    if (!WebGLLzmaBundles::IsValid(lzmaName) || bundleName.empty()) return OnCompletePreloadStep(step);
    WebGLLoginLog::LogStep(base::Format("[WebGLLoader] LoadLzmaAndLoadAB start, lzmaname = {0}", lzmaName));
    auto complete = [=, this](const engine::Ref<engine::Archive>&, WebGL::LoadResult result) {
        WebGLLoginLog::LogStep(
            base::Format("[WebGLLoader] LoadLzmaAndLoadAB complete,  lzmaname = {0}", lzmaName));
        // Stays cached without a holder.
        if (result == WebGL::LoadResult::Succ) WebGLBundleCache::TryDecAssetBundleRef(bundleName);
        OnCompletePreloadStep(step);
    };
    WebGLLoadUtility::DownloadAssetBundle(bundleName, complete, LoadPriority::WxSync);
}

void PreloadSteps::PreloadArchive(const std::string& bundleName, PreLoadStepType step) {
    auto complete = [=, this](const std::string&, bool) { OnCompletePreloadStep(step); };
    WebGLLoadUtility::StealDownload(bundleName, true, complete, ArchiveCacheTime);
}

void PreloadSteps::LoadMainUIAtlas() {
    auto complete = [this](int32_t assetId, const engine::Ref<engine::Object>&) {
        // The atlas is released as soon as it has arrived, so this step holds no reference to it.
        AssetLoadPools::Release(assetId);
        OnCompletePreloadStep(Step::MainUIAliasSpriteAtlas);
    };
    AssetLoadPools::LoadAsset(WebGLAliasAtlas::aliasAtlasAbName_MainUI, "images_atlas.spriteatlas",
                              engine::SpriteAtlas::Info, complete, LoadPriority::WxSync, false);
}

// Loads the cut-scenes one after the other by calling itself from each completion. With two names,
// the first two calls load one each and the third finds the list empty and completes the step. A
// cancel takes effect between two cut-scenes: the current one finishes, the others stay in the
// list.
void PreloadSteps::LoadLoginCGAB() {
    std::vector<std::string>& names = preloadParams.loginCgs;
    if (names.empty() || StateOf(Step::LoginCgAB) == State::LoadCancel)
        return OnCompletePreloadStep(Step::LoginCgAB);
    // Copied before the erase, which would leave a reference to the front element dangling.
    const std::string assetName = names.front();
    names.erase(names.begin());
    WebGLLoginLog::LogStep(base::Format("[WebGLLoader] LoadLoginCGAB start, assetName = {0}", assetName));
    auto complete = [=, this] {
        WebGLLoginLog::LogStep(
            base::Format("[WebGLLoader] LoadLoginCGAB complete,  assetName = {0}", assetName));
        LoadLoginCGAB();
    };
    WebGLPreLoad::LoadAsset("cg/q58_cg_xuanjue_prefab", assetName, engine::SceneObject::Info, complete,
                            LoadPriority::Steal, 30, true);
}

}  // namespace QelEngine::WebGL
