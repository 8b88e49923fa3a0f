// Downloads of hosts that keep their own file cache: the local one is off.
#include "delivery/DownloadWorld.h"

using test::DownloadWorld;
using namespace QelEngine::WebGL;
using enum LoadResult;
using testing::ElementsAre;

// Plays a host whose cache is a map from names to bytes. Tests fill the map directly, and what is
// in it is answered without the network.
class HostWithCache final : public engine::Component, public IWebGLLoad {
    TYPED(HostWithCache, engine::Component, "HostWithCache")

    engine::Ref<engine::Archive> TryLoadABInWxCache(const std::string& abName, const std::string&,
                                                    const std::string&, bool, int32_t) override {
        // The name is looked up first because files[abName] would add an empty entry for an
        // unknown one, which would then count as cached.
        return files.contains(abName) ? engine::Archive::Open(files[abName]) : nullptr;
    }
    bool IsExistABInWxCache(const std::string& abName, const std::string&) override {
        return files.contains(abName);
    }
    int32_t TryLoadBytesInWxCache(const std::string& path, SharedBuffer& buffer) override {
        auto bytes = files[path];
        std::copy(bytes.begin(), bytes.end(), buffer.Room().begin());
        // Tells the caller how much of the buffer is filled. An unknown path gives an empty entry
        // and so 0.
        return int32_t(bytes.size());
    }
    void UploadFile(const std::string&, const std::string&, const std::string&,
                    const Callback_bool_string&) override {}
    std::string GetReportTitle() override { return {}; }

    std::map<std::string, content::Bytes> files;
};

namespace {

class WebDownload : public DownloadWorld {
protected:
    WebDownload() {
        world.engine.types.Add<HostWithCache>();
        host = engine::SceneObject::Create("host")->AddComponent<HostWithCache>();
        WebGLLoadUtility::SetWebGlLoadInterface(host);
    }
    engine::Ref<HostWithCache> host;
};

TEST_F(WebDownload, ArchivesAreLoadedFromTheAnswer) {
    AddArchives({"a", "short", "refused", "packed"});
    release.AddPack("lzmas/pack", {"packed"});
    Publish(false);
    Request("a");
    Request("packed");
    Frames(3);
    EXPECT_EQ(Taken().size(), 2u);

    // The network may lose bytes once; the same wrong size again is the server's.
    const std::string longer =
        std::string(files[FileOf("short")].begin(), files[FileOf("short")].end()) + "x";
    // One byte too long on both tries: two calls reach the server, then the request ends with
    // ErrorFile.
    Replace("short", {.body = longer});
    Request("short");
    Frames(5);
    EXPECT_THAT(Taken(), ElementsAre(Answer{"short", ErrorFile}));
    EXPECT_EQ(CountCalls("short"), 2u);

    // The first answer has the right size but the wrong content, the second is the real archive.
    // The right size alone must not be accepted, and the repeated call carries ?v= in its target.
    server.OnEach("/main/" + FileOf("refused"),
                  {{.body = std::string(files[FileOf("refused")].size(), 'x')},
                   {.body = {files[FileOf("refused")].begin(), files[FileOf("refused")].end()}}});
    Request("refused");
    Frames(5);
    EXPECT_THAT(Taken(), ElementsAre(Answer{"refused", Succ}));
    EXPECT_TRUE(server.Calls().back().target.find("?v=") != std::string::npos);
    EXPECT_FALSE(std::filesystem::exists(world.folder.path / "persistent/a"));
}

TEST_F(WebDownload, HostCacheServesTheMostUrgent) {
    std::vector<std::string> names;
    for (int i = 0; i < 12; ++i) names.push_back("a" + std::to_string(i));
    AddArchives(names);
    Publish(false);
    for (const auto& name : names) host->files[name] = ArchiveBytes(name);
    for (const auto& name : names) Request(name, LoadPriority::WxSync);
    WebGLLoadUtility::FlushWxSyncReqDownload();
    // Of the twelve requests one flush answers ten and the next frame the other two, without a
    // call to the server.
    EXPECT_EQ(Taken().size(), 10u);
    Frame();
    EXPECT_EQ(Taken().size(), 2u);
    EXPECT_TRUE(server.Calls().empty());

    auto pack = content::WritePack(test::BytesOf("payload"), content::Storage::Raw);
    host->files["lzmas/p"] = pack;
    int32_t length = 0;
    // The key in the host's cache is the part of the URL after StreamingAssets/. The length is
    // checked with no frame in between, so the callback must run within this call.
    WebGLLoadUtility::RequestGetLzma(
        "http://host/StreamingAssets/lzmas/p",
        [&](bool ok, BufferHandle buffer) { length = ok * buffer->length; }, 1, 15, true,
        LoadPriority::Normal);
    EXPECT_EQ(length, int32_t(pack.size()));
}

}  // namespace
