/*
 * Keeps a pool of companion graphics and makes each draw what its source draws. Setting a source
 * or rebuilding the mesh only raises a flag; Update then works out the alpha, and LateUpdate
 * follows the source's place and scale through UpdateTransform. Mesh, material and texture are
 * asked of the source each time.
 */
#include "ui/graphics/QelGraphic.h"

#include "engine/SceneObject.h"
#include "ui/canvas/Canvas.h"
#include "ui/canvas/CanvasGroup.h"

using engine::Ref;

static constexpr size_t MostIdle = 31;
static std::vector<Ref<QelGraphic>> idle;

Ref<QelGraphic> QelGraphic::CreateGraphic() {
    while (!idle.empty()) {
        const Ref<QelGraphic> last = idle.back();
        idle.pop_back();
        if (!last) continue;  // its canvas has gone
        last->SetEnabled(true);
        last->SetDity();
        return last;
    }
    const auto made = engine::SceneObject::Create("QelGraphic")->AddComponent<QelGraphic>();
    made->SetRaycastTarget(false);
    return made;
}

void QelGraphic::ReleaseGraphic(const Ref<QelGraphic>& graphic) {
    if (!graphic) return;
    // With 31 waiting, a further one is destroyed along with its scene object.
    if (idle.size() >= MostIdle) return engine::DestroyImmediate(&graphic->Owner());
    graphic->renderer.DisableRectClipping();
    graphic->SetIsForceRenderingOff(false);
    graphic->SetEnabled(false);
    // Lets go of the source and sets the alpha to 0.
    graphic->SetSourceGraphic(nullptr);
    idle.push_back(graphic);
}
// The list is already empty while the old references are let go.
void QelGraphic::Clear() { auto old = std::exchange(idle, {}); }

void QelGraphic::SetSourceGraphic(const Ref<Graphic>& value) {
    sourceGraphic = value;
    if (value)
        CanvasGroupDirty();
    else
        SetCanvasRendereAlpha(0);
}

void QelGraphic::OnEnable() {
    ChangeUseOverrideCanvas(false);  // a script's slip: it might end up as its own companion
    MaskableGraphic::OnEnable();
    UpdateTransform();
    SetCanvasRendereAlpha(0);  // till it is known
    CanvasGroupDirty();        // also when its canvas was only hidden for a while
}

void QelGraphic::Update() {
    if (std::exchange(isDirty, false)) SetAllDirty();
    // Without a source the flag stays up, so the alpha is worked out once there is one.
    if (!canvasGroupDirty || !sourceGraphic) return;
    canvasGroupDirty = false;
    SetCanvasRendereAlpha(sourceGraphic->CanvasRendereAlpha() *
                          CanvasGroup::On(sourceGraphic->Owner()).alpha);
}

void QelGraphic::UpdateTransform() {
    if (!sourceGraphic) return;
    engine::Transform& place = Transform();
    // Scaled to nothing rather than disabled, so LateUpdate can bring it back when the source is
    // active again.
    if (!sourceGraphic->Owner().IsActive()) return place.SetLocalScale({0, 0, 0});
    const engine::Transform& source = sourceGraphic->Transform();
    const engine::Transform* above = place.Parent();
    place.SetPlace(above ? above->InverseTransformPoint(source.Position()) : source.Position());
    const auto on = GetCanvas();
    const float unit = on ? on->Transform().LocalScale().x : 1;
    // Takes the canvas's scale out of the world scale: 0.5 on a canvas scaled 0.5 becomes 1. A
    // canvas scale of 0 can't be divided by.
    place.SetLocalScale(unit == 0 ? engine::Vector3{} : source.WorldScale() * (1 / unit));
}

// ---- all that it draws is the source's ----------------------------------------------------------

void QelGraphic::OnPopulateMesh(VertexBuilder& builder) {
    // A rebuild also has the alpha worked out anew in a later Update.
    CanvasGroupDirty();
    if (sourceGraphic) sourceGraphic->OnPopulateMesh(builder);
}
Ref<engine::Material> QelGraphic::DefaultMaterial() const {
    if (!sourceGraphic) return Graphic::DefaultMaterial();
    // The source's own material comes first, then its default.
    return sourceGraphic->Material() ? sourceGraphic->Material() : sourceGraphic->DefaultMaterial();
}
Ref<engine::Texture> QelGraphic::MainTexture() {
    return sourceGraphic ? sourceGraphic->MainTexture() : nullptr;
}
const engine::SceneObject& QelGraphic::ModifiedBy() const {
    return sourceGraphic ? sourceGraphic->Owner() : Owner();
}
