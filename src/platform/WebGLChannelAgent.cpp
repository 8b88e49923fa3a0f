/*
 * Tells the game which channel it runs on, builds the addresses of the start-up query and passes
 * the page's login events to the scripts. Nearly all of it rests on platSetting, so Initialize
 * must come first: before it, every platform test and NeedSDK answer false. The query's answer
 * feeds back into later calls, as it may name another channel and supply fallback addresses, which
 * are saved for the next start. Login and Logout get their results through OnNavigaCallBack when
 * there is an SDK, and answer at once otherwise.
 */
#include "platform/WebGLChannelAgent.h"

#include <algorithm>

#include "base/Format.h"
#include "core/JsonElement.h"
#include "core/JsonUtil.h"
#include "core/StringUtil.h"
#include "core/SystemInfos.h"
#include "engine/Engine.h"
#include "engine/Resources.h"
#include "platform/ChannelAgent.h"
#include "platform/DeviceTool.h"
#include "platform/VellSDKManagerHandler.h"
#include "platform/WebGLJSUtility.h"
#include "platform/WebGLPlayerPrefs.h"

using Kestrel::ChannelAgent;
using QelEngine::SystemInfos;

// Only the first part of the key: the channel's id is appended, so each channel has its own list.
static constexpr const char* FallbackUrlSaveKey = "WebGLChannelAgent_QueryFallbackUrls";
static constexpr const char* PixelRatioKey = "QualityData.default_pixel_ratio";

static bool IsPlatform(WebGLPlatType type) {
    const auto& setting = WebGLChannelAgent::platSetting;
    return setting && setting->platType == type;
}

// The scripts' callbacks outlive a restart, but not the engine.
static void LetGo() {
    WebGLChannelAgent::LoginEvent = WebGLChannelAgent::LoginEvent2 = WebGLChannelAgent::LogoutEvent = {};
    WebGLChannelAgent::FromJSCallbackEvent = {};
}

void WebGLChannelAgent::Initialize() {
    // Must be asked before the load below. On a restart the setting is still there, so LetGo isn't
    // added a second time.
    if (!platSetting) engine::Current().onQuit.push_back(LetGo);
    platSetting = engine::Current().resources->Load<WebGLPlatSetting>("WebGLPlatSetting");
    if (!platSetting) {
        engine::LogError("[WebGLChannelAgent] Error! 没有找到WebGLPlatSetting");
        return;
    }
    // Comes after the load, since SetNavigaCallBack asks NeedSDK and would register nothing
    // without the setting.
    VellSDKManagerHandler::Instance()->SetNavigaCallBack(Callback_string(&OnNavigaCallBack));
    // A query address in a private network marks the game as running inside it. Nothing here sets
    // the flag back.
    if (platSetting->queryUrl.starts_with("http://192.168")) {
        engine::LogError("[WebGLChannelAgent] 注意：当前处于内网");
        SystemInfos::s_isInsideNetWork = true;
    }
}

bool WebGLChannelAgent::IsWeb() { return IsPlatform(WebGLPlatType::Web); }
bool WebGLChannelAgent::IsWeixin() { return IsPlatform(WebGLPlatType::Weixin); }
bool WebGLChannelAgent::IsHwQuick() { return IsPlatform(WebGLPlatType::HwQuick); }
bool WebGLChannelAgent::IsByteGame() { return IsPlatform(WebGLPlatType::ByteGame); }
bool WebGLChannelAgent::IsOPPO() { return IsPlatform(WebGLPlatType::OPPO); }
bool WebGLChannelAgent::IsVIVO() { return IsPlatform(WebGLPlatType::VIVO); }
bool WebGLChannelAgent::IsXIAOMI() { return IsPlatform(WebGLPlatType::XIAOMI); }
bool WebGLChannelAgent::IsMgc() { return IsPlatform(WebGLPlatType::MGC); }
bool WebGLChannelAgent::IsAlipay() { return IsPlatform(WebGLPlatType::Alipay); }
bool WebGLChannelAgent::IsApp() {
    return IsPlatform(WebGLPlatType::Android) || IsPlatform(WebGLPlatType::IOS) ||
           IsPlatform(WebGLPlatType::Windows);
}
// Also false without a setting, so callers then take the way without an SDK.
bool WebGLChannelAgent::NeedSDK() { return platSetting && platSetting->needSDK; }

// As far as the build knows it.
static std::string GetOwnChannelID() {
    if (WebGLChannelAgent::NeedSDK()) return ChannelAgent::GetChannelID();
    return WebGLChannelAgent::platSetting ? WebGLChannelAgent::platSetting->channelId : "";
}

std::string WebGLChannelAgent::GetChannelID() {
    // The query's answer goes before the build's own id, which is used if the answer has none or
    // an empty one. The result can therefore change during a run, and with it the key of the
    // fallback addresses.
    if (auto answer = getQueryContentTab())
        if (auto id = answer->GetValue({"param_list", "channel_id"}); id && !id->ToString().empty())
            return id->ToString();
    return GetOwnChannelID();
}

