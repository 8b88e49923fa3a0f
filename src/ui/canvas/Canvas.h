// Draws the graphics of its object and below, in the tree's order, as one layer of the picture.
#pragma once

#include "engine/Camera.h"
#include "engine/Component.h"

class Graphic;

enum class RenderMode : int32_t { ScreenSpaceOverlay, ScreenSpaceCamera, WorldSpace };

class Canvas final : public engine::Component {
    TYPED(Canvas, engine::Component, "Engine.UI.Canvas")

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
    void OnDisable() override;
    void OnTransformParentChanged() override;

    static engine::Ref<Canvas> Above(
        const engine::SceneObject& object);                // the nearest enabled one, its own first
    static const std::vector<engine::Ref<Canvas>>& All();  // the enabled ones

    bool IsRootCanvas() const { return !Outer(); }
    engine::Ref<Canvas> Outer() const;  // that it hangs in
    engine::Ref<Canvas> RootCanvas();

    const engine::Ref<engine::Camera>& WorldCamera() const { return worldCamera; }
    void SetWorldCamera(const engine::Ref<engine::Camera>& value);
    bool OverrideSorting() const { return overrideSorting; }
    void SetOverrideSorting(bool value);
    int32_t SortingOrder() const { return sortingOrder; }  // as it was set
    void SetSortingOrder(int32_t value);
    RenderMode Mode() const { return renderMode; }
    void SetMode(RenderMode value);

    // The active ones that it draws, in the tree's order; those of canvases below are not among them.
    const std::vector<engine::Ref<Graphic>>& Graphics();
    void GraphicsChanged() { areGraphicsStale = true; }
    void DrawsChanged() { areDrawsStale = true; }  // they draw something else

private:
    void Collect(const engine::SceneObject& at);

    engine::Ref<engine::Camera> worldCamera;
    RenderMode renderMode = RenderMode::ScreenSpaceCamera;
    bool overrideSorting = false;
    int32_t sortingOrder = 0;
    std::vector<engine::Ref<Graphic>> graphics;
    uint32_t knownOrder = 0;  // of the engine's rectangles
    bool areGraphicsStale = true, areDrawsStale = true;
};
