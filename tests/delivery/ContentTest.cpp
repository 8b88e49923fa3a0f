/*
 * Builds releases, material tables and configuration tables with the content writers and reads the
 * bytes back, so writer and reader have to agree on names, sizes and order. The release test
 * writes its files to a folder and then plays the download: the first tables give the names and
 * versions by which later files are fetched. The other two tests walk through the raw sections,
 * where each read starts at the byte the last one left, so a skipped or added read shifts what
 * follows.
 */
#include "content/Release.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "content/ArchiveWriter.h"
#include "delivery/WebGLAssetBundleManifest.h"
#include "delivery/WebGLBundleCache.h"
#include "delivery/WebGLInitCfgLzmaBundle.h"
#include "delivery/WebGLLuaLzmaBundles.h"
#include "support/Packs.h"
#include "support/TestEngine.h"

using namespace QelEngine::WebGL;

namespace {

// A client finds every file by the names and versions that it read from the tables.
TEST(Release, FolderHoldsWhatTheTablesName) {
    test::TestEngine world;
    // This state is static, so it is set up here and stopped in reverse order at the end; the
    // manifest is cleared so that older entries can't answer for this release.
    WebGLSharedBuffers::Initialize();
    WebGLBundleCache::Initialize();
    WebGLLzmaBundles::Initialize();
    WebGLAssetBundleManifest::Clear();

    content::Release release("v1");
    release.AddArchive("misc/bundle", content::ArchiveWriter("misc/bundle").AddText("a.txt", "a").Write(),
                       {{"a.txt", "guid"}});
    release.AddArchive("ui/login", content::ArchiveWriter("ui/login").Write());
    release.AddPack("lzmas/initres_brotli", {"misc/bundle"});
    release.AddPack("lzmas/login_baseres_brotli", {"ui/login"});
    release.AddScripts("lzmas/lua_login_brotli", {{"startup", test::BytesOf("return 1")}});
    release.AddScripts("lzmas/lua_game_brotli", {{"main", test::BytesOf("return 2")}});
    // An archive name given twice, a pack of an unknown archive and a version with an underscore
    // are refused; the underscore is what joins name and version in the file names below.
    EXPECT_THROW(release.AddArchive("ui/login", {}), std::invalid_argument);
    EXPECT_THROW(release.AddPack("lzmas/x", {"ui/unknown"}), std::invalid_argument);
    EXPECT_THROW(content::Release("v_1"), std::invalid_argument);
    release.WriteTo(world.folder.path);

    auto fetch = [&](const std::string& name) {
        return test::Downloaded(test::BytesOf(world.folder.Read(name)));
    };
    ASSERT_TRUE(WebGLInitCfgLzmaBundle::ReadLzma("", "", fetch("lzmas/initcfg_brotli_v1"), ""));
    EXPECT_TRUE(WebGLLzmaBundles::ReadLzmaAndLoadAB("", "", fetch("lzmas/initres_brotli_v1"), ""));
    EXPECT_TRUE(WebGLBundleCache::IsExistsBundle("misc/bundle"));

    std::string md5, pack;
    int32_t size = 0;
    // With a pack, version and size are those of the pack's file; without one, as for
    // "misc/bundle", they are those of the archive's own file.
    ASSERT_TRUE(WebGLAssetBundleManifest::TryGetInfo("ui/login", md5, size, pack));
    EXPECT_EQ(fetch(pack + "_" + md5)->length, size);
    ASSERT_TRUE(WebGLAssetBundleManifest::TryGetInfo("misc/bundle", md5, size, pack));
    EXPECT_EQ(pack, "");
    EXPECT_EQ(fetch("misc/bundle_" + md5)->length, size);
    for (const auto& item : WebGLAssetBundleManifest::LuaAbList())
        EXPECT_TRUE(
            WebGLLuaLzmaBundles::ReadLzma("", "", fetch(item.name + "_" + item.md5), "", true, false));
    // An empty list would pass the loop above without a single check.
    EXPECT_EQ(WebGLAssetBundleManifest::LuaAbList().size(), 2u);
    EXPECT_EQ(world.folder.Read("version.txt"), "v1_");

    WebGLLzmaBundles::OnGameStop();
    WebGLBundleCache::OnGameStop();
    WebGLSharedBuffers::OnGameStop();
}

// Follows a material through all its tables, as a client does.
TEST(Materials, KeepEachValueOnceAndLeadToIt) {
    content::StringTable strings;
    content::Materials materials(strings);
    using Type = content::MaterialProperty::Type;
    const content::MaterialProperty white{"_Color", Type::Color, {1, 1, 1, 1}},
        half{"_Cut", Type::Float, {0.5f}};
    materials.AddShader("Game/Plain", {white});
    const content::Material material{
        "Game/Plain", 3000, {"FOG", "WIND"}, {half, white}, {{"_Tex", "big", "small"}}};
    EXPECT_EQ(materials.Add(material), 1);
    EXPECT_EQ(materials.Add(material, "stone"), 2);
    EXPECT_THROW(materials.Add({"Game/Other"}), std::invalid_argument);

    const content::Bytes written = materials.Write();
    auto sections = base::ReadSections(written, 8).readers;
    ASSERT_EQ(sections.size(), 8u);
    std::vector<int32_t> counts;
    // Reading the count by reference leaves each section at its first entry, which the skips below
    // rely on.
    for (auto& section : sections) counts.push_back(section.I32());
    // The same material twice adds a record but no second list: 3 records are none and two
    // materials, 2 lists are the shader's defaults and the material's own.
    EXPECT_THAT(counts, testing::ElementsAre(3, 1, 2, 1, 1, 1, 3, 1));

    auto& records = sections[6];
    // Four 16-bit fields and a one-byte count make 9 bytes, and the one counted entry adds 2.
    records.Skip(9 + 11);  // none, and the first
    EXPECT_EQ(records.I16(), 0);
    const int16_t list = records.I16();
    EXPECT_EQ(records.I16(), 0);
    EXPECT_EQ(records.I16(), 3000);
    EXPECT_EQ(records.U8(), 1);
    EXPECT_EQ(records.U16(), 0);
    EXPECT_EQ(records.Left(), 0u);
    EXPECT_EQ(list, 1);  // after the shader's defaults

    auto& lists = sections[2];
    // Past the shader's list: a 16-bit count and one entry of 2 + 1 + 4 bytes. In the next list
    // the float stands in place, while the colour is an index, here 0.
    lists.Skip(2 + 7);
    EXPECT_EQ(lists.I16(), 2);
    EXPECT_EQ(lists.I16(), 1);
    EXPECT_EQ(lists.U8(), 0);
    EXPECT_EQ(lists.F32(), 0.5f);
    EXPECT_EQ(lists.I16(), 0);
    EXPECT_EQ(lists.U8(), 1);
    EXPECT_EQ(lists.I32(), 0);
    EXPECT_EQ(sections[4].Text16(), "FOG WIND");
    EXPECT_EQ(sections[7].I32(), strings.Id("stone"));
    EXPECT_EQ(sections[7].I32(), 2);
}

TEST(Configuration, WritesGridsAsRunsAndAheadListsByLevel) {
    content::Configuration tables;
    tables.grids = {{101, 3, 2, {0, 0, 1, 1, 1, 5}}};
    tables.aheadArchives[0].all = {{"late", 9}, {"early", 2}};
    const content::Bytes written = tables.Write();
    auto sections = base::ReadSections(written, 14).readers;
    ASSERT_EQ(sections.size(), 14u);
    // A head of 8 bytes, then 8 for each archive; "early" at level 2 goes before "late" at 9,
    // though it was added after it.
    EXPECT_EQ(sections[5].Left(), 8u + 2 * 8);
    sections[5].Skip(8);
    EXPECT_EQ(sections[5].I32(), tables.strings.Id("early"));

    auto grids = base::ReadSections(sections[13].Take(int64_t(sections[13].Left())), 2).readers;
    EXPECT_EQ(grids[0].Left(), 4u + 18);
    grids[0].Skip(4 + 12);
    EXPECT_EQ(grids[0].I32(), 4);  // cells to walk on
    // Braces evaluate from left to right, so these two reads keep their order: one grid, then its
    // three runs.
    std::vector<int32_t> runs{grids[1].I32(), grids[1].I32()};
    while (grids[1].Left() > 0) {
        runs.push_back(grids[1].I32());
        runs.push_back(grids[1].U8());
    }
    // Each run is a length and a value, and runs go on over the end of a row: 0 0 1 | 1 1 5 gives
    // 2 of 0, 3 of 1, 1 of 5.
    EXPECT_THAT(runs, testing::ElementsAre(1, 3, 2, 0, 3, 1, 1, 5));
    // 4 by 2 needs 8 cells, but there are 6.
    tables.grids[0].width = 4;
    EXPECT_THROW(tables.Write(), std::invalid_argument);
}

}  // namespace
