/*
 * Holds what one graphic gives its canvas to draw, and reports to that graphic when it changes.
 * The setters compare first, so setting the same value again costs no redraw. Reports go through
 * Changed to the graphic's OnRedraw, which passes them to the canvas.
 */
#include "ui/graphics/CanvasRenderer.h"

#include "base/Format.h"
#include "engine/Log.h"
#include "ui/graphics/Graphic.h"

static constexpr int ExpectedCount = 10000;
static int count = 0;  // renderers that ever had a reason and are still there

CanvasRenderer::~CanvasRenderer() { count -= isCounted; }

void CanvasRenderer::SetCull(bool isCull, RenderingReason reason) {
    if (!std::exchange(isCounted, true) && ++count == ExpectedCount + 1) {
        static bool isLogged = false;
        if (!std::exchange(isLogged, true))
            engine::LogError(base::Format(
                "[RendererVisibles] SetForceRenderingOff, 数量超过预期值10000，可能已经泄漏！{0}", count));
    }
    // Disable is bit 2 and ForceRenderingOff bit 8. With both set the mask is 10; taking Disable
    // away leaves 8, still culled, so nobody is told. Only a step between zero and non-zero
    // counts.
    const uint32_t before = reasons, bit = 1u << int(reason);
    reasons = isCull ? before | bit : before & ~bit;
    if (!before == !reasons) return;
    Changed();
    if (!reasons) owner.OnShown();
}

void CanvasRenderer::SetMesh(std::shared_ptr<const UIMesh> value) {
    if (mesh == value) return;  // filled anew; how much it holds is asked when it is drawn
    mesh = std::move(value);
    Changed();
}
void CanvasRenderer::SetMaterials(std::vector<engine::Ref<engine::Material>> value) {
    if (materials == value) return;
    materials = std::move(value);
    Changed();
}
void CanvasRenderer::SetPopMaterial(const engine::Ref<engine::Material>& value) {
    if (popMaterial == value) return;
    popMaterial = value;
    Changed();
}
void CanvasRenderer::SetTexture(const engine::Ref<engine::Texture>& value) {
    if (texture == value) return;
    texture = value;
    Changed();
}
void CanvasRenderer::SetColor(const engine::Color& value) {
    if (color == value) return;
    color = value;
    Changed();
}
void CanvasRenderer::EnableRectClipping(const engine::Rect& inRootCanvas) {
    if (clipRect == inRootCanvas) return;
    clipRect = inRootCanvas;
    Changed();
}
void CanvasRenderer::DisableRectClipping() {
    if (!clipRect) return;
    clipRect.reset();
    Changed();
}
// Colour, clip rectangle and culling reasons stay as they are.
void CanvasRenderer::Clear() {
    mesh = nullptr;
    materials.clear();
    popMaterial = nullptr;
    texture = nullptr;
    Changed();
}

void CanvasRenderer::Changed() { owner.OnRedraw(); }
