/*
 * Creates the client for the scripts and ties their functions to its events.
 */
#include "net/WebGLSocketNetClient.h"

#include "net/NetClient.h"

std::shared_ptr<QelEngine::WebGL::BaseNetClient> WebGLSocketNetClient::CreateNetClient() {
    return QelEngine::Modules::NetClient::Create();
}

ReceiveDelegate WebGLSocketNetClient::ListenMessage(BaseNetClient& client,
                                                    const ReceiveMessageDelegate& receiveDelegate) {
    // This wrapper joins the event, not receiveDelegate itself, so only the returned handle can
    // take it off again. The bytes are passed on as characters without any decoding.
    ReceiveDelegate handle = [receiveDelegate](const ByteArray& message, int32_t length) {
        receiveDelegate({reinterpret_cast<const char*>(message->data()), size_t(length)}, length);
    };
    client.ReceiveEvent += handle;
    return handle;
}

void WebGLSocketNetClient::UnlistenMessage(BaseNetClient& client, const ReceiveDelegate& handle) {
    client.ReceiveEvent -= handle;
}

DisconnectDelegate WebGLSocketNetClient::ListenDisconnect(BaseNetClient& client,
                                                          const DisconnectDelegate& handler) {
    // Nothing is wrapped here, so the handler serves as its own handle.
    client.DisconnectEvent += handler;
    return handler;
}
