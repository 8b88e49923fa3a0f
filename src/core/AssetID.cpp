/*
 * Hashes, lowercases and lists the fields of an asset's name.
 */
#include "core/AssetID.h"

#include <algorithm>
#include <cctype>

namespace Kestrel {

const AssetID AssetID::Empty;

static uint32_t HashText(const std::string& text) {  // FNV-1a
    uint32_t hash = 2166136261u;
    for (unsigned char byte : text) hash = (hash ^ byte) * 16777619u;
    return hash;
}

// Leaves out assetGUID, as Equals does, so equal names get equal hashes. The factor makes the
// order of the two names matter.
int32_t AssetID::GetHashCode() const { return int32_t(HashText(bundleName) * 397u ^ HashText(assetName)); }

AssetID AssetID::LowerCase() const {
    // Starting from a copy carries assetGUID along unchanged.
    AssetID lower = *this;
    for (std::string* name : {&lower.bundleName, &lower.assetName})
        std::ranges::transform(*name, name->begin(), [](unsigned char c) { return char(std::tolower(c)); });
    return lower;
}

void AssetID::Fields(engine::FieldVisitor& v) {
    v("bundleName", bundleName);
    v("assetName", assetName);
    v("assetGUID", assetGUID);
}

}  // namespace Kestrel
