/*
 * Cuts a connection's bytes into messages, each a four-byte length and a payload, and hands every
 * payload to the function that `joined` gave for that connection. Frame and Message build the same
 * layout for sending.
 */
#include "content/GameServer.h"

#include "base/ByteReader.h"
#include "content/ByteWriter.h"

namespace content {

static std::string TextOf(const ByteWriter& writer) { return {writer.bytes.begin(), writer.bytes.end()}; }

std::string Frame(std::string_view payload) { return TextOf(ByteWriter().Text32(payload)); }
std::string Message(uint16_t id, std::string_view body) { return TextOf(ByteWriter().U16(id).Text(body)); }

// One receive may bring only part, so this goes on until the text is full. An empty text is full
// at once, so a length of 0 passes on an empty payload.
static bool Fill(Connection& connection, std::string& text) {
    for (size_t have = 0; have < text.size();) {
        const size_t got = connection.Receive(text.data() + have, text.size() - have);
        if (!got) return false;
        have += got;
    }
    return true;
}

static void Serve(Connection& connection, const GameServer::Receive& receive) {
    constexpr size_t MaxSize = 1 << 20;  // of a client's message
    for (std::string head(4, '\0'); Fill(connection, head);) {
        const size_t size = base::ByteReader({reinterpret_cast<const uint8_t*>(head.data()), 4}).U32();
        // Checked before the payload is allocated, as the length comes from the client.
        if (size > MaxSize) return;
        std::string payload(size, '\0');
        if (!Fill(connection, payload) || !receive(std::move(payload))) return;
    }
}

GameServer::GameServer(Joined joined)
    : listener(
          [joined = std::move(joined)](Connection& connection) { Serve(connection, joined(connection)); }) {}

}  // namespace content
