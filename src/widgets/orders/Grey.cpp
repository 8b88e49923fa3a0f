/*
 * Turns graphics grey by giving them the caller's material, and back by passing none. Both
 * components ask Change first, so a call that brings no new state touches nothing;
 * SetMaterialBelow then passes over what IsEffect picks out.
 */
#include "widgets/orders/Grey.h"

#include "core/GameLayers.h"
#include "engine/FieldVisitor.h"
#include "ui/graphics/Image.h"
#include "ui/text/Text.h"
#include "widgets/orders/IOverrideOrder.h"

using engine::Ref;

bool IsEffect(const Graphic& graphic) {
    const engine::SceneObject& object = graphic.Owner();
    return dynamic_cast<const IOverrideOrder*>(&graphic) || object.tag == "UIEffect" ||
           object.layer == GameLayers::UIEffect1() || object.layer == GameLayers::UI3DEffect();
}

// Whether it is another state, which it then becomes. Without a material nothing turns grey.
static bool Change(bool& isGrey, bool value, const Ref<engine::Material>& greyMaterial) {
    // A refused call leaves isGrey as it was, so the same call works later, once there is a
    // material.
    if (value == isGrey || (value && !greyMaterial)) return false;
    isGrey = value;
    return true;
}

void UIGrey::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("isGrey", isGrey);
}
void UIGrey::SetIsGrey(bool value, const Ref<engine::Material>& greyMaterial) {
    if (Change(isGrey, value, greyMaterial))
        SetMaterialBelow<Graphic>(Owner(), value ? greyMaterial : nullptr);
}

void UIButtonGrey::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("isGrey", isGrey);
    v("oriTextColor", oriTextColor);
}
void UIButtonGrey::SetIsGrey(bool value, const Ref<engine::Material>& greyMaterial) {
    if (!Change(isGrey, value, greyMaterial)) return;
    SetMaterialBelow<Image>(Owner(), value ? greyMaterial : nullptr);
    const auto texts = Owner().GetInChildren<Text>(true);
    if (texts.empty()) return;
    constexpr float Grey = 90 / 255.0f;
    // Must come before SetColor overwrites the colour. Change stops a second call with true, which
    // would otherwise save the grey as the original.
    if (value) oriTextColor = texts.front()->Color();
    texts.front()->SetColor(value ? engine::Color{Grey, Grey, Grey, 1} : oriTextColor);
}
