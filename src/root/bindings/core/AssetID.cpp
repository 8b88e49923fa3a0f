/*
 * Exposes the pair of bundle name and asset name that identifies an asset, with comparison and
 * hashing.
 */
#include "core/AssetID.h"

#include "script/Binding.h"

using Kestrel::AssetID;

void BindAssetID(script::ClassTree& tree) {
    // __tostring is Lua's metamethod name, so tostring and print on an id run the same ToString as
    // an explicit call.
    tree.Class<AssetID>()
        .Fn<&AssetID::ToString>("ToString")
        .Fn<&AssetID::ToString>("__tostring")
        .Fn<&AssetID::Equals>("Equals")
        .Fn<&AssetID::GetHashCode>("GetHashCode")
        .Get<&AssetID::Empty>("Empty")
        .Var<&AssetID::bundleName>("BundleName")
        .Var<&AssetID::assetName>("AssetName")
        .Get<&AssetID::IsEmpty>("IsEmpty");
}
