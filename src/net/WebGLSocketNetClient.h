// Where the scripts get their connection to the game server, and what brings its messages to their functions.
#pragma once

#include "net/BaseNetClient.h"

class WebGLSocketNetClient {
public:
    using BaseNetClient = QelEngine::WebGL::BaseNetClient;

    static bool IsUseWebSocket() { return false; }
    static std::shared_ptr<BaseNetClient> CreateNetClient();
    // Returns what UnlistenMessage takes.
    static ReceiveDelegate ListenMessage(BaseNetClient& client,
                                         const ReceiveMessageDelegate& receiveDelegate);
    static void UnlistenMessage(BaseNetClient& client, const ReceiveDelegate& handle);
    static DisconnectDelegate ListenDisconnect(BaseNetClient& client, const DisconnectDelegate& handler);
};
