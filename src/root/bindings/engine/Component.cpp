#include "engine/SceneObject.h"
#include "root/bindings/Bindings.h"
#include "script/Binding.h"

using engine::Component;

engine::Ref<Component> GetComponent(const engine::SceneObject& object, const base::TypeInfo* type) {
    for (Component* component : object.Components())
        if (component->life != engine::Life::Dead && component->Type().Is(*type)) return component;
    return nullptr;
}

void BindComponent(script::ClassTree& tree) {
    tree.Class<Component>()
        .Get<&Component::Owner>("sceneObject")
        .Get<&Component::Transform>("transform")
        .Property<&Component::IsEnabled, &Component::SetEnabled>("enabled")
        .Get<&Component::IsActiveAndEnabled>("isActiveAndEnabled")
        .Fn<[](const Component& component, const base::TypeInfo* type) {
            return GetComponent(component.Owner(), type);
        }>("GetComponent");
}
