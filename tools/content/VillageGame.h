// The game that the sample's server plays: people come to a village, walk and leave, an innkeeper answers,
// and a gate leads into the next valley.
#pragma once

#include "content/GameServer.h"

namespace content {

// For each client a game of its own. Time passes with the client's beats, so that a slow one misses nothing.
// `onSend` hears of each message to a client before it goes, on the connection's thread.
using OnSend = std::function<void(uint16_t id, size_t size)>;
GameServer::Joined PlayVillage(OnSend onSend = {});

}  // namespace content
