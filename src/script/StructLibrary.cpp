/*
 * Packs script values into binary strings and reads them back, guided by a format string. Format
 * walks through the letters once, keeps the byte order and alignment set so far, and hands out one
 * Item at a time. Pack, Unpack and Size share that walk and add each item's padding and size to
 * their offset, which the next call of Next needs to work out the padding. Numbers travel as 64
 * raw bits between the conversions and Store or Load.
 */
#include "script/StructLibrary.h"

#include <bit>
#include <cctype>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <lua.hpp>

// An argument error leaves these functions without running destructors: only plain data lives in them.
namespace {

// Bounds both the byte array in Pack and the uint64_t that carries each number.
constexpr size_t MaxIntegerSize = 8;
constexpr size_t MaxAlignment = 16;
constexpr size_t MaxCount = INT32_MAX;

enum class Kind { Signed, Unsigned, Float, Double, Bytes, Text, Padding };

struct Item {
    Kind kind;
    size_t size;     // 0 for "s" and "c0", whose size the value tells
    size_t padding;  // in front of it
};

constexpr struct {
    char letter;
    Kind kind;
    size_t size;
} PlainLetters[] = {{'b', Kind::Signed, 1},
                    {'B', Kind::Unsigned, 1},
                    {'h', Kind::Signed, sizeof(short)},
                    {'H', Kind::Unsigned, sizeof(short)},
                    {'l', Kind::Signed, sizeof(long)},
                    {'L', Kind::Unsigned, sizeof(long)},
                    {'T', Kind::Unsigned, sizeof(size_t)},
                    {'f', Kind::Float, sizeof(float)},
                    {'d', Kind::Double, sizeof(double)},
                    {'s', Kind::Text, 0},
                    {'x', Kind::Padding, 1}};

// Walks through a format, the first argument.
struct Format {
    lua_State* L;
    const char* at;
    bool littleEndian = std::endian::native == std::endian::little;
    size_t alignment = 1;

    explicit Format(lua_State* state) : L(state), at(luaL_checkstring(state, 1)) {}

    // Reads the digits at the current place and steps past them; without any it returns `missing`
    // and stays put.
    size_t Number(size_t missing) {
        if (!std::isdigit(static_cast<unsigned char>(*at))) return missing;
        size_t number = 0;
        while (std::isdigit(static_cast<unsigned char>(*at))) {
            number = number * 10 + size_t(*at++ - '0');
            // Tested at each digit and not at the end, because by then a long row of digits could
            // have wrapped around to a small number.
            if (number > MaxCount) luaL_argerror(L, 1, "number too large in format");
        }
        return number;
    }

    size_t IntegerSize() {
        size_t size = Number(sizeof(int));
        luaL_argcheck(L, size >= 1 && size <= MaxIntegerSize, 1, "integers have 1 to 8 bytes");
        return size;
    }

    // "!1" turns padding off again. "!0" is refused, as 0 has no single bit set.
    void ReadAlignment() {
        alignment = Number(alignof(std::max_align_t));
        luaL_argcheck(L, std::has_single_bit(alignment) && alignment <= MaxAlignment, 1,
                      "alignment is not a power of two up to 16");
    }

    // An item starts at a multiple of its own size or of the alignment, whichever is smaller.
    // After "!4" a 4-byte integer at offset 5 gets (4 - 5 % 4) % 4 = 3 bytes of padding, and at
    // offset 8 none. The outer remainder turns a full 4 into 0. A boundary that is no power of
    // two, as for "i3", gets no padding; neither does size 0, which also keeps the division from a
    // zero divisor.
    Item Aligned(Kind kind, size_t size, size_t offset) const {
        size_t boundary = size < alignment ? size : alignment;
        bool aligns = std::has_single_bit(boundary);
        return {kind, size, aligns ? (boundary - offset % boundary) % boundary : 0};
    }

    // False at the end. `offset` is where the item would start without padding.
    bool Next(size_t offset, Item& item) {
        while (char letter = *at) {
            // Steps past the letter first, so that the number reading starts at the digits that
            // may follow it.
            ++at;
            if (letter == '<' || letter == '>') {
                littleEndian = letter == '<';
            } else if (letter == '!') {
                ReadAlignment();
            } else if (letter != ' ') {
                item = ItemFor(letter, offset);
                return true;
            }
        }
        return false;
    }

