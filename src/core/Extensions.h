// What the framework adds to arrays and to the engine's objects.
#pragma once

#include <concepts>
#include <random>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/Engine.h"

namespace Kestrel {

class ArrayExtensions {
public:
    // Each item changes places with any other: slightly biased, as the game's draws are balanced for.
    template <class T>
    static void Shuffle(std::vector<T>& array) {
        for (size_t i = 0; i < array.size(); ++i) {
            std::uniform_int_distribution<size_t> anywhere(0, array.size() - 1);
            std::swap(array[i], array[anywhere(engine::Current().random)]);
        }
    }
};

class SceneObjectExtensions {
public:
    static void SetLayerRecursively(engine::SceneObject& sceneObject, int32_t layer);
};

class RectTransformExtensions {
public:
    static float GetWorldCenterX(const engine::RectTransform& rect) { return Center(rect).x; }
    static float GetWorldCenterY(const engine::RectTransform& rect) { return Center(rect).y; }

private:
    static engine::Vector3 Center(const engine::RectTransform& rect);
};

class TransformExtensions {
public:
    // By a path of direct children, "a/b"; every separator counts. An empty path is the transform itself.
    static engine::Ref<engine::Transform> FindHard(engine::Transform& transform, std::string_view path);
    // The first with one of the names, depth first, itself first.
    template <std::convertible_to<std::string_view>... Names>
    static engine::Ref<engine::Transform> FindByName(engine::Transform& transform, const Names&... names) {
        return FindAny(transform, {names...});
    }

private:
    static engine::Ref<engine::Transform> FindAny(engine::Transform& transform,
                                                  std::initializer_list<std::string_view> names);
};

}  // namespace Kestrel
