/*
 * Walks the scene tree to set layers and find transforms, and computes the centre of a rectangle.
 */
#include "core/Extensions.h"

#include <algorithm>

using engine::Ref;
using engine::SceneObject;
using engine::Transform;

namespace Kestrel {

void SceneObjectExtensions::SetLayerRecursively(SceneObject& sceneObject, int32_t layer) {
    sceneObject.layer = layer;
    for (SceneObject* child : sceneObject.Children()) SetLayerRecursively(*child, layer);
}

engine::Vector3 RectTransformExtensions::Center(const engine::RectTransform& rect) {
    const auto corners = rect.WorldCorners();
    // This midpoint is the centre only while corners 0 and 2 lie opposite each other.
    return (corners[0] + corners[2]) * 0.5f;
}

Ref<Transform> TransformExtensions::FindHard(Transform& transform, std::string_view path) {
    if (path.empty()) return &transform;
    SceneObject* at = &transform.Owner();
    // The bound includes the end, so "a/" also looks for a child with an empty name below "a".
    for (size_t begin = 0; begin <= path.size();) {
        const size_t end = std::min(path.find('/', begin), path.size());
        const auto& children = at->Children();
        // Takes the first child of that name and never tries a namesake if the rest of the path
        // fails there.
        auto child = std::find_if(children.begin(), children.end(), [&](const SceneObject* candidate) {
            return candidate->Name() == path.substr(begin, end - begin);
        });
        if (child == children.end()) return nullptr;
        at = *child;
        begin = end + 1;
    }
    return &at->Transform();
}

Ref<Transform> TransformExtensions::FindAny(Transform& transform,
                                            std::initializer_list<std::string_view> names) {
    // The names are alternatives: position in the tree decides which match wins, not their order
    // in the list.
    if (std::find(names.begin(), names.end(), transform.Name()) != names.end()) return &transform;
    for (SceneObject* child : transform.Owner().Children())
        if (auto found = FindAny(child->Transform(), names)) return found;
    return nullptr;
}

}  // namespace Kestrel
