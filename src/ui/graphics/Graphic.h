// Base of everything that the UI draws: builds its mesh and material when they changed, and hands them to its
// canvas.
#pragma once

#include <functional>

#include "engine/Camera.h"
#include "ui/graphics/CanvasRenderer.h"
#include "ui/graphics/Modifiers.h"
#include "ui/layout/LayoutMgr.h"

class Canvas;
class UIData;

class Graphic : public engine::Component, public ILayoutMarker {
    TYPED(Graphic, engine::Component, "Engine.UI.Graphic")

    // What has changed; bits of the two dirty masks.
    enum class GraphicDirtyType {
        unknow = 1,
        active,
        rectTransformDimensions,
        color,
        meshModifie,
        maskStencil,
        imageType,
        preserveAspect,
        sprite,
        fontData,
        text
    };

    Graphic() : renderer(*this) {}
    ~Graphic() override;

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;
    void OnRectTransformDimensionsChange() override;
    void OnTransformParentChanged() override;
    void OnCanvasHierarchyChanged() override;
    engine::Component& AsComponent() override { return *this; }

    const engine::Color& Color();
    void SetColor(const engine::Color& value);
    bool IsRaycastTarget() const { return raycastTarget; }
    void SetRaycastTarget(bool value) { raycastTarget = value; }
    const engine::Ref<engine::Material>& Material() const { return material; }  // null: the default one
    void SetMaterial(const engine::Ref<engine::Material>& value);
    virtual engine::Ref<engine::Material> DefaultMaterial() const;
    engine::Ref<engine::Material> MaterialForRendering();                   // after all modifiers
    virtual engine::Ref<engine::Texture> MainTexture() { return nullptr; }  // null: white
    engine::Ref<Canvas> GetCanvas();                                        // the nearest enabled one above
    engine::Rect GetPixelAdjustedRect() const;  // its own rectangle; empty without one

    // Not drawn, though it is enabled: while what it shows is still loading.
    virtual void SetIsForceRenderingOff(bool isOff);
    bool IsForceRenderingOff() const {
        return renderer.Has(CanvasRenderer::RenderingReason::ForceRenderingOff);
    }

    void SetAllDirty() { SetAllDirty(GraphicDirtyType::unknow); }
    virtual void SetAllDirty(GraphicDirtyType kind);
    virtual void SetLayoutDirty();
    void SetVerticesDirty() { SetVerticesDirty(GraphicDirtyType::unknow); }
    virtual void SetVerticesDirty(GraphicDirtyType kind);
    void SetMaterialDirty() { SetMaterialDirty(GraphicDirtyType::unknow); }
    virtual void SetMaterialDirty(GraphicDirtyType kind);
    bool IsDirty() const { return m_VertexDirtyFlag || m_MaterialDirtyFlag; }
    std::function<void()> onDirtyVertices, onDirtyMaterial;

    void Rebuild();            // what is dirty, unless it isn't drawn
    static void RebuildAll();  // those that wait for it

    virtual void OnPopulateMesh(VertexBuilder& builder);  // a rectangle in its colour
    // Whether a ray that meets its rectangle there is to stop at it.
    virtual bool Raycast(engine::Vector2 screenPoint, const engine::Ref<engine::Camera>& camera);

    // From its renderer.
    void OnShown();   // nothing keeps it from being drawn any more
    void OnRedraw();  // what it hands to the canvas is another

    CanvasRenderer renderer;

protected:
    void SetSize(float width, float height);  // whatever its parent's is
    static constexpr int32_t Bit(GraphicDirtyType kind) { return 1 << int(kind); }

    // Takes over what the template's table has for it; before its first use, and once.
    void TryReadData();
    virtual void ReadData(UIData& table);

    virtual bool IsNeedRecalcMesh() const;  // else the mesh that it has still serves
    virtual void UpdateGeometry();
    virtual void UpdateMaterial();
    // The last of the modifiers.
    virtual engine::Ref<engine::Material> ApplyMasking(const engine::Ref<engine::Material>& base) {
        return base;
    }

    int32_t m_VertexDirtyFlag = 0, m_MaterialDirtyFlag = 0;
    bool m_SkipLayoutUpdate = false, m_SkipMaterialUpdate = false;  // the next marking of it
    bool m_MeshCalced = false;
    int32_t colorIndex = 0;  // in the template's table
    UIMeshKind meshKind = UIMeshKind::General;

private:
    void ReisterGraphicRebuild();
    void BuildMesh();

    engine::Color color;
    engine::Ref<engine::Material> material;
    bool raycastTarget = true;
    engine::Ref<UIData> uiData;
    bool m_datareaded = false;
    bool m_SkipSetAllDirtyInEnable = false;
    engine::Ref<Canvas> canvas;
    std::shared_ptr<UIMesh> workerMesh;
    engine::Rect builtFor;  // the rectangle that the mesh fits
};
