// The build's settings record, packaged as the resource "WebGLPlatSetting".
#pragma once

#include <string>

#include "engine/Asset.h"
#include "platform/WebGLPlatType.h"

class WebGLPlatSetting final : public engine::DataAsset {
    TYPED(WebGLPlatSetting, engine::DataAsset, "WebGLPlatSetting")

    void Fields(engine::FieldVisitor& v) override;
    std::string GetInfo() const;

    std::string queryUrl = "http://192.168.1.10:8080/query";  // of the development environment
    std::string overrideUpdateUrl;
    std::string channelId = "dev";
    bool useShowfps = false;
    bool useLoginLog = false;
    WebGLPlatType platType = WebGLPlatType::Editor;
    bool needSDK = false;
    bool isDebug = false;
    std::string reportUrl;
    bool useProfile = false;
    bool autoLuaProfile = false;
    bool autoLuaMemProfile = false;
    bool isUseWebGL2 = false;
    bool isUseRGUI = false;

    std::string crashReportAppId = "4b17c20d5f";
    std::string packagedFileKey;  // "1,2,3": packaged files are scrambled with these bytes; empty: plain
    std::string auditQueryKey;    // shared with the audit query service; a build that asks it must set this
    std::string reportGameId = "px19_cn_dev";  // names the game to the report server
    // What the page's channel SDK would answer, for builds without a page.
    std::string sdkConfig =
        R"({"pkg":"1.0","channelid":"dev","queryUrl":"","loadingImgUrl":"","loginImgUrl":"","logoImgUrl":"",)"
        R"("data":{"quickChannelCode":"0","abc":"0"}})";
};