std::vector<std::string> WebGLChannelAgent::GetQueryUrls() { return GetQueryUrlArray(false); }

std::string WebGLChannelAgent::GetAuditQueryUrl() {
    auto urls = GetQueryUrlArray(true);
    // The first template wins, and as saved addresses come first, a saved one goes before the
    // built-in one. Without a template the result is empty.
    return urls.empty() ? "" : urls.front();
}

std::vector<std::string> WebGLChannelAgent::GetQueryUrlArray(bool getAudit) {
    auto urls = GetInitUrls(getAudit);
    for (std::string& url : urls) url = QueryUrlFormat(url);
    return urls;
}

// What an earlier answer named comes first. A question mark marks a template for the audit query.
std::vector<std::string> WebGLChannelAgent::GetInitUrls(bool getAudit) {
    // Joins the saved and the built-in addresses into one comma-separated text, then keeps those
    // of the wanted kind. With "a,b?x" saved and "c" built in, the text is "a,b?x,c": the ordinary
    // query gets a and c, the audit query b?x.
    std::string all = WebGLPlayerPrefs::GetString(GetFallbackUrlSaveKey(), "");
    if (!all.empty()) all += ',';
    all += NeedSDK() ? ChannelAgent::GetInitUrl() : platSetting ? platSetting->queryUrl : "";

    std::vector<std::string> urls;
    for (size_t begin = 0; begin <= all.size();) {
        // After the last comma find gives npos, which is cut down to the text's end. The next
        // begin then lies past the end and the loop stops.
        size_t end = std::min(all.find(',', begin), all.size());
        std::string url = all.substr(begin, end - begin);
        if ((url.find('?') != url.npos) == getAudit) urls.push_back(std::move(url));
        begin = end + 1;
    }
    return urls;
}

std::string WebGLChannelAgent::QueryUrlFormat(const std::string& initUrl) {
    std::string channel = GetChannelID(), package = GetPkg(), data = GetSdkConfigData(),
                device = Kestrel::DeviceTool::GetDeviceID();
    // An address without a question mark gets the fixed list of parameters appended; any other is
    // a template whose marks are filled in below.
    if (initUrl.find('?') == initUrl.npos)
        return base::Format("{0}?os={1}&plat={2}&pkg={3}&data={4}&device={5}", initUrl, GetOSStr(), channel,
                            package, data, device);
    std::string url = initUrl;
    // Marks with no value here, asset and speed, are replaced by nothing, so that no braces stay
    // in the address. With channel 7, "q?p={{plat}}&s={{speed}}" becomes "q?p=7&s=".
    for (const auto& [mark, value] :
         std::initializer_list<std::pair<const char*, std::string>>{{"{{plat}}", channel},
                                                                    {"{{pkg}}", package},
                                                                    {"{{asset}}", ""},
                                                                    {"{{device}}", device},
                                                                    {"{{os}}", GetOSStr()},
                                                                    {"{{speed}}", ""},
                                                                    {"{{data}}", data}})
        url = base::ReplaceAll(std::move(url), mark, value);
    return url;
}

void WebGLChannelAgent::SaveFallbackUrl(const std::shared_ptr<Json::Analysis::JsonArray>& fallbackUrlData) {
    // No list leaves the saved addresses as they are, while an empty list overwrites them with an
    // empty text.
    if (!fallbackUrlData) return;
    std::string all;
    // The comma is where GetInitUrls splits the text again, so an address must not contain one.
    for (size_t i = 0; i < fallbackUrlData->Count(); ++i) {
        if (i) all += ',';
        all += (*fallbackUrlData)[i]->ToString();
    }
    // Takes out every backslash, such as those JSON allows before a slash.
    std::erase(all, '\\');
    // The answer may have named another channel; the next start asks before it knows that.
    for (const std::string& key : {GetFallbackUrlSaveKey(), FallbackUrlSaveKey + GetOwnChannelID()})
        WebGLPlayerPrefs::SetString(key, all);
}

// Depends on the channel known at the moment of the call, so the key may differ before and after
// the query's answer.
std::string WebGLChannelAgent::GetFallbackUrlSaveKey() { return FallbackUrlSaveKey + GetChannelID(); }

// What goes out as pkg is the app's version, or nothing without an SDK.
std::string WebGLChannelAgent::GetPkg() { return NeedSDK() ? engine::Current().device.appVersion : ""; }

std::string WebGLChannelAgent::GetSdkConfigData() {
    return NeedSDK() ? StringUtil::ToBase64Str(ChannelAgent::GetInitData()) : "";
}

std::string WebGLChannelAgent::GetUserDataPath() { return engine::Current().folders.persistent.string(); }

