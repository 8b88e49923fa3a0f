#include "core/AssetID.h"

namespace Kestrel {

const AssetID AssetID::Empty;

static uint32_t HashText(const std::string& text) {  // FNV-1a
    uint32_t hash = 2166136261u;
    for (unsigned char byte : text) hash = (hash ^ byte) * 16777619u;
    return hash;
}

int32_t AssetID::GetHashCode() const { return int32_t(HashText(bundleName) * 397u ^ HashText(assetName)); }

void AssetID::Fields(engine::FieldVisitor& v) {
    v("bundleName", bundleName);
    v("assetName", assetName);
    v("assetGUID", assetGUID);
}

}  // namespace Kestrel
