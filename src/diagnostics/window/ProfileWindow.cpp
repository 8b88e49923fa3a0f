/*
 * Builds the panel from which a developer starts and stops the profilers, one button for each row
 * of Rows. Open connects the profilers to the host page, then clones the buttons; StartGame
 * afterwards gives the Lua profiler its script functions and starts the rows marked for it. A
 * click moves an item through its ProfileState, and the answer to an upload brings it back. All of
 * it hangs on the one state: until Open has set isOpen, and again after OnGameStop, StartGame and
 * Update do nothing.
 */
#include "diagnostics/window/ProfileWindow.h"

#include "base/Format.h"
#include "diagnostics/profiles/WebGLFrameDebugProfile.h"
#include "diagnostics/profiles/WebGLGLRenderInfoProfile.h"
#include "diagnostics/profiles/WebGLGenerateReports.h"
#include "diagnostics/profiles/WebGLLuaProfile.h"
#include "diagnostics/window/WebGLAutomatedProfile.h"
#include "engine/AuthoredData.h"
#include "engine/Log.h"
#include "platform/WebGLChannelAgent.h"
#include "platform/WebGLDevice.h"
#include "platform/WebGLJSUtility.h"
#include "script/ScriptCall.h"
#include "script/WebGLLuaConfuse.h"
#include "ui/controls/Toggle.h"
#include "ui/events/ExecuteEvents.h"

using namespace QelEngine::WebGL;
using Object = engine::Ref<engine::SceneObject>;

namespace {

struct ItemRow {
    const char* name;
    WebGLProfileType profileType;
    bool isAutoOpen = true;
    bool isSubView = false;  // opens buttons of its own in place of collecting
};
using Kind = WebGLProfileType;

// The order is that of the buttons and of the automatic start. LuaProfile alone is both started by
// itself and a sub view, the case that StartGame starts and stops at once.
constexpr ItemRow Rows[] = {
    {"ErrorLog", Kind::WebGLErrorLogProfile},
    {"LuaProfile", Kind::WebGLLuaProfile, true, true},
    {"FpsProfile", Kind::WebGLFpsProfile},
    {"CpuProfile", Kind::WebGLCpuProfile, false},
    {"GLRenderInfo", Kind::WebGLGLRenderInfoProfile},
    {"MemProfile", Kind::WebGLMemoryProfile},
    {"Download", Kind::WebGLDownloadProfile},
    {"Load", Kind::WebGLLoadProfile},
    {"AssetBundle", Kind::WebGLABProfile},
    {"Asset", Kind::WebGLAssetProfile},
    {"SceneObject", Kind::WebGLGoProfile},
    {"Login", Kind::WebGLLoginProfile},
    {"Power", Kind::WebGLPowerProfile, false, true},
    {"ParticleSystem", Kind::WebGLParticleSystemProfile},
    {"Skin", Kind::WebGLSkinProfile},
    {"Effect", Kind::WebGLEffectProfile},
    {"Scene", Kind::WebGLSceneProfile},
    {"UI", Kind::WebGLUIProfile},
    {"FrameDebug", Kind::WebGLFrameDebugProfile, false},
    {"Verify", Kind::WebGLVerifyProfiles, false, true},
    {"Socket", Kind::WebGLSocketProfiles},
    {"Shader", Kind::WebGLShaderProfiles, false},
};

// A click leads from None to Collect and from there to Uploading; the answer leads to None or
// UploadFail, from which a click starts anew. Sub views go from Collect straight back to None.
enum class ProfileState { None, Collect, Uploading, UploadFail };

struct ProfileItem {
    // Rows lasts as long as the program, so a reference is enough.
    const ItemRow& row;
    Object button;
    ProfileState state = ProfileState::None;
};
using Item = std::shared_ptr<ProfileItem>;  // listeners and uploads don't keep it

// What belongs to one session, kept together so that OnGameStop can drop it in one exchange.
struct State {
    bool isOpen = false;
    engine::Ref<Text> consoleText;
    std::vector<Item> items;
};
State state;

void ShowOnConsole(const std::string& text) {
    if (state.consoleText) state.consoleText->SetText(text);
}

void ShowStartLabel(const ProfileItem& item) {
    SetLabel(item.button, base::Format(item.row.isSubView ? "打开{0}" : "开始{0}", item.row.name));
}
void ShowStopLabel(const ProfileItem& item) {
    SetLabel(item.button, base::Format(item.row.isSubView ? "关闭{0}" : "结束{0}", item.row.name));
}

}  // namespace

