#include "platform/ChannelAgent.h"

#include "script/Binding.h"

void BindChannelAgent(script::ClassTree& tree) {
    using Agent = Kestrel::ChannelAgent;
    tree.Library("ChannelAgent", "Kestrel.ChannelAgent")
        .Fn<&Agent::GetChannelID>("GetChannelID")
        .Fn<&Agent::GetAgentID>("GetAgentID")
        .Fn<&Agent::GetInitData>("GetInitData")
        .Fn<&Agent::Initialize>("Initialize")
        .Fn<&Agent::Login>("Login")
        .Fn<&Agent::Reserve>("Reserve")
        .Fn<&Agent::Logout>("Logout")
        .Fn<&Agent::Pay>("Pay")
        .Fn<&Agent::ReportEnterZone>("ReportEnterZone")
        .Fn<&Agent::ReportCreateRole>("ReportCreateRole")
        .Fn<&Agent::ReportLoginRole>("ReportLoginRole")
        .Fn<&Agent::ReportLogoutRole>("ReportLogoutRole")
        .Fn<&Agent::ReportLevelUp>("ReportLevelUp")
        .Fn<&Agent::OpenGameCommunity>("OpenGameCommunity")
        .Event<&Agent::InitializedEvent>("InitializedEvent")
        .Event<&Agent::LoginEvent>("LoginEvent")
        .Event<&Agent::ReserveEvent>("ReserveEvent")
        .Event<&Agent::LogoutEvent>("LogoutEvent")
        .Event<&Agent::ExitEvent>("ExitEvent")
        .Event<&Agent::PayEvent>("PayEvent");
}
