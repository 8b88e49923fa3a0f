/*
 * Feeds packs of several archives to WebGLLzmaBundles and checks what ends up in the bundle cache.
 * A pack is built in layers: archives are written behind an index, WritePack puts a head before
 * them, and the result is passed on as a finished download. Packs are either read at once or
 * sliced, in which case they queue up and Update opens their archives over several frames.
 * Buffers, cache and pack table are static, so the fixture sets them up in that order and takes
 * them down in reverse.
 */
#include <gtest/gtest.h>

#include "content/ArchiveWriter.h"
#include "delivery/WebGLBundleCache.h"
#include "delivery/WebGLLzmaBundles.h"
#include "delivery/WebGLUpdateUrl.h"
#include "engine/Asset.h"
#include "support/Packs.h"
#include "support/TestEngine.h"

using namespace QelEngine::WebGL;

namespace {

class ResourcePack : public testing::Test {
protected:
    ResourcePack() {
        WebGLSharedBuffers::Initialize();
        WebGLBundleCache::Initialize();
        WebGLLzmaBundles::Initialize();
        WebGLLzmaBundles::ReadLzmaInfoInBuffer(PackTable());
    }
    ~ResourcePack() override {
        WebGLLzmaBundles::OnGameStop();
        WebGLBundleCache::OnGameStop();
        WebGLSharedBuffers::OnGameStop();
    }
    static base::ByteReader PackTable() {
        // One pack, lzmas/p with hash m, ending in its two archive names with their count before
        // them. The table is static so that its bytes outlive the reader returned.
        static const content::Bytes table = content::ByteWriter()
                                                .I32(1)
                                                .Text16("lzmas/p")
                                                .Text16("m")
                                                .I32(1)
                                                .I32(2)
                                                .Text16("a")
                                                .Text16("b")
                                                .bytes;
        return base::ByteReader(table);
    }
    static content::NamedFile Archive(const std::string& name) {
        return {name, content::ArchiveWriter(name).AddText("text.txt", "of " + name).Write()};
    }
    static bool Read(const std::vector<content::NamedFile>& archives,
                     content::Storage storage = content::Storage::Brotli) {
        return WebGLLzmaBundles::ReadLzmaAndLoadAB(
            "lzmas/p", "m", test::Downloaded(content::WritePack(content::WriteArchives(archives), storage)),
            "");
    }

