/*
 * Holds a mesh's geometry and keeps its counts, bounds and triangle tree in step with it. Code
 * that edits the arrays must call Upload afterwards, as Clear does; it drops the tree, recounts
 * and sets the bounds, and the current visuals are told if the box changed.
 */
#include "engine/Mesh.h"

#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "engine/TriangleTree.h"
#include "engine/Visuals.h"

namespace engine {

void Mesh::Fields(FieldVisitor& v) {
    v("vertexCount", vertexCount);
    v("attributeCount", attributeCount);
    v("indexCounts", indexCounts);
    v("bounds", bounds);
    v("vertices", vertices);
    v("normals", normals);
    v("tangents", tangents);
    v("uv", uv);
    v("uv2", uv2);
    v("colors", colors);
    v("triangles", triangles);
    v("lines", lines);
}

void Mesh::SetBounds(const Bounds& value) {
    if (bounds == value) return;
    bounds = value;
    Current().visuals.MeshChanged(*this);
}

void Mesh::Clear() {
    vertices.clear();
    normals.clear();
    tangents.clear();
    uv.clear();
    uv2.clear();
    colors.clear();
    triangles.clear();
    lines.clear();
    Upload();
}

const TriangleTree& Mesh::Triangles() {
    // The mesh lets go of this tree at the next Upload or Clear, so do not keep the reference
    // beyond that.
    if (!tree) tree = std::make_shared<TriangleTree>(vertices, triangles);
    return *tree;
}

void Mesh::Upload() {
    tree = nullptr;
    vertexCount = int32_t(vertices.size());
    // Positions count as 1, and each filled array adds one: normals and uv make 3.
    attributeCount = 1 + !normals.empty() + !tangents.empty() + !uv.empty() + !uv2.empty() + !colors.empty();
    indexCounts = {int32_t(triangles.size() + lines.size())};
    Bounds around;
    // Without this start, the default box would pull the origin into the bounds.
    if (!vertices.empty()) around.center = vertices.front();
    for (Vector3 vertex : vertices) around.Add({vertex, {}});
    SetBounds(around);
}

}  // namespace engine
