/*
 * Keeps the callbacks of requests in a table by id and calls them when the page answers.
 * GetVellCallbackResult takes a JSON record whose callbackId finds the entry, whose type decides
 * if the entry is called and kept, and whose res is handed to it. The channel's configuration is a
 * separate matter: it is parsed from the plat setting when first asked for and then kept.
 */
#include "platform/VellSDKManagerHandler.h"

#include <nlohmann/json.hpp>
#include <random>

#include "base/Format.h"
#include "core/JsonConvert.h"
#include "platform/WebGLChannelAgent.h"

void VellSDKManagerHandler::SetNavigaCallBack(const Callback_string& option) {
    // A fixed id, unlike the fresh ones of PostFunMessage, so the page can call it without a
    // request before.
    if (WebGLChannelAgent::NeedSDK()) Register("navigaCallBack", option);
}

void VellSDKManagerHandler::PostFunMessage(const std::string& /*funName*/, const std::string& /*arg*/,
                                           const Callback_string& option) {
    if (WebGLChannelAgent::NeedSDK()) Register(GetCallbackId(VellCallbackResultList), option);
}

void VellSDKManagerHandler::copyToClipboard(const std::string& /*txt*/, const Callback_string& option) {
    Register("JS_Vell_CopyToClipboard", option);
}

// The first callback keeps its id, unless it belonged to scripts that have ended.
void VellSDKManagerHandler::Register(const std::string& id, const Callback_string& option) {
    // An empty callback takes up no entry, so a request without one leaves the table as it is.
    if (!option) return;
    Callback_string& entry = VellCallbackResultList[id];
    // The sum comes out empty for a new id or when the old callback's scripts have ended, and only
    // then does the new one take the place. A second copyToClipboard before the first is answered
    // thus leaves the first callback in the table.
    Callback_string living = entry + Callback_string();
    entry = living ? living : option;
}

// Joins the table's size and a random fraction: with three entries an id may be 3.25. If that is
// taken, it tries again with the next whole number and a new fraction.
std::string VellSDKManagerHandler::GetCallbackId(const CallbackTable& dict) {
    std::uniform_real_distribution<float> fraction;
    for (size_t n = dict.size();; ++n) {
        std::string id = base::Format("{0}", float(n) + fraction(engine::Current().random));
        if (!dict.contains(id)) return id;
    }
}

void VellSDKManagerHandler::GetVellCallbackResult(const std::string& msg) {
    if (!WebGLChannelAgent::NeedSDK() || msg.empty()) return;
    // With exceptions turned off, a broken text gives a discarded value, which the check for an
    // object below catches.
    auto answer = nlohmann::json::parse(msg, nullptr, false);
    auto text = [&](const char* field) {
        // A field that is missing or no text reads as empty instead of throwing.
        auto found = answer.find(field);
        return found != answer.end() && found->is_string() ? found->get<std::string>() : std::string();
    };
    if (!answer.is_object()) {
        engine::LogError("[VellSDKManagerHandler] GetVellCallbackResult: not an answer record");
        return;
    }
    auto entry = VellCallbackResultList.find(text("callbackId"));
    if (entry == VellCallbackResultList.end()) return;
    // Copied before the erase, which would destroy it. The callback may also change the table
    // while it runs, for instance by a new request.
    Callback_string callback = entry->second;
    std::string type = text("type");
    if (type != "complete") VellCallbackResultList.erase(entry);  // "complete": more answers follow
    // "delete" drops the entry without a call, "complete" calls and keeps it, and any other type,
    // also a missing one, drops it and calls it once.
    if (type != "delete") callback(text("res"));
}

std::string VellSDKManagerHandler::GetSdkConfigJsonStr() const {
    const auto& setting = WebGLChannelAgent::platSetting;
    return setting ? setting->sdkConfig : "";
}

std::shared_ptr<Json::Analysis::JsonObject> VellSDKManagerHandler::GetSdkConfig() {
    // Only a successful parse is kept. After a failure the field is still null, so the next call
    // reads the text again.
    if (sdkConfig) return sdkConfig;
    std::string text = GetSdkConfigJsonStr();
    if (text.empty()) {
        engine::LogError(
            base::Format("[VellSDKManagerHandler] 获取到的Json为空，请检查{0}:{1}:{2}", false, true, text));
        return nullptr;
    }
    engine::Guarded([&] {
        // The cast gives null if the text's top level is something other than an object.
        sdkConfig = std::dynamic_pointer_cast<Json::Analysis::JsonObject>(
            Json::Analysis::JsonConvert::AnalysisJson(text));
    });
    return sdkConfig;
}
