/*
 * Keeps renderers and their world boxes in two parallel arrays, with each renderer's slot as its
 * index in both. Add and Moved only queue a renderer; its box is out of date until Refresh works
 * through the queue.
 */
#include "engine/Visuals.h"

#include "engine/Renderer.h"
#include "engine/SceneObject.h"

namespace engine {

void Visuals::Add(Renderer& renderer) {
    renderer.slot = int32_t(renderers.size());
    renderers.push_back(&renderer);
    boxes.emplace_back();
    renderer.isMoved = false;
    Moved(renderer);
}

void Visuals::Remove(Renderer& renderer) {
    if (renderer.slot < 0) return;
    size_t slot = size_t(std::exchange(renderer.slot, -1));
    // The last renderer fills the gap, so the order isn't kept. When the removed one is itself the
    // last, its slot must stay -1.
    renderers[slot] = renderers.back();
    boxes[slot] = boxes.back();
    if (renderers[slot] != &renderer) renderers[slot]->slot = int32_t(slot);
    renderers.pop_back();
    boxes.pop_back();
    if (renderer.isMoved) std::erase(moved, &renderer);
    if (renderer.Transform().watcher == &renderer) renderer.Transform().watcher = nullptr;
}

void Visuals::Moved(Renderer& renderer) {
    if (renderer.slot < 0 || std::exchange(renderer.isMoved, true)) return;
    moved.push_back(&renderer);
}

void Visuals::MeshChanged(const Mesh& mesh) {
    for (Renderer* renderer : renderers)
        if (renderer->DrawnMesh().Get() == &mesh) Moved(*renderer);
}

void Visuals::Refresh() {
    restless.clear();
    for (Renderer* renderer : moved) {
        Transform& place = renderer->Transform();
        boxes[size_t(renderer->slot)] = renderer->WorldBounds();
        if (!place.watcher) place.watcher = renderer;
        // Nobody tells of a place that isn't kept, nor a second renderer of one object.
        const bool isTold = place.IsWorldKept() && place.watcher == renderer;
        // One that nobody reports stays marked and queued, so its box is computed again at every
        // Refresh.
        renderer->isMoved = !isTold;
        if (!isTold) restless.push_back(renderer);
    }
    moved.swap(restless);
}

void Visuals::Saw(Renderer& renderer) const { renderer.lastSeen = frame; }

}  // namespace engine
