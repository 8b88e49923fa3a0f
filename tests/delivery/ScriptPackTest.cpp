/*
 * Reads packs of scripts and checks how their memory is given back while scripts are taken out.
 * ReadLzma unpacks into a shared buffer or, if asked, into one of the pack's own, and LoadLuaBytes
 * hands a script out once. What is left can then move to a smaller buffer: TryCompactionBuffer
 * does this for an own buffer, ReleaseLoadedBuffer for the shared one.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "delivery/WebGLLuaLzmaBundles.h"
#include "support/Packs.h"
#include "support/TestEngine.h"

using namespace QelEngine::WebGL;

namespace {

class ScriptPack : public testing::Test {
protected:
    ScriptPack() { WebGLSharedBuffers::Initialize(); }
    ~ScriptPack() override { WebGLSharedBuffers::OnGameStop(); }

    static auto Read(const std::vector<content::NamedFile>& scripts, bool ownBuffer,
                     content::Storage storage = content::Storage::Brotli) {
        return WebGLLuaLzmaBundles::ReadLzma(
            "lzmas/lua", "m", test::Downloaded(content::WritePack(content::WriteScripts(scripts), storage)),
            "", ownBuffer, true);
    }
    static content::NamedFile Script(const std::string& name, size_t size) {
        // The content repeats the name's first letter, so bytes of the wrong script would be
        // noticed after a move.
        return {name, content::Bytes(size, uint8_t(name[0]))};
    }

    test::TestEngine world;
};

TEST_F(ScriptPack, HandsOutEachScriptOnce) {
    for (auto storage : {content::Storage::Brotli, content::Storage::Raw}) {
        auto pack = Read({{"startup", test::BytesOf("return 1")}, {"empty", {}}}, false, storage);
        ASSERT_TRUE(pack);
        EXPECT_THAT(pack->GetAllAssetNames(), testing::ElementsAre("startup", "empty"));
        EXPECT_EQ(pack->LoadLuaBytes("startup"), "return 1");
        // An empty script is found and gives an empty text, unlike a repeated or unknown one,
        // which gives nullopt and a message in the log.
        EXPECT_EQ(pack->LoadLuaBytes("empty"), "");
        EXPECT_EQ(pack->LoadLuaBytes("startup"), std::nullopt);
        EXPECT_EQ(pack->LoadLuaBytes("main"), std::nullopt);
        pack->Dispose(DestroyType::Immediate);
        EXPECT_EQ(WebGLSharedBuffers::GetTotals().usingBufferSize, 0);
    }
    EXPECT_EQ(world.CountLogged("[WebGLLuaLzmaBundles] BigBug！！！重复加载lua文件，startup"), 2);
    EXPECT_EQ(world.CountLogged("[WebGLLuaLzmaBundles] LoadLuaBytes Error，main 不在lzmas/lua包里"), 2);
    EXPECT_TRUE(Read({}, true)->GetAllAssetNames().empty());
}

TEST_F(ScriptPack, GivesMemoryBackOnceMoreThanHalfIsTaken) {
    struct Case {
        size_t a, b;
        bool moves;
    };
    // Half is measured in script bytes, 5121 in the last two cases: 2560 isn't more than half,
    // 2561 is. With b empty there is nothing left to move, so the buffer stays although a is
    // taken.
    for (auto [a, b, moves] : {Case{5120, 0, false}, {2560, 2561, false}, {2561, 2560, true}}) {
        auto pack = Read({Script("a", a), Script("b", b)}, true);
        pack->LoadLuaBytes("a");
        const auto before = WebGLSharedBuffers::GetTotals().usingBufferSize;
        pack->TryCompactionBuffer();
        EXPECT_EQ(before - WebGLSharedBuffers::GetTotals().usingBufferSize, moves ? int64_t(a) : 0);
        EXPECT_EQ(pack->LoadLuaBytes("b"), std::string(b, 'b'));
        EXPECT_EQ(pack->LoadLuaBytes("a"), std::nullopt);
        pack->Dispose(DestroyType::Immediate);
    }
}

TEST_F(ScriptPack, LeavesTheSharedBufferWhenReleased) {
    auto pack = Read({Script("a", 4000), Script("b", 3000), Script("c", 10)}, false);
    pack->LoadLuaBytes("a");
    // 4000 of 7010 bytes are taken, more than half, but the pack sits in the shared buffer of 1
    // MiB and stays there. ReleaseLoadedBuffer moves the remaining 3010 bytes to a small one, and
    // a second call must not lose them.
    pack->TryCompactionBuffer();
    EXPECT_EQ(WebGLSharedBuffers::GetTotals().usingBufferSize, 1 << 20);
    pack->ReleaseLoadedBuffer(DestroyType::Delay);
    const auto small = WebGLSharedBuffers::GetTotals().usingBufferSize;
    EXPECT_LT(small, 3100);
    pack->ReleaseLoadedBuffer(DestroyType::Delay);
    EXPECT_EQ(pack->LoadLuaBytes("c"), std::string(10, 'c'));
    EXPECT_EQ(pack->LoadLuaBytes("b"), std::string(3000, 'b'));
}

TEST_F(ScriptPack, LargerPacksThanTheSharedBufferGetTheirOwn) {
    auto pack = Read({Script("a", 2 << 20)}, false);
    ASSERT_TRUE(pack);
    EXPECT_EQ(pack->LoadLuaBytes("a")->size(), 2u << 20);
}

TEST_F(ScriptPack, BadPacksGiveNone) {
    content::Bytes cut = content::WriteScripts({Script("a", 10)});
    cut.pop_back();
    // An index that promises one byte more than there is, a payload too short for an index, and 20
    // zero bytes whose head tells a length of 0.
    for (const auto& pack :
         {content::WritePack(cut), content::WritePack(content::Bytes(3)), content::Bytes(20)})
        EXPECT_FALSE(
            WebGLLuaLzmaBundles::ReadLzma("lzmas/lua", "m", test::Downloaded(pack), "", false, true));
    EXPECT_TRUE(world.Logged("[WebGLLuaLzmaBundles] ReadLzma Fail, 大小不一致， lzmas/lua, 20, 0"));
    EXPECT_EQ(WebGLSharedBuffers::GetTotals().usingBufferSize, 0);
}

}  // namespace
