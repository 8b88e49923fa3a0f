/*
 * Follows one scene at a time from load to load and sums up its visits in a row for each scene
 * name. The start of a load closes the visit before it and makes a fresh item; the end of the load
 * stamps the entry time and lets Update and the render hook add their samples. A visit thus
 * reaches the table only when the next load starts.
 */
#include "diagnostics/profiles/WebGLSceneProfile.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Numbers.h"
#include "core/QELTime.h"
#include "engine/Engine.h"

namespace QelEngine::WebGL {

void WebGLSceneProfile::ReceiveHooks() {
    Receive<&WebGLSceneProfile::OnLoadSceneBegin>(SceneHooks::OnLoadSceneBegin);
    Receive<&WebGLSceneProfile::OnLoadSceneEnd>(SceneHooks::OnLoadSceneEnd);
    Receive<&WebGLSceneProfile::RecordGLRenderInfo>(SceneHooks::RecordGLRenderInfo);
}

void WebGLSceneProfile::Figure::Add(int32_t value) {
    // Zeros stay out of the average as well: 0, 10 and 20 give a sum of 30 and a count of 2, so 15
    // and not 10.
    if (value < 1) return;
    sum += value;
    ++count;
    max = std::max(max, value);
}

void WebGLSceneProfile::Update() {
    if (IsVisiting()) sceneItem->frames.Add(engine::Current().time.delta);
}

void WebGLSceneProfile::RecordGLRenderInfo(int32_t dc, int32_t triangle) {
    if (!IsVisiting()) return;
    sceneItem->dc.Add(dc);
    sceneItem->triangle.Add(triangle);
}

void WebGLSceneProfile::OnLoadSceneBegin(std::string_view sceneName) {
    // Has to come first, since the next line replaces the item that this reads.
    TryRecordScene();
    sceneItem = std::make_unique<SceneItem>(SceneItem{.name = std::string(sceneName)});
}

void WebGLSceneProfile::OnLoadSceneEnd(std::string_view) {
    if (!sceneItem) return;
    sceneItem->isLoading = false;
    sceneItem->enterTime = QELTime::GetFrameTime();
}

void WebGLSceneProfile::TryRecordScene() {
    if (!sceneItem) return;
    const SceneItem& visit = *sceneItem;
    RecordItem& record = recordDic[visit.name];
    ++record.enterCount;
    record.playTotalTime += QELTime::GetFrameTime() - visit.enterTime;
    // Keeps the highest value of the visits: averages of 40 and then 55 leave 55, not their mean.
    auto raise = [](auto& best, auto value) { best = std::max(best, value); };
    raise(record.avgFps, visit.frames.AverageFps());
    raise(record.lowFps, visit.frames.LowFps());
    raise(record.avgDC, visit.dc.Average());
    raise(record.maxDC, visit.dc.max);
    raise(record.avgTriangle, visit.triangle.Average());
    raise(record.maxTriangle, visit.triangle.max);
}

std::string WebGLSceneProfile::WriteTable() {
    std::string table =
        "name, enterCount, totalTime(s), fps, 1%low, avgDC, maxDC, avgTriangle(k), maxTriangle(k)\n";
    // Time and triangles are cut, not rounded: 1999 triangles are written as 1.
    for (const auto& [name, record] : recordDic)
        table +=
            base::Format("{0},{1},{2},{3:0.0},{4:0.0},{5},{6},{7},{8}\n", name, record.enterCount,
                         base::TruncToInt(record.playTotalTime), record.avgFps, record.lowFps, record.avgDC,
                         record.maxDC, record.avgTriangle / 1000, record.maxTriangle / 1000);
    return table;
}

}  // namespace QelEngine::WebGL
