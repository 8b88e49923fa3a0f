/*
 * Builds and rearranges the object tree, hangs components on its nodes and looks both up. A node's
 * place is held twice, as its parent pointer and as an entry in the list that Siblings picks, so a
 * move has to change both. Components go through Attach, which runs no callbacks; AddComponent
 * then decides whether they wake. The engine hears of a change in activity after the switch or the
 * tree has changed.
 */
#include "engine/SceneObject.h"

#include <algorithm>

#include "engine/Engine.h"

namespace engine {

Ref<SceneObject> SceneObject::Create(std::string name, const Ref<SceneObject>& parent) {
    Engine& engine = Current();
    if (!parent && parent.InstanceId()) ThrowMissing();  // not a root by accident
    auto* object = new SceneObject;
    object->name = std::move(name);
    object->Attach(engine.types.Of(engine::Transform::Info));
    if (parent) {
        object->isTemplate = parent->isTemplate;
        object->layer = parent->layer;
    }
    engine.Admit({object}, parent.Get());
    return object;
}

// Goes by the present parent, so the list must be asked for again once that changes.
std::vector<SceneObject*>& SceneObject::Siblings() {
    Engine& engine = Current();
    return parent ? parent->children : isTemplate ? engine.templates : engine.roots;
}

Component* SceneObject::Attach(const ClassInfo& info) {
    // Owned here until the cast has shown it to be a component, so that the throw frees a wrong
    // one.
    std::unique_ptr<Object> made(info.create());
    auto* component = dynamic_cast<Component*>(made.get());
    if (!component) throw std::logic_error("not a component: " + std::string(info.type->fullName));
    made.release();
    component->owner = this;
    component->info = &info;
    component->life = life == Life::Alive ? Life::Alive : Life::Dying;
    auto* place = dynamic_cast<engine::Transform*>(component);
    if (!place) {
        components.push_back(component);
    } else if (!transform) {
        // The first slot is the transform's; the replacement below swaps components.front() and
        // relies on that.
        components.insert(components.begin(), component);
        transform = place;
    } else {  // a rectangle takes the plain transform's place
        transform->Moved();
        for (SceneObject* child : children)  // they hang in a rectangle from now on
            if (RectTransform* inner = child->transform->AsRect()) inner->Resized();
        place->watcher = std::exchange(transform->watcher, nullptr);
        place->SetPlace(transform->Place());
        place->SetLocalRotation(transform->LocalRotation());
        place->SetLocalScale(transform->LocalScale());
        // List and pointer name the new transform before the old one is killed.
        Component* old = std::exchange(components.front(), component);
        transform = place;
        Current().KillComponent(*old);
    }
    return component;
}

// With a dead owner the component is buried at once; with an inactive one, or in a template, it is
// attached but not woken.
Ref<Component> SceneObject::AddComponent(const base::TypeInfo& type) {
    Component* component = Attach(Current().types.Of(type));
    if (life == Life::Dead)
        Current().Bury(*component);
    else if (active && !isTemplate)
        Current().Wake({component});
    return component;
}

Ref<Component> SceneObject::Get(const base::TypeInfo& type) const {
    for (Component* component : components)
        if (component->Type().Is(type) && component->life != Life::Dead) return component;
    return nullptr;
}

void SceneObject::SetActive(bool value) {
    if (activeSelf == value) return;
    activeSelf = value;
    // A child switched on beneath an inactive parent passes false here; a root has nothing above
    // it and passes true.
    Current().ActivityChanged(*this, !parent || parent->active);
}

bool SceneObject::IsPartOf(const SceneObject* tree) const {
    const SceneObject* at = this;
    while (at && at != tree) at = at->parent;
    return at;
}

bool SceneObject::SetParent(const Ref<SceneObject>& newParent, bool keepWorldPlace) {
    SceneObject* to = newParent.Get();
    if (!to && newParent.InstanceId()) return false;  // gone: not a root by accident
    if (to == parent) return true;
    // Beneath its own descendant it would close a loop, and IsPartOf could climb for ever.
    if (to && to->IsPartOf(this)) return false;
    if (life != Life::Alive || (to && to->life != Life::Alive) || (to && to->isTemplate != isTemplate))
        return false;

    // World values depend on the parents, so they are read before the parent changes.
    Vector3 place = transform->Position(), scale = transform->WorldScale();
    Quaternion turn = transform->Rotation();
    // Erased while parent is still the old one, since Siblings looks there; the push after the
    // change reaches the new list.
    std::erase(Siblings(), this);
    parent = to;
    Siblings().push_back(this);
    transform->Moved();
    if (RectTransform* rect = transform->AsRect()) {
        rect->Resized();
        ++Current().rectOrder;
    }
    if (keepWorldPlace) {
        transform->SetPosition(place);
        transform->SetRotation(turn);
        transform->SetWorldScale(scale);
    }
    Current().ActivityChanged(*this, !to || to->active);
    Current().Tell(*this, Callback::ParentChanged);
    return true;
}

void SceneObject::SetSiblingIndex(size_t index) {
    auto& siblings = Siblings();
    if (transform->AsRect()) ++Current().rectOrder;
    std::erase(siblings, this);
    // The index counts without the object itself: in A B C D, moving A to 2 gives B C A D. One
    // that is too large means the end.
    siblings.insert(siblings.begin() + std::min(index, siblings.size()), this);
}

size_t SceneObject::SiblingIndex() const {
    const auto& siblings = const_cast<SceneObject*>(this)->Siblings();
    return size_t(std::find(siblings.begin(), siblings.end(), this) - siblings.begin());
}

// A match that lacks the rest of the path doesn't end the search: with two children "a", of which
// the second holds "b", "a/b" is still found.
Ref<SceneObject> SceneObject::FindChild(std::string_view path) const {
    size_t slash = path.find('/');
    for (SceneObject* child : children)
        if (child->name == path.substr(0, slash)) {
            if (slash == path.npos) return child;
            if (Ref<SceneObject> found = child->FindChild(path.substr(slash + 1))) return found;
        }
    return nullptr;
}

}  // namespace engine
