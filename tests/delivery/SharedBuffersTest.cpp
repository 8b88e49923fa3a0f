/*
 * Tests the pool that lends out byte buffers and the opening of packs into them. A buffer is asked
 * for by size class or byte count, held through a handle and given back by Release or when the
 * handle goes; the releaser decides how long the pool keeps it for reuse. A pack starts with a
 * head of 12 bytes, which is checked before the payload is used as it is or decompressed into a
 * pool buffer. The pool's totals show whether anything was left behind.
 */
#include <gtest/gtest.h>

#include "base/Format.h"
#include "content/Packs.h"
#include "core/QELTime.h"
#include "delivery/OpenPack.h"
#include "support/TestEngine.h"

using namespace QelEngine::WebGL;
using Pool = WebGLSharedBuffers;

namespace {

constexpr int32_t MiB = 1 << 20;

class SharedBuffers : public testing::Test {
protected:
    SharedBuffers() { Pool::Initialize(); }
    ~SharedBuffers() override { Pool::OnGameStop(); }

    // Ten updates follow a step in time, so a test doesn't depend on one update clearing
    // everything.
    void PassTime(double seconds) {
        world.now += seconds;
        QelEngine::QELTime::Update();
        for (int i = 0; i < 10; ++i) Pool::Update();
    }
    static BufferHandle Download(const content::Bytes& bytes) {
        return Pool::Wrap(std::make_shared<std::vector<uint8_t>>(bytes), "download");
    }

