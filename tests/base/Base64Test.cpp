/*
 * Requires strict decoding: line breaks between characters are skipped, while a wrong length, a
 * foreign character or misplaced padding throws std::invalid_argument.
 */
#include "base/Base64.h"

#include <gtest/gtest.h>

#include <stdexcept>

TEST(Base64, ReadsWholeGroupsOnly) {
    EXPECT_EQ(base::DecodeBase64(""), "");
    EXPECT_EQ(base::DecodeBase64("aGVsbG8="), "hello");
    EXPECT_EQ(base::DecodeBase64("aGVs\r\nbG8h"), "hello!");
    EXPECT_EQ(base::DecodeBase64("/+8A"), std::string("\xff\xef\0", 3));
    for (const char* broken : {"a", "aGVsbG8", "aGV$", "=aGV", "aG=V", "aGVsbG8=aGVs", "aG==="})
        EXPECT_THROW(base::DecodeBase64(broken), std::invalid_argument) << broken;
}