// ---- the buttons --------------------------------------------------------------------------------

static void StartProfile(ProfileItem& item) {
    item.state = ProfileState::Collect;
    ShowStopLabel(item);
    WebGLProfiles::GetProfile(item.row.profileType)->Start();
}

static void OnUploaded(ProfileItem& item, bool succ, const std::string& info) {
    // Only the first answer to an upload counts.
    if (item.state != ProfileState::Uploading) return;
    item.state = succ ? ProfileState::None : ProfileState::UploadFail;
    ShowOnConsole(succ ? base::Format("{0}上传成功", item.row.name)
                       : base::Format("{0}上传失败，原因：{1}", item.row.name, info));
    ShowStartLabel(item);
}

static void StopProfile(const Item& item) {
    const auto profile = WebGLProfiles::GetProfile(item->row.profileType);
    // A sub view uploads nothing from here, so the answer is dropped and the button is ready at
    // once.
    if (item->row.isSubView) {
        item->state = ProfileState::None;
        ShowStartLabel(*item);
        return profile->Stop([](bool, const std::string&) {});
    }
    // All this comes before Stop, in case it answers at once: OnUploaded would ignore an answer
    // that found the item still in Collect, and the waiting text would cover the result.
    item->state = ProfileState::Uploading;
    SetLabel(item->button, "上传中");
    ShowOnConsole("正在上传，请稍候...");
    profile->Stop([weak = std::weak_ptr(item)](bool succ, const std::string& info) {
        if (const Item asked = weak.lock()) OnUploaded(*asked, succ, info);
    });
}

static void OnClickProfileBtn(const Item& item) {
    switch (item->state) {
        case ProfileState::None:
        case ProfileState::UploadFail:
            return StartProfile(*item);
        case ProfileState::Collect:
            return StopProfile(item);
        // Ignored, so that no new run starts while the last one's answer is due.
        case ProfileState::Uploading:
            return;
    }
}

static void AddItem(const ItemRow& row, const Object& itemTemplate, const Object& viewTemplate) {
    const Object button = engine::Instantiate(itemTemplate, Object(itemTemplate->Parent()));
    const Item item = std::make_shared<ProfileItem>(ProfileItem{row, button});
    // state.items is the lasting owner; the listener below has only a weak reference and does
    // nothing once the item is gone.
    state.items.push_back(item);
    if (const auto control = button->Get<Button>())
        control->onClick.own += EventAction([weak = std::weak_ptr(item)] {
            if (const Item clicked = weak.lock()) OnClickProfileBtn(clicked);
        });
    // Needs state.consoleText, which Open sets before it adds the rows.
    if (row.isSubView)
        WebGLProfiles::GetProfile(row.profileType)->SetView(viewTemplate, state.consoleText, button);
    ShowStartLabel(*item);
}

// ---- life ---------------------------------------------------------------------------------------

static void ConnectHost() {
    using Page = WebGLJSUtility;
    // platSetting is read without a test, so it must be set before Open is called.
    const auto& setting = *WebGLChannelAgent::platSetting;
    WebGLProfiles::SetReportUrl(setting.reportUrl, setting.reportGameId);
    WebGLProfiles::SetSystemBatteryAsyncAction(&WebGLDevice::GetSystemBatteryAsync);
    WebGLProfiles::SetPixelRatioAction(&WebGLChannelAgent::GetDevicePixelRatio,
                                       &WebGLChannelAgent::SetDevicePixelRatio);
    ProfileOf<WebGLLuaProfile>()->SetIsAutoLuaProfile(
        setting.autoLuaProfile, WebGLLuaConfuse::isReadLuaInAssetBundle, setting.autoLuaMemProfile);
    ProfileOf<WebGLFrameDebugProfile>()->SetFrameDebugAction(Page::WebJS_StartProfileFrameDebug,
                                                             Page::WebJS_StopProfileFrameDebug,
                                                             Page::WebJS_AddProfileFrameTag);
    ProfileOf<WebGLGLRenderInfoProfile>()->SetProfileGLRenderInfoAction(Page::WebJS_OpenProfileGLRenderInfo,
                                                                        Page::WebJS_StopProfileGLRenderInfo);
    ExecuteEvents::SetTrackClickActoin(ExecuteEvents::ClickAction(&WebGLAutomatedProfile::TrackClick));
}

