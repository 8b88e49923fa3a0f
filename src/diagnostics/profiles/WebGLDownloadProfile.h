// What was downloaded, packs that were unpacked and the game's events, in the order in which they came.
#pragma once

#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "diagnostics/profiles/ReportingProfile.h"

namespace QelEngine::WebGL {

class WebGLDownloadProfile final : public TableProfile {
public:
    static constexpr WebGLProfileType Kind = WebGLProfileType::WebGLDownloadProfile;
    WebGLDownloadProfile() : TableProfile(Kind, "download.csv", "Download") {}
    static void ReceiveHooks();

    void AddEventName(const std::string& eventName) override;  // each name once
    // A name counts as one download, however often it is asked for.
    void OnDownloadStart(std::string_view name, int32_t waitFrameInQueue, LoadPriority loadPriority);
    void OnDownloadComplete(std::string_view name, int32_t byteSize);
    void OnUnCompressLzma(std::string_view lzmaName, std::string_view name, int32_t byteSize);

    // Without the update server's address.
    static std::string_view GetShortName(std::string_view name);

private:
    enum class RecordType { Download, Event, Lzma };
    struct DownloadItem {
        RecordType recordType = RecordType::Download;
        std::string name;
        float reqDownloadTime = 0, costTime = 0;
        int32_t roleLevel = 0, waitFrameInQueue = 0, size = 0, count = 0;
        LoadPriority loadPriority = LoadPriority::Normal;
    };
    DownloadItem& Add(RecordType recordType, std::string name);
    std::string WriteTable() override;

    std::vector<DownloadItem> downloadList;
    std::unordered_map<std::string, size_t> downloadDic;  // places in the list
    std::unordered_set<std::string> eventSet, reportSet;
};

}  // namespace QelEngine::WebGL
