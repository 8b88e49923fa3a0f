/*
 * Keeps one record for each asset, by bundle and then by asset name, so that equal names in two
 * bundles stay apart. A load creates the record and describes the asset once; uses and unloads
 * look it up and change nothing where there is none. WriteTable turns the records into CSV rows,
 * unloaded assets included.
 */
#include "diagnostics/profiles/WebGLAssetProfile.h"

#include "base/Format.h"
#include "core/QELTime.h"
#include "diagnostics/profiles/AssetTexts.h"

namespace QelEngine::WebGL {

void WebGLAssetProfile::ReceiveHooks() {
    Receive<&WebGLAssetProfile::OnLoadAsset>(AssetHooks::OnLoadAsset);
    Receive<&WebGLAssetProfile::OnUseAsset>(AssetHooks::OnUseAsset);
    Receive<&WebGLAssetProfile::OnUnloadAsset>(AssetHooks::OnUnloadAsset);
}

// Textures get a format, meshes a triangle count, and both a size in kb: 1536 bytes become 1.5.
// Other kinds leave before the last line, so their mem stays "-" too.
void WebGLAssetProfile::Describe(AssetItem& item, const engine::Ref<engine::Object>& asset, int32_t mem) {
    if (const auto texture = engine::Cast<engine::Texture>(asset))
        item.format = NameOf(texture->format);
    else if (const auto mesh = engine::Cast<engine::Mesh>(asset))
        item.triangle = std::to_string(TriangleCount(*mesh));
    else
        return;
    item.mem = base::FixedDecimals(float(mem) / 1024, 1);
}

void WebGLAssetProfile::OnLoadAsset(std::string_view bundleName, std::string_view assetName,
                                    const engine::Ref<engine::Object>& asset, int32_t mem) {
    AssetItem& item = abAssetsDic[std::string(bundleName)][std::string(assetName)];
    // Before Load, while a new record's loadCount is still 0.
    if (item.loadCount == 0) Describe(item, asset, mem);
    item.Load(QELTime::GetFrameTime());
}

WebGLAssetProfile::AssetItem* WebGLAssetProfile::Find(std::string_view bundleName,
                                                      std::string_view assetName) {
    // Not with operator[], which would add a record, and so a row, for an asset whose load was
    // never seen.
    auto* assets = abAssetsDic.Find(std::string(bundleName));
    return assets ? assets->Find(std::string(assetName)) : nullptr;
}

void WebGLAssetProfile::OnUseAsset(std::string_view bundleName, std::string_view assetName) {
    if (AssetItem* item = Find(bundleName, assetName)) ++item->useCount;
}

void WebGLAssetProfile::OnUnloadAsset(std::string_view bundleName, std::string_view assetName) {
    if (AssetItem* item = Find(bundleName, assetName)) item->stay.End(QELTime::GetFrameTime());
}

std::string WebGLAssetProfile::WriteTable() {
    const float now = QELTime::GetFrameTime();
    std::string table =
        "Name, AssetBundle, Mem(kb), Format, Triangle, LoadCount, ExistTime(s), UseCount, Active\n";
    for (auto& [bundleName, assets] : abAssetsDic)
        for (const auto& [name, item] : assets)
            table += base::Format("{0}, {1}, {2}, {3}, {4}, {5}, {6:0.0}, {7}, {8}\n", name, bundleName,
                                  item.mem, item.format, item.triangle, item.loadCount, item.MeanStay(now),
                                  item.useCount, item.stay.IsOpen());
    return table;
}

}  // namespace QelEngine::WebGL
