// Names an asset by its archive and its name in there.
#pragma once

#include <cstdint>
#include <string>

#include "base/Typed.h"
#include "engine/FieldVisitor.h"

namespace Kestrel {

struct AssetID {
    static constexpr base::TypeInfo Info{"Kestrel.AssetID"};
    static const AssetID Empty;

    AssetID() = default;
    AssetID(std::string bundle, std::string asset)
        : bundleName(std::move(bundle)), assetName(std::move(asset)) {}

    bool IsEmpty() const { return bundleName.empty() || assetName.empty(); }
    std::string ToString() const { return bundleName + ": " + assetName; }
    bool Equals(const AssetID& other) const {
        return bundleName == other.bundleName && assetName == other.assetName;
    }
    int32_t GetHashCode() const;
    AssetID LowerCase() const;  // as the release names its archives and assets
    void Fields(engine::FieldVisitor& v);

    std::string bundleName, assetName;
    std::string assetGUID;  // authored, carried along
};

}  // namespace Kestrel
