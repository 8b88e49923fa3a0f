/*
 * Keeps one record for each bundle name, fed by three hooks, and prints them as CSV. Only the
 * caching of a bundle creates a record; uses and unloads of a name without one are dropped.
 */
#include "diagnostics/profiles/WebGLABProfile.h"

#include "base/Format.h"
#include "core/QELTime.h"
#include "engine/Engine.h"

namespace QelEngine::WebGL {

void WebGLABProfile::ReceiveHooks() {
    Receive<&WebGLABProfile::OnCacheAssetBundle>(ABHooks::OnCacheAssetBundle);
    Receive<&WebGLABProfile::OnUseBundle>(ABHooks::OnUseBundle);
    Receive<&WebGLABProfile::OnUnloadAssetBundle>(ABHooks::OnUnloadAssetBundle);
}

void WebGLABProfile::OnCacheAssetBundle(std::string_view bundleName, int32_t size) {
    ABItem& item = abDic[std::string(bundleName)];
    // Has to come before Load, while a new record's loadCount is still 0. Later loads leave the
    // size alone.
    if (item.loadCount == 0) item.size = size;
    item.Load(QELTime::GetFrameTime());
}

void WebGLABProfile::OnUseBundle(std::string_view bundleName) {
    if (ABItem* item = abDic.Find(std::string(bundleName))) ++item->useCount;
}

void WebGLABProfile::OnUnloadAssetBundle(std::string_view bundleName) {
    if (ABItem* item = abDic.Find(std::string(bundleName))) item->stay.End(QELTime::GetFrameTime());
}

std::string WebGLABProfile::WriteTable() {
    const float now = engine::Current().time.Realtime();
    std::string table = "Name, LoadCount, UseCount, Mem(kb), ExistTime(s), Active\n";
    // One row for each bundle, also for those already unloaded. 1536 bytes are printed as 1.5.
    for (const auto& [name, item] : abDic)
        table += base::Format("{0}, {1}, {2}, {3:0.0}, {4:0.0}, {5}\n", name, item.loadCount, item.useCount,
                              float(item.size) / 1024, item.MeanStay(now), item.stay.IsOpen());
    return table;
}

}  // namespace QelEngine::WebGL
