#include "ui/graphics/Graphic.h"

#include "engine/FieldVisitor.h"
#include "engine/SceneObject.h"
#include "ui/DirtySet.h"
#include "ui/UIStartup.h"
#include "ui/canvas/Canvas.h"
#include "ui/canvas/CanvasGroup.h"
#include "ui/events/ICanvasRaycastFilter.h"
#include "ui/graphics/UIData.h"
#include "ui/graphics/UIDefaults.h"

using engine::Ref;
using Reason = CanvasRenderer::RenderingReason;

static DirtySet<Graphic, 4> waiting;

Graphic::~Graphic() { UIMeshPool::Of(meshKind).Release(std::move(workerMesh)); }

void Graphic::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("material", material);
    v("color", color);
    v("raycastTarget", raycastTarget);
    v("uiData", uiData);
    v("colorIndex", colorIndex);
    v("m_datareaded", m_datareaded);  // a clone keeps what was set since
}

// ---- its life -----------------------------------------------------------------------------------

void Graphic::OnEnable() {
    TryReadData();
    OnCanvasHierarchyChanged();
    if (std::exchange(m_SkipSetAllDirtyInEnable, false) && UIStartup::s_IsAssetBunlde) {
        SetLayoutDirty();
        if (builtFor != GetPixelAdjustedRect()) SetVerticesDirty(GraphicDirtyType::rectTransformDimensions);
        renderer.SetCull(false, Reason::Disable);
    } else {
        renderer.SetCull(false, Reason::Disable);
        SetAllDirty(GraphicDirtyType::active);
    }
}

// The mesh stays for when it is enabled again.
void Graphic::OnDisable() {
    if (UIStartup::s_IsAssetBunlde) {
        m_SkipSetAllDirtyInEnable = true;
        renderer.SetCull(true, Reason::Disable);
    } else {
        renderer.Clear();
    }
    LayoutMgr::SetDirty(*this);
    if (canvas) canvas->GraphicsChanged();
}

void Graphic::OnDestroy() { renderer.Clear(); }

void Graphic::OnRectTransformDimensionsChange() {
    SetVerticesDirty(GraphicDirtyType::rectTransformDimensions);
    if (!LayoutMgr::isTellingSizes) SetLayoutDirty();
}
void Graphic::OnTransformParentChanged() {
    OnCanvasHierarchyChanged();
    if (IsActiveAndEnabled()) SetAllDirty();
}
void Graphic::OnCanvasHierarchyChanged() {
    if (canvas) canvas->GraphicsChanged();
    canvas = nullptr;
    if (IsActiveAndEnabled() && GetCanvas()) canvas->GraphicsChanged();
}

Ref<Canvas> Graphic::GetCanvas() {
    if (!canvas) canvas = Canvas::Above(Owner());
    return canvas;
}

void Graphic::TryReadData() {
    if (m_datareaded || !uiData || !UIStartup::s_IsAssetBunlde) return;
    m_datareaded = true;
    ReadData(*uiData);
}
void Graphic::ReadData(UIData& table) { color = table.GetColor(colorIndex); }

// ---- what it shows ------------------------------------------------------------------------------

const engine::Color& Graphic::Color() {
    TryReadData();
    return color;
}
void Graphic::SetColor(const engine::Color& value) {
    TryReadData();
    if (color == value) return;
    color = value;
    SetVerticesDirty(GraphicDirtyType::color);
}
void Graphic::SetMaterial(const Ref<engine::Material>& value) {
    if (material == value) return;
    material = value;
    SetMaterialDirty();
}
Ref<engine::Material> Graphic::DefaultMaterial() const { return UIDefaults::Material(UIDefaults::Default); }

Ref<engine::Material> Graphic::MaterialForRendering() {
    Ref<engine::Material> shown = material ? material : DefaultMaterial();
    for (engine::Component* beside : Owner().Components())
        if (auto* modifier = dynamic_cast<IMaterialModifier*>(beside))
            shown = modifier->GetModifiedMaterial(shown);
    return ApplyMasking(shown);
}

engine::Rect Graphic::GetPixelAdjustedRect() const {
    const engine::RectTransform* place = Transform().AsRect();
    return place ? place->Rect() : engine::Rect{};
}
void Graphic::SetSize(float width, float height) {
    engine::RectTransform* place = Transform().AsRect();
    if (!place) return;
    place->SetAnchorMax(place->AnchorMin());
    place->SetSizeDelta({width, height});
}

void Graphic::SetIsForceRenderingOff(bool isOff) { renderer.SetCull(isOff, Reason::ForceRenderingOff); }

void Graphic::OnShown() {
    if (IsDirty()) ReisterGraphicRebuild();
}
void Graphic::OnRedraw() {
    if (canvas) canvas->DrawsChanged();
}