void WebGLChannelAgent::SetTargetFramerate(int32_t fps) {
    engine::LogInfo(base::Format("[WebGLChannelAgent] SetTargetFramerate {0}", fps));
    // On Weixin the engine's frame rate stays as it is, and the wish is only logged.
    if (!IsWeixin()) engine::Current().device.targetFrameRate = fps;
}

float WebGLChannelAgent::GetDevicePixelRatio() { return WebGLJSUtility::WebJS_GetDevicePixelRatio(); }

void WebGLChannelAgent::SetDevicePixelRatio(float pixelRatio) {
    engine::LogInfo(base::Format("[WebGLChannelAgent] SetDevicePixelRatio {0}", pixelRatio));
    // Only noted for those who read SystemInfos; nothing is changed on the device here.
    SystemInfos::s_devicePixelRatio = pixelRatio;
}

float WebGLChannelAgent::GetDefaultPixelRatio() {
    // Once a value other than 0 has been read it holds for the whole process, and later changes of
    // the stored one aren't seen. A stored 0 is read anew with each call.
    static float defaultPixelRatio = 0;  // 0: not read yet
    if (defaultPixelRatio != 0) return defaultPixelRatio;
    if (WebGLPlayerPrefs::HasKey(PixelRatioKey))
        defaultPixelRatio = WebGLPlayerPrefs::GetFloat(PixelRatioKey, 0);
    else
        WebGLPlayerPrefs::SetFloat(PixelRatioKey, 0);
    // The first call ever finds no key, stores a 0 under it and returns 0.
    return defaultPixelRatio;
}

void WebGLChannelAgent::SetDiskCacheMode(int32_t cacheMode, float cacheInterval, int32_t cacheCount,
                                         int32_t maxCountPerFrame) {
    // The mode is only logged; nothing here acts on it.
    engine::LogInfo(base::Format(
        "[WebGLChannelAgent] SetDiskCacheMode {0}, cacheInterval:{1}, cacheCount:{2}, maxCountPerFrame:{3}",
        cacheMode, cacheInterval, cacheCount, maxCountPerFrame));
}

bool WebGLChannelAgent::IsOpenProfile() {
    // Either the build's setting or the stored switch is enough, so a player's device can turn
    // profiling on for a build that has it off.
    return (platSetting && platSetting->useProfile) || WebGLPlayerPrefs::GetInt("openprofile_px19", 0) == 1;
}

void WebGLChannelAgent::Login(const std::string& userInfoJson) {
    if (NeedSDK())
        VellSDKManagerHandler::Instance()->PostFunMessage("call_login", userInfoJson, {});
    else
        LoginEvent(R"({error: "Interface is invalid at editor mode"})");
}

void WebGLChannelAgent::Logout(const std::string& userInfo) {
    if (NeedSDK())
        VellSDKManagerHandler::Instance()->PostFunMessage("call_logout", userInfo, {});
    else
        LogoutEvent("");
}

// What follows the callback's name may be a login's secrets, so the log gets the name only.
void WebGLChannelAgent::OnNavigaCallBack(const std::string& infoStr) {
    // The page's message is a list of texts, first the name and then the result: ["LoginCallBack",
    // "x"] calls OnLogin with "x". Names must match exactly, including the small first letter of
    // the last one.
    static constexpr struct {
        std::string_view name;
        void (*call)(const std::string&);
    } Targets[] = {{"LoginCallBack", &OnLogin}, {"LoginCallBack2", &OnLogin2}, {"logoutCallBack", &OnLogout}};

    std::vector<std::string> infos;
    try {
        // If this throws, the list stays empty, so a broken message and an empty list end in the
        // same error below.
        infos = JsonUtil::FromJson<std::vector<std::string>>(infoStr);
    } catch (const std::exception&) {  // its text would quote the message
    }
    if (infos.empty()) return engine::LogError("[WebGLChannelAgent] OnNavigaCallBack: not a list of texts");
    const std::string& name = infos.front();
    engine::LogInfo(base::Format("SDK OnNavigaCallBack:{0}", name));
    for (const auto& target : Targets) {
        if (target.name != name) continue;
        // A known name gets the second text only, and further ones are ignored. Without a result
        // it is logged and goes no further, not even to FromJSCallbackEvent.
        if (infos.size() > 1)
            target.call(infos[1]);
        else
            engine::LogError(
                base::Format("[WebGLChannelAgent] OnNavigaCallBack: {0} without a result", name));
        return;
    }
    // An unknown name isn't an error: the whole list, name included, goes to the scripts to sort
    // out.
    OnOtherCallback(infos);
}

void WebGLChannelAgent::OnLogin(const std::string& loginInfo) { LoginEvent(loginInfo); }
void WebGLChannelAgent::OnLogin2(const std::string& loginInfo) { LoginEvent2(loginInfo); }
void WebGLChannelAgent::OnLogout(const std::string& logoutInfo) { LogoutEvent(logoutInfo); }
void WebGLChannelAgent::OnOtherCallback(const std::vector<std::string>& infos) { FromJSCallbackEvent(infos); }
