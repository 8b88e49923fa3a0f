// The one JSON form of object trees and data assets.
//
//   tree:  {"name", "active", "layer", "components": [{"type", fields…}], "children": [tree…]}
//   asset: {"type", "name", fields…}
//
// A reference is a path from the tree's root ("" is the root itself, "A/B[1]#2" the third component of the
// second B; a "\" stands before "/", "[", "#" and "\" in a name), or {"archive": "…", "asset": "…"};
// without "archive" it names a packaged resource. A data asset that nobody else uses can stand in its place.
#pragma once

#include <functional>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <vector>

#include "engine/Asset.h"
#include "engine/SceneObject.h"

namespace engine {

using AssetResolver = std::function<Ref<Object>(const std::string& archive, const std::string& asset)>;

Ref<Object> ResolvePackaged(const std::string& archive, const std::string& asset);  // no archives

// All of them throw std::runtime_error, with the place, on data that doesn't fit.
Ref<SceneObject> ReadTree(const nlohmann::json& data, const AssetResolver& resolve, bool asTemplate);
// {"objects": [tree…]}: all trees wake together.
std::vector<Ref<SceneObject>> ReadScene(const nlohmann::json& data, const AssetResolver& resolve);
// Sets again those references of a tree, or asset, read from `data` whose objects are gone; also in the
// assets that it still refers to.
void RestoreReferences(Object& from, const nlohmann::json& data, const AssetResolver& resolve);
nlohmann::json WriteTree(const SceneObject& root);  // without children tagged "EditorOnly"
Ref<Asset> ReadAsset(const nlohmann::json& data, const AssetResolver& resolve);
nlohmann::json WriteAsset(const Asset& asset);
Ref<Asset> CloneAsset(const Asset& original);  // what it refers to is shared

// The instance ids of all assets that it refers to by authored fields, directly or through others.
std::vector<int32_t> ReferredAssets(Object& from);

// A copy of a template or of a living tree, named "<name>(Clone)"; references inside it point into the copy.
Ref<SceneObject> Instantiate(const Ref<SceneObject>& original, const Ref<SceneObject>& parent = nullptr);
// The copy of a template that is a whole scene: a root that keeps its name.
Ref<SceneObject> InstantiateScene(const Ref<SceneObject>& original);

}  // namespace engine