    test::TestEngine world;
};

TEST_F(SharedBuffers, AreReusedByExactCapacityWhateverTheirClass) {
    auto first = Pool::Allocate(BufferSizeType::AssetBundle, "first");
    const SharedBuffer* known = &*first;
    first.Release(DestroyType::Delay);
    auto other = Pool::Allocate(MiB + 1, "other");
    // One byte more is enough to miss the kept buffer. A request for exactly 1 MiB gets it,
    // although it was made for the class AssetBundle, and it then counts as Dynamic.
    EXPECT_NE(&*other, known);
    auto again = Pool::Allocate(MiB, "again");
    EXPECT_EQ(&*again, known);
    EXPECT_EQ(again->sizeType, BufferSizeType::Dynamic);
    EXPECT_EQ(again->name, "again");
    EXPECT_EQ(Pool::GetTotals().usingBufferSize, 2 * MiB + 1);
    // Reuse allocates nothing: these are 1 MiB for first and 1 MiB + 1 for other. Just first was
    // asked for by class, hence the fixed 1 MiB.
    EXPECT_EQ(Pool::GetTotals().allocatedSize, 2 * MiB + 1);
    EXPECT_EQ(Pool::GetTotals().allocatedFixedSize, MiB);
}

TEST_F(SharedBuffers, ClassesOnlyGrowAndStartAnewWithEachRun) {
    Pool::SetBufferSize(BufferSizeType::CompressBr, 5 * MiB);
    Pool::SetBufferSize(BufferSizeType::CompressBr, 4 * MiB);
    EXPECT_EQ(Pool::Allocate(BufferSizeType::CompressBr, "")->size, 5 * MiB);
    Pool::Initialize();
    EXPECT_EQ(Pool::GetBufferSize(BufferSizeType::CompressBr), 3 * MiB);
}

TEST_F(SharedBuffers, ReleasedOnesLastAsLongAsTheirReleaserSaid) {
    Pool::Allocate(1, "").Release();
    Pool::Allocate(10, "").Release(DestroyType::Delay);
    Pool::Allocate(100, "").Release(DestroyType::DonotDestory);
    { auto dropped = Pool::Allocate(1000, ""); }
    // 1 and 1000 are gone at once, as a plain Release and a dropped handle keep nothing. 10 waits
    // for its delay and 100 stays, which makes 110.
    EXPECT_EQ(Pool::GetTotals().usingBufferSize, 0);
    EXPECT_EQ(Pool::GetTotals().totalBufferSize, 110);
    PassTime(30);
    // Using the buffer again restarts its delay: it is still there 30 + 59 seconds after the first
    // release, and gone 59 + 2 after the second.
    Pool::Allocate(10, "").Release(DestroyType::Delay);
    PassTime(59);
    EXPECT_EQ(Pool::GetTotals().totalBufferSize, 110);
    PassTime(2);
    EXPECT_EQ(Pool::GetTotals().totalBufferSize, 100);
    Pool::Allocate(10, "").Release(DestroyType::Delay);
    Pool::DestroyAllUnused();
    EXPECT_EQ(Pool::GetTotals().totalBufferSize, 100);
}

TEST_F(SharedBuffers, SecondReleaseIsAnErrorAndChangesNothing) {
    auto buffer = Pool::Allocate(10, "twice");
    // Gives the buffer back past its handle, which still believes to hold it. The handle's own
    // release is then refused, so the 10 bytes stay for their delay instead of being destroyed at
    // once.
    Pool::Release(&*buffer, DestroyType::Delay);
    buffer.Release();
    EXPECT_EQ(world.CountLogged("回收: BigBug!!!: 重复释放: twice, Free"), 1);
    EXPECT_EQ(Pool::GetTotals().usingBufferSize, 0);
    EXPECT_EQ(Pool::GetTotals().totalBufferSize, 10);
}

TEST_F(SharedBuffers, HoldersOutliveTheRun) {
    auto buffer = Pool::Allocate(10, "held");
    Pool::OnGameStop();
    Pool::Initialize();
    buffer->bytes[9] = 1;
    // The buffer belongs to the run before. Its bytes are still usable, and its return doesn't
    // touch the new run's totals.
    buffer.Release(DestroyType::Delay);
    EXPECT_EQ(Pool::GetTotals().usingBufferSize, 0);
    EXPECT_TRUE(world.log.empty());
}

// ---- packs --------------------------------------------------------------------------------------

TEST_F(SharedBuffers, PackHeadsAreChecked) {
    struct Case {
        const char* what;
        content::Bytes bytes;
        bool readable, valid;
    };
    auto head = [](int64_t total, int64_t flag, int64_t size) {
        return content::ByteWriter().I32(total).I32(flag).I32(size).bytes;
    };
    content::Bytes cut = head(11, 0, 0);
    cut.pop_back();
    // The flag must be 0 or 1 and the size from 0 to below 100 MiB, 104,857,600. Readable is the
    // weaker test: a head that tells 13 for 12 bytes can be read but isn't valid.
    for (const Case& c : std::vector<Case>{{"empty", {}, false, false},
                                           {"11 bytes", cut, false, false},
                                           {"no payload", head(12, 0, 0), true, true},
                                           {"flag 2", head(12, 2, 0), false, false},
                                           {"flag -1", head(12, -1, 0), false, false},
                                           {"largest", head(12, 1, 104'857'599), true, true},
                                           {"too large", head(12, 1, 104'857'600), false, false},
                                           {"negative", head(12, 1, -1), false, false},
                                           {"another length", head(13, 0, 0), true, false}}) {
        auto buffer = Download(c.bytes);
        int32_t total, size;
        bool compressed;
        EXPECT_EQ(MemoryStreamUtility::TryReadLzmaHeader(*buffer, total, compressed, size), c.readable)
            << c.what;
        EXPECT_EQ(MemoryStreamUtility::CheckVaildLzmaBytes(*buffer), c.valid) << c.what;
    }
}

TEST_F(SharedBuffers, PacksOpenIntoTheirClassOrABufferOfTheirSize) {
    content::Bytes payload(2 * MiB);
    for (size_t i = 0; i < payload.size(); ++i) payload[i] = uint8_t(i * i >> 7);
    for (auto storage : {content::Storage::Raw, content::Storage::Brotli})
        for (auto type :
             {BufferSizeType::Dynamic, BufferSizeType::LuaDecompressBr, BufferSizeType::ABDecompressBr}) {
            auto pack = OpenPack(Download(content::WritePack(payload, storage)), {"x", type, "wrong"});
            ASSERT_TRUE(pack);
            EXPECT_TRUE(std::ranges::equal(pack->payload, payload));
            EXPECT_EQ(pack->decompressed, storage == content::Storage::Brotli);
            if (!pack->decompressed) continue;
            // The class ABDecompressBr, 3 MiB, has room for the payload of 2 MiB and is used
            // whole; with the other two types the buffer has the payload's own size.
            EXPECT_EQ(pack->buffer->size, type == BufferSizeType::ABDecompressBr ? 3 * MiB : 2 * MiB);
        }
    EXPECT_EQ(Pool::GetTotals().usingBufferSize, 0);
}

TEST_F(SharedBuffers, BadPacksAreRefusedAndGivenBack) {
    auto good = content::WritePack(content::Bytes(5000, 'x'));
    auto shorter = good, longer = good, broken = good;
    shorter[8] -= 1;  // the stream holds another length than the head tells
    longer[8] += 1;
    broken.resize(good.size() - 1);
    // The length in the head is lowered along with the real one, so the two agree and it is the
    // decompression that finds the end missing.
    broken[0] -= 1;
    for (const content::Bytes& bytes : {shorter, longer, broken}) {
        EXPECT_FALSE(OpenPack(Download(bytes), {"lzmas/x", BufferSizeType::ABDecompressBr, "size: "}));
        EXPECT_TRUE(world.Logged("a pack's stream is broken: lzmas/x"));
        world.log.clear();
    }
    // Now the lengths disagree, so the pack is refused by the size check, which logs the real
    // length and then the head's.
    good.push_back(0);
    EXPECT_FALSE(OpenPack(Download(good), {.sizeError = "size: "}));
    EXPECT_TRUE(world.Logged(base::Format("[error] size: {0}, {1}", good.size(), good.size() - 1)));
    EXPECT_EQ(Pool::GetTotals().totalBufferSize, 0);
}

}  // namespace
