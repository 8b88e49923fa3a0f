/*
 * Carries a character on a mount and moves it along jumps, both by writing its transform in
 * LateUpdate. PutOn finds the mount and the two points to be joined; AddMountByName and
 * AddFightMountByName then set targetPos and isFightMount. A ride ends with RemoveMount, or when
 * the rider itself goes to the pool. JumpUp sets jumpState, which takes precedence over the mount
 * for one frame.
 */
#include "actors/ActorAttachment.h"

#include <utility>

#include "assets/SceneObjects.h"
#include "core/Extensions.h"
#include "engine/Bind.h"
#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "engine/Rotations.h"

using engine::NameHash;
using engine::Vector3;

static constexpr int32_t Status = NameHash("status"), Speed = NameHash("speed"), Mount = NameHash("mount");
static constexpr size_t FightPoint = 5, SaddlePoint = 8;

void ActorAttachment::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("prof", prof);
    v("attachPoints", attachPoints);
}

void ActorAttachment::Start() {
    // Index 8 needs at least nine entries; with fewer, or a null one, offSet keeps its default of
    // 2 up.
    if (attachPoints.size() > SaddlePoint && attachPoints[SaddlePoint])
        offSet = Transform().Position() - attachPoints[SaddlePoint]->Position();
}

ActorAttachment::Point ActorAttachment::GetAttachPoint(int32_t index) const {
    // The sign is tested first, as a negative index cast to size_t would become huge. A slot in
    // range may still be null, so callers must check.
    if (index < 0 || size_t(index) >= attachPoints.size()) return &Transform();
    return attachPoints[size_t(index)];
}

// ---- mounts -------------------------------------------------------------------------------------

void ActorAttachment::PutOn(const SceneObject& value, const std::string& pointName, size_t riderPoint) {
    // Comes before the null check, so a null value just takes the character off its mount. It also
    // ends the old subscription before a new one is made.
    RemoveMount();
    if (!value) return;
    isRiding = true;
    QelEngine::WebGL::SceneObjects::pooled += engine::Bind<&ActorAttachment::OnPooled>(this);
    mount = value;
    mountAnimator = value->Get<engine::Animator>();
    mountPoint = Kestrel::TransformExtensions::FindByName(value->Transform(), pointName);
    if (!mountPoint) mountPoint = &value->Transform();
    mountAttach = GetAttachPoint(int32_t(riderPoint));
    if (!mountAttach) mountAttach = &Transform();
    lastPos = Transform().Place();
    if (animator) animator->SetBool(Mount, true);
}

void ActorAttachment::AddMountByName(const SceneObject& value, const std::string& mount_point_name) {
    PutOn(value, mount_point_name, SaddlePoint);
    if (!mount) return;
    isFightMount = false;
    targetPos = offSet + mountPoint->Place();
}

void ActorAttachment::AddFightMountByName(const SceneObject& value, const std::string& mount_point_name) {
    PutOn(value, mount_point_name, FightPoint);
    if (!mount) return;
    isFightMount = true;
    targetPos = lastPos - mountAttach->Place() + mountPoint->Place();
}

void ActorAttachment::Dismount() {
    // Makes a second call do nothing, so OnDestroy may follow RemoveMount. isRiding and the
    // subscription to pooled change together.
    if (!std::exchange(isRiding, false)) return;
    QelEngine::WebGL::SceneObjects::pooled -= engine::Bind<&ActorAttachment::OnPooled>(this);
    mount = nullptr;
}

// A mount in the pool is as good as gone. Its next user may ride elsewhere, and so may the rider's.
void ActorAttachment::OnPooled(const SceneObject& tree, const SceneObject& /*templateObject*/) {
    // For the rider's own tree the ride ends at once. For the mount's, isRiding stays true, so a
    // later RemoveMount still resets place and animator.
    if (tree == &Owner())
        Dismount();
    else if (mount && mount->IsPartOf(tree.Get()))
        mount = nullptr;
}

void ActorAttachment::RemoveMount() {
    if (!isRiding) return;
    Dismount();
    engine::Transform& place = Transform();
    lastPos = place.Place();
    targetPos = {};
    place.SetPlace({});
    place.SetLocalRotation({});
    if (!animator || !animator->IsActiveAndEnabled() || animator->LayerCount() <= 1) return;
    animator->SetBool(Mount, false);
    if (enable) animator->SetTrigger("MountDown");
    for (int32_t layer : {2, 3}) animator->SetLayerWeight(layer, 0);
}

// ---- movement -----------------------------------------------------------------------------------

void ActorAttachment::CallByName(std::string_view method, int32_t argument) {
    if (method == "JumpUp") JumpUp(argument);
}

void ActorAttachment::JumpUp(int32_t state) {
    jumpState = state;
    if (state != 0 || IsMounted()) return;
    Transform().SetPlace({});
    Transform().SetLocalRotation({});
}

void ActorAttachment::Jump() {
    engine::Transform& place = Transform();
    const float seconds = engine::Current().time.delta;
    if (jumpState == 3) {
        place.SetPlace(targetPos);
    } else if (jumpState == 2) {
        place.SetPlace(engine::Lerp(place.Place(), targetPos, seconds * 5));
    } else if (jumpState == 1) {  // along the ground
        Vector3 next = engine::Lerp(place.Place(), targetPos, seconds);
        next.y = lastPos.y;
        place.SetPlace(next);
    }
}

void ActorAttachment::LateUpdate() {
    Jump();
    // A jump state lasts one frame, so JumpUp must come again before the next. While it lasts, the
    // mount must not overwrite the place that Jump has set.
    if (std::exchange(jumpState, 0) >= 1 || !IsMounted()) return;
    engine::Transform& place = Transform();
    const Vector3 goal = mountPoint->Position();
    // Moves the rider by the gap between the points: with the rider at height 3, its saddle point
    // at 1 and the goal at 2, it goes to 4 and the saddle point lands on 2.
    place.SetPosition(isFightMount ? goal : place.Position() - mountAttach->Position() + goal);
    if (isFightMount || !animator || !mountAnimator) return;
    mountAnimator->SetInteger(Status, animator->GetInteger(Status));
    mountAnimator->SetFloat(Speed, animator->GetFloat(Speed));
}
