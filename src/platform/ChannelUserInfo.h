// The role record that most calls to the channel SDK carry.
#pragma once

#include <cstdint>
#include <string>

#include "base/Typed.h"

namespace Kestrel {

class ChannelUserInfo final : public base::Typed {
    TYPED(ChannelUserInfo, base::Typed, "Kestrel.ChannelUserInfo")

    std::string GetJson() const;

    int32_t ZoneID = 0;
    std::string ZoneName;
    int32_t RoleID = 0;
    std::string RoleName;
    int32_t RoleLevel = 0, Currency = 0, Diamond = 0, VIP = 0;
    std::string GuildName, UserID;
    int64_t CreateTime = 0;
    std::string ProductName, ProductDesc, Ratio, paramStr, RoleCapability;
};

}  // namespace Kestrel
