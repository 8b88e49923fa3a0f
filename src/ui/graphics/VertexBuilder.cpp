#include "ui/graphics/VertexBuilder.h"

#include <stdexcept>

void VertexBuilder::Clear() {
    vertices.clear();
    triangles.clear();
    countWithUV1 = 0;
}

void VertexBuilder::AddQuadTriangles() {
    const int32_t first = CurrentVertCount() - 4;
    triangles.insert(triangles.end(), {first, first + 1, first + 2, first + 2, first + 3, first});
}
void VertexBuilder::AddUIVertexQuadPosColorUV0(const Quad& corners) {
    vertices.insert(vertices.end(), corners, corners + 4);
    for (auto corner = vertices.end() - 4; corner != vertices.end(); ++corner) corner->uv1 = {};
    AddQuadTriangles();
}
void VertexBuilder::AddUIVertexQuadPosColorUV01(const Quad& corners) {
    vertices.insert(vertices.end(), corners, corners + 4);
    countWithUV1 += 4;
    AddQuadTriangles();
}

void VertexBuilder::GetUIVertexStream(std::vector<UIVertex>& stream) const {
    stream.clear();
    stream.reserve(triangles.size());
    for (int32_t index : triangles) stream.push_back(vertices.at(size_t(index)));
}
void VertexBuilder::AddUIVertexTriangleStream(const std::vector<UIVertex>& stream) {
    int32_t next = CurrentVertCount();
    vertices.insert(vertices.end(), stream.begin(), stream.end());
    countWithUV1 += stream.size();
    for (size_t i = 0; i < stream.size(); ++i) triangles.push_back(next++);
}

void VertexBuilder::FillMesh(UIMesh& mesh) const {
    mesh.vertices.clear();
    mesh.triangles.clear();
    if (vertices.size() >= 65000) throw std::invalid_argument("Mesh can not have more than 65000 vertices");
    mesh.vertices = vertices;
    mesh.triangles = triangles;
    mesh.hasUV1 = !vertices.empty() && countWithUV1 == vertices.size();
}
