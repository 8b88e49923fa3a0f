// The area that an effect spreads over: the graphic's rectangle, or what its vertices cover.
#pragma once

#include <algorithm>
#include <span>

#include "base/Numbers.h"
#include "ui/graphics/Graphic.h"

struct StreamArea {
    static StreamArea OfRect(const MeshEffect& effect) {
        const auto graphic = effect.GetGraphic();
        return {graphic ? graphic->GetPixelAdjustedRect() : engine::Rect{}};
    }
    static StreamArea OfVertices(std::span<const UIVertex> vertices) {
        if (vertices.empty()) return {};
        engine::Vector3 low = vertices.front().position, high = low;
        for (const UIVertex& vertex : vertices) {
            low = {std::min(low.x, vertex.position.x), std::min(low.y, vertex.position.y), 0};
            high = {std::max(high.x, vertex.position.x), std::max(high.y, vertex.position.y), 0};
        }
        return {{low.x, low.y, high.x - low.x, high.y - low.y}};
    }

    // From (0, 0) at the upper left corner to (1, 1) at the lower right one.
    engine::Vector2 PlaceOf(engine::Vector3 position) const {
        return {base::SafeRatio(position.x - rect.x, rect.width),
                base::SafeRatio(rect.y + rect.height - position.y, rect.height)};
    }

    engine::Rect rect;
};
