// The client's side of the distribution channel's SDK, which lives in the app's Java layer.
#pragma once

#include <memory>
#include <string>

#include "platform/ChannelUserInfo.h"
#include "script/CallbackTypes.h"

namespace engine {
class JavaObject;
}

namespace Kestrel {

// The SDK's answers, raised on the main thread. Subscribers stay across restarts.
struct ChannelAgentEvent {
    static inline base::Event<Callback_bool> InitializedEvent;
    static inline base::Event<Callback_string> LoginEvent, ReserveEvent;
    static inline base::Event<Callback> LogoutEvent, ExitEvent;
    static inline base::Event<Callback_bool_string> PayEvent;
};

class ChannelAgent : public ChannelAgentEvent {
public:
    // What the Java side throws reaches the caller.
    static std::string GetChannelID();
    static std::string GetAgentID();
    static std::string GetInitUrl();
    static std::string GetInitData();
    static void Initialize();
    static void Login(const ChannelUserInfo* userInfo);
    static void Reserve(const std::string& reserveContent);
    static void Logout(const ChannelUserInfo* userInfo);
    static void Pay(const ChannelUserInfo* userInfo, const std::string& orderID, const std::string& productID,
                    double amount);
    static void ReportEnterZone(const ChannelUserInfo* userInfo);
    static void ReportCreateRole(const ChannelUserInfo* userInfo);
    static void ReportLoginRole(const ChannelUserInfo* userInfo);
    static void ReportLogoutRole(const ChannelUserInfo* userInfo);
    static void ReportLevelUp(const ChannelUserInfo* userInfo);
    static void OpenGameCommunity(const ChannelUserInfo* userInfo);

    static std::string GetEncryptKey() { return {}; }  // packaged files are read as they are
    static bool GetOutlog() { return true; }           // the channel allows log output

    static std::shared_ptr<engine::JavaObject> GetAgent();  // fetched, and listened to, by the first call
};

}  // namespace Kestrel
