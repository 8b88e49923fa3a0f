/*
 * Compares digests and text encodings with known values. MD52 gives the digest as hex text, while
 * MD5 folds it into one 32-bit number.
 */
#include "core/MD5.h"

#include <gtest/gtest.h>

#include "core/StringUtil.h"
#include "support/TestEngine.h"

TEST(MD5, DigestsTextsAndFiles) {
    EXPECT_EQ(MD52::GetMD5(""), "d41d8cd98f00b204e9800998ecf8427e");
    EXPECT_EQ(MD52::GetMD5("abc"), "900150983cd24fb0d6963f7d28e17f72");
    // The number is the digest's first four bytes read lowest first: d4 1d 8c d9 becomes
    // 0xd98c1dd4.
    EXPECT_EQ(MD5::GetMD5FromString(""), 0xd98c1dd4);
    EXPECT_EQ(MD5::GetMD5FromString("abc"), 0x98500190);

    test::TemporaryFolder folder;
    std::string large(100000, 'x');
    folder.Write("file", large);
    EXPECT_EQ(MD5::GetMD5FromFile(folder.path / "file"), MD5::GetMD5FromString(large));
    // A folder has to fail like a missing file.
    for (auto name : {"missing", "."}) {
        try {
            MD5::GetMD5FromFile(folder.path / name);
            ADD_FAILURE() << "read " << name;
        } catch (const std::runtime_error& e) {
            EXPECT_TRUE(std::string_view(e.what()).starts_with("GetMD5FromFile fail:")) << e.what();
        }
    }
}

TEST(StringUtil, CountsUnitsAndEncodesBytes) {
    // Counts UTF-16 units: 1 + 1 + 2.
    EXPECT_EQ(StringUtil::GetCharacterCount("a中😀"), 4);
    const std::pair<const char*, const char*> cases[] = {
        {"", ""}, {"a", "YQ=="}, {"ab", "YWI="}, {"abc", "YWJj"}, {"中", "5Lit"}};
    for (auto [text, expected] : cases) EXPECT_EQ(StringUtil::ToBase64Str(text), expected);
}
