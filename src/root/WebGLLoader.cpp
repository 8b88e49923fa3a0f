/*
 * Drives the loader frame by frame and hands the work to its parts. StartLoad stores the
 * parameters and starts the steps; Update then takes the waiting step, runs the delivery and asset
 * services in the order of Frame, and lets preloads and script packs go on. isRunning gates all of
 * this. StopLoad lowers that flag first, then stops the parts and runs the Stop table.
 */
#include "root/WebGLLoader.h"

#include <utility>

#include "assets/MaterialDatas.h"
#include "assets/ShaderWarmup.h"
#include "assets/TextWarmup.h"
#include "assets/WebGLAssetPools.h"
#include "assets/WebGLBaseRes.h"
#include "assets/WebGLStealLoad.h"
#include "core/WebGLLoginLog.h"
#include "delivery/WebGLLoadCache.h"
#include "delivery/WebGLLoadUtility.h"
#include "delivery/WebGLStealDownload.h"
#include "engine/Log.h"
#include "platform/WebGLPlayerPrefs.h"
#include "root/ServiceOrder.h"

namespace QelEngine::WebGL {

// A host page may have asked the query and begun the first downloads before the client ran.
static constexpr const char* HandOverKeys[] = {
    "CS_START_REQUIRE_QUERY_FLAG_KEY", "JS_START_REQUIRE_QUERY_FLAG_KEY", "PRELOAD_QUERY_DATA_CACHE_KEY",
    "PRELOAD_ASSET_START_FLAG_KEY",    "PRELOAD_INIT_CFG_END_FLAG_KEY",   "PRELOAD_INIT_RES_END_FLAG_KEY",
    "PRELOAD_LUA_LOGIN_END_FLAG_KEY"};

static constexpr ServiceStep Frame[] = {
    {"WebGLStealDownload", &WebGLStealDownload::Update}, {"WebGLStealLoad", &WebGLStealLoad::Update},
    {"WebGLLoadUtility", &WebGLLoadUtility::Update},     {"WebGLLoadCache", &WebGLLoadCache::Update},
    {"MaterialDatas", &MaterialDatas::Update},
};

static constexpr ServiceStep Stop[] = {
    {"WebGLBaseRes", &WebGLBaseRes::Dispose},   {"WebGLLoadUtility", &WebGLLoadUtility::Clear},
    {"WebGLLoadCache", &WebGLLoadCache::Clear}, {"ShaderWarmup", &ShaderWarmup::Clear},
    {"TextWarmup", &TextWarmup::Clear},         {"WebGLStealDownload", &WebGLStealDownload::Clear},
    {"WebGLStealLoad", &WebGLStealLoad::Clear}, {"WebGLAssetPools", &WebGLAssetPools::DestroyGlobalPoolData},
};

void WebGLLoader::StartLoad(LoadParams params, LoadSteps::Progress progress, LoadSteps::Complete complete) {
    // Assigned in place, because the query was built with a reference to this member and reads the
    // new values through it.
    loadParams = std::move(params);
    isRunning = true;
    preloadSteps.Start();
    // OnAllSucc comes before the caller's callback, so the background steps are already queued
    // when the caller hears of the success.
    steps.Start(std::move(progress), [this, complete = std::move(complete)](const LoadResult& result) {
        if (result.isSucc) OnAllSucc();
        if (complete) complete(result);
    });
    WebGLLoginLog::LogStep("[WebGLLoader] StartLoad");
}

void WebGLLoader::OnAllSucc() {
    preloadSteps.AddPreloadStep(PreLoadStepType::LoginBaseLzma);
    preloadSteps.AddPreloadStep(PreLoadStepType::XinshouLuaLzma);
    preloadSteps.Update();
    WebGLLoadUtility::FlushWxSyncReqDownload();
    engine::LogInfo("[WebGLLoader] OnAllSucc!");
}

void WebGLLoader::UpdateLoadStep() {
    const LoadStepType step = steps.TakeWaiting();
    if (step == LoadStepType::QueryUrl) return query.Start();
    // Whatever TakeWaiting returns other than QueryUrl goes to startPacks, which has to cope with
    // it.
    startPacks.Load(step);
}

// Any of these may end in a script that asks for a restart.
void WebGLLoader::Update() {
    // The flag is read anew before each part, since a StopLoad in one of them must keep the later
    // ones from working on cleared services.
    if (isRunning) UpdateLoadStep();
    if (isRunning) ServiceOrder::Run(Frame);
    if (isRunning) preloadSteps.Update();
    if (isRunning) scriptPacks.Update();
}

void WebGLLoader::StopLoad() {
    // The exchange makes a second call do nothing, and code that runs during the stops below
    // already sees the loader as not running.
    if (!std::exchange(isRunning, false)) return;
    for (const char* key : HandOverKeys) WebGLPlayerPrefs::DeleteKey(key);
    steps.Stop();
    preloadSteps.Stop();
    scriptPacks.Stop();
    ServiceOrder::Run(Stop);
}

}  // namespace QelEngine::WebGL
