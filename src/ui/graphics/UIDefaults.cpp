/*
 * Keeps one shared set of default materials and a canvas template in static state. A material is
 * made the first time its kind is asked for, then shared until Clear.
 */
#include "ui/graphics/UIDefaults.h"

#include <array>

namespace {
struct State {
    std::array<engine::Ref<engine::Material>, UIDefaults::Count> materials;
    engine::Ref<engine::SceneObject> canvasTemplate;
};
State state;
}  // namespace

engine::Ref<engine::Material> UIDefaults::Material(Kind kind) {
    // Indexed by Kind, so the order must follow the enum; Count has no name here.
    static constexpr const char* Names[] = {"Default UI Material", "Default White UI Material",
                                            "Default White UI Font Material",
                                            "Default White UI Mask Material"};
    auto& material = state.materials[kind];
    if (!material) material = engine::CreateAsset<engine::Material>(Names[kind]);
    return material;
}

engine::Ref<engine::SceneObject> UIDefaults::CanvasTemplate() { return state.canvasTemplate; }
void UIDefaults::SetCanvasTemplate(const engine::Ref<engine::SceneObject>& canvas) {
    state.canvasTemplate = canvas;
}

// The state is already empty when the old references go at the end of this line.
void UIDefaults::Clear() { auto old = std::exchange(state, {}); }
