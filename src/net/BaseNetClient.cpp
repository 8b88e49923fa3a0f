/*
 * Clears both events but leaves a pending connect callback in place.
 */
#include "net/BaseNetClient.h"

namespace QelEngine::WebGL {

void BaseNetClient::Clear() {
    DisconnectEvent.Clear();
    ReceiveEvent.Clear();
}

}  // namespace QelEngine::WebGL
