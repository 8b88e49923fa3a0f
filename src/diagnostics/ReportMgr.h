// Tells the operators which steps of the start-up a device got through, a short line a step.
#pragma once

#include <cstdint>
#include <memory>
#include <string>

namespace Json::Analysis {
class JsonObject;
}

class ReportMgr {
public:
    static void Step(int32_t stepId);  // sent once; nobody hears whether it arrived

    static std::string GetReportUrl();  // "" until the query has answered with one
    static std::string GetAgentID();
    static std::string GetPackageVersion();
    static std::string GetAssetVersion();
    static std::string GetDeviceID();
    static std::string GetDeviceModel();
    static std::string GetDeviceSystem();
    static std::string GetReportPlatName() { return "android_app"; }
    static int32_t StrToInt32(const std::string& str);  // its first four bytes

    static std::shared_ptr<Json::Analysis::JsonObject> QueryTab();
    // The query's answer; null until first found, then kept also in later runs.
    static inline std::shared_ptr<Json::Analysis::JsonObject> queryTab;
};
