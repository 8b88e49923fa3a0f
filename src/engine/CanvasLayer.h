// What the screens put into the picture: a layer a canvas, sorted by its order among all that cameras draw.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/Camera.h"
#include "engine/Material.h"

namespace engine {

class CanvasDrawable {
public:
    virtual ~CanvasDrawable() = default;
    virtual std::string Description() const = 0;  // for the trace
    virtual size_t VertexCount() const = 0;
};

struct CanvasDraw {
    Ref<CanvasDrawable> drawable;
    Ref<Material> material;
    Ref<Texture> texture;      // none: white
    std::optional<Rect> clip;  // in the root canvas's space
    float alpha = 1;
};

struct CanvasLayer {
    Ref<Camera> camera;
    int32_t order = 0;
    const std::vector<CanvasDraw>* draws;  // of the canvas, while it is enabled
};

}  // namespace engine
