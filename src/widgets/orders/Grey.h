// Shows parts of a screen in grey, as what can't be used now.
#pragma once

#include "engine/SceneObject.h"
#include "ui/graphics/Graphic.h"

// Nothing to do with the look of the screen itself: an effect, by its class, its tag or its layer.
bool IsEffect(const Graphic& graphic);

// Gives all T of the object and below, effects apart, the material; without one, their default ones.
template <class T>
void SetMaterialBelow(const engine::SceneObject& object, const engine::Ref<engine::Material>& material) {
    for (const auto& graphic : object.GetInChildren<T>(true))
        if (graphic && !IsEffect(*graphic)) graphic->SetMaterial(material);
}

class UIGrey final : public engine::Component {
    TYPED(UIGrey, engine::Component, "UIGrey")

    void Fields(engine::FieldVisitor& v) override;

    bool GetIsGrey() const { return isGrey; }
    void SetIsGrey(bool value, const engine::Ref<engine::Material>& greyMaterial);

private:
    bool isGrey = false;
};

// The images of a button, and the colour of its text.
class UIButtonGrey final : public engine::Component {
    TYPED(UIButtonGrey, engine::Component, "UIButtonGrey")

    void Fields(engine::FieldVisitor& v) override;

    bool GetIsGrey() const { return isGrey; }
    void SetIsGrey(bool value, const engine::Ref<engine::Material>& greyMaterial);

private:
    bool isGrey = false;
    engine::Color oriTextColor;  // before it turned grey
};
