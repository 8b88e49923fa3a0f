/*
 * Writes a role record as JSON text by hand, with a fixed order of keys and fixed blanks, and
 * leaves only the quoting of texts to the JSON library.
 */
#include "platform/ChannelUserInfo.h"

#include <nlohmann/json.hpp>

namespace Kestrel {

static std::string Quoted(const std::string& text) {
    // Characters beyond ASCII stay as they are, and invalid UTF-8 is replaced instead of making
    // dump throw.
    return nlohmann::json(text).dump(-1, ' ', false, nlohmann::json::error_handler_t::replace);
}

// The peer reads exactly this layout, down to the missing blank after "CreateTime".
std::string ChannelUserInfo::GetJson() const {
    std::string json = "{";
    // A ZoneID of 7 adds "ZoneID": 7 and the separator; the last call passes the closing brace as
    // its separator.
    auto add = [&](const char* key, const std::string& value, const char* separator = ", ") {
        json.append("\"").append(key).append("\": ").append(value).append(separator);
    };
    add("ZoneID", std::to_string(ZoneID));
    add("ZoneName", Quoted(ZoneName));
    add("RoleID", std::to_string(RoleID));
    add("RoleName", Quoted(RoleName));
    add("RoleLevel", std::to_string(RoleLevel));
    add("Currency", std::to_string(Currency));
    add("Diamond", std::to_string(Diamond));
    add("VIP", std::to_string(VIP));
    add("GuildName", Quoted(GuildName));
    add("UserID", Quoted(UserID));
    // The number is sent as a quoted text.
    add("CreateTime", Quoted(std::to_string(CreateTime)), ",");
    add("ProductName", Quoted(ProductName));
    add("ProductDesc", Quoted(ProductDesc));
    add("Ratio", Quoted(Ratio));
    add("paramStr", Quoted(paramStr));
    add("roleCapability", Quoted(RoleCapability), "}");
    return json;
}

}  // namespace Kestrel
