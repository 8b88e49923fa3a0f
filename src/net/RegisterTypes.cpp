/*
 * Makes the manager of the WebSocket connections known to the engine.
 */
#include "net/RegisterTypes.h"

#include "net/WebSocket.h"

void net::RegisterTypes(engine::Types& types) { types.Add<QelEngine::WebGL::WebSocketManager>(); }
