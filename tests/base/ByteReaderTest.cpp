/*
 * Exercises a little-endian reader over a byte array whose first read outside the data puts it in
 * a lasting failed state, so callers can read a whole record and ask Ok() once at the end.
 * ReadSections builds on it: a head holds a count and then an offset and a size for each section,
 * and each section gets its own reader.
 */
#include "base/ByteReader.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <limits>

using namespace base;

namespace {

using Bytes = std::vector<uint8_t>;

// Appends each number as four bytes, lowest first, to match the order the reader expects.
void Put(Bytes& bytes, std::initializer_list<int32_t> numbers) {
    for (int32_t n : numbers)
        for (int shift = 0; shift < 32; shift += 8) bytes.push_back(uint8_t(uint32_t(n) >> shift));
}

TEST(ByteReader, ReadsLittleEndianValuesAndTexts) {
    const Bytes bytes = {0xFF, 0xFE, 0xFF, 0x01, 0x80, 1,   2, 3, 0x84, 0, 0,
                         0x20, 0xC0, 2,    0,    'a',  'b', 1, 0, 0,    0, 'c'};
    ByteReader reader(bytes);
    EXPECT_EQ(reader.U8(), 255);
    EXPECT_EQ(reader.I16(), -2);
    EXPECT_EQ(reader.U16(), 0x8001);
    EXPECT_EQ(reader.I32(), -2080177663);
    EXPECT_EQ(reader.F32(), -2.5f);
    EXPECT_EQ(reader.Text16(), "ab");
    EXPECT_EQ(reader.Text32(), "c");
    EXPECT_EQ(reader.Left(), 0u);
    EXPECT_TRUE(reader.Ok());
}

TEST(ByteReader, StaysFailedAfterAReadOutside) {
    const Bytes bytes = {0xFF, 0xFF, 1, 2, 3};
    ByteReader reader(bytes);
    // Read as a signed 16-bit length, FF FF is -1, which fails the reader instead of becoming a
    // length of 65535.
    EXPECT_EQ(reader.Text16(), "");  // a length of -1
    EXPECT_FALSE(reader.Ok());
    EXPECT_EQ(reader.U8(), 0);
    EXPECT_EQ(reader.Left(), 0u);

    ByteReader other(bytes);
    // Capacity bounds a claimed count by what the remaining bytes can hold: 5 bytes at 2 each give
    // 2, however large the claim.
    EXPECT_EQ(other.Capacity(1000000000, 2), 2u);
    EXPECT_EQ(other.Capacity(-1, 2), 0u);
    other.Skip(2);
    EXPECT_EQ(other.I32(), 0);
    EXPECT_FALSE(other.Ok());
    // An empty part exactly at the end is valid, while offset 6 in the cases below is already past
    // it. The last case would overflow if offset and size were simply added.
    EXPECT_TRUE(ByteReader(bytes).Part(5, 0).Ok());
    for (auto [offset, size] :
         {std::pair<int64_t, int64_t>{4, 2}, {6, 0}, {-1, 1}, {1, std::numeric_limits<int64_t>::max()}})
        EXPECT_FALSE(ByteReader(bytes).Part(offset, size).Ok());
}

TEST(ByteReader, FindsSectionsWhereTheHeadSays) {
    Bytes bytes;
    // Offsets count from the end of the head, here 4 + 3 * 8 = 28 bytes in. The first section (4,
    // 4) is therefore 222 and the second (0, 4) is 111.
    Put(bytes, {3, 4, 4, 0, 4, 4, 5, 111, 222});
    auto two = ReadSections(bytes, 2);
    EXPECT_EQ(two.headCount, 3);
    ASSERT_EQ(two.readers.size(), 2u);
    EXPECT_EQ(two.readers[0].I32(), 222);
    EXPECT_EQ(two.readers[1].I32(), 111);
    auto all = ReadSections(bytes, 4);
    ASSERT_EQ(all.readers.size(), 3u);
    EXPECT_TRUE(all.readers[1].Ok());
    EXPECT_FALSE(all.readers[2].Ok());  // one byte too long
}

TEST(ByteReader, MalformedHeadsGiveNoBytes) {
    // Either no section comes back or each one is already failed, whether the count, an offset or
    // a size is bad or the head is cut short.
    for (auto numbers : std::initializer_list<std::initializer_list<int32_t>>{{},
                                                                              {0},
                                                                              {-1, 0, 4},
                                                                              {2147483647, 0, 0},
                                                                              {1, -8, 4},
                                                                              {1, 0, -1},
                                                                              {1, 2147483647, 2147483647},
                                                                              {1, 0}}) {
        Bytes bytes;
        Put(bytes, numbers);
        for (auto& section : ReadSections(bytes, 14).readers) EXPECT_FALSE(section.Ok());
    }
}

}  // namespace