    test::TestEngine world;
};

TEST_F(ResourcePack, LoadsItsArchivesIntoTheCacheOnce) {
    // The second round reads the same archives again from a Raw pack. The count stays at 2 and no
    // duplicate is logged, so archives the cache already has are passed over.
    for (auto storage : {content::Storage::Brotli, content::Storage::Raw}) {
        EXPECT_TRUE(Read({Archive("a"), Archive("b")}, storage));
        EXPECT_FALSE(WebGLLzmaBundles::IsValid("lzmas/p"));
        EXPECT_EQ(WebGLBundleCache::PeekAssetBundle("b")->Load<engine::TextAsset>("text.txt")->text, "of b");
        EXPECT_EQ(WebGLSharedBuffers::GetTotals().usingBufferSize, 0);
    }
    EXPECT_EQ(WebGLBundleCache::GetTotals().totalAbCount, 2);
    EXPECT_FALSE(world.Logged("重复Cache"));
}

TEST_F(ResourcePack, ArchivesThatCannotBeOpenedAreLeftOut) {
    // One unreadable archive doesn't fail the pack, and its name stays free to be cached later
    // from another source.
    EXPECT_TRUE(Read({{"a", test::BytesOf("no archive")}, Archive("b")}));
    EXPECT_FALSE(WebGLBundleCache::IsExistsBundle("a"));
    EXPECT_TRUE(WebGLBundleCache::IsExistsBundle("b"));
    WebGLBundleCache::CacheAssetBundle("a", engine::Archive::Open(Archive("a").bytes),
                                       1);  // fetched by itself
    EXPECT_TRUE(WebGLBundleCache::IsExistsBundle("a"));
}

TEST_F(ResourcePack, BadPacksStayToBeFetchedAgain) {
    content::Bytes outside = content::WriteArchives({Archive("a")});
    // Without its last byte, the archive's entry in the index reaches past the end.
    outside.pop_back();
    // The index is 2 × (2 + 1 + 4 + 4) = 22 bytes long, and both entries claim the same 9 bytes
    // from offset 0.
    content::Bytes sameBytesTwice = content::ByteWriter()
                                        .I32(22)
                                        .Text16("a")
                                        .I32(0)
                                        .I32(9)
                                        .Text16("b")
                                        .I32(0)
                                        .I32(9)
                                        .Text("123456789")
                                        .bytes;
    content::Bytes broken = content::WritePack(test::BytesOf("some text, some text, some text"));
    // Byte 14 lies behind the 12-byte head, so the head stays right and the damage is in the
    // payload.
    broken[14] ^= 0xFF;
    for (const auto& pack : {content::WritePack(outside), content::WritePack(sameBytesTwice), broken,
                             content::WritePack({}), content::Bytes{1, 2, 3}}) {
        EXPECT_FALSE(WebGLLzmaBundles::ReadLzmaAndLoadAB("lzmas/p", "m", test::Downloaded(pack), ""));
        EXPECT_TRUE(WebGLLzmaBundles::IsValid("lzmas/p"));
    }
    EXPECT_TRUE(world.Logged("[WebGLLzmaBundles] ReadLzmaAndLoadAB Fail, 大小不一致， 3, "));
    EXPECT_EQ(WebGLBundleCache::GetTotals().totalAbCount, 0);
    EXPECT_EQ(WebGLSharedBuffers::GetTotals().usingBufferSize, 0);
}

TEST_F(ResourcePack, AnArchiveAsLargeAsTheBufferRaisesIt) {
    const int32_t size = WebGLSharedBuffers::GetBufferSize(BufferSizeType::AssetBundle);
    // The zero bytes are no archive, but Read succeeds all the same. An archive of exactly the
    // class's size already sets off the growth; the larger one then brings the class to its own
    // size, size + 5.
    EXPECT_TRUE(Read({{"a", content::Bytes(size_t(size))}}));
    EXPECT_TRUE(world.Logged("执行扩容"));
    EXPECT_TRUE(Read({{"a", content::Bytes(size_t(size) + 5)}}));
    EXPECT_EQ(WebGLSharedBuffers::GetBufferSize(BufferSizeType::AssetBundle), size + 5);
}

TEST_F(ResourcePack, SlicedReadsLoadThreeArchivesAFrame) {
    std::string done;
    auto read = [&](const std::string& pack, const std::vector<content::NamedFile>& archives) {
        EXPECT_TRUE(WebGLLzmaBundles::AsyncReadLzmaAndLoadAB(
            pack, "m", test::Downloaded(content::WritePack(content::WriteArchives(archives))), "",
            [&done, pack] { done += pack + ";"; }));
    };
    // Three archives a frame are counted across packs: the first update opens a, b and c, which
    // finishes pack 1, and d is left for the second.
    read("1", {Archive("a"), Archive("b")});
    read("2", {Archive("c"), Archive("d")});
    WebGLLzmaBundles::Update();
    EXPECT_EQ(done, "1;");
    EXPECT_TRUE(WebGLBundleCache::IsExistsBundle("c"));
    EXPECT_FALSE(WebGLBundleCache::IsExistsBundle("d"));
    WebGLLzmaBundles::Update();
    EXPECT_EQ(done, "1;2;");

    // Stopping drops the queue, so the callback for pack 3 isn't run even after a new start.
    read("3", {Archive("e")});
    WebGLLzmaBundles::OnGameStop();
    EXPECT_FALSE(WebGLLzmaBundles::IsValid("lzmas/p"));
    WebGLLzmaBundles::Initialize();
    WebGLLzmaBundles::Update();
    EXPECT_EQ(done, "1;2;");
}

TEST_F(ResourcePack, TheFirstPackGoesByTheAssetVersion) {
    WebGLUpdateUrl::SetAssetVersion("v7");
    // This pack goes by the asset version, while others take their hash from the table, and a name
    // the table doesn't hold gives an empty text.
    EXPECT_EQ(WebGLLzmaBundles::GetLzmaMd5("lzmas/initres_brotli"), "v7");
    EXPECT_EQ(WebGLLzmaBundles::GetLzmaMd5("lzmas/p"), "m");
    EXPECT_EQ(WebGLLzmaBundles::GetLzmaMd5("lzmas/unknown"), "");
}

}  // namespace
