// Which assets were asked for, how long they took, and the game's events, in the order in which they came.
#pragma once

#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "diagnostics/profiles/ReportingProfile.h"

namespace QelEngine::WebGL {

class WebGLLoadProfile final : public TableProfile {
public:
    static constexpr WebGLProfileType Kind = WebGLProfileType::WebGLLoadProfile;
    WebGLLoadProfile() : TableProfile(Kind, "load.csv", "Load") {}
    static void ReceiveHooks();

    void AddEventName(const std::string& eventName) override;  // each name once
    void OnLoadStart(std::string_view bundleName, std::string_view assetName, LoadPriority loadPriority,
                     bool isAsync);
    void OnLoadComplete(std::string_view bundleName, std::string_view assetName, int32_t waitDownloadFrame,
                        int32_t waitLoadFrame);
    void ChangeLoadPriority(std::string_view bundleName, std::string_view assetName,
                            LoadPriority loadPriority);

private:
    struct LoadItem {
        std::string bundleName, assetName;  // an event has no archive
        float time = 0;
        int32_t roleLevel = 0, waitDownloadFrame = 0, waitLoadFrame = 0, count = 0;
        LoadPriority loadPriority = LoadPriority::Normal;
        bool isAsync = false;
    };
    LoadItem& Add(std::string_view bundleName, std::string assetName);
    LoadItem* Find(std::string_view bundleName, std::string_view assetName);
    std::string WriteTable() override;

    std::vector<LoadItem> loadList;
    std::unordered_map<std::string, std::unordered_map<std::string, size_t>> abAssetLoadDic;  // places
    std::unordered_set<std::string> eventSet;
};

}  // namespace QelEngine::WebGL
