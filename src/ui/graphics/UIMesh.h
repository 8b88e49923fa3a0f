// What the UI's shaders read of a vertex, and the meshes that graphics keep, in pools.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/Color32.h"

using engine::Color32, engine::ToByte, engine::ToColor32;

struct UIVertex {
    engine::Vector3 position;
    Color32 color;
    engine::Vector4 uv0, uv1;
    bool operator==(const UIVertex&) const = default;
};

struct UIMesh {
    std::vector<UIVertex> vertices;
    std::vector<int32_t> triangles;
    bool hasUV1 = false;
};

enum class UIMeshKind { General, Text, Skeleton, Count };

class UIMeshPool {
public:
    static UIMeshPool& Of(UIMeshKind kind);

    std::shared_ptr<UIMesh> Get();               // empty
    void Release(std::shared_ptr<UIMesh> mesh);  // kept while fewer than `maxCount` are
    size_t Count() const { return meshes.size(); }

    size_t maxCount = 1024;

private:
    std::vector<std::shared_ptr<UIMesh>> meshes;
};