// Masks above a canvas of its own order don't cut it off.
bool Graphic::Raycast(engine::Vector2 screenPoint, const Ref<engine::Camera>& camera) {
    if (!CanvasGroup::On(Owner()).blocksRaycasts) return false;
    for (const engine::SceneObject* at = &Owner(); at; at = at->Parent()) {
        bool isEnd = false;
        for (engine::Component* component : at->Components()) {
            if (!component->IsActiveAndEnabled()) continue;
            if (auto* filter = dynamic_cast<ICanvasRaycastFilter*>(component);
                filter && !filter->IsRaycastLocationValid(screenPoint, camera))
                return false;
            const auto* own = engine::ComponentAs<Canvas>(component);
            isEnd |= own && own->OverrideSorting();
        }
        if (isEnd) break;
    }
    return true;
}

// ---- marking and rebuilding ---------------------------------------------------------------------

void Graphic::SetAllDirty(GraphicDirtyType kind) {
    if (!std::exchange(m_SkipLayoutUpdate, false)) SetLayoutDirty();
    if (!std::exchange(m_SkipMaterialUpdate, false)) SetMaterialDirty(kind);
    SetVerticesDirty(kind);
}
void Graphic::SetLayoutDirty() {
    if (IsActiveAndEnabled()) LayoutMgr::SetDirty(*this);
}
void Graphic::SetVerticesDirty(GraphicDirtyType kind) {
    m_VertexDirtyFlag |= Bit(kind);
    ReisterGraphicRebuild();
    if (onDirtyVertices) onDirtyVertices();
}
void Graphic::SetMaterialDirty(GraphicDirtyType kind) {
    m_MaterialDirtyFlag |= Bit(kind);
    ReisterGraphicRebuild();
    if (onDirtyMaterial) onDirtyMaterial();
}
void Graphic::ReisterGraphicRebuild() {
    if (IsActiveAndEnabled()) waiting.Add(*this);
}

void Graphic::RebuildAll() {
    LayoutMgr::isRebuildingGraphics = true;
    waiting.Take([](Graphic& graphic) { graphic.Rebuild(); });
    LayoutMgr::isRebuildingGraphics = false;
}

// The marks go first: what can't be built isn't tried again until it changes.
void Graphic::Rebuild() {
    if (renderer.IsCulled() || !IsActiveAndEnabled()) return;
    if (m_VertexDirtyFlag) {
        const bool isNeeded = IsNeedRecalcMesh();
        m_VertexDirtyFlag = 0;
        if (isNeeded) m_MeshCalced = false;
        UpdateGeometry();
    }
    if (std::exchange(m_MaterialDirtyFlag, 0)) UpdateMaterial();
}

bool Graphic::IsNeedRecalcMesh() const {
    constexpr int32_t Changes = Bit(GraphicDirtyType::unknow) |
                                Bit(GraphicDirtyType::rectTransformDimensions) |
                                Bit(GraphicDirtyType::color) | Bit(GraphicDirtyType::meshModifie);
    return !m_MeshCalced || m_VertexDirtyFlag & Changes;
}

void Graphic::UpdateGeometry() {
    if (!m_MeshCalced) BuildMesh();
    renderer.SetMesh(workerMesh);
}

void Graphic::BuildMesh() {
    static VertexBuilder builder;
    TryReadData();
    builder.Clear();
    OnPopulateMesh(builder);
    for (engine::Component* beside : std::vector(Owner().Components()))
        if (auto* modifier = dynamic_cast<IMeshModifier*>(beside)) modifier->ModifyMesh(builder);
    if (!workerMesh) workerMesh = UIMeshPool::Of(meshKind).Get();
    m_MeshCalced = true;
    builtFor = GetPixelAdjustedRect();
    builder.FillMesh(*workerMesh);
}

void Graphic::UpdateMaterial() {
    renderer.SetMaterials({MaterialForRendering()});
    renderer.SetTexture(MainTexture());
}

void Graphic::OnPopulateMesh(VertexBuilder& builder) {
    const engine::Rect r = GetPixelAdjustedRect();
    const Color32 tint = ToColor32(color);
    const UIVertex corners[4] = {{{r.x, r.y, 0}, tint, {0, 0, 0, 0}, {}},
                                 {{r.x, r.y + r.height, 0}, tint, {0, 1, 0, 0}, {}},
                                 {{r.x + r.width, r.y + r.height, 0}, tint, {1, 1, 0, 0}, {}},
                                 {{r.x + r.width, r.y, 0}, tint, {1, 0, 0, 0}, {}}};
    builder.AddUIVertexQuad(corners);
}
