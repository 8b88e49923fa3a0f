/*
 * Drives the download scheduler frame by frame against a test server with a main and a backup
 * address, and checks the answers, the calls that reached the server, the log and the files left
 * on the device. A test adds archives and packs, publishes them, then spoils or withholds replies
 * and makes requests; answers gather until they are taken, which empties the list. The scheduler's
 * state is static, so limits, clearing and restarting matter from one step to the next. Later
 * tests cover damaged files kept apart from sound ones, doubts about stored packs, and callbacks
 * that call back into the scheduler.
 */
#include "core/RunNumber.h"
#include "delivery/DownloadWorld.h"
#include "delivery/StoredFiles.h"
#include "engine/Preferences.h"

using test::DownloadWorld;
using namespace QelEngine::WebGL;
using enum LoadResult;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class DownloadScheduler : public DownloadWorld {
protected:
    // Forty archives "a0" to "a39".
    void PublishForty() {
        // Forty is twice the highest total limit of 20, so requests for all of them leave a queue.
        // Tests use the number in the name to choose a priority.
        for (int i = 0; i < 40; ++i) AddArchives({"a" + std::to_string(i)});
        Publish();
    }
};

TEST_F(DownloadScheduler, ArchiveTravelsOnceForAllWhoAsk) {
    AddArchives({"ui/login", "other", "shared"});
    Publish();
    // Two different requesters share one transfer, and each gets its own answer.
    Request("ui/login", LoadPriority::Low, LoadRequester::SpritePool);
    Request("ui/login", LoadPriority::High, LoadRequester::MeshPool);
    // A name that no table knows is answered inside the call, so no frame is needed before the
    // check.
    Request("missing");
    EXPECT_THAT(Taken(), ElementsAre(Answer{"missing", NotExists}));
    Frames(3);
    EXPECT_THAT(Taken(), ElementsAre(Answer{"ui/login", Succ}, Answer{"ui/login", Succ}));
    EXPECT_EQ(CountCalls("ui/login"), 1u);

    Request("ui/login");  // loaded already: inside the call
    EXPECT_THAT(Taken(), ElementsAre(Answer{"ui/login", Succ}));
    // Each of the three successes above holds the archive once, so only the third release unloads
    // it. The check comes before the release to prove that the first two didn't.
    for (int i = 0; i < 3; ++i) {
        EXPECT_TRUE(WebGLBundleCache::IsExistsBundle("ui/login"));
        WebGLBundleCache::ReleaseAssetBundle("ui/login");
    }
    EXPECT_FALSE(WebGLBundleCache::IsExistsBundle("ui/login"));
    EXPECT_TRUE(world.log.size() == 1 && world.Logged("[QELEngine] StartUp"));

    // The archive is out of memory but its file has stayed, so one frame is enough and the count
    // of calls remains at 1.
    Request("ui/login");  // from the file
    Frame();
    EXPECT_THAT(Taken(), ElementsAre(Answer{"ui/login", Succ}));
    EXPECT_EQ(CountCalls("ui/login"), 1u);
    EXPECT_TRUE(WebGLLoadUtility::IsDownloaded("ui/login"));
    EXPECT_FALSE(WebGLLoadUtility::IsDownloaded("other"));

    // The same pool asking twice for one archive is logged, yet both requests are answered.
    Request("other", LoadPriority::Low, LoadRequester::MeshPool);
    Request("other", LoadPriority::Low, LoadRequester::MeshPool);
    EXPECT_TRUE(world.Logged("BigBug!!!, 同个模块在请求相同的资源加载 other, 32, 32"));
    Frames(3);
    EXPECT_EQ(Taken().size(), 2u);

    // Two pools may wait for one dependency, and a script for what is fetched ahead.
    world.log.clear();
    for (auto requester : {LoadRequester::Dependence, LoadRequester::Steal, LoadRequester::Unknown})
        for (int i = 0; i < 2; ++i) Request("shared", LoadPriority::Low, requester);
    Frames(3);
    EXPECT_EQ(Taken().size(), 6u);
    EXPECT_TRUE(world.log.empty());
}

