// Base of the effects that rewrite a graphic's triangles one after the other, three vertices each.
#pragma once

#include "ui/graphics/Modifiers.h"

// One spare list serves all effects in turn.
class UIVertexListPool {
public:
    static std::vector<UIVertex> Get() { return std::exchange(list, {}); }  // holds what it held last
    static void Release(std::vector<UIVertex> used) {
        if (list.capacity() == 0) list = std::move(used);
    }

private:
    static inline std::vector<UIVertex> list;
};

// What `change` makes of the vertices from `first` up to `last` is drawn, and they themselves on top of it,
// at the end.
template <class Change>
void AppendCopyPass(std::vector<UIVertex>& stream, size_t first, size_t last, Change change) {
    stream.reserve(stream.size() + last - first);
    for (size_t i = first; i < last; ++i) {
        stream.push_back(stream[i]);
        change(stream[i]);
    }
}
inline uint8_t MulAlpha(uint8_t a, uint8_t b) { return uint8_t(a * b / 255); }
inline void Tint(UIVertex& vertex, Color32 color, bool useGraphicAlpha) {
    if (useGraphicAlpha) color.a = MulAlpha(color.a, vertex.color.a);
    vertex.color = color;
}

class StreamEffect : public MeshEffect {
public:
    void ModifyMesh(VertexBuilder& builder) override;
    // False leaves the mesh as it was.
    virtual bool Modify(std::vector<UIVertex>& verts) = 0;
};
