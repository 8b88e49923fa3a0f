/*
 * Holds one profile per kind, built by its registered factory, and spreads the client's updates
 * and events over them. OpenProfile fills the whole list; GetProfile fills a single slot on
 * demand, even while closed. Update and the events do nothing unless `isOpen` is set. OnGameStop
 * drops the profiles, while the factories and the host's functions stay for the next opening. Most
 * of the services forward to those host functions, and DownloadFile fetches an uploaded file in a
 * routine.
 */
#include "core/WebGLProfiles.h"

#include <array>

#include "base/Format.h"
#include "core/QELScheduler.h"
#include "engine/Engine.h"
#include "engine/Http.h"

namespace QelEngine::WebGL {

static constexpr size_t Kinds = size_t(WebGLProfileType::MaxCount);

namespace {

// The host's part stays over a restart.
struct Host {
    std::string fileTitle;
    std::string (*askTitle)() = nullptr;
    float (*getPixelRatioAction)() = nullptr;
    void (*setPixelRatioAction)(float) = nullptr;
    double (*luaCollectgarbageAction)(const std::string&) = nullptr;
    void (*getBatteryAsyncAction)(const WebGLProfiles::BatteryCallback&) = nullptr;
};

// Both arrays are indexed by kind. An empty slot means that the profile isn't created yet or was
// dropped by OnGameStop.
std::array<WebGLProfiles::Profile, Kinds> profileList;
std::array<WebGLProfiles::Profile (*)(), Kinds> factories{};
Host host;

// The cast turns a negative value into a huge one, so one comparison checks both ends.
bool IsKind(WebGLProfileType profileType) { return size_t(profileType) < Kinds; }

// One may close the registry from inside its call.
template <class... P, class... A>
void TellAll(void (WebGLBaseProfile::*what)(P...), const A&... args) {
    // The copied pointer keeps the profile alive through its call if OnGameStop empties the list
    // meanwhile; the slots after it are then null and skipped.
    for (size_t kind = 0; kind < Kinds; ++kind)
        if (const WebGLProfiles::Profile profile = profileList[kind]) (*profile.*what)(args...);
}

}  // namespace

// ---- life ---------------------------------------------------------------------------------------

void WebGLProfiles::SetFactory(WebGLProfileType profileType, Profile (*create)()) {
    factories[size_t(profileType)] = create;
}

void WebGLProfiles::OpenProfile() {
    isOpen = true;
    for (size_t kind = 0; kind < Kinds; ++kind) CreateProfile(WebGLProfileType(kind));
}

void WebGLProfiles::CreateProfile(WebGLProfileType profileType) {
    if (!IsKind(profileType)) return;
    const size_t kind = size_t(profileType);
    // The new object hasn't been started, so a flag left by its predecessor must not stand.
    collectingProfiles[kind] = false;
    profileList[kind] = factories[kind] ? factories[kind]() : std::make_shared<WebGLBaseProfile>();
}

WebGLProfiles::Profile WebGLProfiles::GetProfile(WebGLProfileType profileType) {
    if (!IsKind(profileType)) return nullptr;
    if (!profileList[size_t(profileType)]) CreateProfile(profileType);
    return profileList[size_t(profileType)];
}

void WebGLProfiles::Update() {
    if (!isOpen) return;
    if (combinedReport.Update) combinedReport.Update();
    TellAll(&WebGLBaseProfile::Update);
}

void WebGLProfiles::OnGameStop() {
    // Closed first, so that events the profiles set off while stopping aren't routed back to them.
    isOpen = false;
    // Walks a copy, which keeps each profile alive and the loop steady if one changes the list
    // through CreateProfile.
    for (const Profile& profile : std::array(profileList))
        if (profile) engine::Guarded([&] { profile->OnGameStop(); });
    collectingProfiles = {};
    // The list is empty before the old profiles go; `old` holds them until the function ends,
    // after the combined report's own stop.
    auto old = std::exchange(profileList, {});
    if (combinedReport.OnGameStop) combinedReport.OnGameStop();
}

// ---- services -----------------------------------------------------------------------------------

const std::string& WebGLProfiles::GetTitle() {
    // The title sits in `host`, so it outlasts OnGameStop, and once it is known a new ask function
    // no longer changes it.
    if (host.fileTitle.empty() && host.askTitle) host.fileTitle = host.askTitle();
    return host.fileTitle;
}
void WebGLProfiles::SetReportTitleAction(std::string (*ask)()) { host.askTitle = ask; }

void WebGLProfiles::SetReportUrl(const std::string& url, const std::string& id) {
    reportUrl = url;
    gameId = id;
}

// Both parameters are taken by value: the routine goes on after DownloadFile has returned, when
// references to its locals would dangle.
static engine::Routine RoutineDownloadFile(std::string url, WebGLProfiles::DownloadCallback callback) {
    engine::Fetch fetch({.url = url});
    co_await fetch;
    callback(fetch.Response());
}

void WebGLProfiles::DownloadFile(const std::string& fileName, const DownloadCallback& callback) {
    // With the id 7, "cpu.json" becomes "cpu_7.json"; below, "/profile/report" in the report
    // address becomes "/json".
    const std::string name = base::ReplaceAll(fileName, ".", base::Format("_{0}.", gameId));
    const std::string folder = base::ReplaceAll(reportUrl, "/profile/report", "/json");
    QELScheduler::RunRoutine(RoutineDownloadFile(base::Format("{0}/{1}", folder, name), callback));
}

void WebGLProfiles::SetPixelRatioAction(float (*getAction)(), void (*setAction)(float)) {
    host.getPixelRatioAction = getAction;
    host.setPixelRatioAction = setAction;
}
void WebGLProfiles::SetLuaCollectgarbageAction(double (*action)(const std::string&)) {
    host.luaCollectgarbageAction = action;
}
void WebGLProfiles::SetSystemBatteryAsyncAction(void (*action)(const BatteryCallback&)) {
    host.getBatteryAsyncAction = action;
}

float WebGLProfiles::GetPixelRatio() { return host.getPixelRatioAction ? host.getPixelRatioAction() : 0; }
void WebGLProfiles::SetPixelRatio(float pixelRatio) {
    if (host.setPixelRatioAction) host.setPixelRatioAction(pixelRatio);
}
// The options passed in are those of Lua's collectgarbage, whose "count" is in kilobytes.
static double CollectGarbage(const char* option) {
    return host.luaCollectgarbageAction ? host.luaCollectgarbageAction(option) : 0;
}
double WebGLProfiles::GetLuaMem() { return CollectGarbage("count"); }
void WebGLProfiles::SetLuaGCState(bool isLuaGC) { CollectGarbage(isLuaGC ? "restart" : "stop"); }
void WebGLProfiles::GetSystemBatteryAsync(const BatteryCallback& callback) {
    // Without a host function the callback runs before this returns.
    if (host.getBatteryAsyncAction)
        host.getBatteryAsyncAction(callback);
    else
        callback(0);
}

// ---- events for all -----------------------------------------------------------------------------

void WebGLProfiles::OnOtherEvent(const std::string& eventName) {
    if (isOpen) TellAll(&WebGLBaseProfile::AddEventName, eventName);
}

void WebGLProfiles::OnRoleLevelUp(int32_t level) {
    // Checked here as well, to spare building the text while closed.
    if (isOpen) OnOtherEvent(base::Format("OnRoleLevelUp {0}", level));
}

void WebGLProfiles::OnLoadSceneBegin(const std::string& sceneName) {
    if (!isOpen) return;
    OnOtherEvent(base::Format("OnLoadScene {0}", sceneName));
    SceneHooks::OnLoadSceneBegin(sceneName);
}

void WebGLProfiles::OnEnterGameScene() {
    if (!isOpen) return;
    if (combinedReport.OnEnterGameScene) combinedReport.OnEnterGameScene();
    TellAll(&WebGLBaseProfile::OnEnterGameScene);
}

}  // namespace QelEngine::WebGL