TEST_F(DownloadScheduler, TransfersStayWithinTheLimits) {
    PublishForty();
    Withhold();
    WebGLGameEngineEvent::roleLevel = 5;
    // The 18 priorities repeat, so 13 to 17 and 31 to 35 are the numbers that hold the five
    // highest values: ten archives for a limit of ten.
    for (int i = 0; i < 40; ++i) Request("a" + std::to_string(i), LoadPriority(i % 18));
    Frames(2);
    EXPECT_EQ(server.Calls().size(), 10u);
    for (int i : {13, 14, 15, 16, 17, 31, 32, 33, 34, 35}) EXPECT_EQ(CountCalls("a" + std::to_string(i)), 1u);
    WebGLGameEngineEvent::roleLevel = 10;
    // The ten withheld transfers keep their places, so the higher limit lets exactly ten more
    // start.
    Frames(2);
    // 8 `High`, then 2 of the 6 `Middle` that fit the total of 20.
    EXPECT_EQ(server.Calls().size(), 20u);
    EXPECT_EQ(CountCalls("a12") + CountCalls("a30") + CountCalls("a9") + CountCalls("a27"), 4u);

    // What is on the device doesn't wait for the network.
    world.folder.Write("persistent/" + FileOf("a0"),
                       std::string(files[FileOf("a0")].begin(), files[FileOf("a0")].end()));
    // Twenty withheld transfers still fill the total, so the answer can only come from the file
    // just written.
    WebGLLoadUtility::TryChangeDownloadPriority("a0", LoadPriority::Steal);
    Frame();
    EXPECT_THAT(Taken(), ElementsAre(Answer{"a0", Succ}));

    size_t before = server.Calls().size();
    // Each frame may start no more than the places that were freed, even when a whole batch of
    // replies arrives at once.
    for (int round = 0; round < 20; ++round) {
        server.Release();
        Frame();
        EXPECT_LE(server.Calls().size() - before, 20u);
        before = server.Calls().size();
    }
    // "a0" was answered above from its file, which leaves 39 of the 40 for both counts.
    EXPECT_EQ(Taken().size(), 39u);
    EXPECT_EQ(server.Calls().size(), 39u);
}

TEST_F(DownloadScheduler, GroupsHaveTheirOwnLimits) {
    struct Case {
        LoadPriority priority;
        bool fullScreen;
        size_t inFlight;
    };
    PublishForty();
    Withhold();
    WebGLGameEngineEvent::roleLevel = 10;
    // Level 10 allows 20 transfers and each case asks for 20 archives, so a smaller number in
    // flight comes from the group's own limit. A full-screen view halves the 8 of SceneActorHigh
    // to 4 but leaves High its 8.
    for (Case c : {Case{LoadPriority::Steal, false, 1}, Case{LoadPriority::Low, false, 4},
                   Case{LoadPriority::SceneActorLow, false, 6}, Case{LoadPriority::SceneActorHigh, false, 8},
                   Case{LoadPriority::SceneActorHigh, true, 4}, Case{LoadPriority::High, true, 8},
                   Case{LoadPriority::RenderSync, false, 12}}) {
        SCOPED_TRACE(int(c.priority));
        WebGLGameEngineEvent::isInFullScreenView = c.fullScreen;
        // The server's list of calls grows over the cases, so only the difference counts.
        size_t before = server.Calls().size();
        for (int i = 0; i < 20; ++i) Request("a" + std::to_string(i), c.priority);
        Frames(2);
        EXPECT_EQ(server.Calls().size() - before, c.inFlight);
        // Withheld transfers would take places from the next case; clearing and starting again
        // gives it an empty scheduler.
        WebGLLoadUtility::Clear();
        StartScheduler();
    }
    // The replies to the cleared transfers arrive only now and must not reach anyone.
    server.Release();
    Frame();
    EXPECT_THAT(Taken(), IsEmpty());
}

