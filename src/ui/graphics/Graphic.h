// Base of everything that the UI draws: builds its mesh and material when they changed, and hands them to its
// canvas.
#pragma once

#include <functional>
#include <unordered_set>

#include "engine/CanvasLayer.h"
#include "ui/graphics/CanvasRenderer.h"
#include "ui/graphics/Modifiers.h"
#include "ui/layout/LayoutMgr.h"

class Canvas;
class QelGraphic;
class UIData;

class Graphic : public engine::Component, public ILayoutMarker, public engine::CanvasDrawable {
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
    void OnCanvasGroupChanged() override;
    engine::Component& AsComponent() override { return *this; }
    std::string Description() const override { return Name(); }
    size_t VertexCount() const override { return renderer.Mesh() ? renderer.Mesh()->vertices.size() : 0; }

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
    void SetIsForceRenderingOff(bool isOff);
    bool IsForceRenderingOff() const {
        return renderer.Has(CanvasRenderer::RenderingReason::ForceRenderingOff);
    }

    // Drawn by a companion on a canvas of its own order, in place of the one that it stands on. Takes effect
    // when it is enabled next; switched off, at once.
    void ChangeUseOverrideCanvas(bool use);
    engine::Ref<Graphic> GetOverrideGraphic();  // the companion, else itself
    engine::Ref<Canvas> OverrideCanvas();       // for its order; made when it is first asked for
    static void ClearOverrideCanvases();        // before the engine ends

    // On top of its colour; 0 is drawn while it is force-hidden.
    void SetCanvasRendereAlpha(float alpha);
    float CanvasRendereAlpha() const { return IsForceRenderingOff() ? 0 : canvasRendererAlpha; }
    void UpdateCanvasRendereAlpha();
    void SetCanvasRendererColor(const engine::Color& value);
    virtual void OnVertColorChange() {}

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
    // These have got other textures, which masks and modifiers copy for what they draw.
    static void OnMaterialsChanged(const std::unordered_set<engine::Ref<engine::Material>>& changed);

    virtual void OnPopulateMesh(VertexBuilder& builder);  // a rectangle in its colour
    // Whether a ray that meets its rectangle there is to stop at it.
    virtual bool Raycast(engine::Vector2 screenPoint, const engine::Ref<engine::Camera>& camera);

    // From its renderer.
    void OnShown();   // nothing keeps it from being drawn any more
    void OnRedraw();  // what it hands to the canvas is another

    CanvasRenderer renderer;

protected:
    void SetSize(float width, float height);  // whatever its parent's is
    // Corners from the lower left one on, clockwise.
    static void AddRect(VertexBuilder& builder, const engine::Rect& at, const engine::Rect& uv, Color32 tint);
    static constexpr int32_t Bit(GraphicDirtyType kind) { return 1 << int(kind); }

    // Takes over what the template's table has for it; before its first use, and once.
    void TryReadData();
    virtual void ReadData(UIData& table);

    virtual bool IsNeedRecalcMesh() const;  // else the mesh that it has still serves
    virtual void UpdateGeometry();
    virtual void UpdateMaterial();
    // Whose components modify what it draws.
    virtual const engine::SceneObject& ModifiedBy() const { return Owner(); }
    // The last of the modifiers.
    virtual engine::Ref<engine::Material> ApplyMasking(const engine::Ref<engine::Material>& base) {
        return base;
    }

    int32_t m_VertexDirtyFlag = 0, m_MaterialDirtyFlag = 0;
    bool m_SkipLayoutUpdate = false, m_SkipMaterialUpdate = false;  // the next marking of it
    bool m_MeshCalced = false;
    int32_t colorIndex = 0;  // in the template's table
    float canvasRendererAlpha = 1;
    UIMeshKind meshKind = UIMeshKind::General;

private:
    void MarkChanged();
    void ReisterGraphicRebuild();
    void BuildMesh();
    void TakeCompanion();
    void ReleaseCompanion();

    engine::Color color;
    engine::Ref<engine::Material> material;
    bool raycastTarget = true;
    TableShare share;
    bool m_SkipSetAllDirtyInEnable = false;
    engine::Ref<Canvas> canvas;
    std::shared_ptr<UIMesh> workerMesh;
    bool useOverrideCanvas = false;
    int32_t overrideCanvasOrder = 0;
    engine::Ref<QelGraphic> qelGraphic;  // the companion
    engine::Rect builtFor;               // the rectangle that the mesh fits
};
