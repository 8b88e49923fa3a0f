/*
 * Hands the settings record's members to a field visitor under their names and sums up the main
 * ones in a line of text.
 */
#include "platform/WebGLPlatSetting.h"

#include "base/Format.h"
#include "engine/FieldVisitor.h"

void WebGLPlatSetting::Fields(engine::FieldVisitor& v) {
    // The base class's fields are visited before the record's own.
    DataAsset::Fields(v);
    v("queryUrl", queryUrl);
    v("overrideUpdateUrl", overrideUpdateUrl);
    v("channelId", channelId);
    v("useShowfps", useShowfps);
    v("useLoginLog", useLoginLog);
    v("platType", platType);
    v("needSDK", needSDK);
    v("isDebug", isDebug);
    v("reportUrl", reportUrl);
    v("useProfile", useProfile);
    v("autoLuaProfile", autoLuaProfile);
    v("autoLuaMemProfile", autoLuaMemProfile);
    v("isUseWebGL2", isUseWebGL2);
    v("isUseRGUI", isUseRGUI);
    v("crashReportAppId", crashReportAppId);
    v("packagedFileKey", packagedFileKey);
    v("auditQueryKey", auditQueryKey);
    v("reportGameId", reportGameId);
    v("sdkConfig", sdkConfig);
}

std::string WebGLPlatSetting::GetInfo() const {
    // The cast turns a negative type into a huge number, so one comparison catches both ends of
    // the range. Type 6 prints as "HwQuick", while 13, one past the table, prints as "13".
    auto type = size_t(platType);
    return base::Format(
        "querUrl={0}, channelId={1}, platType={2}, needSdk = {3}, isWebGL2 = {4}", queryUrl, channelId,
        type < WebGLPlatTypeNames.size() ? std::string(WebGLPlatTypeNames[type]) : std::to_string(type),
        needSDK, isUseWebGL2);
}
