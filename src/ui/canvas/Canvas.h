// Draws the graphics of its object and below, in the tree's order, as one layer of the picture.
#pragma once

#include "engine/CanvasLayer.h"

class Graphic;

enum class RenderMode : int32_t { ScreenSpaceOverlay, ScreenSpaceCamera, WorldSpace };

class Canvas final : public engine::Component {
    TYPED(Canvas, engine::Component, "Engine.UI.Canvas")

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
    void OnDisable() override;
    void OnTransformParentChanged() override { Resort(); }

    static engine::Ref<Canvas> Above(
        const engine::SceneObject& object);                // the nearest enabled one, its own first
    static const std::vector<engine::Ref<Canvas>>& All();  // the enabled ones

    // The object stands on an enabled canvas of its own that has an order of its own.
    static bool IsApart(const engine::SceneObject& object);
    // Rectangle masks above don't reach what stands there.
    static bool EndsClipping(const engine::SceneObject& object);

    bool IsRootCanvas() const { return !Outer(); }
    engine::Ref<Canvas> Outer() const;  // that it hangs in
    engine::Ref<Canvas> RootCanvas();

    const engine::Ref<engine::Camera>& WorldCamera() const { return worldCamera; }
    void SetWorldCamera(const engine::Ref<engine::Camera>& value);
    bool OverrideSorting() const { return overrideSorting; }
    void SetOverrideSorting(bool value);
    void SetClippedFromOutside(bool value);  // by rectangle masks above, though it has an order of its own
    int32_t SortingOrder() const { return sortingOrder; }  // as it was set
    void SetSortingOrder(int32_t value);
    int32_t DrawnOrder() const;  // of a canvas without one of its own: that of the one it hangs in
    RenderMode Mode() const { return renderMode; }
    void SetMode(RenderMode value);
    float ScaleFactor() const { return scaleFactor; }  // pixels a unit; a root canvas's holds for all below
    void SetScaleFactor(float value);
    // How far it is from a place in there to the nearest whole pixel of the screen; nothing if neither this
    // nor a canvas around it is pixel-perfect.
    engine::Vector2 ToWholePixel(const engine::Transform& in, engine::Vector2 at);

    // The active ones that it draws, in the tree's order; those of canvases below are not among them.
    const std::vector<engine::Ref<Graphic>>& Graphics();
    void GraphicsChanged() { areGraphicsStale = true; }
    void DrawsChanged() { areDrawsStale = true; }  // they draw something else

    static void FitAll();          // root canvases that follow their camera or the screen
    static void PutIntoPicture();  // what all canvases draw, as far as it changed

private:
    struct Fit {
        engine::Vector3 position, scale;
        engine::Quaternion rotation;
        engine::Vector2 size;
        bool operator==(const Fit&) const = default;
    };
    static void Resort();
    void FitToScreen();
    void Collect(const engine::SceneObject& at);
    void UpdateDraws();

    engine::Ref<engine::Camera> worldCamera;
    RenderMode renderMode = RenderMode::WorldSpace;
    float planeDistance = 100;  // before its camera
    bool overrideSorting = false, clippedFromOutside = false;
    int32_t sortingOrder = 0;
    float scaleFactor = 1;
    bool pixelPerfect = false;
    Fit fit;  // when it was last fitted

    std::vector<engine::Ref<Graphic>> graphics;
    std::vector<size_t> ends;  // for each of them, the first one that doesn't hang below it
    std::vector<engine::CanvasDraw> draws;
    uint32_t knownOrder = 0;  // of the engine's rectangles
    bool areGraphicsStale = true, areDrawsStale = true;
};
