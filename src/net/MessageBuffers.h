// What the game server's messages are kept in between the socket and the scripts.
//
// On the wire each one is its payload's length (uint32, little-endian), then the payload, which begins with
// the message's id (uint16).
#pragma once

#include <cstdint>
#include <deque>
#include <span>
#include <vector>

namespace QelEngine::Modules {

inline constexpr int32_t LengthSize = 4;
inline constexpr int32_t MaxMessageSize = 16 << 20;  // of a payload; a longer one is damage

uint16_t MessageId(std::span<const uint8_t> payload);  // 0 when it is too short for one

// Bytes that are appended at one end and read from the other.
class NetBuffer {
public:
    explicit NetBuffer(int32_t capacity) : buffer(size_t(capacity)) {}

    uint8_t* Buffer() { return buffer.data(); }
    int32_t DataStart() const { return readPos; }
    int32_t Payload() const { return writePos - readPos; }
    std::span<const uint8_t> Unread() const { return {buffer.data() + readPos, size_t(Payload())}; }

    // The write position, with at least `length` free bytes behind it.
    int32_t Prepare(int32_t length);
    void Reserve(int32_t capacity);  // moves what is unread to the start, in a larger array when needed
    bool Submit(int32_t length);     // false when it passes the end, where the position then stays
    void Consume(int32_t length);
    void Append(std::span<const uint8_t> bytes);

private:
    std::vector<uint8_t> buffer;
    int32_t readPos = 0, writePos = 0;
};

// Complete payloads that wait for their delivery.
class ReadMessage {
public:
    static constexpr int32_t ReadLength = 64 << 10;

    int32_t MessageCount() const { return int32_t(readQueue.size()); }
    int32_t ByteCount() const { return buffer.Payload(); }

    void PushBuffer(std::span<const uint8_t> payload);
    std::span<const uint8_t> PeekBuffer() const {  // the oldest
        return buffer.Unread().first(size_t(readQueue.front()));
    }
    void ConsumeBuffer();

private:
    NetBuffer buffer{ReadLength};
    std::deque<int32_t> readQueue;  // their lengths
};

// Moves every complete message on. False at one that claims to be longer than any may be.
bool CutMessages(NetBuffer& received, ReadMessage& messages);

// Messages that are sent back to back.
class WriteMessageGroup {
public:
    int32_t TotalMessageCount() const { return totalMessageCount; }
    std::span<const uint8_t> FirstMessage() const;  // with its length before it

    void SetData(std::span<const uint8_t> payload);  // adds one

    std::vector<uint8_t> bytes;  // as they go out

private:
    int32_t totalMessageCount = 0;
};

}  // namespace QelEngine::Modules
