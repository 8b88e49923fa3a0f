/*
 * Lists asset requests and game events in one table, in order of arrival. A load's start adds a
 * row, its first completion fills in the waits, and until then a change of priority still alters
 * the row. The rows sit in one list, and a map from archive and asset to the row's index lets the
 * later hooks find what the start added.
 */
#include "diagnostics/profiles/WebGLLoadProfile.h"

#include "base/Format.h"
#include "core/QELTime.h"
#include "core/WebGLGameEngineEvent.h"
#include "diagnostics/profiles/AssetTexts.h"

namespace QelEngine::WebGL {

void WebGLLoadProfile::ReceiveHooks() {
    Receive<&WebGLLoadProfile::OnLoadStart>(LoadHooks::OnLoadStart);
    Receive<&WebGLLoadProfile::OnLoadComplete>(LoadHooks::OnLoadComplete);
    Receive<&WebGLLoadProfile::ChangeLoadPriority>(LoadHooks::ChangeLoadPriority);
}

WebGLLoadProfile::LoadItem& WebGLLoadProfile::Add(std::string_view bundleName, std::string assetName) {
    return loadList.emplace_back(LoadItem{.bundleName = std::string(bundleName),
                                          .assetName = std::move(assetName),
                                          .time = QELTime::GetFrameTime(),
                                          .roleLevel = WebGLGameEngineEvent::roleLevel});
}

// The pointer leads into loadList, so it holds only until the next Add, which may move the rows.
// Null means that no start was noted for this asset.
WebGLLoadProfile::LoadItem* WebGLLoadProfile::Find(std::string_view bundleName, std::string_view assetName) {
    const auto assets = abAssetLoadDic.find(std::string(bundleName));
    if (assets == abAssetLoadDic.end()) return nullptr;
    const auto found = assets->second.find(std::string(assetName));
    return found == assets->second.end() ? nullptr : &loadList[found->second];
}

void WebGLLoadProfile::AddEventName(const std::string& eventName) {
    // The empty archive name is what marks the row as an event for WriteTable.
    if (IsOpen() && eventSet.insert(eventName).second) Add("", base::Format("【Event】{0}", eventName));
}

void WebGLLoadProfile::OnLoadStart(std::string_view bundleName, std::string_view assetName,
                                   LoadPriority loadPriority, bool isAsync) {
    auto& assets = abAssetLoadDic[std::string(bundleName)];
    // loadList.size() is the index that the row added just below will get, so nothing may be added
    // in between. A repeated request inserts nothing and leaves the first row with its time and
    // priority.
    if (!assets.try_emplace(std::string(assetName), loadList.size()).second) return;
    LoadItem& item = Add(bundleName, std::string(assetName));
    item.loadPriority = loadPriority;
    item.isAsync = isAsync;
}

void WebGLLoadProfile::OnLoadComplete(std::string_view bundleName, std::string_view assetName,
                                      int32_t waitDownloadFrame, int32_t waitLoadFrame) {
    LoadItem* item = Find(bundleName, assetName);
    // Every completion of a known asset raises the count, but only the first stores its waits:
    // after three, Count is 3 and the waits are still those of the first.
    if (!item || item->count++ > 0) return;
    item->waitDownloadFrame = waitDownloadFrame;
    item->waitLoadFrame = waitLoadFrame;
}

void WebGLLoadProfile::ChangeLoadPriority(std::string_view bundleName, std::string_view assetName,
                                          LoadPriority loadPriority) {
    LoadItem* item = Find(bundleName, assetName);
    if (item && item->count == 0) item->loadPriority = loadPriority;
}

std::string WebGLLoadProfile::WriteTable() {
    std::string table =
        "Index, Name, AssetBundle, Time(s), WaitDownloadFrame, WaitLoadFrame, Async, Priority, RoleLevel, "
        "Count\n";
    for (size_t i = 0; i < loadList.size(); ++i) {
        const LoadItem& item = loadList[i];
        // The arguments are picked by position, so the event's format can skip those that mean
        // nothing for it and put dashes there.
        table += base::Format(
            item.bundleName.empty() ? "{0}, {1}, -, {3:0.000}, -, -, -, -, Lv.{8}, -\n"
                                    : "{0}, {1}, {2}, {3:0.000}, {4}, {5}, {6}, {7}, Lv.{8}, {9}\n",
            i, item.assetName, item.bundleName, item.time, item.waitDownloadFrame, item.waitLoadFrame,
            item.isAsync, NameOf(item.loadPriority), item.roleLevel, item.count);
    }
    return table;
}

}  // namespace QelEngine::WebGL
