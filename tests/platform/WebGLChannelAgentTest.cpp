/*
 * Follows a channel's data from the packaged settings to the addresses that are queried, and page
 * answers from their JSON text to the script callbacks. Settings, stored fallback addresses and
 * event callbacks are static, so the tests set what they depend on and clear callbacks that point
 * at locals. The second half covers the SDK handler, which keeps waiting callbacks in a table by
 * id and decides by the type of an answer whether an entry stays.
 */
#include "platform/WebGLChannelAgent.h"

#include <gmock/gmock.h>

#include "core/JsonConvert.h"
#include "core/SystemInfos.h"
#include "platform/PlatformWorld.h"
#include "platform/VellSDKManagerHandler.h"
#include "platform/WebGLPlayerPrefs.h"

using testing::ElementsAre;

namespace {

class WebGLChannelAgentTest : public test::PlatformWorld {
protected:
    // Text that parses to something other than an array ends up as a null pointer here, which
    // SaveFallbackUrl takes as "change nothing" and not as an empty list.
    void SaveFallbacks(const std::string& json) {
        WebGLChannelAgent::SaveFallbackUrl(std::dynamic_pointer_cast<Json::Analysis::JsonArray>(
            Json::Analysis::JsonConvert::AnalysisJson(json)));
    }
};

TEST_F(WebGLChannelAgentTest, ReadsThePackagedSettings) {
    QelEngine::SystemInfos::s_isInsideNetWork = false;
    // With neither a setting nor a packaged file, Initialize logs an error and the getters fall
    // back to false and empty text.
    WebGLChannelAgent::platSetting = nullptr;
    WebGLChannelAgent::Initialize();
    EXPECT_TRUE(world.Logged("[error] [WebGLChannelAgent] Error! 没有找到WebGLPlatSetting"));
    EXPECT_FALSE(WebGLChannelAgent::IsWeb());
    EXPECT_FALSE(WebGLChannelAgent::IsApp());
    EXPECT_EQ(WebGLChannelAgent::GetChannelID(), "");

    // The packaged file supplies platType 2, which shows as Android below, and a queryUrl on a
    // private network. The inside-network flag was cleared at the start, so Initialize must have
    // raised it. The SDK handler object exists even though needSDK is false.
    world.folder.Write("packaged/resources/WebGLPlatSetting.json", R"({"type":"WebGLPlatSetting","platType":2,
        "queryUrl":"http://192.168.3.4/q","channelId":"px","needSDK":false,"isUseWebGL2":true})");
    WebGLChannelAgent::Initialize();
    EXPECT_TRUE(WebGLChannelAgent::IsApp());
    EXPECT_TRUE(QelEngine::SystemInfos::s_isInsideNetWork);
    EXPECT_TRUE(engine.Find("VellSDKManagerHandler"));
    EXPECT_EQ(
        WebGLChannelAgent::platSetting->GetInfo(),
        "querUrl=http://192.168.3.4/q, channelId=px, platType=Android, needSdk = False, isWebGL2 = True");
}

TEST_F(WebGLChannelAgentTest, AsksStoredAddressesFirst) {
    setting->channelId = "ch";
    // A comma separates the normal address from the one for audits. The second is a template: both
    // {{plat}} marks are filled, and {{speed}}, which has no value here, becomes empty text.
    setting->queryUrl = "http://a/q,http://b/x?p={{plat}}&d={{device}}&o={{os}}&s={{speed}}&again={{plat}}";
    SaveFallbacks(R"(["http:\/\/f1\/q","http:\/\/f2\/q"])");
    // Stored addresses come first and the setting's own follows. The audit address is left out,
    // and the same parameters are added to the three others.
    EXPECT_THAT(WebGLChannelAgent::GetQueryUrls(),
                ElementsAre("http://f1/q?os=android&plat=ch&pkg=&data=&device=device-7",
                            "http://f2/q?os=android&plat=ch&pkg=&data=&device=device-7",
                            "http://a/q?os=android&plat=ch&pkg=&data=&device=device-7"));
    EXPECT_EQ(WebGLChannelAgent::GetAuditQueryUrl(), "http://b/x?p=ch&d=device-7&o=android&s=&again=ch");

    // The trailing comma leaves an empty second part. GetInitUrls(false) keeps it as a last empty
    // entry, and GetAuditQueryUrl returns it.
    setting->queryUrl = "http://a/q,";
    WebGLChannelAgent::SaveFallbackUrl(nullptr);  // leaves them as they are
    EXPECT_THAT(WebGLChannelAgent::GetInitUrls(false),
                ElementsAre("http://f1/q", "http://f2/q", "http://a/q", ""));
    // An empty array does clear the stored addresses, unlike the null pointer above.
    SaveFallbacks("[]");
    EXPECT_THAT(WebGLChannelAgent::GetInitUrls(false), ElementsAre("http://a/q", ""));
    EXPECT_EQ(WebGLChannelAgent::GetAuditQueryUrl(), "");
}

