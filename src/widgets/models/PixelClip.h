// Rectangle masks for what draws in the UI beside the graphics: its materials cut it off, in pixels.
#pragma once

#include <optional>

#include "engine/Material.h"
#include "engine/SceneObject.h"

namespace PixelClip {

// Left, bottom, right and top on the screen, of a rectangle in the space of the root canvas that the object
// hangs in. Nothing while no camera shows that.
std::optional<engine::Vector4> ToPixels(const engine::SceneObject& object, const engine::Rect& inRootCanvas);

// In place of all other effects of the material.
void Apply(const engine::Ref<engine::Material>& material, const engine::Vector4& pixels);
void Remove(const engine::Ref<engine::Material>& material);

}  // namespace PixelClip
