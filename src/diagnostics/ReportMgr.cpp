/*
 * Builds a tab-separated line about one start-up step and posts it to the address found in the
 * channel's query answer. QueryTab fetches that answer and keeps it, and the getters for address,
 * agent and versions read it by path through Answer. Without an address, Step logs an error and
 * sends nothing.
 */
#include "diagnostics/ReportMgr.h"

#include <initializer_list>

#include "base/Format.h"
#include "core/JsonElement.h"
#include "engine/Engine.h"
#include "platform/DeviceTool.h"
#include "platform/UtilClient.h"
#include "platform/WebGLChannelAgent.h"

using Json::Analysis::JsonObject;

std::shared_ptr<JsonObject> ReportMgr::QueryTab() {
    if (!queryTab) queryTab = WebGLChannelAgent::getQueryContentTab();
    return queryTab;
}

// A value of the query's answer as text; "" when it is missing.
static std::string Answer(std::initializer_list<std::string_view> path) {
    auto queryTab = ReportMgr::QueryTab();
    auto value = queryTab ? queryTab->GetValue(path) : nullptr;
    return value ? value->ToString() : std::string();
}

std::string ReportMgr::GetReportUrl() {
    // report_url is read only when report_url2 is missing or empty.
    std::string url = Answer({"param_list", "report_url2"});
    if (url.empty()) url = Answer({"param_list", "report_url"});
    // Turns an escaped "x\/y" into "x/y".
    std::erase(url, '\\');
    return url;
}
std::string ReportMgr::GetAgentID() { return Answer({"param_list", "agent_id"}); }
std::string ReportMgr::GetPackageVersion() { return Answer({"version_info", "package_info", "version"}); }
std::string ReportMgr::GetAssetVersion() { return Answer({"version_info", "assets_info", "version"}); }
std::string ReportMgr::GetDeviceID() { return Kestrel::DeviceTool::GetDeviceID(); }
std::string ReportMgr::GetDeviceModel() { return engine::Current().device.model; }
std::string ReportMgr::GetDeviceSystem() { return engine::Current().device.operatingSystem; }

int32_t ReportMgr::StrToInt32(const std::string& str) {
    uint32_t number = 0;
    // The first byte is the lowest: "AB" gives 65 + 66 * 256 = 16961. The cast to uint8_t keeps
    // bytes above 127 from spreading their sign into the higher ones. An empty string gives 0.
    for (size_t i = 0; i < 4 && i < str.size(); ++i) number |= uint32_t(uint8_t(str[i])) << (8 * i);
    return int32_t(number);
}

void ReportMgr::Step(int32_t stepId) {
    const std::string url = GetReportUrl();
    if (url.empty()) return engine::LogError("[ReportMgr] url为空，请补上！！！");
    const std::string line = base::Format(
        "12\tpx19\tcn\t{0}\t-\t{1}\t-\t-\t-\t-\t{2}\t{3}\t{4}\t{5}\t{6}\t{7}\t{8}", GetAgentID(),
        StrToInt32(WebGLChannelAgent::GetChannelID()), stepId, GetDeviceSystem(), GetDeviceModel(),
        GetDeviceID(), GetPackageVersion(), GetAssetVersion(), GetReportPlatName());
    UtilClient::RequestPost(url, line);
}
