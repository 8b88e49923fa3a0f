// A named node of the scene (or of a template): its place in the tree, its components, its activity.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/Component.h"
#include "engine/Transform.h"
#include "engine/Types.h"

namespace engine {

// An interface, or a class without a type record of its own, takes the language's slower way.
template <class T>
T* ComponentAs(Component* component) {
    if constexpr (requires { requires std::same_as<typename T::Self, T>; })
        return component->Type().Is(T::Info) ? static_cast<T*>(component) : nullptr;
    else
        return dynamic_cast<T*>(component);
}

class SceneObject final : public Object {
    TYPED(SceneObject, Object, "Engine.SceneObject")

    // A new, active object with a Transform. Without a parent it is a root of the scene.
    static Ref<SceneObject> Create(std::string name, const Ref<SceneObject>& parent = nullptr);

    const std::string& Name() const override { return name; }
    void SetName(std::string value) override { name = std::move(value); }

    bool IsActiveSelf() const { return activeSelf; }
    bool IsActive() const { return active; }  // with all its parents
    void SetActive(bool value);
    bool IsTemplate() const { return isTemplate; }

    SceneObject* Parent() const { return parent; }
    bool IsPartOf(const SceneObject* tree) const;  // or its root itself
    const std::vector<SceneObject*>& Children() const { return children; }
    // Null makes it a root. Refused (false) from, to or under a dying tree and inside itself.
    bool SetParent(const Ref<SceneObject>& newParent, bool keepWorldPlace = true);
    void SetSiblingIndex(size_t index);
    size_t SiblingIndex() const;
    engine::Transform& Transform() const { return *transform; }

    // Runs Awake and OnEnable inside the call while the object is active.
    Ref<Component> AddComponent(const base::TypeInfo& type);
    template <class T>
    Ref<T> AddComponent() {
        return Cast<T>(AddComponent(T::Info));
    }
    const std::vector<Component*>& Components() const { return components; }

    // Derived classes and interfaces match, too.
    template <class T>
    Ref<T> Get() const {
        for (Component* component : components)
            if (T* found = ComponentAs<T>(component); found && component->life != Life::Dead)
                return Ref<T>(component->self, found);
        return nullptr;
    }
    Ref<Component> Get(const base::TypeInfo& type) const;
    template <class T>
    Ref<T> GetOrAdd() {
        Ref<T> found = Get<T>();
        return found ? found : AddComponent<T>();
    }
    Ref<Component> GetOrAdd(const base::TypeInfo& type) {
        Ref<Component> found = Get(type);
        return found ? found : AddComponent(type);
    }
    // Depth first, itself first, in child order.
    template <class T>
    std::vector<Ref<T>> GetInChildren(bool withInactive = false) const {
        std::vector<Ref<T>> found;
        CollectInChildren(found, withInactive);
        return found;
    }
    template <class T>
    Ref<T> GetInParents(bool withInactive = false) const {
        for (const SceneObject* at = this; at; at = at->parent)
            if (at->active || withInactive)
                if (Ref<T> found = at->Get<T>()) return found;
        return nullptr;
    }
    Ref<SceneObject> FindChild(std::string_view path) const;  // "a/b", inactive ones included

    int32_t layer = 0;
    std::string tag;
    Ref<SceneObject> lender;  // it is only lent to its parent, and returns here before that is destroyed

private:
    friend class Engine;
    friend class TreeBuilder;

    template <class T>
    void CollectInChildren(std::vector<Ref<T>>& found, bool withInactive) const {
        if (!active && !withInactive) return;
        for (Component* component : components)
            if (T* typed = ComponentAs<T>(component)) found.emplace_back(component->self, typed);
        for (SceneObject* child : children) child->CollectInChildren(found, withInactive);
    }
    Component* Attach(const ClassInfo& info);  // without callbacks
    std::vector<SceneObject*>& Siblings();     // the list that it stands in itself

    std::string name;
    SceneObject* parent = nullptr;
    std::vector<SceneObject*> children;
    std::vector<Component*> components;  // the first is the transform
    engine::Transform* transform = nullptr;
    bool activeSelf = true;
    bool active = false;
    bool isTemplate = false;
    bool survivesSceneLoads = false;
};

template <class T>
Ref<T> Component::Get() const {
    return owner->Get<T>();
}

}  // namespace engine
