#include "engine/SceneObject.h"
#include "script/Binding.h"

using engine::Component;

void BindComponent(script::ClassTree& tree) {
    tree.Class<Component>()
        .Get<&Component::Owner>("sceneObject")
        .Get<&Component::Transform>("transform")
        .Property<&Component::IsEnabled, &Component::SetEnabled>("enabled")
        .Get<&Component::IsActiveAndEnabled>("isActiveAndEnabled")
        .Fn<[](const Component& component, const base::TypeInfo* type) {
            return component.Owner().Get(*type);
        }>("GetComponent")
        .Fn<[](const Component& component, const base::TypeInfo* type) {
            return component.Owner().GetOrAdd(*type);
        }>("GetOrAddComponent");
}
