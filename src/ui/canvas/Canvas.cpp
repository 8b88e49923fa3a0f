#include "ui/canvas/Canvas.h"

#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "ui/graphics/Graphic.h"

using engine::Ref;

static std::vector<Ref<Canvas>> all;

void Canvas::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("worldCamera", worldCamera);
    v("renderMode", renderMode);
    v("overrideSorting", overrideSorting);
    v("sortingOrder", sortingOrder);
}

void Canvas::OnEnable() {
    all.push_back(this);
    engine::Current().Tell(Owner(), engine::Callback::CanvasChanged);
}
void Canvas::OnDisable() {
    std::erase(all, Ref<Canvas>(this));
    engine::Current().Tell(Owner(), engine::Callback::CanvasChanged);
}
void Canvas::OnTransformParentChanged() { DrawsChanged(); }

const std::vector<Ref<Canvas>>& Canvas::All() { return all; }

Ref<Canvas> Canvas::Above(const engine::SceneObject& object) {
    for (const engine::SceneObject* at = &object; at; at = at->Parent())
        if (auto canvas = at->Get<Canvas>(); canvas && canvas->IsActiveAndEnabled()) return canvas;
    return nullptr;
}
Ref<Canvas> Canvas::Outer() const { return Owner().Parent() ? Above(*Owner().Parent()) : nullptr; }
Ref<Canvas> Canvas::RootCanvas() {
    Ref<Canvas> root = this;
    while (auto outer = root->Outer()) root = outer;
    return root;
}

void Canvas::SetWorldCamera(const Ref<engine::Camera>& value) {
    worldCamera = value;
    DrawsChanged();
}
void Canvas::SetOverrideSorting(bool value) {
    overrideSorting = value;
    DrawsChanged();
}
void Canvas::SetSortingOrder(int32_t value) {
    sortingOrder = value;
    DrawsChanged();
}
void Canvas::SetMode(RenderMode value) {
    renderMode = value;
    DrawsChanged();
}

const std::vector<Ref<Graphic>>& Canvas::Graphics() {
    const uint32_t order = engine::Current().rectOrder;
    if (std::exchange(areGraphicsStale, false) | (std::exchange(knownOrder, order) != order)) {
        graphics.clear();
        Collect(Owner());
        areDrawsStale = true;
    }
    return graphics;
}
void Canvas::Collect(const engine::SceneObject& at) {
    if (!at.IsActive()) return;
    if (&at != &Owner())
        if (auto inner = at.Get<Canvas>(); inner && inner->IsActiveAndEnabled()) return;
    for (engine::Component* component : at.Components())
        if (auto* graphic = engine::ComponentAs<Graphic>(component); graphic && graphic->IsActiveAndEnabled())
            graphics.push_back(graphic);
    for (const engine::SceneObject* child : at.Children()) Collect(*child);
}
