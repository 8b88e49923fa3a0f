/*
 * Checks the struct library by running small Lua chunks in a fresh state for each test and
 * comparing the outcome as text. Expressions that should succeed are wrapped in the Lua function
 * show, which the fixture defines, so that bytes and numbers become readable. Calls that should
 * fail run bare, and Run hands back the error message in place of a result.
 */
#include "script/StructLibrary.h"

#include <gtest/gtest.h>

#include <lua.hpp>
#include <memory>

namespace {

class StructLibrary : public testing::Test {
protected:
    // In show, the "and ... or" keeps only the first of gsub's two results, and 17 digits are
    // enough to tell any two doubles apart.
    StructLibrary() {
        luaL_openlibs(L);
        // No result of the opener is kept, so the global struct that the chunks use has to be set
        // by the call itself.
        lua_pushcfunction(L, OpenStructLibrary);
        lua_call(L, 0, 0);
        // What a chunk returns, joined by blanks; of strings the bytes in hex.
        Run(R"(function show(...)
            local out = {}
            for i = 1, select("#", ...) do
                local v = select(i, ...)
                out[i] = type(v) == "string" and v:gsub(".", function(c) return ("%02x"):format(c:byte()) end)
                    or ("%.17g"):format(v)
            end
            return table.concat(out, " ")
        end)");
    }
    ~StructLibrary() override { lua_close(L); }

    std::string Run(const std::string& code) {
        // With the stack emptied, index 1 is either this chunk's first result or its error
        // message. A chunk that returns nothing, such as the one defining show, gives an empty
        // text.
        lua_settop(L, 0);
        if (luaL_dostring(L, code.c_str()) || lua_isstring(L, 1)) return lua_tostring(L, 1);
        return "";
    }
    lua_State* L = luaL_newstate();
};

TEST_F(StructLibrary, PacksAndUnpacks) {
    // unpack returns the position after the last byte read: 1+1+2+2+4 bytes give 11. A c0 takes
    // its length from the number before it, which is then not returned. With "!4" padding stops at
    // 4: in "bibdb" the fields start at 0, 4, 8, 12 and 20, so the double sits at 12 and not 16.
    // Without "!" nothing is padded, hence 9 for "bd". Numbers lose their fraction and then their
    // high bits: 258.9 becomes 258, stored in a byte as 2.
    const std::pair<const char*, const char*> cases[] = {
        {R"(struct.pack("<bBhHi", -1, 255, -2, 65535, 258))", "fffffeffffff02010000"},
        {R"(struct.pack(">h<h>I3i8", 1, 1, 66051, -2))", "00010100010203fffffffffffffffe"},
        {R"(struct.pack("<lLT", -1, 2^63, 1))", "ffffffffffffffff00000000000000800100000000000000"},
        {R"(struct.pack("<fd", -2.5, 0.1))", "000020c09a9999999999b93f"},
        {R"(struct.pack("sc0c2 cx", "ab", "c\0d", "efg", "h"))",
         "616200630064656668"
         "00"},
        {R"(struct.pack("<B", 258.9), struct.pack("<b", -1.9))", "02 ff"},
        {R"(struct.pack("<!4bibdb", 1, 2, 3, 0, 4))",
         "0100000002000000030000000000000000000000"
         "04"},
        {R"(struct.pack("<f", 1e300))", "0000807f"},
        {R"(struct.pack(""))", ""},
        {R"(struct.unpack("<bBhHi", "\255\255\254\255\255\255\2\1\0\0"))", "-1 255 -2 65535 258 11"},
        {R"(struct.unpack(">I3i8f", "\1\2\3\255\255\255\255\255\255\255\254\192\32\0\0"))",
         "66051 -2 -2.5 16"},
        {R"(struct.unpack("sc2xBc0c", "ab\0cdx\2efg"))", "6162 6364 6566 67 11"},
        {R"(struct.unpack("<!bh", "\1\0\2\0\3", 1))", "1 2 5"},
        {R"(struct.unpack("B", "abc", 3))", "99 4"},
        {R"(struct.unpack("", "abc", 4))", "4"},
        {R"(struct.size("<!8bdi3c7x"), struct.size("bd"), struct.size(""))", "27 9 0"},
    };
    for (auto [code, expected] : cases)
        EXPECT_EQ(Run(std::string("return show(") + code + ")"), expected) << code;
}

TEST_F(StructLibrary, RaisesArgumentErrors) {
    // The format is argument 1, so the first packed value is argument 2. A length read as -1 or
    // 255 from two bytes of data is refused alike. Position 4 in "ab" is outside, while one past
    // the end is allowed, as the empty format above shows.
    const std::pair<const char*, const char*> cases[] = {
        {R"(struct.pack("i"))", "#2 to 'pack' (number expected, got"},
        {R"(struct.pack("bb", 1))", "#3 to 'pack' (number expected, got"},
        {R"(struct.pack("bs", 1))", "#3 to 'pack' (string expected, got"},
        {R"(struct.pack("i", 2^64))", "#2 to 'pack' (number out of range)"},
        {R"(struct.pack("i", 0/0))", "#2 to 'pack' (number out of range)"},
        {R"(struct.pack("c3", "ab"))", "#2 to 'pack' (string too short)"},
        {R"(struct.pack("q", 1))", "#1 to 'pack' (unknown letter 'q' in format)"},
        {R"(struct.pack("i9", 1))", "#1 to 'pack' (integers have 1 to 8 bytes)"},
        {R"(struct.pack("!3i", 1))", "#1 to 'pack' (alignment"},
        {R"(struct.unpack("i", "abc"))", "#2 to 'unpack' (data string too short)"},
        {R"(struct.unpack("c2147483647", "abc"))", "#2 to 'unpack' (data string too short)"},
        {R"(struct.unpack("Bc0", "\3ab"))", "#2 to 'unpack' (data string too short)"},
        {R"(struct.unpack("bc0", "\255ab"))", "#2 to 'unpack' (data string too short)"},
        {R"(struct.unpack("c0", "a"))", "#1 to 'unpack' (c0 needs a number before it)"},
        {R"(struct.unpack("s", "ab"))", "#2 to 'unpack' (unfinished text in data)"},
        {R"(struct.unpack("b", "ab", 4))", "#3 to 'unpack' (position outside the string)"},
        {R"(struct.unpack("b", "ab", 0))", "#3 to 'unpack' (position outside the string)"},
        {R"(struct.size("s"))", "#1 to 'size' (a variable length in format)"},
        {R"(struct.size("c99999999999999999999"))", "#1 to 'size' (number too large in format)"},
    };
    // Only a part of the message is compared, as Lua puts more text around it. A call that wrongly
    // succeeds returns nothing and so fails here as well.
    for (auto [code, expected] : cases)
        EXPECT_NE(Run(code).find(expected), std::string::npos) << code << Run(code);
}

// The texts have 100 to 20000 bytes, 2010000 in all, plus 200 closing zeros. Unpacking them
// returns 201 values, far more than the 20 stack slots Lua grants a C function unasked. The last
// value is the position after the data, and a failed assert would come back as its message instead
// of "true".
TEST_F(StructLibrary, PacksMoreThanItsBufferHolds) {
    EXPECT_EQ(Run(R"(local parts = {}
        for i = 1, 200 do parts[i] = ("x"):rep(i * 100) end
        local packed = struct.pack(("s"):rep(200), unpack(parts))
        local back = {struct.unpack(("s"):rep(200), packed)}
        for i = 1, 200 do assert(back[i] == parts[i]) end
        return tostring(back[201] == #packed + 1))"),
              "true");
}

}  // namespace
