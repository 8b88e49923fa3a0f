// The walk grids of all scenes, as the initial configuration brings them.
#pragma once

#include <cstdint>
#include <span>

#include "base/ByteReader.h"

namespace QelEngine::WebGL {

class RSceneLogicDatas {
public:
    static bool ReadDataInBuffer(base::ByteReader section);

    // The scene with the largest grid, and the most cells that any scene lets one walk on; zeros before any
    // scene is known. A later configuration only raises them.
    static void GetMaxSizeSceneInfo(int32_t& sceneId, int32_t& width, int32_t& height,
                                    int32_t& valuedCellCount);

    // Writes a scene's cells from the first block on. False, with the reason logged, when the scene is
    // unknown or not of this size; blocks may then hold a part of them.
    static bool TryGetBlocks(int32_t sceneId, int32_t width, int32_t height, int32_t valuedCellCount,
                             std::span<uint8_t> blocks);
};

}  // namespace QelEngine::WebGL
