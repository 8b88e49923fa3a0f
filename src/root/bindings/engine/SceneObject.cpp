#include "core/Extensions.h"
#include "script/Binding.h"

using engine::Component;
using engine::Ref;
using engine::SceneObject;

static Ref<Component> AddComponent(SceneObject& object, const base::TypeInfo* type) {
    return object.AddComponent(*type);
}

static Ref<Component> GetComponentInChildren(const SceneObject& object, const base::TypeInfo* type,
                                             bool includeInactive) {
    for (const Ref<Component>& component : object.GetInChildren<Component>(includeInactive))
        if (component && component->Type().Is(*type)) return component;
    return nullptr;
}

static Ref<SceneObject> Find(const std::string& path) { return engine::Current().Find(path); }

void BindSceneObject(script::ClassTree& tree) {
    tree.Class<SceneObject>()
        .Ctor<script::Opt<&SceneObject::Create, script::none>>()
        .Fn<&Find>("Find")
        .Fn<&SceneObject::SetActive>("SetActive")
        .Get<&SceneObject::IsActiveSelf>("activeSelf")
        .Get<&SceneObject::IsActive>("activeInHierarchy")
        .Get<&SceneObject::Transform>("transform")
        .Var<&SceneObject::layer>("layer")
        .Fn<&AddComponent>("AddComponent")
        .Fn<[](const SceneObject& object, const base::TypeInfo* type) { return object.Get(*type); }>(
            "GetComponent")
        .Fn<[](SceneObject& object, const base::TypeInfo* type) { return object.GetOrAdd(*type); }>(
            "GetOrAddComponent")
        .Fn<&Kestrel::SceneObjectExtensions::SetLayerRecursively>("SetLayerRecursively")
        .Fn<script::Opt<&GetComponentInChildren, false>>("GetComponentInChildren");
}
