// Objects of the world that a tap can hit.
#pragma once

#include <vector>

#include "engine/Collider.h"
#include "engine/SceneObject.h"
#include "script/CallbackTypes.h"

class Clickable;

// On the object's root: what a click does, and whether it takes any.
class ClickableObject final : public engine::Component {
    TYPED(ClickableObject, engine::Component, "ClickableObject")

    void Fields(engine::FieldVisitor& v) override;

    void SetClickListener(const Callback& listener) { clickListener = listener; }
    void TriggerClick() { clickListener(); }
    void SetClickable(bool enabled);  // without it taps reach what lies behind

    void AddClickable(Clickable& part);
    void RemoveClickable(const Clickable& part);

private:
    bool clickable = true;
    std::vector<engine::Ref<Clickable>> clickables;
    Callback clickListener;
};

// On each part with colliders.
class Clickable final : public engine::Component {
    TYPED(Clickable, engine::Component, "Clickable")

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override;
    void OnDestroy() override { SetOwner(nullptr); }

    const engine::Ref<ClickableObject>& Owner() const { return owner; }  // not the scene object
    void SetOwner(const engine::Ref<ClickableObject>& value);
    void SetClickable(bool enabled);

private:
    engine::Ref<ClickableObject> owner;
    std::vector<engine::Ref<engine::Collider>> colliders;
    bool isAwake = false;
};
