#include "root/WebGLLoader.h"

#include <algorithm>
#include <string_view>
#include <utility>

#include "assets/MaterialDatas.h"
#include "assets/ShaderWarmup.h"
#include "assets/TextWarmup.h"
#include "assets/UILods.h"
#include "assets/UIMinLods.h"
#include "assets/WebGLAssetPools.h"
#include "assets/WebGLStealLoad.h"
#include "base/Format.h"
#include "core/QELTime.h"
#include "core/WebGLLoginLog.h"
#include "delivery/WebGLBaseRes.h"
#include "delivery/WebGLBundleCache.h"
#include "delivery/WebGLInitCfgLzmaBundle.h"
#include "delivery/WebGLLoadCache.h"
#include "delivery/WebGLLoadUtility.h"
#include "delivery/WebGLLzmaBundles.h"
#include "delivery/WebGLStealDownload.h"
#include "delivery/WebGLUpdateUrl.h"
#include "diagnostics/ReportMgr.h"
#include "engine/Engine.h"
#include "platform/WebGLChannelAgent.h"
#include "platform/WebGLPlayerPrefs.h"
#include "render/OptimizeShaderKeywordAsset.h"
#include "render/QualityConfig.h"
#include "root/LuaBundleLoader.h"

namespace QelEngine::WebGL {

using Step = WebGLLoader::LoadStepType;

namespace {

// A host page may have asked the query and begun the first downloads before the client ran.
constexpr const char* HostStartKey = "PRELOAD_ASSET_START_FLAG_KEY";
constexpr const char* HostCfgEndKey = "PRELOAD_INIT_CFG_END_FLAG_KEY";
constexpr const char* HostResEndKey = "PRELOAD_INIT_RES_END_FLAG_KEY";
constexpr const char* HostLuaEndKey = "PRELOAD_LUA_LOGIN_END_FLAG_KEY";
constexpr const char* HandOverKeys[] = {"CS_START_REQUIRE_QUERY_FLAG_KEY",
                                        "JS_START_REQUIRE_QUERY_FLAG_KEY",
                                        "PRELOAD_QUERY_DATA_CACHE_KEY",
                                        HostStartKey,
                                        HostCfgEndKey,
                                        HostResEndKey,
                                        HostLuaEndKey};

// What the operators are told of a step; 0: nothing.
struct StepInfo {
    const char* name;
    int32_t startReport = 0, succReport = 0, failReport = 0;
};
constexpr StepInfo StepInfos[] = {
    {"QueryUrl", 0, 9000, 9001},       {"ApkUpdate"},   {"VersionTxt"},
    {"InitCfgLzma", 9005, 9007, 9006}, {"InitResLzma"}, {"LoginLuaLzma", 9008, 9010, 9009}};
static_assert(std::size(StepInfos) == size_t(Step::Max));

const StepInfo& InfoOf(Step step) { return StepInfos[size_t(step)]; }
void Report(int32_t stepId) {
    if (stepId) ReportMgr::Step(stepId);
}

const std::string InitCfgName = "lzmas/initcfg_brotli";

}  // namespace

// A step that is the download and reading of one pack.
struct WebGLLoader::PackStep {
    LoadStepType step;
    const std::string& packName;
    const char* hostEndKey;
    const char* startText;  // these with the address; null: nothing is logged
    const char* succText;   // and the length
    const char* failText;
    bool (WebGLLoader::*read)(BufferHandle, const std::string& filePath);
};

// ---- the load -----------------------------------------------------------------------------------

void WebGLLoader::StartLoad(LoadParams params, Progress progress, Complete complete) {
    loadParams = std::move(params);
    loadProgressCallback = std::move(progress);
    loadCompeteCallback = std::move(complete);
    loadResult = {.isLoading = true};
    isRunning = true;
    curQueryUrlIndex = loadParams.auditQueryUrl.empty() ? 0 : -1;
    preloadStepDic = {};
    loadStepDic = {};
    StateOf(Step::QueryUrl) = State::WaitLoad;
    nextLoadTime = QELTime::GetFrameTime() + 0.1f;
    WebGLLoginLog::LogStep("[WebGLLoader] StartLoad");
}

void WebGLLoader::StopLoad() {
    if (!std::exchange(isRunning, false)) return;
    for (const char* key : HandOverKeys) WebGLPlayerPrefs::DeleteKey(key);
    loadResult.isLoading = false;
    loadProgressCallback = nullptr;
    loadCompeteCallback = nullptr;
    gameBaseLzmaLoadSuccCallback = {};
    loadLua = deCompressLua = {};
    WebGLBaseRes::Dispose();
    WebGLLoadUtility::Clear();
    WebGLLoadCache::Clear();
    ShaderWarmup::Clear();
    TextWarmup::Clear();
    WebGLStealDownload::Clear();
    WebGLStealLoad::Clear();
    WebGLAssetPools::DestroyGlobalPoolData();
}

// Any of these may end in a script that asks for a restart.
void WebGLLoader::Update() {
    if (isRunning) UpdateLoadStep();
    if (isRunning) WebGLStealDownload::Update();
    if (isRunning) WebGLStealLoad::Update();
    if (isRunning) WebGLLoadUtility::Update();
    if (isRunning) WebGLLoadCache::Update();
    if (isRunning) MaterialDatas::Update();
    if (isRunning) UpdatePreloadStep();
    if (isRunning) TryUpdateLoadLuaLzmaBundle();
    if (isRunning) TryDecompressLoadLuaLzmaBundle();
}

std::string WebGLLoader::GetQueryContent() { return std::exchange(queryContent, {}); }

// ---- steps --------------------------------------------------------------------------------------

void WebGLLoader::UpdateLoadStep() {
    static const PackStep PackSteps[] = {
        {Step::InitCfgLzma, InitCfgName, HostCfgEndKey, "[WebGLLoader] LoadInitCfg, Start {0}",
         "[WebGLLoader] LoadInitCfg Success {0}  {1} ", "[WebGLLoader] LoadInitCfg Fail {0}",
         &WebGLLoader::ReadInitCfg},
        {Step::InitResLzma, WebGLLzmaBundles::initResLzma, HostResEndKey, nullptr,
         "[WebGLLoader] LoadInitLzmaBundle Success {0}  {1} ", "[WebGLLoader] LoadInitResLzmaBundle Fail {0}",
         &WebGLLoader::ReadInitRes},
        {Step::LoginLuaLzma, loginLuaLzmaName, HostLuaEndKey, nullptr, nullptr,
         "[WebGLLoader] LoadLoginLuaLzma Fail {0}", &WebGLLoader::ReadLoginLua},
    };
    if (QELTime::GetFrameTime() < nextLoadTime) return;
    nextLoadTime = QELTime::GetFrameTime() + 0.01f;
    if (StateOf(Step::QueryUrl) == State::WaitLoad) return RequestQueryUrl();
    for (const PackStep& step : PackSteps)
        if (StateOf(step.step) == State::WaitLoad) return LoadPack(step);
}

void WebGLLoader::OnLoadStepStart(LoadStepType step) {
    StateOf(step) = State::Loading;
    if (WebGLLoginLog::isOpenLog)
        WebGLLoginLog::LogStep(base::Format("[WebGLLoader] OnLoadStepStart: {0}", InfoOf(step).name));
    Report(InfoOf(step).startReport);
}

void WebGLLoader::OnLoadStepSuccess(LoadStepType step) {
    if (!loadResult.isLoading) return;
    if (WebGLLoginLog::isOpenLog)
        WebGLLoginLog::LogStep(
            base::Format("[WebGLLoader] OnLoadStepSuccess: {0}, {1}", InfoOf(step).name, 1));
    StateOf(step) = State::LoadSucc;
    if (const auto next = LoadStepType(int32_t(step) + 1); next != Step::Max) StateOf(next) = State::WaitLoad;
    Report(InfoOf(step).succReport);
    if (loadProgressCallback) loadProgressCallback(step, 1);
    if (std::ranges::all_of(loadStepDic, [](State state) { return state == State::LoadSucc; })) OnAllSucc();
}

void WebGLLoader::OnAllSucc() {
    AddPreloadStep(PreLoadStepType::LoginBaseLzma);
    AddPreloadStep(PreLoadStepType::XinshouLuaLzma);
    UpdatePreloadStep();
    WebGLLoadUtility::FlushWxSyncReqDownload();
    engine::LogInfo("[WebGLLoader] OnAllSucc!");
    loadResult = {.isSucc = true};
    if (auto complete = std::exchange(loadCompeteCallback, nullptr)) complete(loadResult);
}

void WebGLLoader::OnLoadFail(LoadStepType step, const std::string& failedReason) {
    if (!loadResult.isLoading) return;
    StateOf(step) = State::LoadFail;
    Report(InfoOf(step).failReport);
    loadResult = {.failedReason = failedReason};
    if (auto complete = std::exchange(loadCompeteCallback, nullptr)) complete(loadResult);
}

bool WebGLLoader::SwitchFailedUpdateUrl(const std::string& updateUrl) {
    if (updateUrl == WebGLUpdateUrl::UpdateUrl1()) updateUrl1Fail = true;
    if (updateUrl == WebGLUpdateUrl::UpdateUrl2()) updateUrl2Fail = true;
    if (updateUrl1Fail && (updateUrl2Fail || WebGLUpdateUrl::UpdateUrl2().empty())) return false;
    WebGLUpdateUrl::SwitchUpdateUrl(updateUrl);
    return true;
}

// ---- packs --------------------------------------------------------------------------------------

void WebGLLoader::LoadPack(const PackStep& step) {
    if (!loadParams.isLoadAssetBundle) {
        OnLoadStepStart(step.step);
        return OnLoadStepSuccess(step.step);
    }
    // Fetched by the host page just now: asked again until that has ended.
    if (WebGLChannelAgent::IsWeixin() && WebGLPlayerPrefs::HasKey(HostStartKey) &&
        !WebGLPlayerPrefs::HasKey(step.hostEndKey))
        return;
    if (StateOf(step.step) == State::WaitLoad) OnLoadStepStart(step.step);

    const std::string updateUrl = WebGLUpdateUrl::GetUpdateUrl();
    const std::string packName = step.step == Step::LoginLuaLzma ? ProfileName(step.packName) : step.packName;
    const std::string filePath = base::Format("{0}_{1}", packName, assetVersion);
    const std::string url = base::Format("{0}/{1}", updateUrl, filePath);
    const bool isStored = !WebGLLoadCache::TryGetCacheFilePath(filePath).empty();
    if (step.startText) engine::LogInfo(base::Format(step.startText, url));
    auto complete = [=, this, &step](bool ok, BufferHandle pack) {
        if (!loadResult.isLoading) return;
        const int32_t length = pack ? pack->length : 0;
        if (ok && (this->*step.read)(std::move(pack), filePath)) {
            if (step.succText) engine::LogInfo(base::Format(step.succText, url, length));
            return OnLoadStepSuccess(step.step);
        }
        if (ok) WebGLLoadCache::RemoveCacheFile(filePath);  // whole, but damaged inside
        if ((ok && isStored) || SwitchFailedUpdateUrl(updateUrl)) return LoadPack(step);
        engine::LogError(base::Format(step.failText, url));
        OnLoadFail(step.step, "");
    };
    WebGLLoadUtility::RequestGetLzma(url, complete, 8, 60, true, LoadPriority::Normal);
}

bool WebGLLoader::ReadInitCfg(BufferHandle pack, const std::string& filePath) {
    return WebGLInitCfgLzmaBundle::ReadLzma(InitCfgName, assetVersion, std::move(pack), filePath) &&
           BuildLuaBundleItems();
}

bool WebGLLoader::ReadInitRes(BufferHandle pack, const std::string& filePath) {
    return WebGLLzmaBundles::ReadLzmaAndLoadAB(WebGLLzmaBundles::initResLzma, assetVersion, std::move(pack),
                                               filePath) &&
           TryLoadAssets();
}

bool WebGLLoader::ReadLoginLua(BufferHandle pack, const std::string& filePath) {
    logingLuaAbItem->lzmaBundle = WebGLLuaLzmaBundles::ReadLzma(
        logingLuaAbItem->abName, assetVersion, std::move(pack), filePath, false, !loadParams.isOpenProfile);
    if (!logingLuaAbItem->lzmaBundle) return false;
    luaBundleLoader->TryAddLuaBundle(logingLuaAbItem->abName, logingLuaAbItem);
    return true;
}

// The references taken here are never given back, so these archives stay until a restart.
bool WebGLLoader::TryLoadAssets() {
    const auto misc = WebGLBundleCache::GetAssetBundle("misc/bundle");
    WebGLBundleCache::GetAssetBundle("misc/material");
    const auto shaders = WebGLBundleCache::GetAssetBundle("shaders");
    ShaderWarmup::Initialize(shaders);
    TextWarmup::Initialize(misc);
    MaterialDatas::Initialize(shaders);
    const auto setting = misc ? misc->Load<WebGLBaseResSetting>("baseressetting.asset") : nullptr;
    if (!setting) {
        engine::LogError("[WebGLLoader] TryLoadAssets Fail, misc/bundle has no baseressetting.asset");
        return false;
    }
    WebGLBaseRes::Initialize(*setting);
    WebGLBundleCache::OnBaseResInitialize();
    // Both make themselves the current one.
    OptimizeShaderKeywordAsset::ClearInstance();
    misc->Load<OptimizeShaderKeywordAsset>("optimizeshaderkeywordasset.asset");
    Kestrel::QualityConfig::ClearInstance();
    misc->Load<Kestrel::QualityConfig>("qualityconfig.asset");
    if (const auto lods = misc->Load<UILodsSetting>("uilodssetting.asset")) UILods::Initialize(*lods);
    if (const auto lods = misc->Load<UIMinLodsSetting>("uiminlodssetting.asset"))
        UIMinLods::Initialize(*lods);
    return true;
}

}  // namespace QelEngine::WebGL
