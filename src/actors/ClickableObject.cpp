/*
 * Switches the colliders of an object's parts on and off together. Parts enter themselves with
 * their owner, which hands its state on to them.
 */
#include "actors/ClickableObject.h"

#include "engine/FieldVisitor.h"

void ClickableObject::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("clickable", clickable);
}

void ClickableObject::SetClickable(bool enabled) {
    clickable = enabled;
    for (const auto& part : clickables) part->SetClickable(enabled);
}
void ClickableObject::AddClickable(Clickable& part) {
    part.SetClickable(clickable);
    clickables.emplace_back(&part);
}
void ClickableObject::RemoveClickable(const Clickable& part) {
    // Goes by instance id; a part that isn't listed changes nothing.
    std::erase_if(clickables, [&](const auto& entry) { return entry.InstanceId() == part.InstanceId(); });
}

void Clickable::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("owner", owner);
}

void Clickable::Awake() {
    // Gathered before the part is entered, because AddClickable switches the colliders at once.
    for (engine::Component* component : Component::Owner().Components())
        if (auto* collider = dynamic_cast<engine::Collider*>(component)) colliders.emplace_back(collider);
    isAwake = true;
    if (owner) owner->AddClickable(*this);
}

void Clickable::SetOwner(const engine::Ref<ClickableObject>& value) {
    if (owner) owner->RemoveClickable(*this);
    owner = value;
    // Before Awake the owner is just stored; Awake enters the part, which would otherwise be
    // listed twice.
    if (owner && isAwake) owner->AddClickable(*this);
}
void Clickable::SetClickable(bool enabled) {
    for (const auto& collider : colliders)
        if (collider) collider->SetEnabled(enabled);
}
