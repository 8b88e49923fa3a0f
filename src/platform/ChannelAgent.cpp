/*
 * Passes the client's calls on to the channel agent in Java and turns what Java calls back into
 * events. The first call of any kind fetches the agent through GetAgent, which also registers the
 * listener. The listener's methods post to the main thread and raise the matching event there. The
 * getters return their answer directly. At quit LetGo drops the agent and the subscribers.
 */
#include "platform/ChannelAgent.h"

#include "engine/Engine.h"
#include "platform/JavaCallback.h"

namespace Kestrel {

using engine::JavaObject;

// Null until the first GetAgent succeeds, and again after LetGo.
static std::shared_ptr<JavaObject> agentObject;

static std::shared_ptr<JavaObject> ChannelListener() {
    auto listener = std::make_shared<JavaObject>();
    listener->className = "com.kestrel.channel.ChannelListener";
    // The keys are the names Java calls, and the types given to Posted are the arguments it
    // passes, in order: onPayCallback brings a bool and then a text. The lambdas capture nothing,
    // so they can be copied on Java's thread.
    listener->methods = {
        {"onInitialized", Posted<bool>([](bool ok) { ChannelAgent::InitializedEvent.Raise(ok); })},
        {"onLogin", Posted<std::string>([](const auto& json) { ChannelAgent::LoginEvent.Raise(json); })},
        {"onReserve", Posted<std::string>([](const auto& json) { ChannelAgent::ReserveEvent.Raise(json); })},
        {"onLogout", Posted<>([] { ChannelAgent::LogoutEvent.Raise(); })},
        {"onExit", Posted<>([] { ChannelAgent::ExitEvent.Raise(); })},
        {"onPayCallback", Posted<bool, std::string>(
                              [](bool ok, const auto& json) { ChannelAgent::PayEvent.Raise(ok, json); })},
    };
    return listener;
}

static void LetGo() {
    // These are statics, which would otherwise hold the Java object and the subscribers beyond the
    // engine's quit.
    agentObject = nullptr;
    ChannelAgent::InitializedEvent.Clear();
    ChannelAgent::LoginEvent.Clear();
    ChannelAgent::ReserveEvent.Clear();
    ChannelAgent::LogoutEvent.Clear();
    ChannelAgent::ExitEvent.Clear();
    ChannelAgent::PayEvent.Clear();
}

std::shared_ptr<JavaObject> ChannelAgent::GetAgent() {
    if (!agentObject) {
        auto agent = engine::Current().java->CallStatic<std::shared_ptr<JavaObject>>(
            "com.kestrel.channel.ChannelAgent", "getInstance");
        if (!agent) throw engine::JavaException("getInstance: no channel agent");
        agent->Call("setEventListener", ChannelListener());
        // Stored only after the listener is set: if that call throws, the pointer stays null and
        // the next GetAgent starts over. LetGo is thus registered once for each agent stored.
        agentObject = agent;
        engine::Current().onQuit.push_back(LetGo);
    }
    return agentObject;
}

static std::string Json(const ChannelUserInfo* userInfo) {
    // A null record ends in this exception before the Java method is called.
    if (!userInfo) throw std::invalid_argument("no ChannelUserInfo given");
    return userInfo->GetJson();
}

std::string ChannelAgent::GetChannelID() { return GetAgent()->Call<std::string>("getChannelID"); }
std::string ChannelAgent::GetAgentID() { return GetAgent()->Call<std::string>("getAgentID"); }
std::string ChannelAgent::GetInitUrl() { return GetAgent()->Call<std::string>("getInitUrl"); }
std::string ChannelAgent::GetInitData() { return GetAgent()->Call<std::string>("getInitData"); }
void ChannelAgent::Initialize() { GetAgent()->Call("initialize"); }
void ChannelAgent::Reserve(const std::string& reserveContent) { GetAgent()->Call("reserve", reserveContent); }
void ChannelAgent::Pay(const ChannelUserInfo* userInfo, const std::string& orderID,
                       const std::string& productID, double amount) {
    // The Java method takes its arguments by position, with the role record as JSON text first.
    GetAgent()->Call("pay", Json(userInfo), orderID, productID, amount);
}

void ChannelAgent::Login(const ChannelUserInfo* info) { GetAgent()->Call("login", Json(info)); }
void ChannelAgent::Logout(const ChannelUserInfo* info) { GetAgent()->Call("logout", Json(info)); }
void ChannelAgent::ReportEnterZone(const ChannelUserInfo* info) {
    GetAgent()->Call("reportEnterZone", Json(info));
}
void ChannelAgent::ReportCreateRole(const ChannelUserInfo* info) {
    GetAgent()->Call("reportCreateRole", Json(info));
}
void ChannelAgent::ReportLoginRole(const ChannelUserInfo* info) {
    GetAgent()->Call("reportLoginRole", Json(info));
}
void ChannelAgent::ReportLogoutRole(const ChannelUserInfo* info) {
    GetAgent()->Call("reportLogoutRole", Json(info));
}
void ChannelAgent::ReportLevelUp(const ChannelUserInfo* info) {
    GetAgent()->Call("reportLevelUp", Json(info));
}
void ChannelAgent::OpenGameCommunity(const ChannelUserInfo* info) {
    // The Java name differs from the one here, so a search for OpenGameCommunity does not lead to
    // it.
    GetAgent()->Call("gameCommunity", Json(info));
}

}  // namespace Kestrel
