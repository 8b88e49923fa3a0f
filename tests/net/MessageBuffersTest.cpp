/*
 * Tests the buffer that received bytes go into and the cutting of messages out of it. Prepare()
 * finds room and returns its offset, Submit() counts bytes as written and Consume() as read.
 * CutMessages() then moves whole messages into a queue and leaves an unfinished one in the buffer.
 */
#include "net/MessageBuffers.h"

#include <gtest/gtest.h>

#include "content/GameServer.h"

using namespace QelEngine::Modules;

static void Fill(NetBuffer& buffer, int32_t read, int32_t written) {
    // Written first, since only bytes that have been submitted can be consumed.
    buffer.Submit(written);
    buffer.Consume(read);
}
static std::span<const uint8_t> BytesOf(std::string_view text) {
    return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}

TEST(MessageBuffersTest, MakeRoomBehindWhatIsUnread) {
    constexpr int32_t MiB = 1 << 20;
    NetBuffer small(2 * MiB);
    EXPECT_EQ(small.Prepare(MiB), 0);
    Fill(small, MiB, MiB);
    EXPECT_EQ(small.Prepare(2 * MiB), 0);  // all read: from the start again
    // Leaves 1 MiB unread between 0.5 and 1.5 MiB. Only 0.5 MiB is free behind it, so the next
    // Prepare() can't just append.
    Fill(small, MiB / 2, MiB * 3 / 2);
    small.Buffer()[MiB / 2] = 7;
    // The unread part now lies at the start, so new bytes go in at 1 MiB. The 7 shows that the
    // contents moved along.
    EXPECT_EQ(small.Prepare(MiB), MiB);
    EXPECT_EQ(small.Unread()[0], 7);
    EXPECT_TRUE(small.Submit(3 * MiB));  // it has become 4 MiB
    EXPECT_FALSE(small.Submit(1));
    EXPECT_EQ(small.Payload(), 4 * MiB);
}

// One that is never quite empty.
TEST(MessageBuffersTest, DontGrowWithWhatPassesThrough) {
    NetBuffer buffer(64 << 10);
    // This one byte stays unread throughout, so the buffer never gets to start over for being
    // empty.
    buffer.Submit(1);
    for (int i = 0; i < 5000; ++i) {
        buffer.Prepare(64 << 10);
        ASSERT_TRUE(buffer.Submit(64 << 10));
        buffer.Consume(64 << 10);
        ASSERT_EQ(buffer.Payload(), 1);
    }
    // More than 300 MiB have passed through by now, so a start within 8 MiB shows that read room
    // is used again.
    EXPECT_LE(buffer.DataStart(), 8 << 20);
}

TEST(MessageBuffersTest, CutAndFrameMessages) {
    const std::string big(100'000, 'b');
    const std::string stream = content::Frame("one") + content::Frame("") + content::Frame(big) + "\x05";
    // Steps of 1 and 7 split the length in front of a message as well as its body. The lone byte
    // at the end begins a message that never comes, so it stays in the buffer.
    for (size_t step : {size_t(1), size_t(7), stream.size()}) {
        NetBuffer received(16);
        ReadMessage messages;
        for (size_t at = 0; at < stream.size(); at += step) {
            received.Append(BytesOf(stream).subspan(at, std::min(step, stream.size() - at)));
            ASSERT_TRUE(CutMessages(received, messages));
        }
        ASSERT_EQ(messages.MessageCount(), 3);
        EXPECT_EQ(received.Payload(), 1);
        for (const std::string& expected : {std::string("one"), std::string(), big}) {
            const auto payload = messages.PeekBuffer();
            EXPECT_EQ(std::string(payload.begin(), payload.end()), expected);
            messages.ConsumeBuffer();
        }
    }

    WriteMessageGroup group;
    group.SetData(BytesOf("abc"));
    group.SetData(BytesOf("de"));
    EXPECT_EQ(std::string(group.bytes.begin(), group.bytes.end()),
              content::Frame("abc") + content::Frame("de"));
    // Four bytes of length and three of text.
    EXPECT_EQ(group.FirstMessage().size(), 7u);
}

TEST(MessageBuffersTest, RefuseALengthThatNoMessageHas) {
    // The first is -1 as a signed number, the second 0x01000001, a little over 16 million. Both
    // read the same in either byte order.
    for (std::string_view length : {"\xff\xff\xff\xff", "\x01\x00\x00\x01"}) {
        NetBuffer received(64);
        // A string_view made from a literal ends at its first zero, so the four bytes are taken
        // from its data instead of by its size.
        const std::string stream = content::Frame("good") + std::string(length.data(), 4);
        received.Append(BytesOf(stream));
        ReadMessage messages;
        EXPECT_FALSE(CutMessages(received, messages));
        // The good message before the bad length is still handed over.
        EXPECT_EQ(messages.MessageCount(), 1);
    }
}
