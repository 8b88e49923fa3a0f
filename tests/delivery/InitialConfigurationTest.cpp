#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <limits>

#include "base/Format.h"
#include "content/Configuration.h"
#include "content/Packs.h"
#include "core/SystemInfos.h"
#include "delivery/StringPool.h"
#include "delivery/WebGLAssetBundleManifest.h"
#include "delivery/WebGLDatabase.h"
#include "delivery/WebGLInitCfgLzmaBundle.h"
#include "script/WebGLLuaConfuse.h"
#include "support/Packs.h"
#include "support/TestEngine.h"

using namespace QelEngine;
using namespace QelEngine::WebGL;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class InitialConfiguration : public testing::Test {
protected:
    InitialConfiguration() {
        WebGLSharedBuffers::Initialize();
        WebGLAssetBundleManifest::Clear();
    }
    ~InitialConfiguration() override {
        WebGLLzmaBundles::OnGameStop();
        WebGLSharedBuffers::OnGameStop();
    }
    static bool Read(content::Bytes pack) {
        return WebGLInitCfgLzmaBundle::ReadLzma("lzmas/initcfg_brotli", "v1",
                                                test::Downloaded(std::move(pack)), "lzmas/initcfg_brotli_v1");
    }
    static bool Read(const std::vector<content::Bytes>& sections) {
        return Read(content::WritePack(content::WriteSections(sections)));
    }

    test::TestEngine world;
};

// As ReadDataInBuffer gets it.
content::Bytes ArchiveTable(const std::vector<std::array<int32_t, 5>>& records) {
    content::ByteWriter table;
    table.I32(int64_t(records.size()));
    for (const auto& record : records)
        for (int32_t number : record) table.I32(number);
    return table.bytes;
}