    Item ItemFor(char letter, size_t offset) {
        // Byte runs are never aligned, whatever their length.
        if (letter == 'c') return {Kind::Bytes, Number(1), 0};
        if (letter == 'i') return Aligned(Kind::Signed, IntegerSize(), offset);
        if (letter == 'I') return Aligned(Kind::Unsigned, IntegerSize(), offset);
        for (const auto& plain : PlainLetters)
            if (plain.letter == letter) return Aligned(plain.kind, plain.size, offset);
        luaL_argerror(L, 1, lua_pushfstring(L, "unknown letter '%c' in format", letter));
        return {};
    }
};

// The low bytes of a number in the wanted order, and back.
void Store(uint64_t bits, size_t size, bool littleEndian, char* bytes) {
    // Takes the lowest byte first and drops what doesn't fit. With two bytes 0x0102 becomes 02 01
    // in little-endian order and 01 02 in big-endian order; 300 in one byte leaves 44.
    for (size_t i = 0; i < size; ++i, bits >>= 8) bytes[littleEndian ? i : size - 1 - i] = char(bits);
}
uint64_t Load(const char* bytes, size_t size, bool littleEndian) {
    uint64_t bits = 0;
    // Starts at the most significant byte: 01 02 gives 258 as big-endian and 513 as little-endian.
    // Without the cast to unsigned char a byte from 0x80 up could be negative and set all the
    // higher bits.
    for (size_t i = 0; i < size; ++i)
        bits = bits << 8 | static_cast<unsigned char>(bytes[littleEndian ? size - 1 - i : i]);
    return bits;
}

// Toward zero; a negative number gives the bits of its two's complement.
uint64_t CheckInteger(lua_State* L, int argument) {
    double value = luaL_checknumber(L, argument);
    // Converting a double that the integer type can't hold is undefined, so the range is tested
    // first. NaN fails both comparisons and is refused, too.
    luaL_argcheck(L, value >= -0x1p63 && value < 0x1p64, argument, "number out of range");
    // A negative double must go through the signed type, as the direct conversion to unsigned is
    // undefined: -1.5 becomes -1, with all 64 bits set.
    return value < 0 ? uint64_t(int64_t(value)) : uint64_t(value);
}

uint64_t CheckNumberBits(lua_State* L, int argument, Kind kind) {
    // The pattern lies in the low 32 bits, just where Store takes the four bytes from.
    if (kind == Kind::Float) return std::bit_cast<uint32_t>(float(luaL_checknumber(L, argument)));
    if (kind == Kind::Double) return std::bit_cast<uint64_t>(double(luaL_checknumber(L, argument)));
    return CheckInteger(L, argument);
}

void AddZeros(luaL_Buffer& out, size_t count) {
    while (count--) luaL_addchar(&out, '\0');
}

int Pack(lua_State* L) {
    Format format(L);
    luaL_Buffer out;
    size_t total = 0;
    // Argument 1 is the format, and each value is fetched after counting up, so the first one is
    // argument 2.
    int argument = 1;
    lua_pushnil(
        L);  // the buffer's parts go above the arguments, so a missing one must not be mistaken for them
    luaL_buffinit(L, &out);
    for (Item item; format.Next(total, item);) {
        AddZeros(out, item.padding);
        total += item.padding;
        if (item.kind == Kind::Padding) {
            AddZeros(out, 1);
        } else if (item.kind == Kind::Bytes || item.kind == Kind::Text) {
            size_t length = 0;
            const char* text = luaL_checklstring(L, ++argument, &length);
            luaL_argcheck(L, length >= item.size, argument, "string too short");
            // "s" and "c0" take the whole text; "c3" takes its first three bytes and refuses a
            // shorter one.
            if (item.size == 0) item.size = length;
            luaL_addlstring(&out, text, item.size);
            if (item.kind == Kind::Text) {
                AddZeros(out, 1);
                // The closing zero counts as well, or the padding of later items would be off by
                // one.
                ++total;
            }
        } else {
            char bytes[MaxIntegerSize];
            Store(CheckNumberBits(L, ++argument, item.kind), item.size, format.littleEndian, bytes);
            luaL_addlstring(&out, bytes, item.size);
        }
        total += item.size;
    }
    luaL_pushresult(&out);
    return 1;
}

lua_Number NumberFromBits(uint64_t bits, const Item& item) {
    if (item.kind == Kind::Float) return std::bit_cast<float>(uint32_t(bits));
    if (item.kind == Kind::Double) return std::bit_cast<double>(bits);
    if (item.kind == Kind::Unsigned) return lua_Number(bits);
    // Moves the number's sign bit to the top and back, which copies it into the unused bits: the
    // single byte 0xFF is shifted by 56 and comes back as -1, not 255.
    int unused = int(8 * (MaxIntegerSize - item.size));
    return lua_Number(int64_t(bits << unused) >> unused);
}

int Unpack(lua_State* L) {
    Format format(L);
    size_t length = 0;
    const char* data = luaL_checklstring(L, 2, &length);
    lua_Number first = luaL_optnumber(L, 3, 1);
    // Positions count from 1. One past the end is allowed, so the position that an earlier call
    // returned can be passed in again even when all the data has been read.
    luaL_argcheck(L, first >= 1 && first <= lua_Number(length) + 1, 3, "position outside the string");
    size_t position = size_t(first) - 1;
    // Removes the position argument and any extras, so that the results begin at index 3 and can
    // be counted at the end.
    lua_settop(L, 2);
    for (Item item; format.Next(position, item);) {
        // One slot for this item and one for the final position.
        luaL_checkstack(L, 2, "too many results");
        // The count is the result just before, and it is taken off the stack: "bc0" on a byte 3
        // followed by "abc" returns "abc" without the 3. The test for more than two entries keeps
        // the arguments from being taken for a count.
        if (item.kind == Kind::Bytes && item.size == 0) {
            luaL_argcheck(L, lua_gettop(L) > 2 && lua_type(L, -1) == LUA_TNUMBER, 1,
                          "c0 needs a number before it");
            lua_Number count = lua_tonumber(L, -1);
            luaL_argcheck(L, count >= 0 && count <= lua_Number(length), 2, "data string too short");
            item.size = size_t(count);
            lua_pop(L, 1);
        }
        size_t left = length - position;
        // Compares with what is left instead of adding up sizes, which could wrap around. It
        // relies on position never exceeding length, which each round preserves.
        luaL_argcheck(L, item.padding <= left && item.size <= left - item.padding, 2,
                      "data string too short");
        position += item.padding;
        const char* bytes = data + position;
        if (item.kind == Kind::Text) {
            const void* end = std::memchr(bytes, 0, length - position);
            luaL_argcheck(L, end, 2, "unfinished text in data");
            item.size = size_t(static_cast<const char*>(end) - bytes);
            // Pushes the text without its zero, then counts the zero so that position moves past
            // it.
            lua_pushlstring(L, bytes, item.size++);
        } else if (item.kind == Kind::Bytes) {
            lua_pushlstring(L, bytes, item.size);
        } else if (item.kind != Kind::Padding) {
            lua_pushnumber(L, NumberFromBits(Load(bytes, item.size, format.littleEndian), item));
        }
        position += item.size;
    }
    lua_pushnumber(L, lua_Number(position + 1));
    return lua_gettop(L) - 2;
}

int Size(lua_State* L) {
    Format format(L);
    size_t total = 0;
    for (Item item; format.Next(total, item);) {
        // Only "s" and "c0" have size 0 here. "!4bi4" gives 1 + 3 + 4 = 8.
        luaL_argcheck(L, item.size > 0, 1, "a variable length in format");
        total += item.padding + item.size;
    }
    lua_pushnumber(L, lua_Number(total));
    return 1;
}

}  // namespace

extern "C" int OpenStructLibrary(lua_State* L) {
    static const luaL_Reg Functions[] = {
        {"pack", Pack}, {"unpack", Unpack}, {"size", Size}, {nullptr, nullptr}};
    luaL_register(L, "struct", Functions);
    return 1;
}
