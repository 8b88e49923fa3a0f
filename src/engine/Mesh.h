// The shape of something drawn, as far as nothing is drawn on a real screen.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/Asset.h"

namespace engine {

class Mesh final : public Asset {
    TYPED(Mesh, Asset, "Engine.Mesh")

    void Fields(FieldVisitor& v) override;

    int32_t vertexCount = 0;
    int32_t attributeCount = 0;        // of each vertex
    std::vector<int32_t> indexCounts;  // of each sub-mesh
};

}  // namespace engine
