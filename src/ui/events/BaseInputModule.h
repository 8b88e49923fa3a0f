// Where the UI takes its touches from: the engine's, unless another source is put in their place.
#pragma once

#include "engine/Component.h"
#include "engine/Input.h"

class BaseInput : public engine::Component {
    TYPED(BaseInput, engine::Component, "Engine.EventSystems.BaseInput")

    virtual bool TouchSupported() const;
    virtual int32_t TouchCount() const;
    virtual engine::Touch GetTouch(int32_t index) const;
};

class BaseInputModule : public engine::Component {
    TYPED(BaseInputModule, engine::Component, "Engine.EventSystems.BaseInputModule")

    BaseInput& Input();  // the override, else the engine's touches

    engine::Ref<BaseInput> inputOverride;

private:
    engine::Ref<BaseInput> defaultInput;
};
