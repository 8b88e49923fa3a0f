/*
 * Runs a test client frame by frame against a local update server and checks which requests a
 * start makes, what ends up in the client's folder, what is logged and what the loading screen
 * shows. Tests set up the server's answers or the stored copies, call Restart(), step the client
 * until it plays or fails, and then look at the traces. Server, folder, preferences and log live
 * as long as the fixture, so each Restart() meets what the starts before it left behind. Later
 * sections cover servers that fail, the query's answer and the decoding of scrambled text.
 */
#include "root/WebGLLoader.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/Base64.h"
#include "base/ByteReader.h"
#include "content/ArchiveWriter.h"
#include "core/StringUtil.h"
#include "delivery/DecodeUtility.h"
#include "delivery/OpenPack.h"
#include "delivery/WebGLBundleCache.h"
#include "delivery/WebGLUpdateUrl.h"
#include "diagnostics/ReportMgr.h"
#include "engine/Preferences.h"
#include "support/Packs.h"
#include "support/ScriptState.h"
#include "support/TestClient.h"
#include "ui/controls/Button.h"
#include "ui/controls/Slider.h"
#include "ui/graphics/RawImage.h"
#include "ui/text/Text.h"

using namespace QelEngine::WebGL;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::IsEmpty;

namespace loader_test {

// Each test gets a new client with its own server. The start-up script does nothing but log one
// sentence, so counting that sentence in the log tells how often the scripts were really run.
class LoaderTest : public testing::Test {
protected:
    LoaderTest() : client("print_log('the scripts run')"), server(client.server) {}

    // What the server was asked for since the last call, step reports aside.
    std::vector<std::string> Asked() {
        std::vector<std::string> paths;
        const auto calls = server.Calls();
        // The position moves past POST calls too, so a call whose result is thrown away is enough
        // to make the next one report only what comes after it.
        for (; seen < calls.size(); ++seen)
            if (calls[seen].method == "GET")
                paths.push_back(calls[seen].target.substr(0, calls[seen].target.find('?')));
        // Everything from the question mark on is cut off. Without one, find() gives npos and the
        // whole target is kept.
        return paths;
    }
    // In a form body a tab is written %09, so a step shows up as "%099005". Skipping three
    // characters and taking four leaves "9005". Only the first match of a body is read.
    std::vector<std::string> Reported() const {  // numbers of the start-up steps
        std::vector<std::string> steps;
        for (const auto& call : server.Calls())
            if (size_t at = call.body.find("%0990"); call.method == "POST" && at != call.body.npos)
                steps.push_back(call.body.substr(at + 3, 4));
        return steps;
    }
    engine::Ref<engine::SceneObject> Widget(const std::string& name) {
        return client.engine.Find("GameRoot/UILayer/Loading")->FindChild(name);
    }
    std::string Shown(const std::string& name) { return Widget(name)->Get<Text>()->GetText(); }
    void Restart() {
        GameRoot::Instance->Restart();
        client.Steps(2);
    }
    // Until the client waits for the rest of an answer.
    void StepIntoDownload(const std::string& path) {
        // Four bytes arrive and then nothing more, so the request stays open. The loop gives up
        // after 1000 frames without failing the test, so a wrong path shows only in the
        // expectations that follow.
        server.On(path, {.body = "only a beginning", .withholdAfter = 4});
        for (int i = 0; i < 1000 && !server.CountCalls(path); ++i) client.Step();
    }
    // Damage that no digest shows: the client takes it for what it has stored.
    void PutCopy(const std::string& pack, const std::string& bytes) {
        // Takes off the leading "/game/", six characters, which leaves the path that the client
        // uses below its persistent folder. The digest's key is that path without its last
        // underscore and what follows.
        const std::string path = server.PathOf(pack).substr(6);
        client.folder.Write("persistent/" + path, bytes);
        client.engine.preferences->DeleteKey("StoredFiles_Digest_" + path.substr(0, path.rfind('_')));
        client.engine.preferences->DeleteKey("StoredFiles_scripts_HaveDigests");
    }
    // The server answers the query with this from now on.
    void Answer(const nlohmann::json& answer) { server.On("/query", {.body = answer.dump()}); }