// The answer that brings them may name another channel, which the next start doesn't know when it asks.
TEST_F(WebGLChannelAgentTest, TheNextStartFindsTheStoredAddresses) {
    setting->channelId = "ch";
    setting->queryUrl = "http://a/q";
    // While this stands in, the query answer names channel "other" and the setting says "ch". The
    // exchange keeps the previous function, which is static and has to be put back.
    const auto before = std::exchange(WebGLChannelAgent::getQueryContentTab, [] {
        return std::dynamic_pointer_cast<Json::Analysis::JsonObject>(
            Json::Analysis::JsonConvert::AnalysisJson(R"({"param_list":{"channel_id":"other"}})"));
    });
    SaveFallbacks(R"(["http://f/q"])");
    EXPECT_THAT(WebGLChannelAgent::GetInitUrls(false), ElementsAre("http://f/q", "http://a/q"));
    WebGLChannelAgent::getQueryContentTab = before;
    // Addresses filed under the answer's channel would be lost here, as "other" is no longer
    // known.
    EXPECT_THAT(WebGLChannelAgent::GetInitUrls(false), ElementsAre("http://f/q", "http://a/q"));
}

TEST_F(WebGLChannelAgentTest, AChannelSdkNamesChannelAndAddress) {
    // Builds a Java method that ignores its arguments and returns a fixed text.
    auto answer = [](const char* text) { return [=](const auto&) { return std::string(text); }; };
    java.channelAgent->methods["getChannelID"] = answer("sdk");
    java.channelAgent->methods["getInitUrl"] = answer("http://s/q");
    java.channelAgent->methods["getInitData"] = answer("ab");
    // This switch makes the Java answers count: channel and address come from the SDK, not from
    // the setting. The init data "ab" travels as Base64, YWI=, and pkg carries the app version.
    setting->needSDK = true;
    engine.device.appVersion = "3.1";
    EXPECT_THAT(WebGLChannelAgent::GetQueryUrls(),
                ElementsAre("http://s/q?os=android&plat=sdk&pkg=3.1&data=YWI=&device=device-7"));
}

TEST_F(WebGLChannelAgentTest, PageAnswersReachTheScriptsButNotTheLog) {
    std::vector<std::string> heard;
    auto note = [&](const char* name) {
        return Callback_string([&heard, name](const std::string& text) { heard.push_back(name + text); });
    };
    WebGLChannelAgent::LoginEvent = note("login:");
    WebGLChannelAgent::LoginEvent2 = note("login2:");
    WebGLChannelAgent::LogoutEvent = note("logout:");
    WebGLChannelAgent::FromJSCallbackEvent = [&](const std::vector<std::string>& all) {
        heard.push_back("other:" + all.front());
    };
    // Names are matched by case: "logoutCallBack" reaches LogoutEvent, but "LogoutCallBack" is
    // unknown and goes to the general event, which gets the whole list.
    for (const char* name : {"LoginCallBack", "LoginCallBack2", "logoutCallBack", "LogoutCallBack"})
        WebGLChannelAgent::OnNavigaCallBack("[\"" + std::string(name) + "\",\"token\"]");
    EXPECT_THAT(heard, ElementsAre("login:token", "login2:token", "logout:token", "other:LogoutCallBack"));

    // In turn: no JSON, no array, an empty array, a first entry that isn't text, and a name
    // without its value. They leave five error lines and call nobody.
    for (const char* bad : {"token", "{}", "[]", "[1]", "[\"LoginCallBack\"]"})
        WebGLChannelAgent::OnNavigaCallBack(bad);
    EXPECT_EQ(heard.size(), 4u);
    EXPECT_EQ(world.CountLogged("[error]"), 5);
    EXPECT_TRUE(world.Logged("SDK OnNavigaCallBack:LoginCallBack"));
    // The first bad answer is itself "token", so an error line may not quote the text it failed
    // on.
    EXPECT_FALSE(world.Logged("token"));

    heard.clear();
    WebGLChannelAgent::Login("user");  // no SDK here
    WebGLChannelAgent::Logout("user");
    // Without an SDK both calls answer at once through the events, login with an error text and
    // logout with an empty one.
    EXPECT_THAT(heard, ElementsAre("login:{error: \"Interface is invalid at editor mode\"}", "logout:"));

    // The callbacks hold a reference to the local list and would outlive it. With them gone, Login
    // finds no listener and the list stays at two.
    WebGLChannelAgent::LoginEvent = WebGLChannelAgent::LoginEvent2 = WebGLChannelAgent::LogoutEvent = {};
    WebGLChannelAgent::FromJSCallbackEvent = {};
    WebGLChannelAgent::Login("user");
    EXPECT_EQ(heard.size(), 2u);
}

TEST_F(WebGLChannelAgentTest, RemembersTheDefaultPixelRatio) {
    // The first read finds nothing, returns 0 and creates the key. Later reads take what is stored
    // there.
    EXPECT_EQ(WebGLChannelAgent::GetDefaultPixelRatio(), 0);
    EXPECT_TRUE(WebGLPlayerPrefs::HasKey("QualityData.default_pixel_ratio"));
    WebGLPlayerPrefs::SetFloat("QualityData.default_pixel_ratio", 1.5f);
    EXPECT_EQ(WebGLChannelAgent::GetDefaultPixelRatio(), 1.5f);
}

TEST_F(WebGLChannelAgentTest, ProfilesBySettingOrPreference) {
    EXPECT_FALSE(WebGLChannelAgent::IsOpenProfile());
    // The preference is enough by itself, and the earlier false isn't remembered.
    WebGLPlayerPrefs::SetInt("openprofile_px19", 1);
    EXPECT_TRUE(WebGLChannelAgent::IsOpenProfile());
}

class WebSdkTest : public test::PlatformWorld {
protected:
    engine::Ref<VellSDKManagerHandler> handler = VellSDKManagerHandler::Instance();
    int heard = 0;
    // Counts only deliveries whose text is "ok", so a callback with other content wouldn't pass
    // for an answer.
    Callback_string count = Callback_string([this](const std::string& result) { heard += result == "ok"; });
    // The record is put together without escaping, so id and type must not contain quotes.
    void Answer(const std::string& id, const std::string& type) {
        handler->GetVellCallbackResult(R"({"callbackId":")" + id + R"(","type":")" + type +
                                       R"(","res":"ok"})");
    }
};

