/*
 * Keeps the mesh and material of a UI graphic up to date and gives them to its renderer. Setters
 * and engine callbacks mark bits in two dirty masks and queue the graphic; RebuildAll later works
 * through the queue, and Rebuild makes what the marks ask for. A culled graphic keeps its marks
 * until its renderer reports through OnShown that nothing hides it. The canvas above is cached,
 * and told when its graphics or what they draw change. With an override canvas, a companion on a
 * canvas of the wanted order draws instead, and this one builds an empty mesh.
 */
#include "ui/graphics/Graphic.h"

#include <unordered_map>

#include "base/Format.h"
#include "engine/AuthoredData.h"
#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "engine/Log.h"
#include "ui/DirtySet.h"
#include "ui/UIStartup.h"
#include "ui/canvas/Canvas.h"
#include "ui/canvas/CanvasGroup.h"
#include "ui/events/ICanvasRaycastFilter.h"
#include "ui/graphics/QelGraphic.h"
#include "ui/graphics/UIData.h"
#include "ui/graphics/UIDefaults.h"

using engine::Ref;
using Reason = CanvasRenderer::RenderingReason;

static DirtySet<Graphic, 4> waiting;

// Returned to the pool that BuildMesh took it from, so meshKind must not change once a mesh is
// built.
Graphic::~Graphic() { UIMeshPool::Of(meshKind).Release(std::move(workerMesh)); }

void Graphic::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("material", material);
    v("color", color);
    v("raycastTarget", raycastTarget);
    share.Fields(v);
    v("colorIndex", colorIndex);
    v("useOverrideCanvas", useOverrideCanvas);
    v("overrideCanvasOrder", overrideCanvasOrder);
}

// ---- its life -----------------------------------------------------------------------------------

void Graphic::OnEnable() {
    TryReadData();
    OnCanvasHierarchyChanged();
    // After a disable that kept mesh and materials, the layout alone is marked here. Whatever
    // changed meanwhile has left its marks, and SetCull queues those through OnShown.
    if (std::exchange(m_SkipSetAllDirtyInEnable, false) && UIStartup::s_IsAssetBunlde) {
        SetLayoutDirty();
        renderer.SetCull(false, Reason::Disable);
    } else {
        renderer.SetCull(false, Reason::Disable);
        // The active bit is no reason for IsNeedRecalcMesh: a mesh built before is handed to the
        // emptied renderer again, not rebuilt.
        SetAllDirty(GraphicDirtyType::active);
    }
    if (builtFor != GetPixelAdjustedRect()) SetVerticesDirty(GraphicDirtyType::rectTransformDimensions);
    if (useOverrideCanvas) TakeCompanion();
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
    ReleaseCompanion();
}

void Graphic::OnDestroy() { renderer.Clear(); }

void Graphic::OnRectTransformDimensionsChange() {
    SetVerticesDirty(GraphicDirtyType::rectTransformDimensions);
    // Sizes that LayoutMgr itself is telling must not mark the layout again.
    if (!LayoutMgr::isTellingSizes) SetLayoutDirty();
}
void Graphic::OnTransformParentChanged() {
    OnCanvasHierarchyChanged();
    if (IsActiveAndEnabled()) SetAllDirty();
}
void Graphic::OnCanvasHierarchyChanged() {
    // The old canvas is told before it is let go. The cache must be emptied, or GetCanvas would
    // return the old one again.
    if (canvas) canvas->GraphicsChanged();
    canvas = nullptr;
    if (IsActiveAndEnabled() && GetCanvas()) canvas->GraphicsChanged();
}

void Graphic::OnCanvasGroupChanged() {
    OnRedraw();
    if (qelGraphic) qelGraphic->CanvasGroupDirty();
}

Ref<Canvas> Graphic::GetCanvas() {
    if (!canvas) canvas = Canvas::Above(Owner());
    return canvas;
}

void Graphic::TryReadData() {
    if (UIData* table = share.Take()) ReadData(*table);
}
void Graphic::ReadData(UIData& table) { color = table.GetColor(colorIndex); }

// ---- what it shows ------------------------------------------------------------------------------

const engine::Color& Graphic::Color() {
    TryReadData();
    return color;
}
void Graphic::SetColor(const engine::Color& value) {
    // The table's colour is taken over first, or a later read would overwrite the one set here.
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
    // Each modifier gets what the one before it returned, in component order, and masking comes on
    // top of them all.
    for (engine::Component* beside : ModifiedBy().Components())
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
    // With both anchors together the size delta is the size itself. With anchors at 0 and 1 in a
    // parent 500 wide, a width of 100 would come out as 600.
    place->SetAnchorMax(place->AnchorMin());
    place->SetSizeDelta({width, height});
}

void Graphic::SetIsForceRenderingOff(bool isOff) {
    renderer.SetCull(isOff, Reason::ForceRenderingOff);
    if (!qelGraphic) return;
    qelGraphic->SetIsForceRenderingOff(isOff);
    qelGraphic->CanvasGroupDirty();
}

