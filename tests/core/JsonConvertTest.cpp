/*
 * Tests a JSON reader that builds a tree of elements, and the tree itself: writing back, lookup by
 * path, member order and comparison. The reader is looser than the standard in some places and
 * strict in others, and the tables fix both sides. Faults arrive as a JsonAnalysisException whose
 * message and Index are compared exactly.
 */
#include "core/JsonConvert.h"

#include <gtest/gtest.h>

using namespace Json::Analysis;

namespace {

template <class T>
std::shared_ptr<T> Read(std::string_view text) {
    // A root of another kind casts to null, and throwing here ends the test before a null pointer
    // is used.
    auto read = std::dynamic_pointer_cast<T>(JsonConvert::AnalysisJson(text));
    if (!read) throw std::runtime_error("another kind of element");
    return read;
}

TEST(JsonConvert, WritesBackWhatItRead) {
    // Numbers are normalised, so -12.50 becomes -12.5 and 007 becomes 7, but strings keep the
    // escapes they were written with. An array may end in a comma, and whatever follows the root
    // element is ignored.
    const std::pair<std::string, std::string> cases[] = {
        {R"({"a":"x","b":12,"c":true,"d":null,"e":[1,"y"]})",
         R"({"a":"x","b":12,"c":true,"d":null,"e":[1,"y"]})"},
        {R"( { "z" : -12.50 , "a" : [ 1. , -.5 , 007 ] } )", R"({"z":-12.5,"a":[1,-0.5,7]})"},
        {R"(["http:\/\/a\\","\"","é中😀","	"])", R"(["http:\/\/a\\","\"","é中😀","	"])"},
        {R"({"\/\u00e9":false})", R"({"\/\u00e9":false})"},
        {"[ ]", "[]"},
        {"{ }", "{}"},
        {"[1,]", "[1]"},
        {"\u00A0\u3000[\u2028{} ]rest", "[{}]"},
        {R"(x"a":1})", R"({"a":1})"},  // anything stands for the opening brace
        {"[\"a\\\nb\"]", "[\"a\\\nb\"]"}};
    for (const auto& [text, expected] : cases)
        EXPECT_EQ(JsonConvert::AnalysisJson(text)->ToString(), expected);
}

TEST(JsonConvert, ReportsFaultsWithTheirPlace) {
    struct {
        std::string text, message;
        // Counted in UTF-16 units from 0. In the duplicate key case the emoji takes units 2 and 3,
        // which puts the colon after the second "a" at 17.
        int index;
    } cases[] = {
        {R"({"a":1,})", "不能识别的字符“}”！应为“\"”", 7},
        {R"({中})", "不能识别的字符“中”！应为“\"”", 1},
        {R"({"😀":1,"a":2,"a":3})", "已经添加键值：“a”", 17},
        {R"({"a" 1})", "不能识别的字符“1”！", 5},
        {R"({"a":1 "b"})", "不能识别的字符“\"”！", 7},
        {R"(["中文",1 2])", "不能识别的字符“2”！", 8},
        {"[+1]", "未知Element“+”应该为【[、{、\"、true、false、null】", 1},
        {"[\"a\nb\"]", "传入的JSON字符串内容中不允许有换行！", 3},
        {R"(["\u12g4"])", "不是有效的Unicode字符！", 6},
        {"[\"a\\", "未知的结尾！", 3},
        {"[1e5]", "不能识别的字符“e”！", 2},
        {"[1.2.3]", "不能识别的数字类型！", 6},
        {"[-]", "不能识别的数字类型！", 2},
        {"[truex]", "不能识别的字符“x”！", 5},
        {"[tru ]", "读取布尔值出错！", 4},
        {"[fals", "未知的结尾！", 5},
        {"[nulL]", "读取null出错！", 4},
        {"", "未知的结尾！", 0},
        {" ", "未知的结尾！", 1},
        {"{\"a\":", "未知的结尾！", 5},
        {"[1,", "未知的结尾！", 3},
        {"[\"\\u12", "未知的结尾！", 6},
    };
    // Input that is cut short reports its length, except after a lone backslash, where the
    // backslash itself is reported: 3 in a text of 4 characters.
    for (const auto& c : cases) {
        try {
            JsonConvert::AnalysisJson(c.text);
            ADD_FAILURE() << "read " << c.text;
        } catch (const JsonAnalysisException& e) {
            EXPECT_EQ(e.what(), c.message) << c.text;
            EXPECT_EQ(e.Index, c.index) << c.text;
        }
    }
}

TEST(JsonConvert, RefusesEndlessNesting) {
    // 512 levels have to work, while far deeper input must end in an exception and not in an
    // exhausted stack.
    EXPECT_NO_THROW(JsonConvert::AnalysisJson(std::string(512, '[') + std::string(512, ']')));
    EXPECT_THROW(JsonConvert::AnalysisJson(std::string(1000000, '[')), JsonAnalysisException);
    std::string objects;
    for (int i = 0; i < 100000; ++i) objects += "{\"a\":";
    EXPECT_THROW(JsonConvert::AnalysisJson(objects), JsonAnalysisException);
}

TEST(JsonElement, FindsElementsByPath) {
    auto root = Read<JsonObject>(R"({"a":"x","b":{"c":[1,2],"d":null}})");
    EXPECT_EQ(root->GetValue({}), nullptr);
    EXPECT_EQ(root->GetValue({"a"})->ToString(), "x");
    // "a" is a text and has no members, so a path going through it ends in null, just like an
    // unknown key.
    EXPECT_EQ(root->GetValue({"a", "b"}), nullptr);
    EXPECT_EQ(root->GetValue({"x", "b"}), nullptr);
    EXPECT_EQ(root->GetArrayValue({"b", "c"})->Count(), 2u);
    // The member exists but isn't an array, and the typed lookup gives null for that too.
    EXPECT_EQ(root->GetArrayValue({"b", "d"}), nullptr);
}

TEST(JsonElement, KeepsMembersInOrder) {
    JsonObject object;
    for (auto key : {"z", "a", "m"}) object.Add(key, std::make_shared<JsonBoolean>(true));
    // A refused duplicate leaves the existing member and the order untouched.
    EXPECT_THROW(object.Add("a", nullptr), std::invalid_argument);
    EXPECT_TRUE(object.Remove("a"));
    EXPECT_FALSE(object.Remove("a"));
    // A key added again after its removal goes to the end and doesn't get its old place back.
    object.Add("a", std::make_shared<JsonNumber>(1e15));
    EXPECT_EQ(object.ToString(), R"({"z":true,"m":true,"a":1000000000000000})");
}

TEST(JsonElement, ComparesByContent) {
    const std::tuple<const char*, const char*, bool> cases[] = {
        {R"({"a":[1,true],"b":null})", R"({"b":null,"a":[1,true]})", true},
        {R"({"a":1})", R"({"b":1})", false},
        {R"([1,2])", R"([2,1])", false},
        {R"([1])", R"([true])", false},
        {R"([])", R"({})", false},
        {R"(["a"])", R"(["a"])", false}};  // a text equals only itself
    // Member order doesn't matter in objects, but item order does in arrays.
    for (auto [first, second, equal] : cases) {
        auto a = JsonConvert::AnalysisJson(first), b = JsonConvert::AnalysisJson(second);
        EXPECT_EQ(a->Equals(*b), equal) << first << second;
        EXPECT_TRUE(a->Equals(*a));
        // Unequal elements may share a hash, so hashes are compared just for equal ones.
        if (equal) {
            EXPECT_EQ(a->GetHashCode(), b->GetHashCode());
        }
    }
}

}  // namespace
