// What a graphic hands to its canvas to be drawn, and the reasons that keep it from it.
#pragma once

#include <optional>
#include <vector>

#include "engine/Material.h"
#include "engine/Texture.h"
#include "ui/graphics/UIMesh.h"

class Graphic;

class CanvasRenderer {
public:
    enum class RenderingReason { None, Disable, Maskable, ForceRenderingOff };

    explicit CanvasRenderer(Graphic& graphic) : owner(graphic) {}
    ~CanvasRenderer();
    CanvasRenderer(const CanvasRenderer&) = delete;

    // Nothing is drawn while any reason is set. What changed meanwhile is built when the last one goes.
    void SetCull(bool isCull, RenderingReason reason);
    bool IsCulled() const { return reasons != 0; }
    bool Has(RenderingReason reason) const { return reasons >> int(reason) & 1; }

    void SetMesh(std::shared_ptr<const UIMesh> value);
    const std::shared_ptr<const UIMesh>& Mesh() const { return mesh; }
    void SetMaterials(std::vector<engine::Ref<engine::Material>> value);
    const std::vector<engine::Ref<engine::Material>>& Materials() const { return materials; }
    // Drawn once more with it after all that hangs below: a mask undoes what it has set.
    void SetPopMaterial(const engine::Ref<engine::Material>& value);
    const engine::Ref<engine::Material>& PopMaterial() const { return popMaterial; }
    void SetTexture(const engine::Ref<engine::Texture>& value);
    const engine::Ref<engine::Texture>& Texture() const { return texture; }
    void SetColor(const engine::Color& value);  // on top of the vertices' own
    const engine::Color& Color() const { return color; }
    void EnableRectClipping(const engine::Rect& inRootCanvas);
    void DisableRectClipping();
    const std::optional<engine::Rect>& ClipRect() const { return clipRect; }
    void Clear();  // mesh, materials and texture

private:
    void Changed();

    Graphic& owner;
    uint32_t reasons = 0;
    bool isCounted = false;
    std::shared_ptr<const UIMesh> mesh;
    std::vector<engine::Ref<engine::Material>> materials;
    engine::Ref<engine::Material> popMaterial;
    engine::Ref<engine::Texture> texture;
    engine::Color color;
    std::optional<engine::Rect> clipRect;
};