    // Must stay declared before the reference to its server, because members are initialised in
    // the order of declaration.
    test::TestClient client;
    test::UpdateServer& server;
    // Index of the first call that Asked() has not looked at yet. It is never set back, so tests
    // that use ForgetCalls() count with CountCalls() instead.
    size_t seen = 0;
};

// ---- the road -----------------------------------------------------------------------------------

TEST_F(LoaderTest, StartsOverTheNetworkAndThenFromItsCache) {
    // The member is static and would otherwise carry a value over from a test that ran earlier in
    // the same process.
    ReportMgr::queryTab = nullptr;
    client.StepUntilPlaying();
    EXPECT_TRUE(client.Logged("the scripts run"));
    // Playing begins before the road is over: the extra frames give later requests and reports
    // time to reach the server before they are compared.
    client.Steps(10);
    EXPECT_THAT(Asked(), ElementsAre("/query", server.PathOf("initcfg"), server.PathOf("initres"),
                                     server.PathOf("lua_login"), server.PathOf("lua_xinshou")));
    EXPECT_EQ(Shown("ProgressTxt"), "正在加载资源，请稍等【70.0%】");
    EXPECT_TRUE(WebGLBundleCache::IsExistsBundle("misc/bundle"));
    // Each step has to be reported exactly once, but the order in which the reports arrive is left
    // open.
    EXPECT_THAT(Reported(), testing::UnorderedElementsAre("9000", "9005", "9007", "9008", "9010"));
    EXPECT_THAT(GameRoot::GetQueryContent(), HasSubstr("update_url"));
    // Reading the content also empties it: the same call gives the answer once and an empty string
    // after that.
    EXPECT_EQ(GameRoot::GetQueryContent(), "");

    Restart();
    client.StepUntilPlaying();
    client.Steps(10);
    EXPECT_EQ(client.CountLogged("the scripts run"), 2);
    // The query is asked at every start, while all four packs now come from the folder. The log
    // was not cleared, hence the count of two above.
    EXPECT_THAT(Asked(), ElementsAre("/query"));
}

TEST_F(LoaderTest, ReplacesCachedPacksThatAreBroken) {
    client.StepUntilPlaying();
    // Throws away the requests of the first start, so that the list below holds only those of the
    // second.
    Asked();
    const std::string cut = server.PathOf("initcfg").substr(6),
                      damaged = server.PathOf("lua_login").substr(6);
    client.folder.Write("persistent/" + cut, client.folder.Read("persistent/" + cut).substr(0, 20));
    std::string bytes = client.folder.Read("persistent/" + damaged);
    // Overwrites 20 bytes from offset 12 on. The head and the file's length stay right, unlike
    // with the other pack, which is cut down to 20 bytes.
    client.folder.Write("persistent/" + damaged, bytes.replace(12, 20, std::string(20, 'x')));
    Restart();
    client.StepUntilPlaying();
    // Only the two broken packs are fetched again, and the other two still come from the cache.
    EXPECT_THAT(Asked(), ElementsAre("/query", "/game/" + cut, "/game/" + damaged));
    EXPECT_EQ(client.CountLogged("the scripts run"), 2);
}

// With the same content, so that only their digests tell.
TEST_F(LoaderTest, ReplacesStoredPacksThatHaveChanged) {
    client.StepUntilPlaying();
    const std::vector<std::string> packs{"initcfg", "initres", "lua_login", "lua_xinshou"};
    auto copyOf = [&](const std::string& pack) { return "persistent/" + server.PathOf(pack).substr(6); };
    // Unpacks the server's pack and packs it again without compression. The payload is the same
    // and can be read, but the bytes of the file differ.
    auto changed = [&](const std::string& pack) {
        const content::Bytes& bytes = server.files.at(server.PathOf(pack).substr(6));
        // The number at offset 8 is the unpacked size, and the compressed stream begins at offset
        // 12. Decompress() fills a buffer that must have its size beforehand.
        content::Bytes payload(size_t(base::ByteReader(bytes).Part(8, 4).I32()));
        EXPECT_TRUE(MemoryStreamUtility::Decompress(std::span(bytes).subspan(12), payload));
        const content::Bytes raw = content::WritePack(payload, content::Storage::Raw);
        return std::string(raw.begin(), raw.end());
    };
    for (const std::string& pack : packs) {
        SCOPED_TRACE(pack);
        const std::string sound = client.folder.Read(copyOf(pack));
        // Has the right length and an intact head of 12 bytes, so the damage lies only in the
        // stream behind it.
        const std::string headOnly = sound.substr(0, 12) + std::string(sound.size() - 12, 'x');
        std::vector<test::HttpReply> useless{
            {.status = 503}, {.status = 404}, {.body = "x"}, {.body = headOnly}};
        if (pack == "lua_xinshou")  // whole, but its name tells that it's another
            useless.push_back({.body = client.folder.Read(copyOf("initcfg"))});
        client.folder.Write(copyOf(pack), changed(pack));
        for (const test::HttpReply& reply : useless) {  // better than none
            server.On(server.PathOf(pack), reply);
            Restart();
            client.log.clear();
            client.StepUntilPlaying();
            // The copy is compared with the server's while the game may already be playing, so the
            // test allows more frames before it looks at the folder.
            client.Steps(30);
            EXPECT_TRUE(client.Logged("the scripts run"));
            // A useless reply must not cost the client the copy it has: the scripts run from it
            // and the file stays as it was.
            EXPECT_TRUE(client.folder.Read(copyOf(pack)) == changed(pack));
            EXPECT_FALSE(std::filesystem::exists(client.folder.path / "persistent/unproven"));
        }
        server.On(server.PathOf(pack), {.body = sound});
        // The first start fetches the sound pack once and stores it. The second finds it in order
        // and asks for nothing.
        for (size_t asked : {1u, 0u}) {
            server.ForgetCalls();
            Restart();
            client.StepUntilPlaying();
            client.Steps(30);
            EXPECT_TRUE(client.folder.Read(copyOf(pack)) == sound);
            EXPECT_EQ(server.CountCalls(server.PathOf(pack)), asked);
        }
    }
}

// Copies that can be read but hold other bytes than the server's.
TEST_F(LoaderTest, StartsAnewWhenAStoredPackBrokeItsScripts) {
    // Builds a login pack that can be unpacked without trouble, so that the error appears only
    // when its scripts are run. The entry "part" is there for the startup script that requires it.
    auto loginPack = [](const std::string& startup) {
        const auto pack = content::WritePack(content::WriteScripts({{"startup", test::BytesOf(startup)},
                                                                    {"login_strpool", {}},
                                                                    {"part", test::BytesOf("no script")}}));
        return std::string(pack.begin(), pack.end());
    };
    client.Step();
    // Three ways to fail: the startup script can't be parsed, it raises an error while running, or
    // it requires another script that can't be parsed.
    for (const char* broken : {"no script", "error('a bit has flipped')", "require('part')"}) {
        SCOPED_TRACE(broken);
        // Publishing raises the version, as from v1 to v2, so no round profits from what the
        // client learnt in the round before.
        server.Publish();
        client.folder.Write("persistent/" + server.PathOf("lua_login").substr(6), loginPack(broken));
        Restart();
        client.log.clear();
        client.StepUntilPlaying();
        client.Steps(60);
        // The broken script can't log this line, so a count of one means that the server's script
        // ran, and that it ran only once.
        EXPECT_EQ(client.CountLogged("the scripts run"), 1);
    }
    // The server's own scripts are to blame.
    server.scripts["login"][0].bytes = test::BytesOf("error('a bug')");
    server.Publish();
    for (int i = 0; i < 4; ++i) {
        Restart();
        client.log.clear();
        client.StepUntilPlaying();
        client.Steps(60);
        // One error for each start shows that the client doesn't go on starting anew when the
        // server's own script is at fault.
        EXPECT_EQ(client.CountLogged("a bug"), 1);
    }
    // Four starts make two requests in all. Once the server's bytes have proved to be the same, a
    // failing script no longer causes a download.
    EXPECT_EQ(server.CountCalls(server.PathOf("lua_login")), 2u);  // compared once a version
}

std::string ScriptPack(const std::vector<content::NamedFile>& scripts) {
    const auto pack = content::WritePack(content::WriteScripts(scripts));
    return {pack.begin(), pack.end()};
}

// Their sound copies come only then, and serve from the next start.
TEST_F(LoaderTest, DamagedScriptsThrowNobodyOutOfTheGame) {
    // The script itself asks for the next pack after its log line. So the second case gets its
    // damaged pack loaded from a running script, not from the start.
    constexpr const char* play = R"(print_log("the scripts run")
        GameRoot.Instance:DownloadLuaBundles(function() end, function() end))";
    server.scripts["login"][0].bytes = test::BytesOf(play);
    struct {
        const char *pack, *damaged;
    } const cases[] = {{"lua_login", "startup"}, {"lua_xinshou", "xinshou_strpool"}};
    client.Step();
    for (const auto& [pack, damaged] : cases) {
        SCOPED_TRACE(pack);
        server.Publish();
        const std::string path = server.PathOf(pack), copy = "persistent/" + path.substr(6);
        const content::Bytes& bytes = server.files.at(path.substr(6));
        const std::string sound(bytes.begin(), bytes.end());
        PutCopy(pack, ScriptPack({{"login_strpool", {}}, {damaged, test::BytesOf("error('x')")}}));
        // Not a byte of the body goes out until Release(), which keeps the request open while the
        // player enters the game.
        server.On(path, {.body = sound, .withholdAfter = 0});
        server.ForgetCalls();
        Restart();
        for (int i = 0; i < 1000 && !server.CountCalls(path); ++i) client.Step();
        // Held on to across the frames below. It must still be alive after the sound pack has
        // arrived, which shows that the running game was not torn down for it.
        const auto player = GameRoot::Instance;
        // The order matters: the request is open, then the game scene is entered, and only then
        // does the server answer. Released earlier, the pack would arrive before there is a game
        // to disturb.
        GameRoot::OnEnterGameScene();
        server.Release();
        client.Steps(60);
        EXPECT_TRUE(player);
        EXPECT_TRUE(client.folder.Read(copy) == sound);
        Restart();
        client.log.clear();
        client.StepUntilPlaying();
        EXPECT_TRUE(client.Logged("the scripts run"));
    }
}