TEST_F(WebSdkTest, OnlyAChannelSdkTakesRequests) {
    // needSDK is off, so these two calls leave no waiting callback. Copying to the clipboard works
    // regardless and waits under a fixed id.
    handler->SetNavigaCallBack(count);
    handler->PostFunMessage("f", "", count);
    EXPECT_TRUE(handler->VellCallbackResultList.empty());
    handler->copyToClipboard("text", count);
    EXPECT_TRUE(handler->VellCallbackResultList.contains("JS_Vell_CopyToClipboard"));
}

TEST_F(WebSdkTest, AnswersEndTheirCallbackUnlessMoreFollow) {
    setting->needSDK = true;
    handler->PostFunMessage("f", "", count);
    handler->PostFunMessage("f", "", count);
    // Two posts of the same name get separate entries; one without a callback gets none, hence two
    // entries for three posts.
    handler->PostFunMessage("f", "", {});
    ASSERT_EQ(handler->VellCallbackResultList.size(), 2u);
    std::string first = handler->VellCallbackResultList.begin()->first,
                second = handler->VellCallbackResultList.rbegin()->first;
    // "complete" delivers and keeps the entry, so two of them count 2. "done" delivers once more
    // and removes it, so the "complete" after it changes nothing and the count stays 3.
    Answer(first, "complete");
    Answer(first, "complete");
    EXPECT_EQ(heard, 2);
    Answer(first, "done");
    Answer(first, "complete");
    EXPECT_EQ(heard, 3);
    // "delete" removes the entry without calling it, and the later answer finds nobody.
    Answer(second, "delete");
    Answer(second, "complete");
    EXPECT_EQ(heard, 3);
    handler->GetVellCallbackResult("broken");
    EXPECT_TRUE(world.Logged("not an answer record"));
}

TEST_F(WebSdkTest, ConfigurationIsASetting) {
    auto config = handler->GetSdkConfig();
    ASSERT_TRUE(config);
    EXPECT_EQ(config->GetValue({"pkg"})->ToString(), "1.0");
    // The same object comes back, so the text is parsed once per handler.
    EXPECT_EQ(handler->GetSdkConfig(), config);

    // The parsed configuration lives with the handler. Changed text is seen only by a new one, and
    // the old reference must be replaced after the destruction.
    engine::DestroyImmediate(&handler->Owner());
    handler = VellSDKManagerHandler::Instance();
    setting->sdkConfig = "{broken";
    EXPECT_FALSE(handler->GetSdkConfig());
    setting->sdkConfig = "";
    EXPECT_FALSE(handler->GetSdkConfig());
    EXPECT_TRUE(world.Logged("获取到的Json为空，请检查False:True:"));
}

}  // namespace
