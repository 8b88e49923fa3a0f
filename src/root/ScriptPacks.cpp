/*
 * Takes the script packs through two stages, download and reading, each with its own index into
 * one ordered list and its own waiting callers. BuildItems has to come first, since it makes the
 * items that both stages use. A downloaded pack rests in sharedBuffer until the reading stage
 * unpacks it and registers it with the script file reader. Update moves both stages on, and
 * Advance answers each caller once the index has passed its last pack. A copy that can't be read
 * is fetched again by the reading stage itself.
 */
#include "root/ScriptPacks.h"

#include <algorithm>
#include <utility>

#include "base/Format.h"
#include "core/WebGLLoginLog.h"
#include "delivery/FetchPack.h"
#include "delivery/StoredFiles.h"
#include "delivery/WebGLAssetBundleManifest.h"
#include "delivery/WebGLInitCfgLzmaBundle.h"
#include "delivery/WebGLUpdateUrl.h"
#include "engine/Engine.h"
#include "root/LuaBundleLoader.h"

namespace QelEngine::WebGL {

std::string LuaAssetBundleItem::FilePath() const { return base::Format("{0}_{1}", abName, md5); }

PackRequest LuaAssetBundleItem::Request(std::function<bool(BufferHandle)> read,
                                        std::function<void(const PackAnswer&)> complete) const {
    return {.filePath = FilePath(),
            .read = std::move(read),
            .complete = std::move(complete),
            .maxSize = WebGLLoadUtility::SizeLimit(size)};
}

// Can be called twice: the bundle is taken out of the item before it is disposed of.
void LuaAssetBundleItem::Dispose(DestroyType destroyType) {
    sharedBuffer = {};
    if (auto bundle = std::exchange(lzmaBundle, nullptr)) bundle->Dispose(destroyType);
}

// With profiling on, "lzmas/lua_game_brotli" becomes "lzmas/profile/lua_game_brotli".
std::string ScriptPacks::ProfileName(const std::string& lzmaName) const {
    return loadParams.isOpenProfile ? base::ReplaceAll(lzmaName, "lzmas/", "lzmas/profile/") : lzmaName;
}

bool ScriptPacks::BuildItems() {
    auto newItem = [](const std::string& name, const std::string& md5) {
        auto item = std::make_shared<LuaAssetBundleItem>();
        item->abName = name;
        item->md5 = md5;
        return item;
    };
    // The login pack isn't looked up in the manifest; the asset version takes the place of its
    // md5.
    logingLuaAbItem = newItem(loginLuaLzmaName, WebGLUpdateUrl::GetAssetVersion());
    luaBundleItemList.clear();
    const auto& manifest = WebGLAssetBundleManifest::LuaAbList();
    // This order is the order of download and reading. The new players' pack must stay first,
    // because Join gives their callers target 0.
    for (const std::string& name :
         {xinshouLuaLzmaName, miscLuaLzmaName, gameCfgLuaLzmaName, gameLuaLzmaName}) {
        auto entry = std::ranges::find(manifest, name, &WebGLAssetBundleManifest::LuaAssetBundleItem::name);
        if (entry == manifest.end()) {
            engine::LogError(base::Format("[WebGLLoader] the configuration has no script pack {0}", name));
            return false;
        }
        // Looked up by the plain name, fetched by the profile one. The manifest's size is used
        // only for the plain pack; a profile pack keeps 0, unknown.
        luaBundleItemList.push_back(newItem(ProfileName(name), entry->md5));
        if (!loadParams.isOpenProfile) luaBundleItemList.back()->size = entry->size;
    }
    return true;
}

// Needs BuildItems before it, which creates the login item. On false nothing was registered with
// the reader.
bool ScriptPacks::ReadLogin(BufferHandle pack, const std::string& filePath) {
    logingLuaAbItem->lzmaBundle =
        WebGLLuaLzmaBundles::ReadLzma(logingLuaAbItem->abName, logingLuaAbItem->md5, std::move(pack),
                                      filePath, false, !loadParams.isOpenProfile);
    if (!logingLuaAbItem->lzmaBundle) return false;
    loadParams.luaBundleLoader->TryAddLuaBundle(logingLuaAbItem->abName, logingLuaAbItem);
    return true;
}

// ---- who waits -----------------------------------------------------------------------------------

int32_t ScriptPacks::Stage::Target() const {
    int32_t target = -1;
    for (const Waiter& waiter : waiters) target = std::max(target, waiter.target);
    return target;
}

// A script that hears of it may ask for more or restart the client.
void ScriptPacks::Stage::Advance(int32_t newIndex) {
    index = newIndex;
    // The callbacks run on a copy, after the list is already up to date, so they can join or stop
    // the stage without disturbing this loop.
    const std::vector<Waiter> told = waiters;
    std::erase_if(waiters, [&](const Waiter& waiter) { return waiter.target < index; });
    for (const Waiter& waiter : told)
        engine::Guarded([&] {
            // For all four packs (target 3), newIndex 1 gives 1/4 = 0.25 and newIndex 4 gives 1
            // and completion. The cap is for an index that jumps past a target: 2 with target 0
            // would give 2.
            waiter.progress(std::min(float(newIndex) / float(waiter.target + 1), 1.0f));
            if (waiter.target < newIndex) waiter.complete(true);
        });
}

void ScriptPacks::Stage::Fail() {
    // The list is emptied first, so a caller that asks again from its callback joins a new wait
    // and isn't failed along with this one.
    for (const Waiter& waiter : std::exchange(waiters, {})) engine::Guarded([&] { waiter.complete(false); });
}

// False when there is nothing left to do: the callbacks have run.
bool ScriptPacks::Join(Stage& stage, const Callback_float& progress, const Callback_bool& complete,
                       bool isXinshou) {
    // With four packs the target is 3 for everything. A caller joins only while its target isn't
    // below the index, which keeps the index inside the list as long as anybody waits.
    const int32_t target = isXinshou ? 0 : int32_t(luaBundleItemList.size()) - 1;
    if (!loadParams.luaBundleLoader->ReadLuaFileInBundle() || target < stage.index) {
        progress(1);
        complete(true);
        return false;
    }
    stage.waiters.push_back({target, progress, complete});
    return true;
}

void ScriptPacks::Update() {
    TryUpdateLoadLuaLzmaBundle();
    TryDecompressLoadLuaLzmaBundle();
}

// Both indexes go back to 0, but the packs keep their states, so a later call skips the downloads
// that are already here.
void ScriptPacks::Stop() { loadLua = deCompressLua = {}; }

// ---- downloads ----------------------------------------------------------------------------------

static void LogPack(const char* text, const std::string& name, int32_t target, int32_t index) {
    if (WebGLLoginLog::isOpenLog) WebGLLoginLog::LogStep(base::Format(text, name, target, index));
}

static bool IsHere(const std::shared_ptr<LuaAssetBundleItem>& item) {
    using State = LuaAssetBundleItem::State;
    // A pack that has been read counts too, although its buffer is gone by then.
    return item->state == State::LoadSucc || item->state == State::DecompressEnd;
}

int32_t ScriptPacks::FirstMissingPack() const {
    // Equals the size of the list when all packs are here.
    return int32_t(std::ranges::find_if_not(luaBundleItemList, IsHere) - luaBundleItemList.begin());
}

void ScriptPacks::LoadLuaLzmaBundles(const Callback_float& loadLuaProgress,
                                     const Callback_bool& loadLuaComplete, bool isXinshou) {
    // A new call is what allows another try: until then a failed pack stays failed.
    for (const Item& item : luaBundleItemList)
        if (item->state == State::LoadFail) item->state = State::WaitLoad;
    // Back to one that couldn't be read. Forward only by Advance, for others may wait for what has come.
    loadLua.index = std::min(loadLua.index, FirstMissingPack());
    // If pack 1 of four turned out unreadable after all had come, the index drops from 4 to 1
    // here, so callers wait for it again.
    if (!Join(loadLua, loadLuaProgress, loadLuaComplete, isXinshou)) return;
    WebGLLoginLog::LogStep(isXinshou ? "[WebGLLoader] LoadXinshouLuaLzmaBundles"
                                     : "[WebGLLoader] LoadGameLuaLzmaBundles");
    TryUpdateLoadLuaLzmaBundle();
}

void ScriptPacks::TryUpdateLoadLuaLzmaBundle() {
    if (loadLua.waiters.empty()) return;
    const Item item = luaBundleItemList[size_t(loadLua.index)];
    // Whoever read a damaged copy has fetched it again meanwhile.
    if (IsHere(item)) return loadLua.Advance(FirstMissingPack());
    // Set by the reading stage when its own fetch of this pack failed.
    if (item->state == State::LoadFail) return loadLua.Fail();
    if (item->state != State::WaitLoad) return;
    // Keeps the next Update from starting the same download again.
    item->state = State::Loading;
    LogPack("[WebGLLoader] LuaLzmaBundles load start: {0}, {1}, {2}", item->abName, loadLua.Target(),
            loadLua.index);
    // Only stores the pack; whether it can be read shows in the reading stage. The lambda's own
    // reference keeps the item alive until the answer.
    auto keep = [item](BufferHandle pack) {
        item->sharedBuffer = std::move(pack);
        return true;
    };
    auto complete = [=, this](const PackAnswer& answer) { OnLuaLzmaBundleLoadComplete(item, answer); };
    FetchPack(item->Request(keep, complete));
}

void ScriptPacks::OnLuaLzmaBundleLoadComplete(const Item& item, const PackAnswer& answer) {
    if (!answer.ok) {
        OnFail(*item, answer);
        return loadLua.Fail();
    }
    LogPack("[WebGLLoader] LuaLzmaBundles load complete: {0}, {1}, {2}", item->abName, loadLua.Target(),
            loadLua.index);
    item->state = State::LoadSucc;
    loadLua.Advance(FirstMissingPack());
}

void ScriptPacks::OnFail(LuaAssetBundleItem& item, const PackAnswer& answer) const {
    item.state = State::LoadFail;  // until the next call
    engine::LogError(
        base::Format("[WebGLLoader] TryUpdateLoadLuaLzmaBundle Fail {0}  {1}", item.abName, item.md5));
    // It may be looked for under a wrong name.
    if (answer.isRefused) loadParams.luaBundleLoader->Suspect(WebGLInitCfgLzmaBundle::FilePath());
}

// ---- reading ------------------------------------------------------------------------------------

void ScriptPacks::DeCompressLuaLzmaBundles(const Callback_float& deCompressProgress,
                                           const Callback_bool& deCompressComplete, bool isXinshou) {
    if (!Join(deCompressLua, deCompressProgress, deCompressComplete, isXinshou)) return;
    WebGLLoginLog::LogStep("[WebGLLoader] DeCompressLuaLzmaBundles");
    TryDecompressLoadLuaLzmaBundle();
}

void ScriptPacks::TryDecompressLoadLuaLzmaBundle() {
    if (deCompressLua.waiters.empty()) return;
    const Item item = luaBundleItemList[size_t(deCompressLua.index)];
    // Either download may be under way, the first or the one from ReadAgain; Update comes back
    // here each frame.
    if (item->state == State::Loading) return;
    // The buffer is moved out only for a pack in LoadSucc. If reading fails it is used up, so the
    // pack has to be fetched anew. A pack that was never downloaded, or whose download failed,
    // takes that path as well.
    if (item->state == State::LoadSucc && Read(*item, std::move(item->sharedBuffer))) return OnRead(item);
    ReadAgain(item);
}

bool ScriptPacks::Read(LuaAssetBundleItem& item, BufferHandle pack) const {
    const bool isProfile = loadParams.isOpenProfile;
    item.lzmaBundle = WebGLLuaLzmaBundles::ReadLzma(item.abName, item.md5, std::move(pack), item.FilePath(),
                                                    isProfile || item.abName == miscLuaLzmaName, !isProfile);
    return item.lzmaBundle != nullptr;
}

// The copy at hand is damaged.
void ScriptPacks::ReadAgain(const Item& item) {
    item->state = State::Loading;
    auto complete = [=, this](const PackAnswer& answer) {
        if (answer.ok) return OnRead(item);
        OnFail(*item, answer);
        deCompressLua.Fail();
    };
    // The pack is read inside the fetch, so on an ok answer lzmaBundle is already set and
    // sharedBuffer isn't needed.
    FetchPack(item->Request([=, this](BufferHandle pack) { return Read(*item, std::move(pack)); }, complete));
}

void ScriptPacks::OnRead(const Item& item) {
    item->state = State::DecompressEnd;
    // The first one whose version may prove to be a digest. If its scripts are no use, the others never come.
    if (item->abName == xinshouLuaLzmaName && StoredFiles::IsApart(item->FilePath()))
        loadParams.luaBundleLoader->Suspect(item->FilePath());
    // Worked out before the scripts below run, since they may change the stage.
    const int32_t next = deCompressLua.index + 1;
    // Registered without the profile folder, so the reader knows a pack by one name in both modes.
    loadParams.luaBundleLoader->TryAddLuaBundle(base::ReplaceAll(item->abName, "lzmas/profile/", "lzmas/"),
                                                item);
    // Runs before Advance, so whoever waits for this pack finds its scripts already required. A
    // profile pack has another abName and doesn't match.
    if (item->abName == gameCfgLuaLzmaName) RequireAllLuaFiles(item);
    // Has to come before Advance, which removes the finished callers and with them the target: for
    // target 3 this logs when next is 4.
    if (WebGLLoginLog::isOpenLog && next > deCompressLua.Target())
        WebGLLoginLog::LogStep("[WebGLLoader] AllLuaLzmaBundles decompress complete");
    deCompressLua.Advance(next);
}

void ScriptPacks::RequireAllLuaFiles(const Item& item) {
    const engine::Time& time = engine::Current().time;
    const float startTime = time.Realtime();
    const std::vector<std::string> names = item->lzmaBundle->GetAllAssetNames();
    for (const std::string& name : names) loadParams.luaBundleLoader->RequireLuaFile(name, item);
    WebGLLoginLog::LogStep(base::Format("[WebGLLoader] RequireAllLuaFiles: {0}, Count:{1}, Cost:{2}",
                                        item->abName, names.size(), time.Realtime() - startTime));
    // Comes after the loop because RequireLuaFile still takes the scripts from this pack.
    loadParams.luaBundleLoader->ReleaseLuaAbBuffer(item->abName, DestroyType::Delay);
}

}  // namespace QelEngine::WebGL
