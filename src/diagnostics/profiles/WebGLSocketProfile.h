// Counts the game server's messages by their code, and what happens to the connection.
#pragma once

#include "diagnostics/profiles/Records.h"
#include "diagnostics/profiles/ReportingProfile.h"

namespace QelEngine::WebGL {

class WebGLSocketProfile final : public ReportingProfile {
public:
    static constexpr WebGLProfileType Kind = WebGLProfileType::WebGLSocketProfiles;
    static void ReceiveHooks();
    WebGLSocketProfile() : ReportingProfile(Kind) {}

    void Stop(const Callback& callback) override;

    void OnSendMsg(uint16_t msgCode, int32_t byteSize) { Count(msgCode, byteSize, true); }
    void OnReceiveMsg(uint16_t msgCode, int32_t byteSize) { Count(msgCode, byteSize, false); }

private:
    struct MsgItem {
        bool isSend = false;              // the first one was
        int32_t count = 0, byteSize = 0;  // of the largest one
        int64_t totalByteSize = 0;
    };
    void Count(uint16_t msgCode, int32_t byteSize, bool isSend);

    OrderedMap<uint16_t, MsgItem> messages;
};

}  // namespace QelEngine::WebGL
