/*
 * Keeps the address that downloads use and moves it between a primary and a backup. Init selects
 * the primary, and SwitchUpdateUrl leaves an address that failed. While the backup is in use,
 * Update asks for a small check file near the primary and switches back once it arrives. Changes
 * of address go through SetCurUpdateUrl, which tells the callback. Update does nothing before
 * Init, and OnGameStop drops all but the asset version and the time of the last check.
 */
#include "delivery/WebGLUpdateUrl.h"

#include <algorithm>
#include <string_view>
#include <utility>

#include "base/Format.h"
#include "base/Numbers.h"
#include "core/QELTime.h"
#include "delivery/WebGLLoadUtility.h"

namespace QelEngine::WebGL {

static constexpr int32_t CheckInterval = 10, MaxCheckInterval = 3600;  // seconds
static constexpr int32_t CheckTimeout = 10;
static constexpr int32_t CheckTryCount = 2;
static constexpr const char* CheckFile = "SdkUse-NoDelete-DeleteWill-Crash-Crash-Crash.txt";

namespace {

struct State {
    std::string updateUrl1, updateUrl2, curUpdateUrl;
    WebGLUpdateUrl::SetDataCDN setDataCDNFunc;
    std::string checkFileUrl;
    bool isInit = false;
    int32_t checkInterval = CheckInterval;
    bool hasReturned = false;  // because the check file was there
};

State state;
// These outlive a restart.
std::string assetVersion;
int32_t lastUpadateTime = 0;

// Next to the games of the server, where all of them find it.
std::string CheckFileUrl(const std::string& updateUrl) {
    static constexpr std::string_view GameFolder = "game/";
    const size_t at = updateUrl.find(GameFolder);
    // "x/game/a1" is cut to "x/game/"; an address without "game/" is kept whole.
    std::string base = at == updateUrl.npos ? updateUrl : updateUrl.substr(0, at + GameFolder.size());
    if (!base.ends_with('/')) base += '/';
    return base + CheckFile;
}

}  // namespace

void WebGLUpdateUrl::Init(const std::string& updateUrl1, const std::string& updateUrl2,
                          SetDataCDN setDataCDNFunc) {
    state.updateUrl1 = updateUrl1;
    state.updateUrl2 = updateUrl2;
    state.setDataCDNFunc = std::move(setDataCDNFunc);
    // Comes after the callback is stored, so that the callback hears of the first address too.
    SetCurUpdateUrl(updateUrl1);
    state.checkFileUrl = CheckFileUrl(updateUrl1);
    state.checkInterval = CheckInterval;
    state.hasReturned = false;
    state.isInit = true;
}

// The old state is moved out first, so `state` is already empty when the old callback is
// destroyed.
void WebGLUpdateUrl::OnGameStop() { auto old = std::exchange(state, {}); }

void WebGLUpdateUrl::SetCurUpdateUrl(const std::string& updateUrl) {
    if (updateUrl == state.curUpdateUrl) return;
    state.curUpdateUrl = updateUrl;
    // The longer text goes first: with "StreamingAssets/" replaced before it,
    // "StreamingAssets/dxt" would no longer be found.
    if (state.setDataCDNFunc)
        state.setDataCDNFunc(
            base::ReplaceAll(base::ReplaceAll(updateUrl, "StreamingAssets/dxt"), "StreamingAssets/"));
}

void WebGLUpdateUrl::SwitchUpdateUrl(const std::string& failUrl) {
    // Several downloads that fail at one address switch once. The other address may begin like this one.
    if (!(failUrl + "/").starts_with(state.curUpdateUrl + "/")) return;
    // When the check brought the primary back and it fails again, the wait doubles: 10, 20, 40 and
    // so on to 2560, then 3600 seconds. The exchange clears the flag, so one return doubles it
    // once.
    if (state.curUpdateUrl == state.updateUrl1 && !state.updateUrl2.empty()) {
        // The server may have the check file and nothing else.
        if (std::exchange(state.hasReturned, false))
            state.checkInterval = std::min(state.checkInterval * 2, MaxCheckInterval);
        SetCurUpdateUrl(state.updateUrl2);
    } else if (state.curUpdateUrl == state.updateUrl2)
        SetCurUpdateUrl(state.updateUrl1);
}

void WebGLUpdateUrl::Update() {
    if (!state.isInit || QELTime::GetFrameTime() - float(state.checkInterval) <= float(lastUpadateTime))
        return;
    // Noted on the primary as well, so after a switch the first check waits for the running
    // interval to end.
    lastUpadateTime = base::TruncToInt(QELTime::GetFrameTime());
    if (state.curUpdateUrl == state.updateUrl1) return;
    auto complete = [](bool ok, const std::string&) {
        // The address may have changed while the request was under way; the answer counts only if
        // the backup is still in use.
        if (!ok || state.curUpdateUrl != state.updateUrl2) return;
        SwitchUpdateUrl(state.updateUrl2);
        state.hasReturned = true;
    };
    WebGLLoadUtility::RequestGet(state.checkFileUrl, complete, CheckTryCount, CheckTimeout);
}

const std::string& WebGLUpdateUrl::UpdateUrl1() { return state.updateUrl1; }
const std::string& WebGLUpdateUrl::UpdateUrl2() { return state.updateUrl2; }
const std::string& WebGLUpdateUrl::GetUpdateUrl() { return state.curUpdateUrl; }
const std::string& WebGLUpdateUrl::OtherUrl(const std::string& updateUrl) {
    return updateUrl == state.updateUrl2 ? state.updateUrl1 : state.updateUrl2;
}

void WebGLUpdateUrl::SetAssetVersion(const std::string& version) { assetVersion = version; }
const std::string& WebGLUpdateUrl::GetAssetVersion() { return assetVersion; }

}  // namespace QelEngine::WebGL