// The very first scripts came wrong twice, so that they passed for sound. They run, but lead nowhere.
TEST_F(LoaderTest, WrongScriptsOfTheFirstStartAreReplaced) {
    // The second callback logs what the script "guide" returns, so the log tells which pack was in
    // use: the server's own says "sound", the wrong ones their own word.
    server.scripts["login"][0].bytes = test::BytesOf(R"(
        GameRoot.Instance:DownloadLuaBundles(function() end, function() print_log(require("guide")) end))");
    server.AddScript("xinshou", "guide", "return 'sound'");
    server.Publish();
    const std::string path = server.PathOf("lua_xinshou");
    const content::Bytes& sound = server.files.at(path.substr(6));
    // One start while the server gives the passed bytes for this pack. The log is cleared after
    // the restart, so each expectation concerns this start alone.
    auto start = [&](const std::string& served) {
        server.On(path, {.body = served});
        Restart();
        client.log.clear();
        client.StepUntilPlaying();
        client.Steps(100);
    };
    auto saying = [](const std::string& word) {
        return ScriptPack({{"xinshou_strpool", {}}, {"guide", test::BytesOf("return '" + word + "'")}});
    };
    client.Step();
    // The first round stores "wrong" and runs it. In the second the server offers "another", but
    // the client keeps to its stored copy, so "wrong" is logged again. Only the server's sound
    // pack replaces it in the end.
    for (const char* served : {"wrong", "another"}) {  // which is no better
        start(saying(served));
        EXPECT_TRUE(client.Logged("wrong"));
        EXPECT_FALSE(client.Logged("another"));
    }
    start({sound.begin(), sound.end()});
    EXPECT_TRUE(client.Logged("sound"));
}