TEST_F(DownloadScheduler, LimitsFollowTheSettings) {
    struct Case {
        float ratio;
        int roleLevel, count;
    };
    Publish();
    // The ratio scales the full 20, not the level's share; below level 10 the result is then held
    // to 10, and it never falls under 1. So 0.5 at level 5 gives 10 and not 5, 0.25 gives 5, and
    // 0.04 gives 0.8, which becomes 1.
    for (Case c : {Case{1, -1, 10}, Case{1, 9, 10}, Case{1, 10, 20}, Case{0.04f, 10, 1}, Case{0.5f, 5, 10},
                   Case{0.5f, 50, 10}, Case{-1, 50, 1}, Case{0.25f, 5, 5}}) {
        WebGLLoadUtility::SetDoloadSpeedRatio(c.ratio);
        WebGLGameEngineEvent::roleLevel = c.roleLevel;
        EXPECT_EQ(WebGLLoadUtility::GetLimitMaxDownloadCount(), c.count) << c.ratio << ' ' << c.roleLevel;
    }
    WebGLLoadUtility::SetDoloadSpeedRatio(1);
    EXPECT_EQ(WebGLLoadUtility::GetLimitMaxDownloadByteSize(), 10'485'760);
    // Zero doesn't stop downloads: the limit has a floor of 100 KB, which is 102,400 bytes.
    WebGLLoadUtility::SetMaxDownloadKbSize(0);
    EXPECT_EQ(WebGLLoadUtility::GetLimitMaxDownloadByteSize(), 102'400);
    WebGLLoadUtility::SetMaxDownloadKbSize(10'240);
    // At these sizes 70,000 bytes more raise the timeout by one: 1,050,000 / 70,000 is 15 and
    // 1,120,000 / 70,000 is 16.
    EXPECT_EQ(WebGLLoadUtility::CalTimeoutBySize(1'050'000), 15);
    EXPECT_EQ(WebGLLoadUtility::CalTimeoutBySize(1'120'000), 16);
}

TEST_F(DownloadScheduler, NoNumberOfHostReadsStopsIt) {
    AddArchives({"a"});
    Publish();
    // Nothing can be added to the largest int32_t without overflow, so a sum with this limit would
    // turn negative and block each load.
    WebGLLoadUtility::SetMaxSynLoadCountOnce(std::numeric_limits<int32_t>::max());
    Request("a");
    Frames(8);
    EXPECT_THAT(Taken(), ElementsAre(Answer{"a", Succ}));
}

// Only a limit that is reached already holds a transfer back.
TEST_F(DownloadScheduler, BytesInFlightAreLimited) {
    for (const char* name : {"a", "b", "c"}) release.AddArchive(name, ArchiveBytes(name, 80 << 10));
    Publish();
    Withhold();
    WebGLLoadUtility::SetMaxDownloadKbSize(100);
    for (const char* name : {"a", "b", "c"}) Request(name);
    Frames(2);
    // With 80 KB under way the limit of 100 KB isn't reached, so the second starts too; at about
    // 160 KB the third has to wait.
    EXPECT_EQ(server.Calls().size(), 2u);
    server.Release();
    Frames(3);
    EXPECT_EQ(server.Calls().size(), 3u);
    // The setting is static and would otherwise slow the tests that follow; a failed EXPECT
    // doesn't leave the test, so this line is still reached.
    WebGLLoadUtility::SetMaxDownloadKbSize(10'240);
}

TEST_F(DownloadScheduler, PrioritiesOnlyRise) {
    PublishForty();
    Withhold();
    // 0.05 of 20 is 1, so the order of the answers shows the order of the priorities.
    WebGLLoadUtility::SetDoloadSpeedRatio(0.05f);  // one at a time
    Request("a0", LoadPriority::Low);
    Request("a1", LoadPriority::Normal);
    Request("a2", LoadPriority::Low);
    Request("a2", LoadPriority::Steal);
    WebGLLoadUtility::TryChangeDownloadPriority("a0", LoadPriority::High);
    // This change, like the second request for "a2", must not lower anything: had "a1" fallen
    // behind, "a2" would be answered before it.
    WebGLLoadUtility::TryChangeDownloadPriority("a1", LoadPriority::Steal);
    for (int i = 0; i < 10; ++i) {
        Frame();
        server.Release();
    }
    EXPECT_THAT(Taken(),
                ElementsAre(Answer{"a0", Succ}, Answer{"a1", Succ}, Answer{"a2", Succ}, Answer{"a2", Succ}));
}

TEST_F(DownloadScheduler, FailuresAreRetriedAtBothAddressesWithPauses) {
    AddArchives({"a"});
    Publish();
    // The reply is complete as HTTP but one byte shorter than the tables say, so only the
    // comparison of sizes can find the fault.
    std::string cut(files[FileOf("a")].begin(), files[FileOf("a")].end() - 1);
    Replace("a", {.body = cut});
    Request("a");
    Frames(60 * 3);
    EXPECT_THAT(Taken(), IsEmpty());
    Frames(60 * 2);
    EXPECT_THAT(Taken(), ElementsAre(Answer{"a", BadError}));
    // Ten tries in all, spread over more than three seconds by pauses, give one answer and one
    // line in the log.
    EXPECT_EQ(server.CountCalls("/main/" + FileOf("a")), 5u);
    EXPECT_EQ(server.CountCalls("/backup/" + FileOf("a")), 5u);
    EXPECT_EQ(world.CountLogged("[WebGLLoadUtility] RoutineDownloadInFileSystem 下载失败"), 1);
    EXPECT_TRUE(world.Logged("尝试次数：0, 错误code:1, clientIP:1.2.3.4"));
    EXPECT_EQ(WebGLUpdateUrl::GetUpdateUrl(), server.Url("/main"));  // which isn't to blame

    // Whoever asks again at once, and for minutes, doesn't get the server to work more.
    server.ForgetCalls();
    for (int second = 0; second < 60; ++second) {
        // Taking the answers also empties the list, so a new request is made only after the last
        // one was answered. The first round asks without looking.
        if (second == 0 || !Taken().empty()) Request("a");
        Frames(60);
    }
    // About one call a second: the pauses carry over to a new request, or each one would begin
    // with a fresh burst of tries.
    EXPECT_LE(CountCalls("a"), 62u);

    // The right size, but no archive; then the server is mended.
    Replace("a", {.body = std::string(cut.size() + 1, 'x')});
    // Lets the last request of the loop run out, so that its answer can be thrown away and not be
    // taken for the next one.
    Frames(60 * 5);
    Taken();
    Request("a");
    Frames(4);
    // The request is already failing when the server is mended; it has to succeed by itself after
    // its pause, without being asked again.
    Replace("a", {.body = {files[FileOf("a")].begin(), files[FileOf("a")].end()}});
    Frames(60 * 2 + 5);
    EXPECT_THAT(Taken(), ElementsAre(Answer{"a", Succ}));
}

TEST_F(DownloadScheduler, BackupServesWhatThePrimaryCant) {
    struct Case {
        std::string name;
        const char* logged;
        bool isServersFault;  // then all go over to the backup
        std::function<test::HttpReply(const std::string& archive)> fault;
    };
    using Archive = const std::string&;
    // An error status of 503, a broken connection or silence counts against the whole server, and
    // the client moves to the backup. A missing or wrong file counts against that file alone: only
    // this one is fetched from the backup, and the address stays.
    const Case cases[] = {
        {"failing", "下载失败", true, [](Archive) { return test::HttpReply{.status = 503}; }},
        {"cut", "下载失败", true, [](Archive all) { return test::HttpReply{.body = all, .cutAfter = 9}; }},
        {"longer", "下载失败", false, [](Archive all) { return test::HttpReply{.body = all + "x"}; }},
        {"missing", "下载失败", false, [](Archive) { return test::HttpReply{.status = 404}; }},
        {"garbage", "isn't what its version tells", false,
         [](Archive all) { return test::HttpReply{.body = std::string(all.size(), 'x')}; }},
        {"stalling", "下载失败", true,
         [](Archive all) { return test::HttpReply{.body = all, .withholdAfter = 9}; }},
        {"silent", "下载失败", true,
         [](Archive all) { return test::HttpReply{.body = all, .withholdAfter = 0}; }},
    };
    for (const Case& c : cases) AddArchives({c.name});
    Publish();
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        // An earlier case may have moved the client to the backup; starting again brings it back
        // to the main address.
        StartScheduler();
        const content::Bytes& archive = files[FileOf(c.name)];
        server.On("/main/" + FileOf(c.name), c.fault({archive.begin(), archive.end()}));
        Request(c.name);
        // Steps of 15 seconds let a stalled transfer time out in one frame and leave frames for
        // the backup to answer.
        for (int i = 0; i < 3; ++i) Frame(15);
        EXPECT_THAT(Taken(), ElementsAre(Answer{c.name, Succ}));
        // One call each: the other address is tried before the same one is tried again.
        EXPECT_EQ(server.CountCalls("/main/" + FileOf(c.name)), 1u);
        EXPECT_EQ(server.CountCalls("/backup/" + FileOf(c.name)), 1u);
        EXPECT_EQ(WebGLUpdateUrl::GetUpdateUrl(), server.Url(c.isServersFault ? "/backup" : "/main"));
        EXPECT_TRUE(world.Logged(c.logged));
        world.log.clear();
    }
}

TEST_F(DownloadScheduler, WithdrawnRequestsAreAnswered) {
    AddArchives({"a", "b", "c"});
    Publish();
    Request("a", LoadPriority::Low, LoadRequester::MeshPool);
    Request("b", LoadPriority::Low, LoadRequester::MeshPool);
    Request("b", LoadPriority::Low, LoadRequester::SpritePool);
    WebGLLoadUtility::CancleDownload("a", LoadRequester::MeshPool);
    WebGLLoadUtility::CancleDownload("b", LoadRequester::MeshPool);
    // Withdrawing doesn't answer inside the call; the result comes with a later frame.
    EXPECT_THAT(Taken(), IsEmpty());
    Frames(3);
    // Nobody else wanted "a", so it never travels. "b" still travels for the sprite pool, and then
    // the withdrawn request gets the success as well.
    EXPECT_THAT(Taken(), ElementsAre(Answer{"a", Cancel}, Answer{"b", Succ}, Answer{"b", Succ}));
    EXPECT_EQ(CountCalls("a"), 0u);

    // On its way: a success still comes, a failure isn't repeated.
    for (bool fails : {false, true}) {
        const std::string name = fails ? "c" : "a";
        if (fails) Replace("c", {.status = 500});
        Request(name);
        // A single update sends the request, so the withdrawal comes when the transfer is already
        // under way.
        WebGLLoadUtility::Update();
        WebGLLoadUtility::CancleDownload(name, LoadRequester::Unknown);
        Frames(3);
        EXPECT_THAT(Taken(), ElementsAre(Answer{name, fails ? Cancel : Succ}));
        // The failing one would otherwise go on to the backup, which would make a second call.
        EXPECT_EQ(CountCalls(name), 1u);
    }
}

TEST_F(DownloadScheduler, PackTravelsOnceForItsArchives) {
    AddArchives({"a", "b", "c", "d"});
    release.AddPack("lzmas/pack", {"a", "b", "c", "d"});
    Publish();
    server.On("/main/" + FileOf("lzmas/pack"), {.status = 500});
    for (const char* name : {"b", "a", "c"}) Request(name, LoadPriority::High);
    Frames(4);
    // The answers follow the order of the requests, not that of the archives in the pack.
    EXPECT_THAT(Taken(), ElementsAre(Answer{"b", Succ}, Answer{"a", Succ}, Answer{"c", Succ}));
    EXPECT_EQ(WebGLUpdateUrl::GetUpdateUrl(), server.Url("/backup"));
    // One call failed at the main address and one succeeded at the backup, for three archives
    // together.
    EXPECT_EQ(server.Calls().size(), 2u);
    Request("d");
    // "d" was never asked for, but the pack brought it along, so it is answered inside the call.
    EXPECT_THAT(Taken(), ElementsAre(Answer{"d", Succ}));
}

// The client stays at an address that only lacks one pack.
TEST_F(DownloadScheduler, PackFromTheOtherAddressIsKeptUnderItsName) {
    AddArchives({"a"});
    release.AddPack("lzmas/pack", {"a"});
    Publish();
    server.On("/main/" + FileOf("lzmas/pack"), {.status = 404});
    Request("a");
    Frames(6);
    EXPECT_THAT(Taken(), ElementsAre(Answer{"a", Succ}));
    EXPECT_EQ(WebGLUpdateUrl::GetUpdateUrl(), server.Url("/main"));
    // The stored path has no trace of the address, so a later load finds the pack wherever it came
    // from.
    EXPECT_NE(world.folder.Read("persistent/" + FileOf("lzmas/pack")), "");
}

// One try at each address, then whoever waits goes on without it; the next request comes as soon as it can.
TEST_F(DownloadScheduler, SilentServersAreSoonGivenUp) {
    AddArchives({"alone", "packed", "too"});
    release.AddPack("lzmas/pack", {"packed", "too"});
    Publish();
    for (const char* file : {"alone", "lzmas/pack"}) Replace(file, {.withholdAfter = 0});
    for (const char* name : {"alone", "packed", "too"}) Request(name);
    // Each address gets about 15 seconds, so two of them end at about 30: nothing after 29
    // seconds, everything by 33.
    for (int second = 0; second < 29; ++second) Frame(1);
    EXPECT_THAT(Taken(), IsEmpty());
    for (int second = 0; second < 4; ++second) Frame(1);
    EXPECT_THAT(Taken(), testing::UnorderedElementsAre(Answer{"alone", Silent}, Answer{"packed", Silent},
                                                       Answer{"too", Silent}));
    // The archive and the pack each went to both addresses once; the two packed archives shared
    // their calls.
    EXPECT_EQ(server.Calls().size(), 4u);
    for (const char* file : {"alone", "lzmas/pack"})
        Replace(file, {.body = {files[FileOf(file)].begin(), files[FileOf(file)].end()}});
    for (const char* name : {"alone", "packed", "too"}) Request(name);
    Frames(6);
    EXPECT_EQ(Taken().size(), 3u);
    EXPECT_TRUE(WebGLBundleCache::IsExistsBundle("alone") && WebGLBundleCache::IsExistsBundle("too"));
}

TEST_F(DownloadScheduler, PackIsReadAgainOrLeft) {
    AddArchives({"a", "b", "c"});
    release.AddPack("lzmas/pack", {"a", "b"});
    release.AddPack("lzmas/shipped", {"c"});
    auto text = [](const content::Bytes& bytes) { return std::string(bytes.begin(), bytes.end()); };
    // Keeps the size and the first 12 bytes, so the damage shows only when the pack is unpacked.
    auto rotten = [](const std::string& pack) {
        return pack.substr(0, 12) + std::string(pack.size() - 12, '\xff');
    };
    // File names carry versions, so the files are needed before Publish to put a damaged copy of
    // one pack into the package and to name it in the list there.
    files = release.Files();
    const std::string name = FileOf("lzmas/pack"), shipped = FileOf("lzmas/shipped"),
                      good = text(files[name]);
    world.folder.Write("packaged/file_list.txt", "AssetBundle/" + shipped);
    world.folder.Write("packaged/AssetBundle/" + shipped, rotten(text(files[shipped])));
    Publish();
    Replace("lzmas/pack", {.status = 500});
    Request("a");
    Request("b");
    Frames(60 * 3);
    EXPECT_THAT(Taken(), IsEmpty());
    Frames(60 * 2);
    EXPECT_THAT(Taken(), ElementsAre(Answer{"a", BadError}, Answer{"b", BadError}));
    // Five tries at each address for the pack, shared by both archives that wait for it. As both
    // addresses failed, the client stays at the main one.
    EXPECT_EQ(server.Calls().size(), 10u);
    EXPECT_EQ(world.CountLogged("下载失败"), 1);
    EXPECT_EQ(WebGLUpdateUrl::GetUpdateUrl(), server.Url("/main"));

    // The stored copy can't be unpacked either, so it has to be fetched again and replaced; the
    // shipped one of "c" likewise sends the client to the server.
    world.folder.Write("persistent/" + name, rotten(good));
    Replace("lzmas/pack", {.body = good});
    Request("a");
    Request("c");
    Frames(60 * 2 + 5);  // a pause is left
    EXPECT_THAT(Taken(), testing::UnorderedElementsAre(Answer{"a", Succ}, Answer{"c", Succ}));
    EXPECT_EQ(world.folder.Read("persistent/" + name), good);
    EXPECT_EQ(CountCalls("lzmas/shipped"), 1u);
    EXPECT_EQ(CountCalls("a") + CountCalls("c"), 0u);
}

// The archives are there by themselves, too.
TEST_F(DownloadScheduler, ArchivesThatAPackDoesNotYieldTravelAlone) {
    AddArchives({"a", "b"});
    release.AddPack("lzmas/pack", {"a", "b"});
    Publish();
    std::string damaged(files[FileOf("lzmas/pack")].begin(), files[FileOf("lzmas/pack")].end());
    // Both addresses now serve a pack of the right size that can't be unpacked, which is why two
    // calls are enough to give it up.
    Replace("lzmas/pack", {.body = damaged.substr(0, 12) + std::string(damaged.size() - 12, '\xff')});
    Request("a");
    Request("b");
    Frames(8);
    EXPECT_THAT(Taken(), ElementsAre(Answer{"a", Succ}, Answer{"b", Succ}));
    EXPECT_FALSE(std::filesystem::exists(world.folder.path / "persistent" / FileOf("lzmas/pack")));
    EXPECT_EQ(CountCalls("lzmas/pack"), 2u);
    // Once released, "b" needs a new load, which could lead back to the pack.
    WebGLBundleCache::ReleaseAssetBundle("b");
    Request("b");  // the pack isn't tried again for each of them
    Frames(8);
    EXPECT_EQ(CountCalls("lzmas/pack"), 2u);
}

// Adds archives whose damage changes neither size nor format, so that only a digest can tell.
// Sound files and doubtful ones are stored in different places, and the helpers read either place;
// they give an empty text when there is no file, which the tests use to show that nothing was
// stored.
class DamagedDownloads : public DownloadScheduler {
protected:
    void PublishNames(const std::vector<std::string>& names) {
        for (const std::string& name : names) release.AddArchive(name, ArchiveBytes(name, 9));
        Publish();
    }
    std::string Sound(const std::string& name) {
        const content::Bytes& sound = files[FileOf(name)];
        return {sound.begin(), sound.end()};
    }
    std::string Damaged(const std::string& name) {
        std::string text = Sound(name);
        // Flips one bit of the last byte and leaves the size as it was.
        text.back() ^= 1;  // still an archive
        return text;
    }
    std::string Stored(const std::string& name) { return world.folder.Read("persistent/" + FileOf(name)); }
    std::string Apart(const std::string& name) {
        return world.folder.Read("persistent/unproven/archives/" + FileOf(name));
    }
    void Get(const std::string& name) {
        Request(name);
        // Half a second of frames leaves time for a second fetch before the one answer is checked.
        Frames(30);
        EXPECT_THAT(Taken(), ElementsAre(Answer{name, Succ}));
    }
};

TEST_F(DamagedDownloads, AreFetchedOnceMoreAndNeverStoredAsSound) {
    PublishNames({"lasting", "more", "flipped", "late"});
    // The same bytes twice: the version texts may be no digests of the files.
    for (const char* name : {"lasting", "more"}) {
        Replace(name, {.body = Damaged(name)});
        Get(name);
        // "lasting" is fetched again because it doesn't match its version. The same bytes come
        // back, which speaks against versions being digests, so "more" is accepted after one call.
        EXPECT_EQ(CountCalls(name), name == std::string("lasting") ? 2u : 1u);
        EXPECT_EQ(Stored(name), "");
        EXPECT_EQ(Apart(name), Damaged(name));
    }
    // But one that matches shows that they are.
    Get("flipped");
    // Only the main address is damaged here. As "flipped" has matched its version, the mismatch
    // counts again, and the backup's copy is the one that gets stored.
    server.On("/main/" + FileOf("late"), {.body = Damaged("late")});
    Get("late");
    EXPECT_EQ(Stored("late"), Sound("late"));
    EXPECT_EQ(Apart("late"), "");
    WebGLBundleCache::ReleaseAssetBundle("more");
    Get("more");  // good enough for this run
    EXPECT_EQ(CountCalls("more"), 1u);
    // The finding is kept in the preferences, so that a later run starts out knowing it.
    EXPECT_EQ(world.engine.preferences->GetString("StoredFiles_archives_HaveDigests"), "1");
    // The next one, in this process or not, gets the sound one.
    Replace("more", {.body = Sound("more")});
    // Stands for the start of a new run: the copy kept apart is no longer used, and the release
    // below forces a new load.
    WebGLLoadCache::Initialize();
    WebGLBundleCache::ReleaseAssetBundle("more");
    Get("more");
    EXPECT_EQ(Stored("more"), Sound("more"));
}

TEST_F(DamagedDownloads, OfAnEarlierRunAreReplacedOnceTheirDigestsCount) {
    PublishNames({"a"});
    const std::string kept = "persistent/unproven/archives/" + FileOf("a");
    world.folder.Write(kept, Damaged("a"));
    Get("a");
    // Nothing yet shows that versions are digests, so the doubtful copy is still used and no call
    // is made.
    EXPECT_EQ(CountCalls("a"), 0u);
    world.engine.preferences->SetString("StoredFiles_archives_HaveDigests", "1");
    WebGLLoadCache::Initialize();
    // With the preference set, starting up removes the doubtful copy, so the next load has to go
    // to the server.
    EXPECT_EQ(world.folder.Read(kept), "");
    WebGLBundleCache::ReleaseAssetBundle("a");
    Get("a");
    EXPECT_EQ(Stored("a"), Sound("a"));
}

TEST_F(DownloadScheduler, SuspectPackGivesWayOnlyToABetterOne) {
    AddArchives({"a"});
    release.AddPack("lzmas/pack", {"a"});
    Publish();
    const std::string path = FileOf("lzmas/pack"), stored = "persistent/" + path;
    const std::string sound(files[path].begin(), files[path].end());
    world.folder.Write(stored, "old");
    std::chrono::system_clock::time_point now{};
    // The clock stands still unless the test moves it, so the hour below passes only when it is
    // meant to.
    world.engine.time.wallClock = [&] { return now; };
    int damaged = 0;
    auto suspect = [&] {
        RunNumber::Raise();  // once a run
        // Three reports within one run count as one; only the raised run number makes the next
        // report count anew.
        for (int i = 0; i < 3; ++i) StoredFiles::Suspect(path, [&] { ++damaged; });
        Frames(200);
    };
    // An error, a missing file or a body that isn't the pack must not cost the client its old
    // copy, and the callback stays silent.
    for (const test::HttpReply& useless : {test::HttpReply{.status = 503}, {.status = 404}, {.body = "x"}}) {
        Replace("lzmas/pack", useless);
        suspect();
        EXPECT_EQ(world.folder.Read(stored), "old");
    }
    EXPECT_EQ(damaged, 0);
    Replace("lzmas/pack", {.body = sound});
    server.ForgetCalls();
    for (int i = 0; i < 3; ++i) suspect();
    EXPECT_EQ(world.folder.Read(stored), sound);
    // The callback runs only when a different, sound copy has replaced the old one; the two later
    // rounds neither fetch nor report again.
    EXPECT_EQ(damaged, 1);
    EXPECT_EQ(CountCalls("lzmas/pack"), 1u);
    // The server may have been as wrong as the copy.
    now += std::chrono::hours(1);
    for (int i = 0; i < 3; ++i) suspect();
    EXPECT_EQ(CountCalls("lzmas/pack"), 2u);
}

TEST_F(DownloadScheduler, NothingOutlivesClear) {
    PublishForty();
    Withhold();
    for (int i = 0; i < 15; ++i) Request("a" + std::to_string(i), LoadPriority::High);
    Frame();
    WebGLLoadUtility::Clear();
    // Asked between Clear and the new start, this is dropped: it gets no answer and isn't fetched
    // later.
    Request("a0");
    StartScheduler();
    EXPECT_FALSE(WebGLLoadUtility::IsDownloaded("a0"));
    Request("a1", LoadPriority::High);
    Frames(2);
    // This also lets go the replies to transfers from before Clear, which must be ignored.
    server.Release();
    Frames(3);
    EXPECT_THAT(Taken(), ElementsAre(Answer{"a1", Succ}));

    // The late answers gave back no room that wasn't theirs.
    size_t before = server.Calls().size();
    for (int i = 10; i < 40; ++i) Request("a" + std::to_string(i), LoadPriority::High);
    Frames(2);
    // High has room for 8. Had the late replies lowered the count of running transfers, more than
    // 8 would start here.
    EXPECT_EQ(server.Calls().size() - before, 8u);
}

TEST_F(DownloadScheduler, CallbacksMayDoAnything) {
    AddArchives({"a", "b", "c"});
    Publish();
    int calls = 0;
    auto ask = [&](const char* name, std::function<void()> then) {
        // The counter goes up before the callback's own work, so one that throws is counted too.
        WebGLLoadUtility::DownloadAssetBundle(
            name, [&calls, then](const engine::Ref<engine::Archive>&, LoadResult) { ++calls, then(); },
            LoadPriority::High);
    };
    ask("a", [] { throw std::runtime_error("oops"); });
    // Runs inside an update and asks, withdraws, changes a priority and updates again, so the
    // scheduler's lists may change while it is walking through them.
    ask("a", [&] {
        ask("b", [] {});
        WebGLLoadUtility::CancleDownload("b", LoadRequester::Unknown);
        WebGLLoadUtility::TryChangeDownloadPriority("c", LoadPriority::WxSync);
        WebGLLoadUtility::Update();
    });
    ask("c", [] { WebGLLoadUtility::Clear(); });
    ask("c", [] { ADD_FAILURE() << "called after Clear"; });
    Frames(5);
    // Both for "a", one for "b" with whatever result, and the first for "c"; its Clear drops the
    // second. The exception is logged and doesn't hold back the others.
    EXPECT_EQ(calls, 4);
    EXPECT_TRUE(world.Logged("[exception] oops"));
}

TEST_F(DownloadScheduler, BackgroundDownloadsFetchWhatIsMissing) {
    AddArchives({"a", "dep1", "dep2", "packed"});
    release.AddPack("lzmas/pack", {"packed"});
    release.configuration.archives[0].dependencies = {"dep1", "dep2"};
    Publish();
    std::vector<std::pair<std::string, bool>> done;
    auto steal = [&](const char* name, bool includeDeps, float cacheTime) {
        return WebGLLoadUtility::StealDownload(
            name, includeDeps,
            [&](const std::string& n, bool ok) {
                done.push_back({n, ok});
            },
            cacheTime);
    };
    using Done = std::pair<std::string, bool>;
    // Packed and unknown archives are refused, and the callback hears of it inside the call.
    EXPECT_FALSE(steal("packed", true, 0));
    EXPECT_FALSE(steal("missing", true, 0));
    EXPECT_THAT(std::exchange(done, {}), ElementsAre(Done{"packed", false}, Done{"missing", false}));

    Request("dep1");
    Replace("dep2", {.status = 404});
    // True means that a download was begun, not that it will succeed. "dep1" is already on its way
    // for the request above, and "dep2" can't be had, which makes the whole result false although
    // "a" itself arrives.
    EXPECT_TRUE(steal("a", true, 5));
    Frames(60 * 4);
    EXPECT_THAT(std::exchange(done, {}), ElementsAre(Done{"a", false}));
    EXPECT_TRUE(WebGLBundleCache::IsExistsBundle("a"));
    // Four seconds were within the cache time of 5; six more go past it, and the archive is
    // unloaded.
    Frame(6);
    EXPECT_FALSE(WebGLBundleCache::IsExistsBundle("a"));
    // False with a good result: the file of "a" is on the device, so there is nothing to begin,
    // even though "dep2" is still missing.
    EXPECT_FALSE(steal("a", true, 0));
    EXPECT_THAT(done, ElementsAre(Done{"a", true}));
}

TEST_F(DownloadScheduler, BackgroundLoadingYieldsToTheGame) {
    using enum engine::ThreadPriority;
    Publish();
    // A reference, so each check sees the value that is applied at that moment.
    const engine::ThreadPriority& applied = world.engine.device.backgroundLoadingPriority;
    EXPECT_EQ(applied, High);
    WebGLGameEngineEvent::roleLevel = 4;
    // Setting the level is a plain assignment and needs this call to take effect, while the setter
    // for the full-screen view below applies the new priority itself.
    WebGLLoadUtility::CalcBackgroundLoadingPriority();
    EXPECT_EQ(applied, Low);
    WebGLGameEngineEvent::SetIsInFullScreenView(true);
    EXPECT_EQ(applied, Normal);
    EXPECT_TRUE(WebGLLoadUtility::IsUseUIHighPriority());
    WebGLLoadUtility::Clear();
    EXPECT_FALSE(WebGLLoadUtility::IsUseUIHighPriority());
}

}  // namespace
