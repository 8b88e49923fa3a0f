#include "engine/SceneObject.h"
#include "script/Binding.h"

using engine::Ref;
using engine::Transform;

static void SetParent(Transform& transform, const Ref<Transform>& parent, bool keepWorldPlace) {
    transform.Owner().SetParent(parent ? &parent->Owner() : nullptr, keepWorldPlace);
}
static void SetParentKeepingPlace(Transform& transform, const Ref<Transform>& parent) {
    SetParent(transform, parent, true);
}
static Ref<Transform> GetParent(const Transform& transform) { return transform.Parent(); }

static int32_t ChildCount(const Transform& transform) { return int32_t(transform.Owner().Children().size()); }
static Ref<Transform> GetChild(const Transform& transform, int32_t index) {
    const auto& children = transform.Owner().Children();
    if (index < 0 || size_t(index) >= children.size()) throw ScriptError("no child of this index");
    return &children[index]->Transform();
}
static Ref<Transform> FindChild(const Transform& transform, const std::string& path) {
    Ref<engine::SceneObject> child = transform.Owner().FindChild(path);
    return child ? &child->Transform() : nullptr;
}
static void SetSiblingIndex(Transform& transform, int32_t index) {
    transform.Owner().SetSiblingIndex(size_t(std::max(index, 0)));
}

void BindTransform(script::ClassTree& tree) {
    tree.Class<Transform>()
        .Property<&GetParent, &SetParentKeepingPlace>("parent")
        .Fn<script::Opt<&SetParent, true>>("SetParent")
        .Get<&ChildCount>("childCount")
        .Fn<&GetChild>("GetChild")
        .Fn<&FindChild>("Find")
        .Fn<&SetSiblingIndex>("SetSiblingIndex")
        .Property<&Transform::Position, &Transform::SetPosition>("position")
        .Property<&Transform::Place, &Transform::SetPlace>("localPosition")
        .Property<&Transform::Rotation, &Transform::SetRotation>("rotation")
        .Property<&Transform::LocalRotation, &Transform::SetLocalRotation>("localRotation")
        .Property<&Transform::LocalScale, &Transform::SetLocalScale>("localScale")
        .Get<&Transform::WorldScale>("lossyScale")
        .Get<&Transform::Up>("up")
        .Get<&Transform::Forward>("forward")
        .Fn<&Transform::TransformPoint>("TransformPoint")
        .Fn<&Transform::InverseTransformPoint>("InverseTransformPoint");
}
