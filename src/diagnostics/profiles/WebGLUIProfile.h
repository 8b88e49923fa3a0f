// The views that the player opened: how often, how long, and the most draw calls of each while it was on top.
#pragma once

#include <vector>

#include "diagnostics/profiles/Records.h"
#include "diagnostics/profiles/ReportingProfile.h"

namespace QelEngine::WebGL {

class WebGLUIProfile final : public TableProfile {
public:
    static constexpr WebGLProfileType Kind = WebGLProfileType::WebGLUIProfile;
    WebGLUIProfile() : TableProfile(Kind, "ui.csv", "UI") {}
    static void ReceiveHooks();

    void AddEventName(const std::string& eventName) override;  // "OpenView Bag", "CloseView Bag"
    void RecordGLRenderInfo(int32_t dc);                       // draw calls a frame of the UI

private:
    struct UIItem {
        std::string name;
        float openTime = 0;
        int32_t dc = 0;
    };
    struct RecordItem {
        int32_t openCount = 0;
        float totalTime = 0;
        int32_t dc = 0;
    };
    void OnOpenView(const std::string& viewName);
    void OnCloseView(const std::string& viewName);
    std::string WriteTable() override;

    std::vector<UIItem> openViewList;  // the one opened last at the end
    OrderedMap<std::string, RecordItem> recordDic;
};

}  // namespace QelEngine::WebGL
