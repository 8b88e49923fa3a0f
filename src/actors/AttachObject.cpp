/*
 * Holds an object at a kept offset from a transform that is handed to it. The offset is the
 * object's own local place and rotation, read on waking, after a profession's fit and from the
 * template on return. LateUpdate lays it onto the attached transform, if there is one.
 */
#include "actors/AttachObject.h"

#include <algorithm>

#include "actors/EffectOrderGroup.h"
#include "engine/FieldVisitor.h"
#include "engine/Renderer.h"
#include "script/ListenTrigger.h"

void AttachObject::PhysiqueConfig::Fields(engine::FieldVisitor& v) {
    v("Prof", Prof);
    v("Position", Position);
    v("Rotation", Rotation);
    v("Scale", Scale);
}
void AttachObject::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("physiqueConfig", physiqueConfig);
}

void AttachObject::KeepPlace(const engine::Transform& place) {
    localPosition = place.Place();
    localRotation = place.LocalRotation();
}

void AttachObject::Awake() {
    KeepPlace(Transform());
    if (!Owner().GetInChildren<engine::TrailRenderer>().empty()) Owner().GetOrAdd<TrailRendererController>();
    EffectOrderGroup::RefreshRenderOrder(&Owner());
}

void AttachObject::SetTransform(int32_t prof) {
    const auto fitting = std::ranges::find(physiqueConfig, prof, &PhysiqueConfig::Prof);
    if (fitting == physiqueConfig.end()) return;
    Transform().SetPlace(fitting->Position);
    Transform().SetLocalRotation(engine::Euler(fitting->Rotation));
    Transform().SetLocalScale(fitting->Scale);
    // LateUpdate works from the kept offset alone and would otherwise undo the new place.
    KeepPlace(Transform());
}

void AttachObject::ReturnToTemplate(const engine::Transform& authored) {
    attached = nullptr;
    KeepPlace(authored);
}

void AttachObject::LateUpdate() {
    if (!attached) return;
    const engine::Quaternion rotation = attached->Rotation();
    // An offset of (0, 1, 0) at a world scale of 2 ends 2 units along the target's own up axis.
    Transform().SetPosition(attached->Position() + rotation * Scale(attached->WorldScale(), localPosition));
    Transform().SetRotation(rotation * localRotation);
}
