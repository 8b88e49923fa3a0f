// Gives the canvas on its object a place of its own in the screen's orders, so that what is drawn on it stays
// above the models and effects before it.
#pragma once

#include "widgets/orders/OrderGroupMember.h"

class UIOverrideOrder final : public engine::Component, public IOverrideOrder {
    TYPED(UIOverrideOrder, engine::Component, "UIOverrideOrder")

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override { PassClipping(isSupportClip); }
    void Start() override { group.Join(this); }
    void OnDisable() override { PassClipping(false); }
    void OnTransformParentChanged() override { group.Join(this); }
    void OnDestroy() override { group.Leave(); }

    engine::Ref<engine::SceneObject> GetTarget() override { return &Owner(); }
    void SetOverrideOrder(int32_t order, int32_t orderInterval, int32_t maxOrder, int32_t& incOrder) override;

private:
    void PassClipping(bool value);

    bool isSupportClip = false;  // rectangle masks above cut off what is on it, too
    OrderGroupMember group;
};

// Marks objects of templates for the tool that made them.
class UIReAdjustLocalPosToInt final : public engine::Component {
    TYPED(UIReAdjustLocalPosToInt, engine::Component, "UIReAdjustLocalPosToInt")
};
