/*
 * Sends text and pack requests to a test server and checks what reaches the callback, the server
 * and the device's folder. GetText and GetPack note an outcome as a line in texts; Answered runs
 * five frames and takes the lines out, so a check sees what came since the last one. Packs are
 * also served from shipped or stored copies, provided these are whole. The last test follows the
 * update address as it moves to the backup and returns to the primary.
 */
#include "delivery/DownloadWorld.h"

using test::DownloadWorld;
using namespace QelEngine::WebGL;
using testing::ElementsAre;

namespace {

class Requests : public DownloadWorld {
protected:
    void GetText(const std::string& url, int32_t tryCount = 8, int32_t timeout = 60) {
        WebGLLoadUtility::RequestGet(
            url,
            [this](bool ok, const std::string& text) { texts.push_back((ok ? "ok " : "failed ") + text); },
            tryCount, timeout);
    }
    // Cuts off the pack's 12-byte head, so content handed to the callback must be at least that
    // long, and the payload has to be Raw to be readable here.
    void GetPack(const std::string& file, int32_t tryCount = 1) {
        auto complete = [this](bool ok, BufferHandle buffer) {
            auto bytes = buffer->Content();
            texts.push_back((ok ? "ok " : "failed ") + std::string(bytes.begin(), bytes.end()).substr(12));
        };
        WebGLLoadUtility::RequestGetLzma(server.Url("/main/" + file), complete, tryCount, 15, true,
                                         LoadPriority::Normal);
    }
    std::vector<std::string> Answered() {
        Frames(5);
        return std::exchange(texts, {});
    }
    static std::string Pack(const std::string& payload) {
        auto pack = content::WritePack(test::BytesOf(payload), content::Storage::Raw);
        return {pack.begin(), pack.end()};
    }
    std::vector<std::string> texts;
};

TEST_F(Requests, TextsAreTriedAgain) {
    Publish();
    server.OnEach("/main/a.txt", {{.status = 404}, {.status = 404, .body = "busy"}, {.body = "hello"}});
    // Two tries use up the two 404s, and the text of the last one is passed on. A count of 0 still
    // sends one request, which gets the third answer.
    GetText(server.Url("/main/a.txt"), 2);
    EXPECT_THAT(Answered(), ElementsAre("failed busy"));
    GetText(server.Url("/main/a.txt"), 0);
    EXPECT_THAT(Answered(), ElementsAre("ok hello"));
    EXPECT_EQ(server.CountCalls("/main/a.txt"), 3u);
    EXPECT_EQ(world.folder.Read("persistent/a.txt"), "hello");

    // No byte of the body arrives, so both tries run into the limit of 10 seconds: the failure
    // comes after 10 + 9 + 1 = 20.
    server.On("/slow", {.body = "late", .withholdAfter = 0});
    GetText(server.Url("/slow"), 2, 10);
    Frame(10);
    Frame(9);
    EXPECT_TRUE(texts.empty());
    Frame(1);
    EXPECT_THAT(Answered(), ElementsAre("failed "));
}

TEST_F(Requests, AnOverloadedServerGetsTimeToRecover) {
    Publish();
    server.OnEach("/main/a.txt", {{.status = 503}, {.body = "hello"}});
    GetText(server.Url("/main/a.txt"), 2);
    // Unlike after a 404, the second try isn't sent within these five frames; it has to wait for
    // the 0.3 seconds below.
    EXPECT_THAT(Answered(), ElementsAre());
    EXPECT_EQ(server.CountCalls("/main/a.txt"), 1u);
    Frame(0.3f);
    EXPECT_THAT(Answered(), ElementsAre("ok hello"));
}

// Answers under names that never come again, or from elsewhere, would only fill the device.
TEST_F(Requests, OnlyLastingTextsAreStored) {
    Publish();
    server.On("/main/version.txt", {.body = "1"});
    server.On("/query", {.body = "2"});
    GetText(server.Url("/main/version.txt?version=77"));
    GetText(server.Url("/query"));
    EXPECT_THAT(Answered(), ElementsAre("ok 1", "ok 2"));
    EXPECT_TRUE(std::filesystem::is_empty(world.folder.path / "persistent"));
}

TEST_F(Requests, PacksMustBeWhole) {
    Publish();
    const int64_t inUse = WebGLSharedBuffers::GetTotals().usingBufferSize;
    const std::string pack = Pack("payload");
    // The pack is 19 bytes, 12 of head and 7 of payload. One byte too many and a cut after 15 both
    // disagree with the length in the head, and the cut one leaves "pay" in the failed answer.
    server.OnEach("/main/lzmas/p_1", {{.body = pack + "x"}, {.body = pack.substr(0, 15)}, {.body = pack}});
    GetPack("lzmas/p_1", 2);
    Frame();
    Frame(0.3f);
    EXPECT_THAT(Answered(), ElementsAre("failed pay"));
    GetPack("lzmas/p_1", 2);
    EXPECT_THAT(Answered(), ElementsAre("ok payload"));
    EXPECT_EQ(world.folder.Read("persistent/lzmas/p_1"), pack);
    GetPack("lzmas/p_1");
    EXPECT_THAT(Answered(), ElementsAre("ok payload"));
    EXPECT_EQ(server.CountCalls("/main/lzmas/p_1"), 3u);
    EXPECT_EQ(WebGLSharedBuffers::GetTotals().usingBufferSize, inUse);
}

TEST_F(Requests, PackIsStoredUnderItsNameWhateverAddressIsInUseByThen) {
    Publish();
    const std::string pack = Pack("payload");
    server.OnEach("/main/lzmas/p_1", {{.status = 404}, {.body = pack}});
    GetPack("lzmas/p_1", 2);
    // The address changes while the request is under way. The file must still be stored as
    // lzmas/p_1, the name it was asked for by.
    WebGLUpdateUrl::SwitchUpdateUrl(server.Url("/main"));
    EXPECT_THAT(Answered(), ElementsAre("ok payload"));
    EXPECT_EQ(world.folder.Read("persistent/lzmas/p_1"), pack);
}

TEST_F(Requests, DamagedCopiesGiveWayToTheServer) {
    const std::string pack = Pack("payload");
    // good_1 is used from the package and not copied. Both copies of bad_1 are damaged, so the
    // server has to send it; its answer replaces the stored copy and serves the second round,
    // which leaves a single call.
    world.folder.Write("packaged/file_list.txt", "AssetBundle/lzmas/good_1\nAssetBundle/lzmas/bad_1\n");
    world.folder.Write("packaged/AssetBundle/lzmas/good_1", Pack("shipped"));
    world.folder.Write("packaged/AssetBundle/lzmas/bad_1", "rotten");
    world.folder.Write("persistent/lzmas/bad_1", pack.substr(0, 14));
    Publish();
    server.On("/main/lzmas/bad_1", {.body = pack});
    GetPack("lzmas/good_1");
    EXPECT_THAT(Answered(), ElementsAre("ok shipped"));
    EXPECT_FALSE(std::filesystem::exists(world.folder.path / "persistent/lzmas/good_1"));
    for (int start = 0; start < 2; ++start) {
        GetPack("lzmas/bad_1");
        EXPECT_THAT(Answered(), ElementsAre("ok payload"));
    }
    EXPECT_EQ(server.Calls().size(), 1u);
    EXPECT_EQ(world.folder.Read("persistent/lzmas/bad_1"), pack);
}

TEST_F(Requests, RestartSilencesThem) {
    Publish();
    server.On("/main/a.txt", {.body = "hello", .withholdAfter = 0});
    GetText(server.Url("/main/a.txt"));
    Frame();
    QelEngine::QELEngine::DisposeEngine();
    QelEngine::QELEngine::StartUpEngine();
    // The withheld body comes through after the restart and must not reach the callback of the old
    // run.
    server.Release();
    EXPECT_TRUE(Answered().empty());
}

// ---- the update server's address ----------------------------------------------------------------

TEST_F(Requests, BackupServesUntilThePrimaryAnswers) {
    constexpr const char* checkFile = "/game/SdkUse-NoDelete-DeleteWill-Crash-Crash-Crash.txt";
    std::vector<std::string> told;
    const std::string primary = server.Url("/game/StreamingAssets/dxt/a"), backup = server.Url("/b");
    WebGLUpdateUrl::Init(primary, backup, [&](const std::string& url) { told.push_back(url); });
    // A failure counts against the address in use, so one of the backup changes nothing yet.
    // Likewise the second failure of the primary comes when the backup is already in use, and must
    // not switch back.
    WebGLUpdateUrl::SwitchUpdateUrl(backup + "/file");
    EXPECT_EQ(WebGLUpdateUrl::GetUpdateUrl(), primary);
    WebGLUpdateUrl::SwitchUpdateUrl(primary + "/file1");
    WebGLUpdateUrl::SwitchUpdateUrl(primary + "/file2");
    EXPECT_EQ(WebGLUpdateUrl::GetUpdateUrl(), backup);
    EXPECT_THAT(told, ElementsAre(server.Url("/game//a"), backup));

    auto run = [&](int seconds) {
        for (int i = 0; i < 2 * seconds; ++i) {
            Frame(0.5f);
            WebGLUpdateUrl::Update();
        }
    };
    run(12);
    EXPECT_EQ(server.CountCalls(checkFile), 2u);  // both attempts of one check
    EXPECT_EQ(WebGLUpdateUrl::GetUpdateUrl(), backup);
    server.On(checkFile, {.body = "here"});
    run(12);
    EXPECT_EQ(WebGLUpdateUrl::GetUpdateUrl(), primary);
    // With the primary back in use the checks stop: the count stays at 3 for 30 seconds.
    run(30);
    EXPECT_EQ(server.CountCalls(checkFile), 3u);

    WebGLUpdateUrl::SetAssetVersion("v7");
    WebGLUpdateUrl::OnGameStop();
    EXPECT_EQ(told.size(), 3u);
    EXPECT_EQ(WebGLUpdateUrl::GetUpdateUrl(), "");
    EXPECT_EQ(WebGLUpdateUrl::GetAssetVersion(), "v7");

    // The failed address begins with the same text as the primary but isn't beneath it, so it
    // doesn't count as the primary failing. Further down, an empty backup leaves nothing to switch
    // to.
    WebGLUpdateUrl::Init(primary, primary + "2", {});
    WebGLUpdateUrl::SwitchUpdateUrl(primary + "2/file");
    EXPECT_EQ(WebGLUpdateUrl::GetUpdateUrl(), primary);
    WebGLUpdateUrl::Init(primary, "", {});
    WebGLUpdateUrl::SwitchUpdateUrl(primary);
    EXPECT_EQ(WebGLUpdateUrl::GetUpdateUrl(), primary);
}

}  // namespace
