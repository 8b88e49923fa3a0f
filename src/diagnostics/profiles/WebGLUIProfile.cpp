/*
 * Turns open and close events into a row for each view name. An open view waits in a list with its
 * start time and its peak of draw calls, and closing it moves both into the record. A view that is
 * still open is therefore not in the table.
 */
#include "diagnostics/profiles/WebGLUIProfile.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Numbers.h"
#include "core/QELTime.h"

namespace QelEngine::WebGL {

void WebGLUIProfile::ReceiveHooks() {
    Receive<&WebGLUIProfile::RecordGLRenderInfo>(UIHooks::RecordGLRenderInfo);
}

void WebGLUIProfile::AddEventName(const std::string& eventName) {
    static constexpr std::string_view Open = "OpenView ", Close = "CloseView ";
    if (!IsOpen()) return;
    // "OpenView Bag" passes on "Bag"; events with neither prefix are ignored.
    if (eventName.starts_with(Open)) OnOpenView(eventName.substr(Open.size()));
    if (eventName.starts_with(Close)) OnCloseView(eventName.substr(Close.size()));
}

void WebGLUIProfile::OnOpenView(const std::string& viewName) {
    // Opening a view that is already open changes neither its start time nor its place in the
    // list.
    if (std::ranges::find(openViewList, viewName, &UIItem::name) == openViewList.end())
        openViewList.push_back({viewName, QELTime::GetFrameTime()});
}

void WebGLUIProfile::OnCloseView(const std::string& viewName) {
    const auto view = std::ranges::find(openViewList, viewName, &UIItem::name);
    if (view == openViewList.end()) return;
    RecordItem& record = recordDic[viewName];
    ++record.openCount;
    record.totalTime += QELTime::GetFrameTime() - view->openTime;
    record.dc = std::max(record.dc, view->dc);
    openViewList.erase(view);
}

void WebGLUIProfile::RecordGLRenderInfo(int32_t dc) {
    if (openViewList.empty()) return;
    // With Bag opened and then Shop, the draw calls count for Shop alone until it closes.
    int32_t& most = openViewList.back().dc;
    most = std::max(most, dc);
}

std::string WebGLUIProfile::WriteTable() {
    std::string table = "name, openCount, totalTime(s), dc\n";
    for (const auto& [name, record] : recordDic)
        table += base::Format("{0},{1},{2},{3}\n", name, record.openCount, base::TruncToInt(record.totalTime),
                              record.dc);
    return table;
}

}  // namespace QelEngine::WebGL
