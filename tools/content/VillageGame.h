// The game that the sample's server plays: people come to a village, walk and leave, an innkeeper answers,
// and a gate leads into the next valley.
#pragma once

#include "content/GameServer.h"

namespace content {

// For each client a game of its own. Time passes with the client's beats, so that a slow one misses nothing.
GameServer::Receive PlayVillage(Connection& client);

}  // namespace content
