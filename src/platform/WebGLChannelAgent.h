// Tells the client which platform and channel it serves, and whom to ask for its configuration.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/Typed.h"
#include "platform/WebGLPlatSetting.h"
#include "script/CallbackTypes.h"

namespace Json::Analysis {
class JsonArray;
class JsonObject;
}  // namespace Json::Analysis

class WebGLChannelAgent final : public base::Typed {
    TYPED(WebGLChannelAgent, base::Typed, "WebGLChannelAgent")

    static void Initialize();

    // All false without a settings record.
    static bool IsWeb();
    static bool IsWeixin();
    static bool IsHwQuick();
    static bool IsByteGame();
    static bool IsOPPO();
    static bool IsVIVO();
    static bool IsXIAOMI();
    static bool IsMgc();
    static bool IsAlipay();
    static bool IsApp();
    static bool NeedSDK();  // a channel SDK is present

    static std::string GetChannelID();  // the query answer's, once there is one
    static std::vector<std::string> GetQueryUrls();
    static std::string GetAuditQueryUrl();  // "" when there is none
    static std::vector<std::string> GetQueryUrlArray(bool getAudit);
    static std::vector<std::string> GetInitUrls(bool getAudit);
    static std::string QueryUrlFormat(const std::string& initUrl);
    static void SaveFallbackUrl(const std::shared_ptr<Json::Analysis::JsonArray>& fallbackUrlData);
    static std::string GetFallbackUrlSaveKey();
    static std::string GetPkg();
    static std::string GetSdkConfigData();
    static std::string GetOSStr() { return "android"; }
    static std::string GetUserDataPath();

    static void SetTargetFramerate(int32_t fps);
    static float GetDevicePixelRatio();
    static void SetDevicePixelRatio(float pixelRatio);
    static float GetDefaultPixelRatio();
    static void SetDiskCacheMode(int32_t cacheMode, float cacheInterval, int32_t cacheCount,
                                 int32_t maxCountPerFrame);
    static bool IsOpenProfile();

    // Login through the host page's SDK.
    static void Login(const std::string& userInfoJson);
    static void Logout(const std::string& userInfo);
    static void OnNavigaCallBack(const std::string& infoStr);
    static void OnLogin(const std::string& loginInfo);
    static void OnLogin2(const std::string& loginInfo);
    static void OnLogout(const std::string& logoutInfo);
    static void OnOtherCallback(const std::vector<std::string>& infos);

    // The query's answer, null until there is one; root/ fills it in.
    static inline std::shared_ptr<Json::Analysis::JsonObject> (*getQueryContentTab)() = [] {
        return std::shared_ptr<Json::Analysis::JsonObject>();
    };

    static inline engine::Ref<WebGLPlatSetting> platSetting;  // null until Initialize found it
    // Set by the scripts; they outlive a restart.
    static inline Callback_string LoginEvent, LoginEvent2, LogoutEvent;
    static inline Callback_strings FromJSCallbackEvent;
};
