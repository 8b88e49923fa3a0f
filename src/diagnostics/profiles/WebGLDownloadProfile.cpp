/*
 * Builds one list of rows from downloads, unpacked packs and game events, and prints it as CSV.
 * Rows are only appended, so downloadDic can hold a download's place in the list, by which its
 * completion finds the row that its start made. Sets of names keep events and packs from being
 * listed twice. Names are shortened the same way at start and completion, or the two would not
 * meet.
 */
#include "diagnostics/profiles/WebGLDownloadProfile.h"

#include "base/Format.h"
#include "base/Parse.h"
#include "core/QELTime.h"
#include "core/WebGLGameEngineEvent.h"
#include "delivery/WebGLUpdateUrl.h"
#include "diagnostics/profiles/AssetTexts.h"

namespace QelEngine::WebGL {

void WebGLDownloadProfile::ReceiveHooks() {
    Receive<&WebGLDownloadProfile::OnDownloadStart>(DownloadHooks::OnDownloadStart);
    Receive<&WebGLDownloadProfile::OnDownloadComplete>(DownloadHooks::OnDownloadComplete);
    Receive<&WebGLDownloadProfile::OnUnCompressLzma>(DownloadHooks::OnUnCompressLzma);
}

// Stamps the row with the time and role level of this moment; for a download that is the request,
// not the arrival. The reference lasts only until the next Add, which may move the list.
WebGLDownloadProfile::DownloadItem& WebGLDownloadProfile::Add(RecordType recordType, std::string name) {
    return downloadList.emplace_back(DownloadItem{.recordType = recordType,
                                                  .name = std::move(name),
                                                  .reqDownloadTime = QELTime::GetFrameTime(),
                                                  .roleLevel = WebGLGameEngineEvent::roleLevel});
}

void WebGLDownloadProfile::AddEventName(const std::string& eventName) {
    // IsOpen is asked first, so that a name that comes while the profile is closed isn't marked as
    // seen and can still be listed later.
    if (IsOpen() && eventSet.insert(eventName).second)
        Add(RecordType::Event, base::Format("【Event】{0}", eventName));
}

// ---- downloads ----------------------------------------------------------------------------------

std::string_view WebGLDownloadProfile::GetShortName(std::string_view name) {
    if (!name.starts_with("http")) return name;
    for (const std::string* url : {&WebGLUpdateUrl::UpdateUrl1(), &WebGLUpdateUrl::UpdateUrl2()})
        if (!url->empty() && name.starts_with(*url))
            return name.substr(std::min(url->size() + 1, name.size()));
    return name;
}

static bool IsOnThisDevice(std::string_view name) {
    return name.starts_with("file://") || name.starts_with("jar:file://");
}

void WebGLDownloadProfile::OnDownloadStart(std::string_view name, int32_t waitFrameInQueue,
                                           LoadPriority loadPriority) {
    if (IsOnThisDevice(name)) return;
    const std::string shortName(GetShortName(name));
    if (shortName.starts_with("lzma")) return;  // told when it is unpacked
    // The list's size is the place that Add fills next, so this has to come before Add. A repeated
    // request ends here and keeps the first one's time, wait and priority.
    if (!downloadDic.try_emplace(shortName, downloadList.size()).second) return;
    DownloadItem& item = Add(RecordType::Download, shortName);
    item.waitFrameInQueue = waitFrameInQueue;
    item.loadPriority = loadPriority;
}

void WebGLDownloadProfile::OnDownloadComplete(std::string_view name, int32_t byteSize) {
    if (IsOnThisDevice(name)) return;
    const auto found = downloadDic.find(std::string(GetShortName(name)));
    if (found == downloadDic.end()) return;
    DownloadItem& item = downloadList[found->second];
    // Later completions are only counted. Asked for at 12.0 and complete at 12.5, a download keeps
    // a cost of 0.5 even if it completes again at 20. A count of 0 in the table means that it
    // hasn't completed.
    if (item.count++ > 0) return;
    item.costTime = QELTime::GetFrameTime() - item.reqDownloadTime;
    item.size = byteSize;
}

// Without the number of 16 digits that may end it.
static std::string_view PackName(std::string_view lzmaName) {
    const size_t split = lzmaName.rfind('_');
    if (split == lzmaName.npos || lzmaName.size() - split != 17) return lzmaName;
    return base::ToInteger<int32_t>(lzmaName.substr(split + 1)) ? lzmaName.substr(0, split) : lzmaName;
}

void WebGLDownloadProfile::OnUnCompressLzma(std::string_view lzmaName, std::string_view, int32_t byteSize) {
    const std::string name(PackName(lzmaName));
    // A pack gets its row at the first unpacking; the size of later ones under the same name is
    // ignored.
    if (reportSet.insert(name).second) Add(RecordType::Lzma, name).size = byteSize;
}

// ---- report -------------------------------------------------------------------------------------

std::string WebGLDownloadProfile::WriteTable() {
    // In the order of RecordType, which is the index. Each line gets the same arguments and puts
    // "-" where one has no meaning for its kind, so that all have the header's nine columns.
    static constexpr const char* Lines[] = {
        "{0}, {1}, {2:0.000}, {3:0.000}, {4}, {5:0.0}, {6}, Lv.{7}, {8}\n",
        "{0}, {1}, {2:0.000}, -, -, -, -, Lv.{7}, -\n",
        "{0}, {1}, {2:0.000}, -, -, {5:0.0}, -, Lv.{7}, -\n",
    };
    std::string table =
        "Index, Name, Time(s), CostTime(s), WaitFrameInQueue, Size(kb), Priority, RoleLevel, Count\n";
    for (size_t i = 0; i < downloadList.size(); ++i) {
        const DownloadItem& item = downloadList[i];
        table += base::Format(Lines[size_t(item.recordType)], i, item.name, item.reqDownloadTime,
                              item.costTime, item.waitFrameInQueue, float(item.size) / 1024,
                              NameOf(item.loadPriority), item.roleLevel, item.count);
    }
    return table;
}

}  // namespace QelEngine::WebGL