void Graphic::OnShown() {
    // Rebuild passed over it while it was culled and left the marks, so it has to be queued again.
    if (IsDirty()) ReisterGraphicRebuild();
}
void Graphic::OnRedraw() {
    if (canvas) canvas->DrawsChanged();
}

// What masks cut off can't be touched; they reach as far as they are drawn.
bool Graphic::Raycast(engine::Vector2 screenPoint, const Ref<engine::Camera>& camera) {
    if (!CanvasGroup::On(Owner()).blocksRaycasts) return false;
    for (const engine::SceneObject* at = &Owner(); at; at = at->Parent()) {
        for (engine::Component* component : at->Components()) {
            if (!component->IsActiveAndEnabled()) continue;
            if (auto* filter = dynamic_cast<ICanvasRaycastFilter*>(component);
                filter && !filter->IsRaycastLocationValid(screenPoint, camera))
                return false;
        }
        // Asked after the components, so filters on the object that ends clipping still count.
        if (Canvas::EndsClipping(*at)) break;
    }
    return true;
}

// ---- marking and rebuilding ---------------------------------------------------------------------

void Graphic::SetAllDirty(GraphicDirtyType kind) {
    // The skips serve for one marking: exchange resets them as it reads them.
    if (!std::exchange(m_SkipLayoutUpdate, false)) SetLayoutDirty();
    if (!std::exchange(m_SkipMaterialUpdate, false)) SetMaterialDirty(kind);
    SetVerticesDirty(kind);
}
void Graphic::SetLayoutDirty() {
    if (IsActiveAndEnabled()) LayoutMgr::SetDirty(*this);
}
void Graphic::SetVerticesDirty(GraphicDirtyType kind) {
    // Marks add up even while it is disabled; the queueing in ReisterGraphicRebuild is what needs
    // it active.
    m_VertexDirtyFlag |= Bit(kind);
    MarkChanged();
    if (onDirtyVertices) onDirtyVertices();
}
void Graphic::SetMaterialDirty(GraphicDirtyType kind) {
    m_MaterialDirtyFlag |= Bit(kind);
    MarkChanged();
    if (onDirtyMaterial) onDirtyMaterial();
}
// The companion at once: what isn't drawn here may still be drawn there.
void Graphic::MarkChanged() {
    if (qelGraphic) qelGraphic->SetDity();
    ReisterGraphicRebuild();
}
void Graphic::ReisterGraphicRebuild() {
    if (IsActiveAndEnabled()) waiting.Add(*this);
}

void Graphic::RebuildAll() {
    LayoutMgr::isRebuildingGraphics = true;
    waiting.Take([](Graphic& graphic) { graphic.Rebuild(); });
    LayoutMgr::isRebuildingGraphics = false;
}

void Graphic::OnMaterialsChanged(const std::unordered_set<Ref<engine::Material>>& changed) {
    // Gathered first, since marking calls onDirtyMaterial, which could change the lists being
    // walked.
    std::vector<Ref<Graphic>> users;
    for (const Ref<Canvas>& on : Canvas::All())
        for (const Ref<Graphic>& graphic : on->Graphics())
            if (graphic && graphic->material && changed.contains(graphic->material)) users.push_back(graphic);
    for (const Ref<Graphic>& user : users) user->SetMaterialDirty();
}

// The marks go first: what can't be built isn't tried again until it changes.
void Graphic::Rebuild() {
    // The marks stay, for OnShown or the next enabling to queue.
    if (renderer.IsCulled() || !IsActiveAndEnabled()) return;
    if (m_VertexDirtyFlag) {
        // Asked before the marks are cleared, because it reads them.
        const bool isNeeded = IsNeedRecalcMesh();
        m_VertexDirtyFlag = 0;
        if (isNeeded) m_MeshCalced = false;
        UpdateGeometry();
    }
    if (std::exchange(m_MaterialDirtyFlag, 0)) UpdateMaterial();
}

bool Graphic::IsNeedRecalcMesh() const {
    // The bits are 2, 8, 16 and 32, together 58. A mark of active alone is 4, and 58 & 4 is 0, so
    // the mesh is kept.
    constexpr int32_t Changes = Bit(GraphicDirtyType::unknow) |
                                Bit(GraphicDirtyType::rectTransformDimensions) |
                                Bit(GraphicDirtyType::color) | Bit(GraphicDirtyType::meshModifie);
    return !m_MeshCalced || m_VertexDirtyFlag & Changes;
}

void Graphic::UpdateGeometry() {
    if (!m_MeshCalced) BuildMesh();
    // Handed over even when nothing was rebuilt, because Clear may have taken it from the
    // renderer.
    renderer.SetMesh(workerMesh);
}

