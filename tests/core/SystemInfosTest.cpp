/*
 * Tries small helpers at their edges: compute group limits, texts for times, substring counts,
 * file writing and packaged assets. The tests share no state; those that need an engine or a
 * folder build their own.
 */
#include "core/SystemInfos.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/ApkAssets.h"
#include "core/ConstStringPool.h"
#include "core/FilesUtility.h"
#include "core/StringUtiltiy.h"
#include "support/TestEngine.h"

using namespace QelEngine;

namespace {

TEST(SystemInfos, GroupSizesAreLimitedInEachDirectionAndInAll) {
    test::TestEngine world;
    EXPECT_TRUE(SystemInfos::IsSupportComputeGroupSize(8, 8, 1));
    EXPECT_TRUE(SystemInfos::IsSupportComputeGroupSize(1024, 1, 1));
    // Both 32 and 2 are small, but 32 * 32 * 2 = 2048 is too many in all; 1024 above still passed.
    // In the next line the product is only 65, and the third direction alone is too large.
    EXPECT_FALSE(SystemInfos::IsSupportComputeGroupSize(32, 32, 2));
    EXPECT_FALSE(SystemInfos::IsSupportComputeGroupSize(1, 1, 65));
}

TEST(ConstStringPool, TimesHaveTwoDigits) {
    // Only one-digit times get a zero in front; 100 and -1 come out as they are.
    for (auto [time, text] : {std::pair(5, "05"), {0, "00"}, {99, "99"}, {100, "100"}, {-1, "-1"}})
        EXPECT_EQ(ConstStringPool::GetTimeIntern(time), text);
}

TEST(StringUtiltiy, CountsWhatDoesNotOverlap) {
    // Counting goes on behind each match, so the pair in the middle of "aaaa" is not a third one.
    EXPECT_EQ(StringUtiltiy::GetMatchStrCount("aaaa", "aa"), 2);
    EXPECT_EQ(StringUtiltiy::GetMatchStrCount("<e>x<e><e>", "<e>"), 3);
    EXPECT_EQ(StringUtiltiy::GetMatchStrCount("abc", "x"), 0);
    // An empty pattern counts as 0; a search for it would match without ever moving on.
    EXPECT_EQ(StringUtiltiy::GetMatchStrCount("abc", ""), 0);
}

TEST(FilesUtility, WritesAndMeasures) {
    test::TemporaryFolder folder;
    const std::string file = folder.path / "new" / "folder" / "a.txt";
    EXPECT_EQ(FilesUtility::GetFileSize(file, "kb"), 0);
    // Two missing folders are made on the way.
    FilesUtility::WriteAllText(file, std::string(1536, 'x'));
    EXPECT_TRUE(FilesUtility::IsFileExists(file));
    // 1536 bytes are 1.5 kb, given as a whole 1, whereas mb keeps its fraction: 1536 / 1048576.
    // That fraction is exact in a float, so comparing for equality works.
    EXPECT_EQ(FilesUtility::GetFileSize(file, "kb"), 1);
    EXPECT_EQ(FilesUtility::GetFileSize(file, "mb"), 0.00146484375f);
    EXPECT_EQ(FilesUtility::GetFileSize(file, ""), 1536);
    FilesUtility::WriteAllText(file, "short");
    // The shorter text replaces the old one with no remains behind it.
    EXPECT_EQ(folder.Read("new/folder/a.txt"), "short");
    EXPECT_ANY_THROW(FilesUtility::WriteAllText(file + "/below a file", ""));
    FilesUtility::InsureDirectory("no folder");
}

TEST(ApkAssets, ReadsPackagedFilesOnly) {
    test::TestEngine world;
    world.folder.Write("packaged/top.txt", "a\xc3\xa9");
    world.folder.Write("packaged/data/list.txt", "list");
    world.folder.Write("secret.txt", "secret");
    // The accented letter is two bytes in UTF-8, and each becomes a question mark.
    EXPECT_EQ(ApkAssets::ReadAllText("top.txt"), "a??");
    EXPECT_EQ(ApkAssets::ReadAllText("data/list.txt"), "list");
    EXPECT_EQ(ApkAssets::ReadAllText("missing"), "");
    EXPECT_EQ(ApkAssets::ReadAllText("data"), "");  // a folder
    // The file does exist one level up, so the empty answer means that the path was refused, not
    // that nothing was there.
    EXPECT_EQ(ApkAssets::ReadAllText("../secret.txt"), "");
    EXPECT_TRUE(ApkAssets::Existed("top.txt"));
    EXPECT_TRUE(ApkAssets::Existed("data/list.txt"));
    EXPECT_FALSE(ApkAssets::Existed("data/other.txt"));
    EXPECT_FALSE(ApkAssets::Existed("../secret.txt"));
    EXPECT_TRUE(world.log.empty());
}

}  // namespace