// The last pack is fetched again because its copy is damaged, for one who asks again when told, while another
// waits.
TEST_F(LoaderTest, AnswersAllWhoWaitForADamagedScriptPack) {
    // Looks up GameRoot::Instance at each call, so after a restart the code runs in the new script
    // state. The function defined by the script is gone by then and has to be defined again.
    auto eval = [](const std::string& code) { return test::Eval(GameRoot::Instance->State()->L, code); };
    // Each answer adds a name and a space, or " failed " behind the name. A caller with a next
    // name asks again from inside its own callback, while the other callbacks may still be waiting
    // their turn.
    const std::string fetch = R"(
        answers = ""
        function fetch(name, next)
            GameRoot.Instance:DownloadGameLuaBundles(function() end, function(ok)
                answers = answers .. name .. (ok and " " or " failed ")
                if next then fetch(next) end
            end)
        end
        fetch("first", "again"))";
    client.StepUntilPlaying();
    eval(fetch);
    client.Steps(30);
    EXPECT_EQ(eval("return answers"), "first again ");

    const std::string path = server.PathOf("lua_game"), copy = "persistent/" + path.substr(6);
    std::string bytes = client.folder.Read(copy);
    // Works on a temporary copy, because the sound bytes are needed as the server's reply. All
    // behind the 12 bytes of the head becomes x, and the length stays.
    PutCopy("lua_game", std::string(bytes).replace(12, bytes.size() - 12, bytes.size() - 12, 'x'));
    server.On(path, {.body = bytes, .withholdAfter = 0});
    server.ForgetCalls();
    Restart();
    client.StepUntilPlaying();
    eval(fetch);
    for (int i = 0; i < 1000 && !server.CountCalls(path); ++i) client.Step();
    // Joins while the download is held back. The answers must still be empty a few frames later,
    // since no one may be told before the pack is there.
    eval("fetch('second')");
    client.Steps(3);
    EXPECT_EQ(eval("return answers"), "");
    server.Release();
    client.Steps(30);
    // The repeated request made inside the first callback is answered after the second caller, who
    // was already waiting. Nobody is left out and nobody is told twice.
    EXPECT_EQ(eval("return answers"), "first second again ");
}

// The pack and its archives are whole, but what the start needs can't be read.
TEST_F(LoaderTest, ReplacesACachedPackWithADamagedAsset) {
    client.StepUntilPlaying();
    const std::string path = "persistent/" + server.PathOf("initres").substr(6);
    const std::string good = client.folder.Read(path);
    // The JSON text breaks off after a colon. The archive itself is well formed, so the fault
    // appears only when the asset is loaded.
    const auto archive =
        content::ArchiveWriter("misc/bundle").AddAuthored("baseressetting.asset", R"({"type": )").Write();
    const auto pack = content::WritePack(content::WriteArchives({{"misc/bundle", archive}}));
    PutCopy("initres", {pack.begin(), pack.end()});
    for (int start = 0; start < 2; ++start) {
        Restart();
        client.StepUntilPlaying();
        EXPECT_TRUE(client.folder.Read(path) == good);
        // The log keeps growing over both starts. The count stays at one in the second, so the
        // replaced pack loads without the error.
        EXPECT_EQ(client.CountLogged("[Archive] can't load"), 1);
    }
}

TEST_F(LoaderTest, ShowsItsProgress) {
    StepIntoDownload(server.PathOf("initcfg"));
    // No more bytes arrive, so the bar moves by time alone: 0.9 seconds here and 2.1 seconds after
    // the next loop, when the text has reached 14.0%.
    for (int i = 0; i < 3; ++i) client.Step(0.3f);
    EXPECT_GT(Widget("Slider")->Get<Slider>()->Value(), 0.1f);  // fast at first
    for (int i = 0; i < 4; ++i) client.Step(0.3f);
    EXPECT_EQ(Shown("ProgressTxt"), "正在加载资源，请稍等【14.0%】");
}

TEST_F(LoaderTest, HidesItsProgressUnderAudit) {
    server.answer["param_list"]["switch_list"]["newui_audit_version"] = true;
    Answer(server.answer);
    client.StepUntilPlaying();
    EXPECT_FALSE(Widget("Slider")->IsActive());
    EXPECT_FALSE(Widget("ProgressTxt")->IsActive());
}

TEST(LoadingScreen, ShowsTheChannelsOwnPicture) {
    test::TestClient client("", "\"needSDK\": true");
    // The picture is named in the second line of the package's file list, behind another entry.
    client.folder.Write("packaged/file_list.txt", "a.txt\nAgentAssets/loading_bg.png\n");
    client.folder.Write(
        "packaged/AgentAssets/loading_bg.png",
        base::DecodeBase64("iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9"
                           "awAAAABJRU5ErkJggg=="));
    engine::Ref<RawImage> picture;
    for (int i = 0; i < 5; ++i) {
        client.Step();
        auto screen = client.engine.Find("GameRoot/UILayer/Loading");
        // The screen need not exist in the first frames. The check after the loop makes sure that
        // it was found at all.
        if (!screen) continue;
        EXPECT_FALSE(screen->FindChild("Background")->IsActive());
        picture = screen->FindChild("BackgroundURL")->Get<RawImage>();
        // An image without a texture is drawn as a white area, so it must stay disabled until the
        // picture is loaded. This is checked in every frame, not only at the end.
        EXPECT_EQ(picture->IsEnabled(), bool(picture->Texture())) << "white meanwhile";
    }
    ASSERT_TRUE(picture);
    EXPECT_TRUE(picture->Texture());
}

