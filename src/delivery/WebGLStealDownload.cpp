/*
 * Fetches listed asset bundles one after another, before the game asks for them. StartStealXinshou
 * starts the list and notes the ids still waiting, and Update hands due items to WebGLLoadUtility
 * until a call returns true. OnDownloadComplete then reports back to the list, which paces the
 * next item. Everything shares the one file-level state, which Clear resets.
 */
#include "delivery/WebGLStealDownload.h"

#include <string>
#include <unordered_set>
#include <utility>

#include "core/SystemInfos.h"
#include "delivery/AheadList.h"
#include "delivery/StringPool.h"
#include "delivery/WebGLAssetBundleManifest.h"
#include "delivery/WebGLLoadUtility.h"

namespace QelEngine::WebGL {

namespace {

struct LoadAbItem {
    int32_t nameStrId = 0, level = 0;

    static constexpr int32_t recordSize = 8;
    // Braces evaluate from left to right, so the name id is read first and the level second, 4 + 4
    // = 8 bytes.
    static LoadAbItem Read(base::ByteReader& reader) { return {reader.I32(), reader.I32()}; }
};

using LoadState = AheadList<LoadAbItem>::LoadState;

struct State {
    AheadList<LoadAbItem> abList;
    int64_t stealDownloadSize = 0;
    std::unordered_set<int32_t> waitDownloadAbNameStrIdSet;
};
State state;

void OnDownloadComplete(const std::string& bundleName, bool isSucc) {
    if (isSucc) state.stealDownloadSize += WebGLAssetBundleManifest::TryGetABSize(bundleName);
    // A failed download adds no size but still completes its item.
    state.abList.Complete(0.05f);
}

}  // namespace

bool WebGLStealDownload::ReadDataInBuffer(base::ByteReader section, int32_t settingId) {
    return state.abList.Read(section, settingId);
}
void WebGLStealDownload::SetUseSttingId(int32_t settingId) { state.abList.Use(settingId); }
void WebGLStealDownload::OnRoleLevelChange() { state.abList.OnRoleLevelChange(); }
void WebGLStealDownload::Clear() { state = {}; }

void WebGLStealDownload::StartStealXinshou() {
    if (state.abList.state != LoadState::None || !SystemInfos::s_isAssetBundle || !state.abList.Start())
        return;
    for (const LoadAbItem& item : state.abList.Left())
        state.waitDownloadAbNameStrIdSet.insert(item.nameStrId);
}

void WebGLStealDownload::Update() {
    if (!state.abList.IsDue()) return;
    while (auto item = state.abList.Take()) {
        state.abList.state = LoadState::Loading;
        // Erased before the request, so IsInWaitStealDownload answers false from here on, however
        // the download ends.
        state.waitDownloadAbNameStrIdSet.erase(item->nameStrId);
        const std::string name = StringPool::GetString(item->nameStrId);
        if (WebGLLoadUtility::StealDownload(name, true, OnDownloadComplete, state.abList.KeepTime())) return;
        // Loading was set above, so WaitLoad here means the state changed during the call and
        // another item may be taken.
        if (state.abList.state != LoadState::WaitLoad) return;  // that was the last one
    }
}

bool WebGLStealDownload::IsInWaitStealDownload(int32_t abNameStrId) {
    return state.waitDownloadAbNameStrIdSet.contains(abNameStrId);
}

WebGLStealDownload::Progress WebGLStealDownload::GetProgress() {
    return {state.abList.index, state.abList.target, state.stealDownloadSize};
}

}  // namespace QelEngine::WebGL
