#include "platform/ChannelUserInfo.h"

#include "script/Binding.h"

void BindChannelUserInfo(script::ClassTree& tree) {
    using Info = Kestrel::ChannelUserInfo;
    tree.Class<Info>()
        .Ctor<[] { return std::make_shared<Info>(); }>()
        .Var<&Info::ZoneID>("ZoneID")
        .Var<&Info::ZoneName>("ZoneName")
        .Var<&Info::RoleID>("RoleID")
        .Var<&Info::RoleName>("RoleName")
        .Var<&Info::RoleLevel>("RoleLevel")
        .Var<&Info::Currency>("Currency")
        .Var<&Info::Diamond>("Diamond")
        .Var<&Info::VIP>("VIP")
        .Var<&Info::GuildName>("GuildName")
        .Var<&Info::UserID>("UserID")
        .Var<&Info::CreateTime>("CreateTime")
        .Var<&Info::ProductName>("ProductName")
        .Var<&Info::ProductDesc>("ProductDesc")
        .Var<&Info::Ratio>("Ratio")
        .Var<&Info::paramStr>("paramStr")
        .Var<&Info::RoleCapability>("RoleCapability");
}