TEST_F(LoaderTest, NothingOfAStoppedLoadComesBack) {
    // Leaves a request of the first load open. After the restart a new version is published, so
    // any remainder of the old load would show as a second run of the scripts or as version v1.
    StepIntoDownload(server.PathOf("initcfg"));
    Restart();
    server.Publish();
    client.StepUntilPlaying();
    EXPECT_EQ(client.CountLogged("the scripts run"), 1);
    EXPECT_EQ(GameRoot::GetAssetVersion(), "v2");
}

// ---- servers that fail --------------------------------------------------------------------------

// Frames go on meanwhile: the waiting itself is counted in them.
TEST_F(LoaderTest, GoesOverToTheBackupServerAndBack) {
    // Each case gives the line to be logged, the number of requests to the first address before
    // the client changes over, and the fault, built from the sound pack.
    struct Case {
        const char* logged;
        size_t attempts;
        std::function<test::HttpReply(const std::string& pack)> fault;
    };
    using Pack = const std::string&;
    // A wrong status, a cut connection, a wrong length and a wrong head are each tried 8 times. A
    // broken stream behind a sound head, or a server that falls silent after 20 bytes or none, is
    // given up after one attempt.
    const Case cases[] = {
        {"HTTP status 500", 8, [](Pack) { return test::HttpReply{.status = 500}; }},
        {"RequestGetLzma 失败", 8, [](Pack pack) { return test::HttpReply{.body = pack, .cutAfter = 20}; }},
        {"the pack is damaged", 8, [](Pack pack) { return test::HttpReply{.body = pack + "x"}; }},
        {"the pack is damaged", 8,
         [](Pack pack) { return test::HttpReply{.body = std::string(pack.size(), 'x')}; }},
        {"stream is broken", 1,
         [](Pack pack) {
             return test::HttpReply{.body = pack.substr(0, 12) + std::string(pack.size() - 12, 'x')};
         }},
        {"timed out", 1, [](Pack pack) { return test::HttpReply{.body = pack, .withholdAfter = 20}; }},
        {"timed out", 1, [](Pack pack) { return test::HttpReply{.body = pack, .withholdAfter = 0}; }},
    };
    constexpr const char* checkFile = "/game/SdkUse-NoDelete-DeleteWill-Crash-Crash-Crash.txt";
    server.answer["param_list"]["update_url2"] = server.Url("/backup");
    client.Step();
    for (const Case& c : cases) {
        SCOPED_TRACE(c.logged);
        server.Publish("/backup");
        // This small file is what the client tries the first address with. As long as it is
        // missing, the client stays with the backup server.
        server.On(checkFile, {.status = 404});
        const std::string path = server.PathOf("initcfg"), backupPath = server.PathOf("initcfg", "/backup");
        const content::Bytes& pack = server.files.at(path.substr(6));
        server.On(path, c.fault({pack.begin(), pack.end()}));
        client.log.clear();
        Restart();
        client.StepUntilPlaying(10);
        EXPECT_EQ(server.CountCalls(path), c.attempts);
        EXPECT_EQ(server.CountCalls(backupPath), 1u);
        EXPECT_TRUE(client.Logged(c.logged));
        EXPECT_EQ(GameRoot::GetUpdateUrl(), server.Url("/backup"));
        server.On(checkFile, {});
        // Thirteen seconds in steps of one are enough for the client to find the file again and
        // return to the first address.
        for (int i = 0; i < 13; ++i) client.Step(1);
        EXPECT_EQ(GameRoot::GetUpdateUrl(), server.Url("/game"));
    }
}

TEST_F(LoaderTest, TellsAFailedStartAndOffersAnother) {
    server.answer["param_list"]["update_url2"] = server.Url("/backup");
    server.Publish();
    std::string garbage = "garbage of the right length";
    // The right length gets the reply past a check of its size, so its content has to give it
    // away.
    garbage.resize(server.files.at(server.PathOf("initres").substr(6)).size(), '.');
    server.On(server.PathOf("initres"), {.body = garbage});
    client.StepUntilFailed();
    // Both addresses are tried 8 times before the start counts as failed.
    EXPECT_EQ(server.CountCalls(server.PathOf("initres")), 8u);
    EXPECT_EQ(server.CountCalls(server.PathOf("initres", "/backup")), 8u);
    EXPECT_TRUE(client.Logged("[WebGLLoader] LoadInitResLzmaBundle Fail " + server.Url("/backup")));
    EXPECT_TRUE(client.Logged("【游戏启动失败】  Lua加载失败"));
    EXPECT_TRUE(Widget("MessageBox")->IsActive());
    EXPECT_EQ(Shown("box_content"), " Lua加载失败");

    server.Publish();
    // The button in the message box starts the client again. It succeeds because a new version has
    // just been published, whose path doesn't carry the garbage reply.
    Widget("box_btn")->Get<Button>()->onClick.Raise();
    client.StepUntilPlaying();
}

