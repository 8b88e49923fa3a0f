// Fades all graphics of its object and below, and tells whether they can be touched.
#pragma once

#include "engine/Component.h"

class CanvasGroup final : public engine::Component {
    TYPED(CanvasGroup, engine::Component, "Engine.UI.CanvasGroup")

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override { Changed(); }
    void OnDisable() override { Changed(); }

    float Alpha() const { return alpha; }
    void SetAlpha(float value) { Set(alpha, value); }
    bool Interactable() const { return interactable; }
    void SetInteractable(bool value) { Set(interactable, value); }
    bool BlocksRaycasts() const { return blocksRaycasts; }
    void SetBlocksRaycasts(bool value) { Set(blocksRaycasts, value); }
    bool IgnoreParentGroups() const { return ignoreParentGroups; }
    void SetIgnoreParentGroups(bool value) { Set(ignoreParentGroups, value); }

    // What all enabled groups of the object and above come to.
    struct Effect {
        float alpha = 1;
        bool interactable = true, blocksRaycasts = true;
    };
    static Effect On(const engine::SceneObject& object);

private:
    template <class T>
    void Set(T& field, T value) {
        if (field == value) return;
        field = value;
        Changed();
    }
    void Changed();

    float alpha = 1;
    bool interactable = true, blocksRaycasts = true, ignoreParentGroups = false;
};
