// The shape of something drawn.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/Asset.h"
#include "engine/Matrix.h"

namespace engine {

class TriangleTree;

class Mesh final : public Asset {
    TYPED(Mesh, Asset, "Engine.Mesh")

    void Fields(FieldVisitor& v) override;

    const Bounds& GetBounds() const { return bounds; }
    void SetBounds(const Bounds& value);  // whoever draws it is told
    void Clear();
    const TriangleTree& Triangles();  // for rays; made when first asked for, and again after Upload
    void Upload();  // after a change of the geometry: counts, and bounds around all vertices

    int32_t vertexCount = 0;
    int32_t attributeCount = 0;        // of each vertex
    std::vector<int32_t> indexCounts;  // of each sub-mesh

    // Geometry, as far as somebody on this side needs it.
    std::vector<Vector3> vertices;
    std::vector<Vector3> normals;
    std::vector<Vector4> tangents;
    std::vector<Vector2> uv, uv2;
    std::vector<Color> colors;
    std::vector<int32_t> triangles;
    std::vector<int32_t> lines;  // from corner to corner, two by two

private:
    Bounds bounds;
    std::shared_ptr<const TriangleTree> tree;
};

}  // namespace engine
