// Collects the vertices and triangles of one graphic; mesh effects change them before its mesh is filled.
#pragma once

#include <span>

#include "ui/graphics/UIMesh.h"

class VertexBuilder {
public:
    void Clear();
    int32_t CurrentVertCount() const { return int32_t(vertices.size()); }

    // Four corners and the two triangles between them.
    using Quad = UIVertex[4];
    using Corners = std::span<UIVertex, 4>;
    void AddUIVertexQuad(const Quad& corners) { AddUIVertexQuadPosColorUV0(corners); }
    void AddUIVertexQuadPosColorUV0(const Quad& corners);
    void AddUIVertexQuadPosColorUV01(const Quad& corners);
    // Its corners are there to be written, up to the next call.
    Corners AddUIVertexQuadPosColorUV0();
    Corners AddUIVertexQuadPosColorUV01();

    // Three vertices a triangle, in drawing order.
    void GetUIVertexStream(std::vector<UIVertex>& stream) const;
    void AddUIVertexTriangleStream(const std::vector<UIVertex>& stream);

    UIVertex& Vertex(int32_t index) { return vertices.at(size_t(index)); }

    void FillMesh(UIMesh& mesh) const;  // throws for 65,000 vertices and more

private:
    Corners AddQuad();

    std::vector<UIVertex> vertices;
    std::vector<int32_t> triangles;
    size_t countWithUV1 = 0;
};