void ProfileWindow::Open(const Object& root) {
    if (!root) return;
    WebGLProfiles::OpenProfile();
    state.isOpen = true;
    ConnectHost();
    root->SetActive(true);

    const Object backGround = root->FindChild("BackGround"), toggle = root->FindChild("Toggle");
    const Object itemTemplate = root->FindChild("BackGround/Panel/CommonBtn1");
    const Object viewTemplate = root->FindChild("BackGround/Panel/CommonBtn2");
    const Object reports = root->FindChild("BackGround/Panel/GenerateReportsBtn");
    const Object console = root->FindChild("BackGround/ConsoleTxt");
    // backGround needs no test of its own: itemTemplate is found only below it.
    if (!toggle || !itemTemplate || !viewTemplate || !reports || !console)
        return engine::LogError("[ProfileWindow] the panel lacks one of its objects");

    state.consoleText = console->Get<Text>();
    backGround->SetActive(false);
    if (const auto control = toggle->Get<Toggle>())
        control->onValueChanged.own += EventAction_bool([backGround](bool isOn) {
            if (backGround) backGround->SetActive(isOn);
        });
    WebGLGenerateReports::SetView(reports->Get<Button>(), state.consoleText);
    for (const ItemRow& row : Rows) AddItem(row, itemTemplate, viewTemplate);
    // The templates are hidden after the cloning, so that the buttons are copied from an active
    // object.
    itemTemplate->SetActive(false);
    viewTemplate->SetActive(false);
}

// Looked up at each call: the scripts may bring the function later, or never.
template <class R, class... A>
static std::function<R(A...)> ScriptFunction(const std::shared_ptr<LuaState>& luaState, const char* name) {
    // Holds the Lua state weakly, so a profiler can't keep a stopped one alive. If it is gone or
    // closed, or the call throws, the caller gets R(): false from isNeedComplete, an empty text
    // from getInfo. The name is kept as a bare pointer and must outlive the function, as the
    // literals in StartGame do.
    return [weak = std::weak_ptr(luaState), name](A... arguments) -> R {
        try {
            const auto alive = weak.lock();
            if (alive && !alive->IsClosed())
                return script::Invoke<R>(alive->GetFunction(name, false), arguments...);
        } catch (const std::exception& e) {
            engine::LogException(e.what());
        }
        return R();
    };
}

void ProfileWindow::StartGame(const std::shared_ptr<LuaState>& luaState) {
    if (!state.isOpen) return;
    // Set before the loop, because LuaProfile is among the rows that it starts.
    ProfileOf<WebGLLuaProfile>()->SetLuaAction(
        {.start = ScriptFunction<void, int32_t>(luaState, "StartLuaProfile"),
         .stop = ScriptFunction<std::string>(luaState, "StopLuaProfile"),
         .getInfo = ScriptFunction<std::string>(luaState, "GetLuaProfileInfo"),
         .isNeedComplete = ScriptFunction<bool>(luaState, "CheckProfileIsNeedComplete")});
    for (size_t i = 0; i < state.items.size(); ++i) {  // none are left if the scripts ask for a restart
        // A copy of the pointer, not a reference into the list: a start that leads to OnGameStop
        // empties state.items, and the item must outlast that.
        const Item item = state.items[i];
        if (!item->row.isAutoOpen) continue;
        StartProfile(*item);
        if (item->row.isSubView) StopProfile(item);  // its work has begun, its view stays closed
    }
}

void ProfileWindow::Update() {
    if (state.isOpen) WebGLProfiles::Update();
}

void ProfileWindow::OnGameStop() {
    if (!state.isOpen) return;
    // state is already blank when the profilers stop, so text meant for the console goes nowhere.
    // old keeps the items until the end of the method; after that, late upload answers find no
    // item and are dropped.
    auto old = std::exchange(state, {});
    WebGLProfiles::OnGameStop();
}