TEST_F(InitialConfiguration, TablesComeBackAsWritten) {
    content::Configuration written;
    written.archives = {{"ui/login", "m1", 2'000'000, 7, {}},
                        {"ui/shop", "m2", 4'000'000, 1, {"ui/login", "fonts"}}};
    written.scriptPacks = {{"lzmas/lua_game_brotli", "m3", 4'000'000, 12, 9'000'000}};
    written.packs = {{"lzmas/a", "p1", 100, {"ui/login"}},
                     {"lzmas/b", "p2", 100, {"ui/login", "ui/shop"}},
                     {"lzmas/c", "", 0, {}}};
    written.uiLodPacks = {{"lzmas/lod", "p3", 5, {"ui/lod"}}};
    written.assets = {{"guid-1", "ui/login", "panel.prefab"}};
    written.scriptNames = {{"SetName", "a"}, {"SetName", "b"}};
    written.profilingScriptNames = {{"SetName", "c"}};
    const int32_t guid = written.strings.Id("guid-1"), last = written.strings.Id("文字");
    ASSERT_TRUE(Read(content::WritePack(written.Write())));

    std::string md5, packName, abName, assetName;
    int32_t size = 0;
    EXPECT_TRUE(WebGLAssetBundleManifest::TryGetInfo("ui/login", md5, size, packName));
    EXPECT_EQ(md5 + " " + packName, "p1 lzmas/a");
    EXPECT_EQ(size, 100);
    WebGLLzmaBundles::InvalidLzmaItem("lzmas/a");
    EXPECT_TRUE(WebGLAssetBundleManifest::TryGetInfo("ui/login", md5, size, packName));
    EXPECT_EQ(md5 + " " + packName, "m1 ");
    EXPECT_EQ(size, 2'000'000);
    EXPECT_FALSE(WebGLAssetBundleManifest::TryGetInfo("ui/lod", md5, size, packName));
    EXPECT_EQ(WebGLAssetBundleManifest::GetABAssetCount("ui/login"), 7);
    EXPECT_THAT(WebGLAssetBundleManifest::GetABDepList("ui/shop"), ElementsAre("ui/login", "fonts"));
    EXPECT_THAT(WebGLAssetBundleManifest::GetABDepList("ui/login"), IsEmpty());
    EXPECT_EQ(world.CountLogged("不要使用任何依赖！！，将导致加载性能和内存压力。 ui/shop, 2"), 1);
    ASSERT_EQ(WebGLAssetBundleManifest::LuaAbList().size(), 1u);
    EXPECT_EQ(WebGLAssetBundleManifest::LuaAbList()[0].md5, "m3");
    EXPECT_EQ(WebGLAssetBundleManifest::LuaAbList()[0].decompressSize, 9'000'000);

    EXPECT_TRUE(WebGLLzmaBundles::IsValid("lzmas/lod"));
    EXPECT_FALSE(WebGLLzmaBundles::IsValid("lzmas/a"));
    EXPECT_FALSE(WebGLLzmaBundles::IsValid("lzmas/c"));
    EXPECT_EQ(WebGLLzmaBundles::GetFirstABName("lzmas/b"), "ui/login");

    EXPECT_TRUE(WebGLDatabase::GuidToPath(guid, abName, assetName));
    EXPECT_EQ(abName + ":" + assetName, "ui/login:panel.prefab");
    for (int i = 0; i < 2; ++i) EXPECT_FALSE(WebGLDatabase::GuidToPath(last, abName, assetName));
    EXPECT_EQ(abName + assetName, "");
    EXPECT_EQ(world.CountLogged("database找不到对应的guid"), 1);

    EXPECT_EQ(StringPool::GetString(last), "文字");
    EXPECT_EQ(StringPool::GetString(-1), "");
    EXPECT_EQ(StringPool::GetString(1'000'000), "");
    EXPECT_EQ(WebGLLuaConfuse::TryGetNewName("SetName"), "a");
    WebGLLuaConfuse::isOpenProfile = true;
    EXPECT_EQ(WebGLLuaConfuse::TryGetNewName("SetName"), "c");
    WebGLLuaConfuse::isOpenProfile = false;

    // Buffers for what comes later have their final sizes; the rare large archive doesn't count.
    EXPECT_EQ(WebGLSharedBuffers::GetBufferSize(BufferSizeType::AssetBundle), 2'000'000);
    EXPECT_EQ(WebGLSharedBuffers::GetBufferSize(BufferSizeType::CompressBr), 4'000'000);
    EXPECT_EQ(WebGLSharedBuffers::GetBufferSize(BufferSizeType::LuaDecompressBr), 9'000'000);
    // Only the names stay in memory.
    EXPECT_LT(WebGLSharedBuffers::GetTotals().usingBufferSize, 300);
}

// As after a damaged pack, when it is fetched once more.
TEST_F(InitialConfiguration, ASecondReadLeavesNoOldPacks) {
    content::Configuration written;
    written.archives = {{"ui/login", "m1", 10, 1, {}}};
    written.packs = {{"lzmas/a", "p1", 100, {"ui/login"}}};
    const content::Bytes pack = content::WritePack(written.Write());
    for (int i = 0; i < 2; ++i) ASSERT_TRUE(Read(pack));
    WebGLLzmaBundles::InvalidLzmaItem("lzmas/a");
    std::string md5, packName;
    int32_t size = 0;
    EXPECT_TRUE(WebGLAssetBundleManifest::TryGetInfo("ui/login", md5, size, packName));
    EXPECT_EQ(md5 + " " + packName, "m1 ");
}

TEST_F(InitialConfiguration, BadPacksChangeNothing) {
    content::Configuration written;
    written.strings.Id("kept");
    ASSERT_TRUE(Read(content::WritePack(written.Write())));
    content::Bytes longer = content::WritePack(content::Configuration().Write());
    longer.push_back(0);
    EXPECT_FALSE(Read(longer));
    EXPECT_EQ(StringPool::GetString(1), "kept");
    EXPECT_TRUE(world.Logged(base::Format("[WebGLInitCfgLzmaBundle] ReadLzma Fail, 大小不一致， {0}, {1}",
                                          longer.size(), longer.size() - 1)));
}

