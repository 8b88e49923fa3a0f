// Talks to the channel SDK of the page that hosts a web build: requests with callbacks, and its
// configuration.
#pragma once

#include <map>
#include <memory>
#include <string>

#include "core/JsonElement.h"
#include "core/Singleton.h"
#include "script/CallbackTypes.h"

class VellSDKManagerHandler final : public Kestrel::PersistentSingleton<VellSDKManagerHandler> {
    TYPED(VellSDKManagerHandler, engine::Component, "VellSDK.VellSDKManagerHandler")

    using CallbackTable = std::map<std::string, Callback_string>;

    void SetNavigaCallBack(const Callback_string& option);
    void PostFunMessage(const std::string& funName, const std::string& arg, const Callback_string& option);
    void copyToClipboard(const std::string& txt, const Callback_string& option);
    std::string GetSdkConfigJsonStr() const;
    std::shared_ptr<Json::Analysis::JsonObject> GetSdkConfig();  // null when there is none
    void GetVellCallbackResult(const std::string& msg);          // the page's answer
    static std::string GetCallbackId(const CallbackTable& dict);

    // Only a page could do these.
    void SetQueryData(const std::string& /*str*/) {}
    void OpenWebView(const std::string& /*url*/) {}
    void SetCrashReportMsg(const std::string& /*msg*/) {}

    CallbackTable VellCallbackResultList;  // by callback id; outlives a restart

private:
    void Register(const std::string& id, const Callback_string& option);

    std::shared_ptr<Json::Analysis::JsonObject> sdkConfig;
};
