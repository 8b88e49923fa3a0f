// The loader's second half for scripts: four packs, downloaded one at a time and read one a frame.
#include <algorithm>
#include <utility>

#include "base/Format.h"
#include "core/WebGLLoginLog.h"
#include "delivery/WebGLAssetBundleManifest.h"
#include "delivery/WebGLLoadCache.h"
#include "delivery/WebGLLoadUtility.h"
#include "delivery/WebGLUpdateUrl.h"
#include "engine/Engine.h"
#include "root/LuaBundleLoader.h"
#include "root/WebGLLoader.h"

namespace QelEngine::WebGL {

// The pointer is emptied before the bundle is disposed of, so a repeated call finds nothing left
// to dispose of.
void WebGLLoader::LuaAssetBundleItem::Dispose(DestroyType destroyType) {
    sharedBuffer = {};
    if (auto bundle = std::exchange(lzmaBundle, nullptr)) bundle->Dispose(destroyType);
}

// With isOpenProfile set, "lzmas/a" becomes "lzmas/profile/a"; otherwise the name stays as it is.
std::string WebGLLoader::ProfileName(const std::string& lzmaName) const {
    return loadParams.isOpenProfile ? base::ReplaceAll(lzmaName, "lzmas/", "lzmas/profile/") : lzmaName;
}

// The order of the names is a rule: the first pack has index 0, and BeginStage stops at 0 for
// isXinshou, so the xinshou pack must stay in front. On false the list holds just the packs found
// before the missing one.
bool WebGLLoader::BuildLuaBundleItems() {
    auto newItem = [](const std::string& name, const std::string& md5) {
        auto item = std::make_shared<LuaAssetBundleItem>();
        item->abName = name;
        item->md5 = md5;
        return item;
    };
    // This pack isn't looked up in the manifest; the asset version takes the place of its md5.
    logingLuaAbItem = newItem(loginLuaLzmaName, assetVersion);
    luaBundleItemList.clear();
    const auto& manifest = WebGLAssetBundleManifest::LuaAbList();
    for (const std::string& name :
         {xinshouLuaLzmaName, miscLuaLzmaName, gameCfgLuaLzmaName, gameLuaLzmaName}) {
        // The manifest is searched with the plain name. The profile folder is put in only
        // afterwards, for the item.
        auto entry = std::ranges::find(manifest, name, &WebGLAssetBundleManifest::LuaAssetBundleItem::name);
        if (entry == manifest.end()) {
            engine::LogError(base::Format("[WebGLLoader] the configuration has no script pack {0}", name));
            return false;
        }
        luaBundleItemList.push_back(newItem(ProfileName(name), entry->md5));
    }
    return true;
}

// ---- stages -------------------------------------------------------------------------------------

void WebGLLoader::Stage::End(bool ok) {
    // The stage is reset and its callback moved out before the call, so a callback that begins the
    // stage again doesn't have its new target and callbacks wiped on return.
    target = -1;
    progress = {};
    std::exchange(complete, {})(ok);
}

// A script that hears of it may begin anew or restart the client.
void WebGLLoader::Stage::TellProgress() {
    // index is the number of packs done from the front, and target the last index wanted. With
    // target 3 and index 2 this tells 2 / 4 = 0.5; with target 0 and index 1 it tells 1.
    progress(float(index) / float(target + 1));
    if (!IsActive()) End(true);
}

// Takes the place of a call that still waits. False when there is nothing left to do: the callbacks have run.
bool WebGLLoader::BeginStage(Stage& stage, const Callback_float& progress, const Callback_bool& complete,
                             bool isXinshou) {
    // When the loader isn't running, neither callback is called.
    if (!isRunning) return false;
    // The last index wanted: 0 for the xinshou pack alone, 3 for the full list of four.
    const int32_t target = isXinshou ? 0 : int32_t(luaBundleItemList.size()) - 1;
    // A stage that has already passed the target answers at once: with index 1, a call for target
    // 0 gets progress 1 and success. The same happens when scripts aren't read from bundles.
    if (!luaBundleLoader->ReadLuaFileInBundle() || target < stage.index) {
        progress(1);
        complete(true);
        return false;
    }
    // The earlier caller's callbacks are overwritten here, so that caller never hears of an end.
    // The index stays, and the work goes on from where it was.
    stage.target = target;
    stage.progress = progress;
    stage.complete = complete;
    return true;
}

// ---- downloads ----------------------------------------------------------------------------------

static void LogPack(const char* text, const std::string& name, int32_t target, int32_t index) {
    // The flag is checked first to spare the formatting when the log is closed.
    if (WebGLLoginLog::isOpenLog) WebGLLoginLog::LogStep(base::Format(text, name, target, index));
}

void WebGLLoader::LoadLuaLzmaBundles(const Callback_float& loadLuaProgress,
                                     const Callback_bool& loadLuaComplete, bool isXinshou) {
    if (!BeginStage(loadLua, loadLuaProgress, loadLuaComplete, isXinshou)) return;
    WebGLLoginLog::LogStep(isXinshou ? "[WebGLLoader] LoadXinshouLuaLzmaBundles"
                                     : "[WebGLLoader] LoadGameLuaLzmaBundles");
    // TryUpdateLoadLuaLzmaBundle takes up only packs in WaitLoad, so without this a pack that
    // failed once would block the stage for good.
    for (const Item& item : luaBundleItemList)
        if (item->state == State::LoadFail) item->state = State::WaitLoad;
    TryUpdateLoadLuaLzmaBundle();
}

// Requests the pack at the stage's index if it still waits. While that pack is in Loading, further
// calls do nothing, which keeps the downloads one at a time. The completion handler only updates
// state and index; the next request needs another call of this method.
void WebGLLoader::TryUpdateLoadLuaLzmaBundle() {
    if (!loadLua.IsActive()) return;
    const Item item = luaBundleItemList[size_t(loadLua.index)];
    if (item->state != State::WaitLoad) return;
    item->state = State::Loading;
    const std::string updateUrl = WebGLUpdateUrl::GetUpdateUrl();
    LogPack("[WebGLLoader] LuaLzmaBundles load start: {0}, {1}, {2}", item->abName, loadLua.target,
            loadLua.index);
    // The callback keeps the item and the URL it was asked from, so a failure is charged to that
    // URL even if the current one has changed meanwhile.
    auto complete = [=, this](bool ok, BufferHandle buffer) {
        if (isRunning) OnLuaLzmaBundleLoadComplete(item, updateUrl, ok, std::move(buffer));
    };
    WebGLLoadUtility::RequestGetLzma(base::Format("{0}/{1}_{2}", updateUrl, item->abName, item->md5),
                                     complete, 8, 60, true, LoadPriority::Normal);
}

void WebGLLoader::OnLuaLzmaBundleLoadComplete(const Item& item, const std::string& updateUrl, bool ok,
                                              BufferHandle buffer) {
    // After a switch to another URL the pack merely waits again: the stage stays active and its
    // caller isn't told. Only when there is no switch does the failure end the stage.
    if (!ok && SwitchFailedUpdateUrl(updateUrl)) {
        item->state = State::WaitLoad;
        return;
    }
    if (!ok) {
        item->state = State::LoadFail;
        engine::LogError(
            base::Format("[WebGLLoader] TryUpdateLoadLuaLzmaBundle Fail {0}  {1}", item->abName, item->md5));
        return loadLua.End(false);
    }
    LogPack("[WebGLLoader] LuaLzmaBundles load complete: {0}, {1}, {2}", item->abName, loadLua.target,
            loadLua.index);
    item->sharedBuffer = std::move(buffer);
    item->state = State::LoadSucc;
    // Searched anew rather than counted up, because later packs may be here already. If pack 1 is
    // fetched again while 2 is here and 3 is not, the index goes from 1 to 3.
    loadLua.index = FirstMissingPack();
    loadLua.TellProgress();
}

// Gives the size of the list when no pack is missing. DecompressEnd counts as here, although the
// item has given up its buffer by then.
int32_t WebGLLoader::FirstMissingPack() const {
    auto isHere = [](const Item& item) {
        return item->state == State::LoadSucc || item->state == State::DecompressEnd;
    };
    return int32_t(std::ranges::find_if_not(luaBundleItemList, isHere) - luaBundleItemList.begin());
}

// ---- reading ------------------------------------------------------------------------------------

void WebGLLoader::DeCompressLuaLzmaBundles(const Callback_float& deCompressProgress,
                                           const Callback_bool& deCompressComplete, bool isXinshou) {
    if (!BeginStage(deCompressLua, deCompressProgress, deCompressComplete, isXinshou)) return;
    WebGLLoginLog::LogStep("[WebGLLoader] DeCompressLuaLzmaBundles");
    TryDecompressLoadLuaLzmaBundle();
}

void WebGLLoader::TryDecompressLoadLuaLzmaBundle() {
    if (!deCompressLua.IsActive()) return;
    const Item item = luaBundleItemList[size_t(deCompressLua.index)];
    const bool isProfile = loadParams.isOpenProfile;
    // The same name and md5 as at the end of the download URL, so a failed read below removes the
    // cached copy of this very pack.
    const std::string filePath = base::Format("{0}_{1}", item->abName, item->md5);
    item->lzmaBundle =
        WebGLLuaLzmaBundles::ReadLzma(item->abName, item->md5, std::move(item->sharedBuffer), filePath,
                                      isProfile || item->abName == miscLuaLzmaName, !isProfile);
    // The cached file goes first, lest the next download be answered with the same bad copy. The
    // reading index stays on this pack, so a later call tries it again.
    if (!item->lzmaBundle) {  // the next call fetches it again
        WebGLLoadCache::RemoveCacheFile(filePath);
        item->state = State::WaitLoad;
        // Moves the download stage back to this pack; otherwise LoadLuaLzmaBundles would take it
        // as done and answer at once.
        loadLua.index = FirstMissingPack();
        return deCompressLua.End(false);
    }
    item->state = State::DecompressEnd;
    ++deCompressLua.index;
    // Undoes ProfileName, so the bundle loader knows a pack by one name in both modes.
    luaBundleLoader->TryAddLuaBundle(base::ReplaceAll(item->abName, "lzmas/profile/", "lzmas/"), item);
    if (item->abName == gameCfgLuaLzmaName) RequireAllLuaFiles(*item);
    if (WebGLLoginLog::isOpenLog && !deCompressLua.IsActive())
        WebGLLoginLog::LogStep("[WebGLLoader] AllLuaLzmaBundles decompress complete");
    deCompressLua.TellProgress();
}

// Requires each file of the pack in a single call, so the whole cost falls into one frame. The
// buffer is released only after the last file.
void WebGLLoader::RequireAllLuaFiles(const LuaAssetBundleItem& item) {
    const engine::Time& time = engine::Current().time;
    const float startTime = time.Realtime();
    const std::vector<std::string> names = item.lzmaBundle->GetAllAssetNames();
    for (const std::string& name : names) luaBundleLoader->RequireLuaFile(name);
    WebGLLoginLog::LogStep(base::Format("[WebGLLoader] RequireAllLuaFiles: {0}, Count:{1}, Cost:{2}",
                                        item.abName, names.size(), time.Realtime() - startTime));
    luaBundleLoader->ReleaseLuaAbBuffer(item.abName, DestroyType::Delay);
}

}  // namespace QelEngine::WebGL