TEST_F(InitialConfiguration, OtherCountsOfSectionsAreReportedAndRead) {
    content::Configuration tables;
    tables.strings.Id("name");
    const content::Bytes written = tables.Write();
    std::vector<content::Bytes> all;
    for (auto& section : base::ReadSections(written, 14).readers) {
        auto bytes = section.Take(int64_t(section.Left()));
        all.emplace_back(bytes.begin(), bytes.end());
    }
    for (size_t count : {15u, 13u, 1u, 0u}) {
        all.resize(count);
        EXPECT_TRUE(Read(all)) << count;
        EXPECT_TRUE(world.Logged(base::Format("headCount数量不对，{0}", count)));
    }
    EXPECT_EQ(StringPool::GetString(1), "name");
}

TEST_F(InitialConfiguration, DamagedSectionsKeepWhatWasRead) {
    content::StringTable strings;
    const int32_t a = strings.Id("a"), b = strings.Id("b");
    content::Bytes archives = ArchiveTable({{a, a, 10, 1, 0}, {b, a, 10, 1, 0}});
    archives.pop_back();
    content::Bytes emptyStrings = content::ByteWriter().I32(2).I32(8).I32(200'000).bytes;
    EXPECT_FALSE(Read({strings.Write(), archives, content::ByteWriter().I32(2'000'000'000).bytes}));
    EXPECT_TRUE(WebGLAssetBundleManifest::IsExists("a"));
    EXPECT_FALSE(WebGLAssetBundleManifest::IsExists("b"));
    EXPECT_EQ(world.CountLogged("is damaged"), 1);
    EXPECT_FALSE(Read(std::vector{emptyStrings}));
    EXPECT_EQ(StringPool::GetString(a), "a");  // still the old names
}

TEST_F(InitialConfiguration, WildCountsAreHarmless) {
    for (int32_t count : {std::numeric_limits<int32_t>::min(), -1, std::numeric_limits<int32_t>::max()})
        EXPECT_FALSE(Read(std::vector(14, content::ByteWriter().I32(count).I32(count).bytes)));
}

TEST_F(InitialConfiguration, RepeatedArchivesAreToldOnceInDebugMode) {
    content::StringTable strings;
    const int32_t name = strings.Id("twice"), md5 = strings.Id("m");
    SystemInfos::s_DebugMode = true;
    for (int i = 0; i < 2; ++i)
        EXPECT_TRUE(Read({strings.Write(), ArchiveTable({{name, md5, 10, 1, 0}, {name, md5, 20, 1, 0}})}));
    SystemInfos::s_DebugMode = false;
    EXPECT_EQ(WebGLAssetBundleManifest::TryGetABSize("twice"), 10);
    EXPECT_EQ(world.CountLogged("重复的AssetBundle名字,请检查打包日志 : twice"), 1);
}

TEST(StringPool, RingHandsOutItsOldestSlotAgain) {
    StringPool::Initialize();
    EXPECT_EQ(StringPool::LuaStringToId(""), -1);
    EXPECT_EQ(StringPool::IdToLuaString(0), std::nullopt);
    for (int32_t i = 0; i < StringPool::maxLuaStrCount; ++i)
        ASSERT_EQ(StringPool::LuaStringToId(std::to_string(i)), i);
    EXPECT_EQ(StringPool::LuaStringToId("new"), 0);
    EXPECT_EQ(StringPool::IdToLuaString(0), "new");
    EXPECT_EQ(StringPool::IdToLuaString(1), "1");
    EXPECT_EQ(StringPool::IdToLuaString(StringPool::maxLuaStrCount), "");
    EXPECT_EQ(StringPool::IdToLuaString(-1), "");
}

// A few bytes of Brotli may unpack to millions of records.
TEST_F(InitialConfiguration, TablesEndAtTheirFirstImpossibleRecord) {
    content::ByteWriter texts;
    texts.I32(1).I32(4);  // one text, which is empty
    std::vector<content::Bytes> sections(14, content::Bytes(1 << 20));
    sections[0] = texts.bytes;
    EXPECT_FALSE(Read(sections));
    EXPECT_LE(world.log.size(), 14u);
    EXPECT_TRUE(WebGLAssetBundleManifest::LuaAbList().empty());
}

}  // namespace
