/*
 * Cuts the byte stream from the socket into whole messages and packs outgoing ones in the same
 * form. Received bytes gather in a NetBuffer, CutMessages copies each finished payload into a
 * ReadMessage, and an incomplete rest waits there for more. ReadMessage keeps its payloads end to
 * end in one buffer and their lengths in a queue, so the two must change together.
 */
#include "net/MessageBuffers.h"

#include <algorithm>

#include "base/ByteReader.h"

namespace QelEngine::Modules {

uint16_t MessageId(std::span<const uint8_t> payload) { return base::ByteReader(payload).U16(); }

int32_t NetBuffer::Prepare(int32_t length) {
    if (int32_t(buffer.size()) - writePos < length) Reserve(length + Payload());
    return writePos;
}

// From a certain size on the array stays as long as half of it would do: one that is never quite empty
// would otherwise double each time its end is reached.
void NetBuffer::Reserve(int32_t capacity) {
    // Take 4 MiB with 1 MiB unread at its end, and 1 MiB more wanted: 2 MiB is no more than half,
    // so the bytes just move to the front. With 2 MiB unread it takes 3 MiB, and the array doubles
    // to 8 MiB.
    constexpr int32_t Plenty = 4 << 20;
    const int32_t size = int32_t(buffer.size()), unread = Payload();
    const auto from = buffer.begin() + readPos, to = buffer.begin() + writePos;
    if (size - readPos >= capacity || (size >= Plenty && capacity <= size / 2)) {
        std::copy(from, to, buffer.begin());
    } else {
        std::vector<uint8_t> larger(size_t(std::max(2 * size, capacity)));
        std::copy(from, to, larger.begin());
        buffer.swap(larger);
    }
    readPos = 0;
    writePos = unread;
}

bool NetBuffer::Submit(int32_t length) {
    const int32_t room = int32_t(buffer.size()) - writePos;
    writePos += std::min(length, room);
    return length <= room;
}

void NetBuffer::Consume(int32_t length) {
    readPos += length;
    // Starting over once all is read costs nothing and saves a copy in Reserve later.
    if (readPos >= writePos) readPos = writePos = 0;
}

void NetBuffer::Append(std::span<const uint8_t> bytes) {
    const int32_t at = Prepare(int32_t(bytes.size()));
    std::copy(bytes.begin(), bytes.end(), buffer.begin() + at);
    writePos += int32_t(bytes.size());
}

void ReadMessage::PushBuffer(std::span<const uint8_t> payload) {
    buffer.Append(payload);
    readQueue.push_back(int32_t(payload.size()));
}

void ReadMessage::ConsumeBuffer() {
    buffer.Consume(readQueue.front());
    readQueue.pop_front();
}

bool CutMessages(NetBuffer& received, ReadMessage& messages) {
    while (received.Payload() >= LengthSize) {
        base::ByteReader reader(received.Unread());
        const uint32_t length = reader.U32();
        // Compared unsigned and before the cast below, where 2^31 or more would turn negative.
        if (length > uint32_t(MaxMessageSize)) return false;
        // The length stays unread as well, and is read again when more has come.
        if (reader.Left() < length) break;
        messages.PushBuffer(reader.Take(length));
        received.Consume(LengthSize + int32_t(length));
    }
    return true;
}

std::span<const uint8_t> WriteMessageGroup::FirstMessage() const {
    return std::span(bytes).first(LengthSize + base::ByteReader(bytes).U32());
}

void WriteMessageGroup::SetData(std::span<const uint8_t> payload) {
    // Low byte first: for 300 bytes it is 44, 1, 0, 0.
    for (int i = 0; i < LengthSize; ++i) bytes.push_back(uint8_t(payload.size() >> (8 * i)));
    bytes.insert(bytes.end(), payload.begin(), payload.end());
    ++totalMessageCount;
}

}  // namespace QelEngine::Modules
