// The sample as a player gets it, from its folders to the drawn frame.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <nlohmann/json.hpp>
#include <numeric>

#include "app/FrameTrace.h"
#include "base/Files.h"
#include "base/Format.h"
#include "base/Parse.h"
#include "engine/Graphics.h"
#include "support/HttpServer.h"
#include "support/ProfilePanel.h"
#include "support/SampleClient.h"
#include "ui/text/Text.h"
#include "widgets/views/ListView.h"

namespace {

namespace fs = std::filesystem;

// Runs the whole sample client against its local servers, frame by frame, until its log reports a
// milestone. The tests then compare the drawn frames with a stored file, or the profile reports
// with what the servers recorded. Sample adds the waiting, the tracing of single frames and a way
// to take the content away and bring it back. Waiting fails with an assertion that leaves only the
// waiting method, so tests that need the milestone to go on wrap the call in
// ASSERT_NO_FATAL_FAILURE.
class Sample : public test::SampleClient {
public:
    using SampleClient::SampleClient;

    // Only the packs are left.
    void StopServingArchives() { Move("content", "withheld"); }
    // Works only after StopServingArchives, which makes the folder that is read here.
    void Serve() { Move("withheld", "content"); }

    void StepUntilLogged(std::string_view text, float secondsAFrame = 1.0f / 60) {
        // 3000 frames are 50 s of the sample's time at the usual length and 300 s at 0.1 s a
        // frame. Text that is already in the log ends the wait without a step.
        for (int frame = 0; frame < 3000 && !Logged(text); ++frame) Step(secondsAFrame);
        ASSERT_TRUE(Logged(text)) << text;
    }
    // Of the next frame in which this was done, for some things rest between frames.
    std::string TraceFrameWith(std::string_view part) {
        std::string frame;
        engine.graphics->tracing = true;
        // If the part doesn't turn up within five frames, the last one is returned, and the
        // comparison then shows what was drawn instead.
        for (int i = 0; i < 5 && frame.find(part) == frame.npos; ++i) {
            Step();
            frame = app::DescribeFrame(engine.graphics->trace);
        }
        engine.graphics->tracing = false;
        return frame;
    }

private:
    void Move(const char* from, const char* to) const {
        fs::create_directory(folder.path / to);
        // Listed in full before the first rename, because a folder that changes while it is read
        // may skip or repeat entries.
        const std::vector<fs::path> all(fs::directory_iterator(folder.path / from), {});
        for (const fs::path& path : all)
            if (path.filename() != "lzmas" && path.filename() != "version.txt")
                fs::rename(path, folder.path / to / path.filename());
    }
};

// With UPDATE_EXPECTED set, the file is written anew instead.
void ExpectFile(const fs::path& file, const std::string& text) {
    // The comparison below still runs after writing, so it also shows whether the file could be
    // written. A missing file counts as empty.
    if (std::getenv("UPDATE_EXPECTED")) base::WriteFile(file, text);
    EXPECT_EQ(base::ReadFile(file).value_or(""), text) << "UPDATE_EXPECTED=1 accepts the new frame";
}

TEST(Sample, DrawsItsVillageAsExpected) {
    Sample sample;
    ASSERT_NO_FATAL_FAILURE(sample.StepUntilLogged("after they left"));
    sample.Steps(120);
    // Warnings while loading are let pass; from this line on the log may hold nothing but
    // information, also while the quality changes.
    const size_t steady = sample.log.size();
    // Bloom marks the frame of the high quality; the low one is recognised by its camera alone.
    const std::string high = sample.TraceFrameWith("Bloom:");
    ASSERT_NO_FATAL_FAILURE(sample.StepUntilLogged("quality:"));
    sample.Steps(120);
    const std::string low = sample.TraceFrameWith("camera");
    ExpectFile("tests/app/sample-frames.txt",
               "==== high quality ====\n" + high + "\n==== low quality ====\n" + low);
    for (size_t i = steady; i < sample.log.size(); ++i)
        EXPECT_THAT(sample.log[i], testing::StartsWith("[info]"));
}

TEST(Sample, ItsBagOpensAtTheFirstCell) {
    Sample sample;
    std::vector<engine::Ref<engine::SceneObject>> cells;
    // Looks after every frame, so the cells are those of the first frame in which the list is
    // filled. The count of 300 tells the bag from other lists.
    for (int frame = 0; frame < 3000 && cells.empty(); ++frame) {
        sample.Step();
        if (const auto layer = sample.engine.Find("GameRoot/UILayer"))
            for (const auto& list : layer->GetInChildren<Kestrel::ListView>())
                if (list->Count() == 300) cells = list->ActiveCells();
    }
    ASSERT_FALSE(cells.empty());
    // A list that opened scrolled down would have a higher number in its first active cell.
    EXPECT_EQ(cells.front()->GetInChildren<Text>().front()->GetText(), "1");
}

TEST(Sample, ItsPlayerGetsHomeOnASlowMachine) {
    Sample sample;
    // About 17 frames a second.
    sample.StepUntilLogged("the hero is home", 0.06f);
}

TEST(Sample, ItsPlayerGetsHomeAfterAnOutage) {
    Sample sample;
    sample.StopServingArchives();
    // Ten minutes in frames of one second, through which the client has to keep trying by itself.
    for (int second = 0; second < 600; ++second) sample.Step(1);
    sample.Serve();
    sample.StepUntilLogged("the hero is home");
    // Counted over the whole run, so the failed downloads of the outage must not surface as
    // exceptions either.
    EXPECT_EQ(sample.CountLogged("[exception]"), 0);
}

TEST(Sample, ItsPlayerGetsHomeThoughTheGameServerWasSilent) {
    Sample sample;
    // Set before the first step, so the client never gets an answer until it has given up once.
    sample.isGameSilent = true;
    ASSERT_NO_FATAL_FAILURE(sample.StepUntilLogged("the game server is gone", 0.1f));
    sample.isGameSilent = false;
    sample.StepUntilLogged("the hero is home");
}

// As some public networks do to every answer.
TEST(Sample, ItsPlayerGetsHomeWithMoreBehindTheQueryAnswer) {
    // Made before the sample, which needs its address, and therefore also destroyed after it.
    test::HttpServer network;
    Sample sample(nlohmann::json{{"queryUrl", network.Url("/query")}});
    const nlohmann::json answer{
        {"param_list", {{"update_url", sample.server->Url()}, {"game_port", sample.game.Port()}}},
        {"version_info", {{"assets_info", {{"version", "v1_"}}}}}};
    // The answer contains the sample's own address and port, so it can be set only once the sample
    // exists, but before the first step. Reading it must stop at the end of the JSON.
    network.On("/query", {.body = answer.dump() + "<script>advertise()</script>"});
    sample.StepUntilLogged("the hero is home");
}

// ---- what its profiles report ---------------------------------------------------------------------

// The rows below the header.
std::vector<std::vector<std::string>> ReadTable(const Sample& sample, const std::string& name) {
    std::vector<std::vector<std::string>> rows;
    const std::string text = sample.folder.Read("reports/sample_" + name);
    for (const std::string_view line : base::Split(text, '\n')) {
        auto& row = rows.emplace_back();
        // Leading blanks are dropped. For a field of nothing but blanks the search finds no
        // position, and the smaller value, the field's size, makes it empty instead of throwing.
        for (const std::string_view field : base::Split(line, ','))
            row.emplace_back(field.substr(std::min(field.find_first_not_of(' '), field.size())));
    }
    EXPECT_GT(rows.size(), 1u) << name;
    // A text of a header and one row, each with its line end, splits into three; the header goes
    // here and the empty rest below.
    rows.erase(rows.begin());
    rows.pop_back();  // what follows the last line's end
    return rows;
}

// The results are compared as text, so the pattern must have as many decimals as the report: 1536
// bytes are "1.5" or "1.50".
std::string Kilobytes(const char* pattern, size_t bytes) {
    return base::Format(pattern, double(bytes) / 1024);
}

// "name size" of what was fetched by itself, not in a pack.
std::vector<std::string> Downloads(Sample& sample) {
    std::vector<std::string> all;
    for (const std::string& address : sample.fetched.Take()) {
        if (address.starts_with("/lzmas/") || address.starts_with("/query") || address.starts_with("/json/"))
            continue;
        // Drops the leading slash and everything from the last underscore on, so "/Assets/a/b_1f"
        // becomes "Assets/a/b" and, below, "a/b".
        std::string name = address.substr(1, address.rfind('_') - 1);
        if (name.starts_with("Assets/")) name.erase(0, 7);
        // The size is that of the file in the content folder, so the content must not be withheld
        // when this runs.
        all.push_back(name + " " + Kilobytes("{0:0.0}", sample.folder.Read("content" + address).size()));
    }
    return all;
}

// Name and size are in columns 1 and 5. A "-" in column 8 leaves the row out, and the others must
// have 1 there. The order doesn't matter, but a download reported twice would fail.
void ExpectDownloads(const Sample& sample, const std::vector<std::string>& downloads) {
    std::vector<std::string> reported;
    for (const auto& row : ReadTable(sample, "download.csv"))
        if (row.at(8) != "-") {
            reported.push_back(row[1] + " " + row[5]);
            EXPECT_EQ(row[8], "1") << row[1];
        }
    EXPECT_THAT(reported, testing::UnorderedElementsAreArray(downloads));
}

// Those that the server had sent when the profile ended; later ones may be on their way.
void ExpectMessages(Sample& sample) {
    std::map<std::string, std::string> reported, sent;
    size_t count = 0;
    // Sums up the messages of all rows that count, to know how far into the server's list the
    // report goes.
    for (const auto& row : ReadTable(sample, "socketMsg.csv"))
        if (row.at(1) == "R" && row[0] != "65001") {
            reported[row[0]] = row[2] + " " + row[4];
            count += size_t(std::stoi(row[2]));
        }
    std::map<uint16_t, std::vector<size_t>> sizes;
    auto all = sample.sent.Take();
    // Must hold before the list is cut, since resize would otherwise fill it up with empty
    // messages.
    ASSERT_GE(all.size(), count);
    all.resize(count);
    for (const auto& message : all) sizes[message.id].push_back(message.size);
    for (const auto& [id, each] : sizes)
        sent[std::to_string(id)] = std::to_string(each.size()) + " " +
                                   Kilobytes("{0:0.00}", std::accumulate(each.begin(), each.end(), size_t()));
    // Both sides are keyed by the message's number as text, so a missing number fails as well as a
    // wrong count or size.
    EXPECT_EQ(reported, sent);
}

// The one in which the hero stands now isn't in the table yet.
void ExpectScenes(const Sample& sample) {
    std::vector<std::string> entered;
    // The scene's name stands between the 7 characters of "[info] " and the marker.
    for (const std::string& line : sample.log)
        if (const size_t end = line.find("    entered:    true"); end != line.npos)
            entered.push_back(line.substr(7, end - 7));
    ASSERT_EQ(entered.size(), 3u);
    // The last scene entered is the one the table lacks, and the gate is in the table without such
    // a line in the log. Replacing one by the other keeps the number at three.
    entered.back() = "gate";  // comes before them all
    std::vector<std::string> reported;
    // Column 1 tells how often a scene was entered, so a row with 2 becomes two entries, as in the
    // log.
    for (const auto& row : ReadTable(sample, "scene.csv"))
        for (int i = 0; i < std::stoi(row.at(1)); ++i) reported.push_back(row[0]);
    EXPECT_THAT(reported, testing::UnorderedElementsAreArray(entered));
}

void Press(const test::ProfilePanel& panel, std::initializer_list<const char*> labels) {
    // A button that isn't found is named and the rest are still pressed.
    for (const char* label : labels) EXPECT_TRUE(panel.Click(label)) << label;
}

TEST(Sample, ReportsWhatItsServerSaw) {
    Sample sample(nlohmann::json{{"useProfile", true}});
    ASSERT_NO_FATAL_FAILURE(sample.StepUntilLogged("welcome back, run    2"));
    sample.Step();
    // Most profiles start by themselves.
    const test::ProfilePanel panel(sample.engine.Find("GameRoot/ProfileView"));
    panel.Show(true);
    // Verify and Power are closed again at once; Power gets a second run further down.
    Press(panel, {"开始CpuProfile", "开始FrameDebug", "开始Shader", "打开Verify", "打开Power", "开始Testing",
                  "关闭Power", "关闭Verify"});
    panel.Show(false);
    // Forgets what was fetched so far, so that the list of downloads begins here.
    sample.fetched.Take();

    // The player's finger has ended some by then.
    ASSERT_NO_FATAL_FAILURE(sample.StepUntilLogged("the reports are on the server"));
    // Taken before the profiles are ended, so that later fetches don't get into the list.
    const auto downloads = Downloads(sample);
    // Presses whatever still offers to end something, because which profiles are running now
    // depends on what the player has ended.
    for (const std::string& label : panel.Labels())
        if (label.starts_with("结束")) panel.Click(label);
    sample.Steps(30);
    Press(panel, {"打开LuaProfile", "结束监测", "打开Power", "停止并上报"});
    sample.Steps(30);
    Press(panel, {"关闭LuaProfile", "关闭Power", "生成分析报告"});
    sample.Steps(60);
    // Every button must offer to start or open again, which shows that no profile is left running.
    // The one for the analysis has no such state.
    for (const std::string& label : panel.Labels())
        EXPECT_TRUE(label.starts_with("开始") || label.starts_with("打开") || label == "生成分析报告")
            << label;
    for (const char* name : {"ab.csv",
                             "asset.csv",
                             "cpuprofile.json",
                             "download.csv",
                             "effect.csv",
                             "errorlog.txt",
                             "fps_graph.csv",
                             "glrenderinfo_graph.csv",
                             "dc_graph.csv",
                             "triangle_graph.csv",
                             "glcmd_graph.csv",
                             "go.csv",
                             "load.csv",
                             "login_alllog.txt",
                             "luasummary.csv",
                             "memlog.txt",
                             "mem_graph.csv",
                             "particlesystem.csv",
                             "power.csv",
                             "scene.csv",
                             "0_shaderresource.txt",
                             "skin.csv",
                             "socket.csv",
                             "socketMsg.csv",
                             "ui.csv",
                             "reports.txt"})
        EXPECT_TRUE(fs::exists(sample.folder.path / "reports" / (std::string("sample_") + name))) << name;

    // Compared only now, after the remaining profiles have been ended and their reports have had
    // frames to arrive.
    ExpectDownloads(sample, downloads);
    ExpectMessages(sample);
    ExpectScenes(sample);
}

}  // namespace