// A phone changes from one network to another.
TEST_F(LoaderTest, OutlivesTwentySecondsWithoutANetwork) {
    // The reply is a single blank instead of HTTP, so the client gets no status to go by.
    const test::HttpReply offline{.raw = " "};
    client.Step();
    server.answer["param_list"]["update_url2"] = server.Url("/backup");
    server.Publish("/backup");
    server.On("/game/SdkUse-NoDelete-DeleteWill-Crash-Crash-Crash.txt", offline);
    const std::string paths[] = {"/query", server.PathOf("initcfg"), server.PathOf("initcfg", "/backup")};
    std::map<std::string, std::string> bodies{{"/query", server.answer.dump()}};
    for (const std::string& path : {paths[1], paths[2]}) {
        // Cuts off the first part of the path, whichever it is: in "/backup/x" the next slash is
        // at 7, so the rest starts at 8. The server's files are listed without that part.
        const content::Bytes& pack = server.files.at(path.substr(path.find('/', 1) + 1));
        bodies[path] = {pack.begin(), pack.end()};
    }
    auto step = [&](float seconds) {
        // Goes by the client's own clock in steps of 0.05 seconds, so the 18 and 26 seconds below
        // don't depend on how fast the test runs.
        for (const double end = client.now + seconds; client.now < end;) client.Step(0.05f);
    };
    // The first round loses the query, the second the configuration at both addresses, so that
    // changing over is no way out.
    for (const auto& lost : {std::vector{paths[0]}, {paths[1], paths[2]}}) {
        SCOPED_TRACE(lost[0]);
        for (const std::string& path : lost) server.On(path, offline);
        Restart();
        // After 18 seconds the client still has to be trying, and after 26 it must have given up.
        // The next start gets its answers back after 18 seconds and has to succeed.
        step(18);
        EXPECT_FALSE(GameRoot::Instance->HasFailed());
        step(8);
        EXPECT_TRUE(GameRoot::Instance->HasFailed());
        Restart();
        step(18);
        for (const std::string& path : lost) server.On(path, {.body = bodies[path]});
        client.StepUntilPlaying();
        // Empties the stored configuration. Otherwise the second round would find it in the cache
        // and never ask for the lost paths.
        client.folder.Write("persistent/" + paths[1].substr(6), "");
    }
}

// Whole packs whose content can't be used: no retry helps, and nothing of them stays on the device.
TEST_F(LoaderTest, FailsWithPacksThatAreNoUse) {
    server.scripts.erase("game");
    server.Publish();
    client.StepUntilFailed();
    EXPECT_TRUE(client.Logged("the configuration has no script pack lzmas/lua_game_brotli"));
    // An empty list of scripts still makes a pack that the configuration names, and that is enough
    // for the start.
    server.scripts["game"] = {};
    server.Publish();
    Restart();
    client.StepUntilPlaying();
}

TEST_F(LoaderTest, AsksTheQueryAddressesInTurn) {
    // The stored address is asked before the built-in one: 8 attempts there, then a single one at
    // "/query".
    client.engine.preferences->SetString("WebGLChannelAgent_QueryFallbackUrlsdev", server.Url("/dead"));
    client.StepUntilPlaying();
    EXPECT_EQ(server.CountCalls("/dead"), 8u);
    EXPECT_EQ(server.CountCalls("/query"), 1u);
    server.On("/query", {.status = 500});
    Restart();
    client.StepUntilFailed();
    EXPECT_EQ(Shown("box_content"), "连接服务器失败");
}

TEST_F(LoaderTest, LeavesASilentQueryAddressSoon) {
    client.engine.preferences->SetString("WebGLChannelAgent_QueryFallbackUrlsdev", server.Url("/dead"));
    server.On("/dead", {.withholdAfter = 0});
    const double begin = client.now;
    client.StepUntilPlaying(0.25f);
    // A silent address costs more than a failing one, because each attempt has to time out. The
    // limit covers the whole start, including the change to the next address.
    EXPECT_LT(client.now - begin, 20);
}

// The first address has the file that it is tried with, and nothing else.
TEST_F(LoaderTest, ReturnsMoreAndMoreSeldomToAServerThatFailsAgain) {
    server.answer["param_list"]["update_url2"] = server.Url("/backup");
    server.Publish();
    // The backup address gets every file, so the client can play from there, whatever becomes of
    // the first.
    for (const auto& [path, bytes] : server.files)
        server.On("/backup/" + path, {.body = {bytes.begin(), bytes.end()}});
    client.StepUntilPlaying();
    server.On("/game/SdkUse-NoDelete-DeleteWill-Crash-Crash-Crash.txt", {});
    // Tells the client to leave the first address and measures the time until it is back there.
    // The limit of 999 seconds keeps the loop from running forever.
    auto secondsUntilReturn = [&] {
        const double begin = client.now;
        WebGLUpdateUrl::SwitchUpdateUrl(server.Url("/game"));
        while (WebGLUpdateUrl::GetUpdateUrl() != server.Url("/game") && client.now < begin + 999)
            client.Step(1);
        return client.now - begin;
    };
    EXPECT_LT(secondsUntilReturn(), 14);
    // The wait doubles with each return, from 20 to 160 seconds. The margin of 4 allows for steps
    // of a whole second and for the attempt itself.
    for (const double interval : {20, 40, 80, 160}) {
        const double seconds = secondsUntilReturn();
        EXPECT_GT(seconds, interval - 4);
        EXPECT_LT(seconds, interval + 4);
    }
    Restart();
    client.StepUntilPlaying();
    // A restart forgets the long intervals, and the first return is quick again.
    EXPECT_LT(secondsUntilReturn(), 14);
}

