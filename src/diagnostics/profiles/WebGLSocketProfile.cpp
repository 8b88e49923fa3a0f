/*
 * Keeps one row for each message code, with a count, the largest size and the sum of sizes.
 * Messages come in through the send and receive hooks; connection events take the same path under
 * codes of their own, from 65000 to 65004, so they appear in the same table. Stop writes the rows
 * out and uploads them.
 */
#include "diagnostics/profiles/WebGLSocketProfile.h"

#include <algorithm>

#include "base/Format.h"

namespace QelEngine::WebGL {

// What happens to the connection counts as a message without a size.
template <uint16_t code, bool isSend, class... Texts>
static void CountEvent(Texts...) {
    // The arguments of the event are dropped; only that it happened is counted.
    const auto profile = ProfileOf<WebGLSocketProfile>();
    if (isSend)
        profile->OnSendMsg(code, 0);
    else
        profile->OnReceiveMsg(code, 0);
}

void WebGLSocketProfile::ReceiveHooks() {
    Receive<&WebGLSocketProfile::OnSendMsg>(SocketHooks::OnSendMsg);
    Receive<&WebGLSocketProfile::OnReceiveMsg>(SocketHooks::OnReceiveMsg);
    SocketHooks::OnReqConnect.receiver = &CountEvent<65000, true>;
    SocketHooks::OnSocketConnect.receiver = &CountEvent<65001, false>;
    SocketHooks::OnReqCloseSocket.receiver = &CountEvent<65002, true>;
    SocketHooks::OnSocketClose.receiver = &CountEvent<65003, false>;
    SocketHooks::OnSocketError.receiver = &CountEvent<65004, false>;
}

void WebGLSocketProfile::Count(uint16_t msgCode, int32_t byteSize, bool isSend) {
    MsgItem& item = messages[msgCode];
    // The first message settles the direction shown for its code; later ones only add to the
    // figures.
    if (item.count++ == 0) item.isSend = isSend;
    // Sizes of 100, 300 and 200 leave 300 here and 600 in the total.
    item.byteSize = std::max(item.byteSize, byteSize);
    item.totalByteSize += byteSize;
}

// The first file is a timeline that nothing has written to so far; its readers expect it.
void WebGLSocketProfile::Stop(const Callback& callback) {
    Collect(false);
    std::string table = "MsgCode, Type, Count, Size(kb), TotalSize(kb)\n";
    for (const auto& [code, item] : messages)
        table += base::Format("{0}, {1}, {2}, {3:0.00}, {4:0.00}\n", code, item.isSend ? "Send" : "R",
                              item.count, float(item.byteSize) / 1024, double(item.totalByteSize) / 1024);
    Upload({{"socket.csv", "Index, Type, Code, Time(s), Size(Kb)\n"}, {"socketMsg.csv", std::move(table)}},
           callback);
}

}  // namespace QelEngine::WebGL
