// Draws each frame of the client; black while the engine core doesn't run.
#pragma once

#include "engine/Graphics.h"

namespace QelEngine {

class TarnRenderPipeline final : public engine::RenderPipeline {
public:
    void Render() override;
    static void ClearColor();  // the screen to opaque black
};

}  // namespace QelEngine
