/*
 * Places canvases on the screen and turns their graphics into lists of draws. Changes mostly just
 * mark things as stale: areLayersStale covers the order of all canvases, while each canvas has
 * flags for its graphics and its draws. PutIntoPicture then rebuilds the layers if needed and has
 * every enabled canvas refresh its draws. A change in the engine's rectOrder makes both layers and
 * graphics stale. FitAll is a separate step that sizes the root canvases to the screen or to their
 * camera.
 */
#include "ui/canvas/Canvas.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "engine/Visuals.h"
#include "ui/canvas/CanvasGroup.h"
#include "ui/canvas/CanvasScaler.h"
#include "ui/graphics/Graphic.h"

using engine::Ref;

// The enabled canvases, in the order they were enabled and not the order they are drawn in.
static std::vector<Ref<Canvas>> all;
static bool areLayersStale = true;

void Canvas::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("worldCamera", worldCamera);
    v("renderMode", renderMode);
    v("planeDistance", planeDistance);
    v("overrideSorting", overrideSorting);
    v("sortingOrder", sortingOrder);
    v("pixelPerfect", pixelPerfect);
}

void Canvas::OnEnable() {
    all.push_back(this);
    Resort();
    engine::Current().Tell(Owner(), engine::Callback::CanvasChanged);
}
void Canvas::OnDisable() {
    std::erase(all, Ref<Canvas>(this));
    // The layer holds a plain pointer to this canvas's draws. It has to go now, because the canvas
    // may be destroyed before the layers are built again.
    std::erase_if(engine::Current().visuals.canvases,
                  [&](const auto& layer) { return layer.draws == &draws; });
    Resort();
    engine::Current().Tell(Owner(), engine::Callback::CanvasChanged);
}

const std::vector<Ref<Canvas>>& Canvas::All() { return all; }

Ref<Canvas> Canvas::Above(const engine::SceneObject& object) {
    // The search begins with the object itself, and a canvas that is disabled is passed over.
    for (const engine::SceneObject* at = &object; at; at = at->Parent())
        if (auto canvas = at->Get<Canvas>(); canvas && canvas->IsActiveAndEnabled()) return canvas;
    return nullptr;
}
bool Canvas::IsApart(const engine::SceneObject& object) {
    auto canvas = object.Get<Canvas>();
    return canvas && canvas->IsActiveAndEnabled() && canvas->overrideSorting;
}
bool Canvas::EndsClipping(const engine::SceneObject& object) {
    // IsApart comes first, as it proves that there is a canvas to read from.
    return IsApart(object) && !object.Get<Canvas>()->clippedFromOutside;
}
// Starts at the parent, since Above would otherwise find this canvas itself.
Ref<Canvas> Canvas::Outer() const { return Owner().Parent() ? Above(*Owner().Parent()) : nullptr; }
Ref<Canvas> Canvas::RootCanvas() {
    Ref<Canvas> root = this;
    while (auto outer = root->Outer()) root = outer;
    return root;
}
int32_t Canvas::DrawnOrder() const {
    // A canvas that doesn't override takes the order of the one around it: with 5 inside a canvas
    // of 2 it is drawn at 2, and with overrideSorting at 5.
    const Ref<Canvas> outer = overrideSorting ? nullptr : Outer();
    return outer ? outer->DrawnOrder() : sortingOrder;
}

void Canvas::SetWorldCamera(const Ref<engine::Camera>& value) {
    worldCamera = value;
    // The layers keep a copy of the camera, so they have to be built again.
    Resort();
}
void Canvas::SetOverrideSorting(bool value) {
    if (std::exchange(overrideSorting, value) == value) return;
    Resort();
    engine::Current().Tell(Owner(), engine::Callback::CanvasChanged);  // it ends the masks above, or no more
}
void Canvas::SetClippedFromOutside(bool value) {
    if (std::exchange(clippedFromOutside, value) == value) return;
    engine::Current().Tell(Owner(), engine::Callback::CanvasChanged);
}
void Canvas::SetSortingOrder(int32_t value) {
    sortingOrder = value;
    Resort();
}
void Canvas::SetScaleFactor(float value) {
    // Written this way round to catch NaN along with zero and negative values; FitToScreen and
    // ToWholePixel divide by the factor.
    if (!(value > 0)) value = 1;
    if (std::exchange(scaleFactor, value) == value) return;
    engine::Current().Tell(Owner(), engine::Callback::CanvasChanged);  // texts are laid out for it
}
void Canvas::SetMode(RenderMode value) {
    renderMode = value;
    Resort();
}

// ---- its place ----------------------------------------------------------------------------------

void Canvas::FitAll() {
    // Walks a copy, because fitting sends messages whose receivers may enable or disable a canvas
    // and so change the list.
    for (const Ref<Canvas>& canvas : std::vector(all))
        if (canvas && canvas->renderMode != RenderMode::WorldSpace && canvas->IsRootCanvas())
            engine::Guarded([&] { canvas->FitToScreen(); });
}

