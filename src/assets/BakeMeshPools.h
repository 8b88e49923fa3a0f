// Still copies of moving figures, for the shadows they leave behind; used again for figures of the same size.
#pragma once

#include <cstdint>

#include "engine/Mesh.h"
#include "engine/Renderer.h"

namespace QelEngine::WebGL {

class BakeMeshPools {
public:
    static void Initialize();
    static void Update();
    static void OnGameStop();

    // The renderer's present pose; 0 and null for a renderer without a mesh.
    static int32_t GetBakeMesh(const engine::Ref<engine::SkinnedMeshRenderer>& renderer,
                               engine::Ref<engine::Mesh>& bakeMesh);
    static void ReleaseBakeMesh(int32_t bakeId);

    static int32_t GetMeshCount();
    static int64_t GetMeshSize();
};

}  // namespace QelEngine::WebGL