void Graphic::BuildMesh() {
    // One builder serves all graphics, so OnPopulateMesh and the modifiers must not set off
    // another BuildMesh: it would clear the half-filled one.
    static VertexBuilder builder;
    TryReadData();
    builder.Clear();
    if (!qelGraphic) {  // else it draws this one's
        OnPopulateMesh(builder);
        for (engine::Component* beside : std::vector(ModifiedBy().Components()))
            if (auto* modifier = dynamic_cast<IMeshModifier*>(beside)) modifier->ModifyMesh(builder);
    }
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
    AddRect(builder, GetPixelAdjustedRect(), {0, 0, 1, 1}, ToColor32(color));
}

void Graphic::AddRect(VertexBuilder& builder, const engine::Rect& at, const engine::Rect& uv, Color32 tint) {
    // For a rectangle at (10, 20) of 100 by 50 the corners are (10, 20), (10, 70), (110, 70) and
    // (110, 20); uv goes the same way round.
    const float right = at.x + at.width, top = at.y + at.height;
    const float uvRight = uv.x + uv.width, uvTop = uv.y + uv.height;
    const UIVertex corners[4] = {{{at.x, at.y, 0}, tint, {uv.x, uv.y, 0, 0}, {}},
                                 {{at.x, top, 0}, tint, {uv.x, uvTop, 0, 0}, {}},
                                 {{right, top, 0}, tint, {uvRight, uvTop, 0, 0}, {}},
                                 {{right, at.y, 0}, tint, {uvRight, uv.y, 0, 0}, {}}};
    builder.AddUIVertexQuad(corners);
}

// ---- on a canvas of another order ---------------------------------------------------------------

static std::unordered_map<int32_t, Ref<Canvas>> overrideCanvasDic;

void Graphic::ClearOverrideCanvases() {
    QelGraphic::Clear();
    // The map is empty before the old canvases are let go, so whatever that sets off finds none of
    // them.
    auto old = std::exchange(overrideCanvasDic, {});
}

Ref<Canvas> Graphic::OverrideCanvas() {
    // One canvas serves all graphics of an order; an entry whose canvas is gone is made anew.
    if (auto known = overrideCanvasDic.find(overrideCanvasOrder);
        known != overrideCanvasDic.end() && known->second)
        return known->second;
    engine::Engine& engine = engine::Current();
    const auto layer = engine.Find("GameRoot/UILayer");
    if (!layer || !UIDefaults::CanvasTemplate()) return nullptr;
    const auto copy = engine::Instantiate(UIDefaults::CanvasTemplate(), layer);
    copy->SetName(base::Format("GraphicCanvas_{0}", overrideCanvasOrder));
    if (engine::RectTransform* place = copy->Transform().AsRect()) {
        place->SetAnchorMin({0, 0});
        place->SetAnchorMax({1, 1});
        place->SetAnchoredPosition({});
        place->SetSizeDelta({});
    }
    const auto made = copy->Get<Canvas>();
    if (!made) return nullptr;
    if (const auto camera = engine.Find("GameRoot/UICamera"))
        made->SetWorldCamera(camera->Get<engine::Camera>());
    made->SetOverrideSorting(true);
    made->SetSortingOrder(overrideCanvasOrder);
    // Entered before the callback, so that asking for the same order from there finds this canvas
    // and doesn't make a second.
    overrideCanvasDic[overrideCanvasOrder] = made;
    engine::Guarded([&] { UIStartup::createOverrideCanvasCallback(made); });
    return made;
}

void Graphic::TakeCompanion() {
    if (qelGraphic) return;
    qelGraphic = QelGraphic::CreateGraphic();
    qelGraphic->SetSourceGraphic(this);
    qelGraphic->SetIsForceRenderingOff(IsForceRenderingOff());
    if (const auto on = OverrideCanvas()) qelGraphic->Owner().SetParent(&on->Owner(), false);
    SetAllDirty();  // it draws nothing itself from now on
}
void Graphic::ReleaseCompanion() {
    if (!qelGraphic) return;
    // The field is null before the release starts, so nothing set off by it reaches the companion
    // from here. Marking afterwards makes this one build its own mesh again.
    QelGraphic::ReleaseGraphic(std::exchange(qelGraphic, nullptr));
    SetAllDirty();
}

void Graphic::ChangeUseOverrideCanvas(bool use) {
    useOverrideCanvas = use;
    if (!use) ReleaseCompanion();
}
Ref<Graphic> Graphic::GetOverrideGraphic() { return qelGraphic ? Ref<Graphic>(qelGraphic) : this; }

void Graphic::UpdateCanvasRendereAlpha() {
    engine::Color tint = renderer.Color();
    // The other channels stay. While force-hidden the alpha is 0, but canvasRendererAlpha keeps,
    // say, 0.5 for a later call.
    tint.a = CanvasRendereAlpha();
    renderer.SetColor(tint);
}
void Graphic::SetCanvasRendereAlpha(float alpha) {
    canvasRendererAlpha = alpha;
    UpdateCanvasRendereAlpha();
}
void Graphic::SetCanvasRendererColor(const engine::Color& value) {
    renderer.SetColor(value);
    // Replaces the alpha just set: it is remembered, and 0 takes its place while force-hidden.
    SetCanvasRendereAlpha(value.a);
    OnVertColorChange();
}