void Canvas::FitToScreen() {
    engine::RectTransform* place = Transform().AsRect();
    if (!place) return;
    const engine::Device& device = engine::Current().device;
    // Without a camera this mode is handled like an overlay over the whole screen.
    const engine::Camera* camera = renderMode == RenderMode::ScreenSpaceCamera ? worldCamera.Get() : nullptr;
    const engine::Rect pixels =
        camera ? camera->PixelRect()
               : engine::Rect{0, 0, float(device.screenWidth), float(device.screenHeight)};
    // With no pixels the last fit stays, which also avoids a division by zero below.
    if (!(pixels.width > 0 && pixels.height > 0)) return;
    // Has to come before the fit is worked out, since both size and scale depend on the factor.
    if (const auto scaler = Get<CanvasScaler>(); scaler && scaler->IsActiveAndEnabled())
        SetScaleFactor(scaler->ScaleFactorOn({pixels.width, pixels.height}));

    // At 1920 by 1080 with a factor of 2 the canvas is 960 by 540 units at scale 2, centred on
    // (960, 540), and so covers the same pixels.
    Fit now{.position = {pixels.width / 2, pixels.height / 2, 0},
            .scale = engine::Vector3{1, 1, 1} * scaleFactor,
            .size = engine::Vector2{pixels.width, pixels.height} * (1 / scaleFactor)};
    if (camera) {
        const engine::Transform& eye = camera->Transform();
        // The height the camera sees at planeDistance. Dividing by 360 both halves the angle and
        // turns degrees into radians: 60 degrees at a distance of 100 gives about 115.5.
        const float height =
            camera->orthographic
                ? 2 * camera->orthographicSize
                : 2 * planeDistance * std::tan(camera->fieldOfView * std::numbers::pi_v<float> / 360);
        now.position = eye.Position() + eye.Forward() * planeDistance;
        now.rotation = eye.Rotation();
        // From pixels to world units: 115.5 over 1080 pixels is about 0.107 for each pixel.
        now.scale = now.scale * (height / pixels.height);
    }
    // Compares with the last fit and not with the transform, so an unchanged screen costs no
    // updates, and a change made to the transform elsewhere stays until the fit differs.
    if (fit == now) return;
    fit = now;
    // With both anchors at one point the size delta is the whole size, and with the pivot in the
    // middle the position is the centre.
    place->SetAnchorMin({0.5f, 0.5f});
    place->SetAnchorMax({0.5f, 0.5f});
    place->SetPivot({0.5f, 0.5f});
    place->SetSizeDelta(now.size);
    place->SetPosition(now.position);
    place->SetRotation(now.rotation);
    place->SetWorldScale(now.scale);
}

engine::Vector2 Canvas::ToWholePixel(const engine::Transform& in, engine::Vector2 at) {
    bool isAsked = false;
    Ref<Canvas> root;
    // A single canvas on the way up that asks for whole pixels is enough. The loop ends with root
    // at the outermost one, whose grid counts.
    for (Ref<Canvas> around = this; around; around = around->Outer()) {
        isAsked |= around->pixelPerfect;
        root = around;
    }
    const engine::RectTransform* screen = root->Transform().AsRect();
    if (!isAsked || root->renderMode == RenderMode::WorldSpace || !screen) return {};
    constexpr float Noise = 0.01f;  // of the way through the matrices
    // The size of one pixel in units of the root canvas.
    const float unit = 1 / root->scaleFactor;
    const engine::Vector3 from = screen->InverseTransformPoint(in.TransformPoint({at.x, at.y, 0}));
    // Counted in pixels from the corner of the canvas. With a factor of 2, a point 10.3 units in
    // is at 20.6 pixels; it moves 0.4 to pixel 21, which is 0.2 units.
    const float x = (from.x - screen->Rect().x) / unit, y = (from.y - screen->Rect().y) / unit;
    const float right = std::nearbyint(x) - x, up = std::nearbyint(y) - y;
    // A point that is on a pixel but for rounding stays where it is, so it doesn't tremble.
    if (std::hypot(right, up) < Noise) return {};
    // Goes back through both transforms, because the caller needs the offset in the space of "in".
    const engine::Vector3 to =
        in.InverseTransformPoint(screen->TransformPoint({from.x + right * unit, from.y + up * unit, from.z}));
    // What opens from almost nothing would stand far off at its full size.
    const engine::Vector2 offset{to.x - at.x, to.y - at.y};
    // With a unit of 0.5 the limit is 1. At a scale of 0.1, half a pixel would already be an
    // offset of 2.5, so none is given.
    return std::hypot(offset.x, offset.y) <= 2 * unit ? offset : engine::Vector2{};
}

// ---- what it draws ------------------------------------------------------------------------------