// Such as the login page of a public network, or an answer that was cut.
TEST_F(LoaderTest, AsksAgainForWhatIsNoAnswer) {
    const test::HttpReply page{.body = "<html>Please log in</html>"};
    client.engine.preferences->SetString("WebGLChannelAgent_QueryFallbackUrlsdev", server.Url("/portal"));
    server.On("/portal", page);
    // The replies are given one after another: a web page, an empty body, JSON that breaks off,
    // and the real answer. The first three count as failed attempts, hence 4 requests.
    server.OnEach("/query", {page, {}, {.body = "{\"param_list\": {"}, {.body = server.answer.dump()}});
    client.StepUntilPlaying();
    EXPECT_EQ(server.CountCalls("/portal"), 8u);
    EXPECT_EQ(server.CountCalls("/query"), 4u);
}

// ---- the query's answer -------------------------------------------------------------------------

TEST_F(LoaderTest, TellsWhyAnAnswerIsRefused) {
    // Pairs of an answer and the text that the player sees. For a blocked login the address comes
    // before the device, and with neither the plain sentence remains. Without an update_url, or
    // with null there, the whole answer is quoted. A version is refused when it has no number, as
    // in "abc", or when its first entry is empty before the underscore or the bar, as in "_a1" and
    // "|b2_y".
    const std::pair<const char*, const char*> cases[] = {
        {"no JSON", "Query解析失败"},
        {"[1]", "Query解析失败"},
        {R"({"ret":"login block","msg":{"ip":"1.2.3.4","device":"d"}})", "IP已被封禁：1.2.3.4"},
        {R"({"ret":"login block","msg":{"device":"d"}})", "您的设备已被封禁,设备为:d"},
        {R"({"ret":"login block"})", "您的设备已被封禁"},
        {R"({"a":1})", "更新url获取失败：{\"a\":1}"},
        {R"({"param_list":{"update_url":"u"},"version_info":{"assets_info":{"version":"abc"}}})",
         "version is Invalid: abc"},
        {R"({"param_list":{"update_url":"u"},"version_info":{"assets_info":{"version":"_a1"}}})",
         "version is Invalid: _a1"},
        {R"({"param_list":{"update_url":"u"},"version_info":{"assets_info":{"version":"|b2_y"}}})",
         "version is Invalid: |b2_y"},
        {R"({"param_list":{"update_url":null}})", "更新url获取失败：{\"param_list\":{\"update_url\":null}}"},
    };
    for (const auto& [answer, reason] : cases) {
        server.On("/query", {.body = answer});
        client.StepUntilFailed();
        EXPECT_EQ(Shown("box_content"), reason);
        Restart();
    }
}

TEST_F(LoaderTest, ReadsTheVersionFileWhenTheAnswerHasNone) {
    // Without this part the client has to fetch version.txt from the update address, once, and
    // gets the same v1 from it.
    server.answer["version_info"] = nullptr;
    Answer(server.answer);
    client.StepUntilPlaying();
    EXPECT_EQ(server.CountCalls("/game/version.txt"), 1u);
    EXPECT_EQ(GameRoot::GetAssetVersion(), "v1");
}

TEST_F(LoaderTest, NullInTheAnswerIsAsGoodAsNothing) {
    auto& list = server.answer["param_list"];
    for (const char* key : {"update_url2", "client_ip", "channel_id", "switch_list"}) list[key] = nullptr;
    // The null entry is dropped and the remaining address is stored for the next start.
    list["fallback_url"] = {nullptr, "http://other"};
    server.answer["version_info"]["assets_info"]["version"] = nullptr;
    Answer(server.answer);
    client.StepUntilPlaying();
    EXPECT_EQ(WebGLUpdateUrl::UpdateUrl2(), "");
    EXPECT_EQ(client.engine.preferences->GetString("WebGLChannelAgent_QueryFallbackUrlsdev"), "http://other");
    EXPECT_EQ(server.CountCalls("/game/version.txt"), 1u);
}

TEST_F(LoaderTest, EachKindOfDeviceHasItsOwnContent) {
    server.answer["param_list"]["update_url"] = "http:\\/\\/nobody/Web/";
    // Entries are divided by a bar, and what stands before the underscore is the version. The
    // expectations below show the choice: the second entry for DXT and for mobile, the third for
    // WebGL2 on a PC, otherwise the first.
    server.answer["version_info"]["assets_info"]["version"] = "a1_x|b2_y|c3_z";
    std::string text = server.answer.dump();
    // The value holds a backslash before each of two slashes, and dump() doubles it. Taking one
    // away leaves \/ in the text, which a JSON parser reads as a plain slash.
    for (size_t at; (at = text.find(R"(\\/)")) != text.npos;) text.erase(at, 1);  // as servers escape slashes
    server.On("/query", {.body = text});
    client.Step();
    WebGLLoader& loader = *GameRoot::Instance->Loader();
    auto load = [&](bool useDxt, bool isMobileWeb, bool isUseWebGL2) {
        // Must come first: the loop below waits for the update address to be filled, and one left
        // from the load before would end it at once.
        WebGLUpdateUrl::OnGameStop();
        loader.StartLoad({.queryUrls = {server.Url("/query")},
                          .isUseWebGL2 = isUseWebGL2,
                          .useDxt = useDxt,
                          .isMobileWeb = isMobileWeb},
                         {}, {});
        for (int i = 0; i < 60 && GameRoot::GetUpdateUrl().empty(); ++i) client.Step();
        return loader.GetAssetVersion() + " " + GameRoot::GetUpdateUrl();
    };
    EXPECT_EQ(load(false, false, false), "a1 http://nobody/Web/PC");
    EXPECT_EQ(load(true, false, false), "b2 http://nobody/Web/dxt");
    EXPECT_EQ(load(false, true, true), "b2 http://nobody/Web/Mobile");
    EXPECT_EQ(load(false, false, true), "c3 http://nobody/Web/PC");
    server.answer["version_info"]["assets_info"]["version"] = "v1|b2_y";
    Answer(server.answer);
    EXPECT_THAT(load(false, false, false), testing::StartsWith("v1 "));
    server.answer["version_info"]["assets_info"]["version"] = "a1_x";
    Answer(server.answer);
    // DXT wants the second entry, but there is only one. The client then uses the first and logs a
    // warning.
    EXPECT_THAT(load(true, false, false), testing::StartsWith("a1 "));
    EXPECT_TRUE(client.Logged("使用了DXT格式，却没有指定版本号"));
}

