// All that cameras can see, and the cameras and lights: boxes in the world, kept in step with their
// transforms.
#pragma once

#include <span>
#include <vector>

#include "engine/CanvasLayer.h"

namespace engine {

class Camera;
class Light;
class Mesh;
class Renderer;

class Visuals {
public:
    void Add(Renderer& renderer);
    void Remove(Renderer& renderer);
    void Moved(Renderer& renderer);
    void MeshChanged(const Mesh& mesh);

    void Refresh();  // the boxes of what moved
    std::span<const Bounds> Boxes() const { return boxes; }
    std::span<Renderer* const> Renderers() const { return renderers; }
    void Saw(Renderer& renderer) const;

    void BeginFrame() { ++frame; }
    int64_t Frame() const { return frame; }

    std::vector<Camera*> cameras;  // enabled, in this order
    std::vector<Light*> lights;
    std::vector<CanvasLayer> canvases;  // in the tree's order; the UI keeps them up to date

private:
    std::vector<Bounds> boxes;  // of `renderers`
    std::vector<Renderer*> renderers;
    std::vector<Renderer*> moved, restless;
    int64_t frame = 0;
};

}  // namespace engine
