#include "net/WebGLSocketNetClient.h"
#include "script/Binding.h"

using QelEngine::WebGL::BaseNetClient;

void BindBaseNetClient(script::ClassTree& tree) {
    tree.Class<BaseNetClient>()
        .Fn<&BaseNetClient::SetStopProcess>("SetStopProcess")
        .Fn<script::Opt<&BaseNetClient::Connect, script::none>>("Connect")
        .Fn<&BaseNetClient::Disconnect>("Disconnect")
        .Fn<&BaseNetClient::Clear>("Clear")
        .Fn<&BaseNetClient::StartReceive>("StartReceive")
        .Fn<&BaseNetClient::SetReadMsgMaxCount>("SetReadMsgMaxCount")
        .Fn<&BaseNetClient::SendMsg>("SendMsg")
        .Callback<ConnectDelegate>("ConnectDelegate");
}

void BindWebGLSocketNetClient(script::ClassTree& tree) {
    tree.Library("WebGLSocketNetClient")
        .Fn<&WebGLSocketNetClient::IsUseWebSocket>("IsUseWebSocket")
        .Fn<&WebGLSocketNetClient::CreateNetClient>("CreateNetClient")
        .Fn<&WebGLSocketNetClient::ListenMessage>("ListenMessage")
        .Fn<&WebGLSocketNetClient::UnlistenMessage>("UnlistenMessage")
        .Fn<&WebGLSocketNetClient::ListenDisconnect>("ListenDisconnect")
        .Callback<ReceiveMessageDelegate>("ReceiveMessageDelegate");
}
