/*
 * Gathers quads and triangle streams in one vertex list and one index list, then copies both into
 * a mesh. Alongside it counts the vertices added with a second UV set, which decides the mesh's
 * hasUV1.
 */
#include "ui/graphics/VertexBuilder.h"

#include <algorithm>
#include <stdexcept>

void VertexBuilder::Clear() {
    vertices.clear();
    triangles.clear();
    countWithUV1 = 0;
}

VertexBuilder::Corners VertexBuilder::AddQuad() {
    const int32_t first = CurrentVertCount();
    // The second quad of a builder starts at vertex 4 and so adds 4, 5, 6, 6, 7, 4.
    for (const int32_t corner : {0, 1, 2, 2, 3, 0}) triangles.push_back(first + corner);
    vertices.resize(vertices.size() + 4);
    return Corners(vertices.end() - 4, vertices.end());
}
VertexBuilder::Corners VertexBuilder::AddUIVertexQuadPosColorUV0() { return AddQuad(); }
VertexBuilder::Corners VertexBuilder::AddUIVertexQuadPosColorUV01() {
    countWithUV1 += 4;
    return AddQuad();
}
void VertexBuilder::AddUIVertexQuadPosColorUV0(const Quad& corners) {
    const Corners added = AddQuad();
    std::ranges::copy(corners, added.begin());
    // These corners are not counted as having uv1, so whatever the caller left there is dropped.
    for (UIVertex& corner : added) corner.uv1 = {};
}
void VertexBuilder::AddUIVertexQuadPosColorUV01(const Quad& corners) {
    std::ranges::copy(corners, AddUIVertexQuadPosColorUV01().begin());
}

void VertexBuilder::GetUIVertexStream(std::vector<UIVertex>& stream) const {
    stream.clear();
    stream.reserve(triangles.size());
    // Shared corners are written out, so a quad of 4 vertices becomes 6 in the stream.
    for (int32_t index : triangles) stream.push_back(vertices.at(size_t(index)));
}
void VertexBuilder::AddUIVertexTriangleStream(const std::vector<UIVertex>& stream) {
    // The stream is appended; to replace the content, Clear must come first.
    int32_t next = CurrentVertCount();
    vertices.insert(vertices.end(), stream.begin(), stream.end());
    countWithUV1 += stream.size();
    for (size_t i = 0; i < stream.size(); ++i) triangles.push_back(next++);
}

void VertexBuilder::FillMesh(UIMesh& mesh) const {
    mesh.vertices.clear();
    mesh.triangles.clear();
    // A mesh that is refused has been emptied already; 64,999 vertices still pass.
    if (vertices.size() >= 65000) throw std::invalid_argument("Mesh can not have more than 65000 vertices");
    mesh.vertices = vertices;
    mesh.triangles = triangles;
    mesh.hasUV1 = !vertices.empty() && countWithUV1 == vertices.size();
}