TEST_F(LoaderTest, HandsOverANewerPackage) {
    std::string record;
    bool accepted = true;
    // Takes the place of the platform's own method and keeps the record it is given. Both
    // variables are captured by reference, so setting accepted later changes the answer without
    // registering again.
    client.client->java.deviceTool.statics["UpdateApk"] = [&](const engine::JavaArguments& arguments) {
        record = std::any_cast<std::string>(arguments.at(0));
        return engine::JavaValue(accepted);
    };
    client.client->java.Register(*client.engine.java);
    // The two versions differ only in the last number. Compared as text, "1.2.10" would come
    // before "1.2.9" and the package would not count as newer.
    client.engine.device.appVersion = "1.2.9";
    server.answer["param_list"]["switch_list"]["update_package"] = true;
    // A reference into the server's answer: erasing the md5 further down changes what the next
    // Answer() sends.
    auto& package = server.answer["version_info"]["package_info"];
    package = {
        {"version", "1.2.10"}, {"url", "http://x/a"}, {"md5", "m"}, {"size", 12.7}, {"msg", "say \"yes\""}};
    Answer(server.answer);
    client.Steps(60);
    // The size 12.7 is cut to 12, the missing name and description become empty strings, and the
    // quotes in the message are escaped.
    EXPECT_EQ(record,
              R"({"ApkUrl":"http://x/a","ApkMD5":"m","ApkVersion":"1.2.10","ApkName":"","ApkDesc":"",)"
              R"("ApkSize":12,"Msg":"say \"yes\"","ClearCache":false})");
    // Once the package is handed over, no pack may be loaded any more.
    EXPECT_THAT(Asked(), ElementsAre("/query"));

    accepted = false;
    Restart();
    client.StepUntilFailed();
    EXPECT_EQ(Shown("box_content"), "执行换包失败");

    package.erase("md5");
    Answer(server.answer);
    Restart();
    client.StepUntilPlaying();
    // A package without md5 is not handed over. It is only logged, and the game starts with the
    // version it has.
    EXPECT_TRUE(client.Logged("Upgrade APK Error!!!!：the package has no md5"));
}

TEST(AuditQuery, IsAskedAloneAndUnscrambled) {
    const std::string key = "0123456789abcdefghijklmnopqrstuv";
    test::TestClient client("", "\"auditQueryKey\": \"" + key + "\"");
    // The opening brace is written as %7B, so the text becomes JSON only if the escapes are
    // decoded after the unscrambling.
    std::string plain = "%7B" + client.server.answer.dump().substr(1), scrambled = "3...";
    // The key repeats every 32 bytes and is counted from the first byte behind the prefix, so the
    // prefix has to be taken off before the key is applied.
    for (size_t i = 0; i < plain.size(); ++i) scrambled += char(plain[i] ^ key[i % key.size()]);
    client.server.On("/audit", {.body = StringUtil::ToBase64Str(scrambled)});
    client.engine.preferences->SetString("WebGLChannelAgent_QueryFallbackUrlsdev",
                                         client.server.Url("/audit?a=b"));
    client.StepUntilPlaying();
    EXPECT_EQ(client.server.CountCalls("/query"), 0u);
}

TEST(DecodeUtility, DecodesEscapesInTheOrderTheyAppear) {
    // The results fit a decoder that takes the escapes of the input in turn and replaces each
    // throughout the text. "%2541 %41" first becomes "%41 %41" and then "A A". "%41 %2541" gives
    // "A %41", because %41 had its turn before %25 made a new one. Incomplete escapes stay as they
    // are, and %e4 is the character with that number, not a UTF-8 byte.
    const std::pair<const char*, const char*> cases[] = {
        {"a%41%42c", "aABc"},
        {"%2541", "%41"},
        {"%2541 %41", "A A"},
        {"%41 %2541", "A %41"},
        {"%zz%4", "%zz%4"},
        {"%e4%E4", "\u00e4\u00e4"},
        {"", ""},
    };
    for (const auto& [text, decoded] : cases) EXPECT_EQ(DecodeUtility::UrlDecode(text), decoded);
}

TEST(DecodeUtility, RefusesWhatIsNotScrambled) {
    // Collects the log and must exist before the first text is decoded.
    test::TestEngine world;
    for (const char* text : {"", "***", "MQ==", "eA=="})  // nothing, no Base64, a lone digit, no digit
        EXPECT_EQ(DecodeUtility::DecodeBase64(text, "key"), "");
    EXPECT_TRUE(world.Logged("Base64Decode fail:x"));
}

}  // namespace loader_test
