/*
 * Passes the mesh to Modify as a list of triangles and builds it anew from that list when Modify
 * returns true.
 */
#include "ui/graphics/StreamEffect.h"

void StreamEffect::ModifyMesh(VertexBuilder& builder) {
    if (!IsActiveAndEnabled() || builder.CurrentVertCount() == 0) return;
    std::vector<UIVertex> verts = UIVertexListPool::Get();
    builder.GetUIVertexStream(verts);
    if (Modify(verts)) {
        builder.Clear();
        builder.AddUIVertexTriangleStream(verts);
    }
    UIVertexListPool::Release(std::move(verts));
}