const std::vector<Ref<Graphic>>& Canvas::Graphics() {
    const uint32_t order = engine::Current().rectOrder;
    // A single | makes both exchanges run. With || a stale flag would leave knownOrder behind, and
    // the next call would collect everything again.
    if (std::exchange(areGraphicsStale, false) | (std::exchange(knownOrder, order) != order)) {
        graphics.clear();
        ends.clear();
        Collect(Owner());
        areDrawsStale = true;
    }
    return graphics;
}
void Canvas::Collect(const engine::SceneObject& at) {
    if (!at.IsActive()) return;
    // An inner canvas that is enabled collects its own graphics, so the walk stops there. The
    // owner is exempt, or the walk would end at once.
    if (&at != &Owner())
        if (auto inner = at.Get<Canvas>(); inner && inner->IsActiveAndEnabled()) return;
    const size_t first = graphics.size();
    for (engine::Component* component : at.Components())
        if (auto* graphic = engine::ComponentAs<Graphic>(component); graphic && graphic->IsActiveAndEnabled())
            graphics.push_back(graphic);
    const size_t last = graphics.size();
    // Makes room for this object's graphics before the children append theirs, so that ends keeps
    // the same indexes as graphics.
    ends.resize(last);
    for (const engine::SceneObject* child : at.Children()) Collect(*child);
    // For each graphic, ends holds the index just past the last one below it. A graphic at 0 with
    // two children at 1 and 2 gets 3.
    std::fill(ends.begin() + int64_t(first), ends.begin() + int64_t(last), graphics.size());
}

void Canvas::UpdateDraws() {
    // Comes first, because collecting the graphics anew is what may mark the draws as stale.
    Graphics();
    if (!std::exchange(areDrawsStale, false)) return;
    draws.clear();
    struct Pop {
        size_t at;
        engine::CanvasDraw draw;
    };
    std::vector<Pop> pops;  // of the masks around the present graphic
    // Puts out the closing draws of the masks that end at or before this index, the innermost
    // first, as they lie on a stack.
    auto popUntil = [&](size_t at) {
        for (; !pops.empty() && pops.back().at <= at; pops.pop_back()) draws.push_back(pops.back().draw);
    };
    const engine::SceneObject* faded = nullptr;  // whose groups were asked last
    float groupAlpha = 1;
    for (size_t i = 0; i < graphics.size(); ++i) {
        // Runs before the tests below, so a mask is closed on time even if the present graphic is
        // skipped.
        popUntil(i);
        Graphic* graphic = graphics[i].Get();
        if (!graphic || graphic->renderer.IsCulled()) continue;
        const CanvasRenderer& renderer = graphic->renderer;
        // Neighbours with the same parent and no group of their own share one group alpha, so it
        // is asked once for a run of them. A graphic with its own group leaves null here, which
        // makes the next one ask again.
        const engine::SceneObject* under =
            graphic->Owner().Get<CanvasGroup>() ? nullptr : graphic->Owner().Parent();
        if (!under || under != faded) groupAlpha = CanvasGroup::On(graphic->Owner()).alpha;
        faded = under;
        engine::CanvasDraw draw{.drawable = graphic,
                                .texture = renderer.Texture(),
                                .clip = renderer.ClipRect(),
                                .alpha = renderer.Color().a * groupAlpha};
        // Skips the closing draw along with the others: a mask that was not drawn must not be
        // undone. NaN fails the test too.
        if (!(draw.alpha > 0)) continue;
        for (const auto& material : renderer.Materials()) {
            draw.material = material;
            draws.push_back(draw);
        }
        if (!renderer.PopMaterial()) continue;
        draw.material = renderer.PopMaterial();
        // Held back until everything under the mask is drawn; with ends[i] at 3 it comes just
        // before graphic 3.
        pops.push_back({ends[i], draw});
    }
    // Closes the masks that reach to the end of the list.
    popUntil(graphics.size());
}

// ---- all layers ---------------------------------------------------------------------------------

void Canvas::Resort() { areLayersStale = true; }

// The way down from the root, a sibling's index a step.
static std::vector<size_t> WayTo(const engine::SceneObject& object) {
    // Vectors compare step by step, so these ways sort as the tree is walked: {0, 1} before its
    // child {0, 1, 0}, and that before {0, 2}.
    std::vector<size_t> way;
    for (const engine::SceneObject* at = &object; at; at = at->Parent()) way.push_back(at->SiblingIndex());
    std::reverse(way.begin(), way.end());
    return way;
}

void Canvas::PutIntoPicture() {
    engine::Engine& engine = engine::Current();
    static uint32_t knownOrder = 0;
    // Here too both exchanges have to run, hence the single |.
    if (std::exchange(areLayersStale, false) |
        (std::exchange(knownOrder, engine.rectOrder) != engine.rectOrder)) {
        std::vector<std::pair<std::vector<size_t>, Canvas*>> sorted;
        for (const Ref<Canvas>& canvas : all) sorted.emplace_back(WayTo(canvas->Owner()), canvas.Get());
        // Sorts by the way; the pointer would decide only between equal ways.
        std::sort(sorted.begin(), sorted.end());
        engine.visuals.canvases.clear();
        for (const auto& [way, canvas] : sorted)
            engine.visuals.canvases.push_back(
                {canvas->RootCanvas()->worldCamera, canvas->DrawnOrder(), &canvas->draws});
    }
    // Runs even if the layers are unchanged. They point at each canvas's draws, so refilling those
    // needs no new layers.
    for (const Ref<Canvas>& canvas : all) canvas->UpdateDraws();
}
