// A control that is there to be clicked.
#pragma once

#include "engine/Component.h"
#include "script/CallbackTypes.h"

class Button final : public engine::Component {
    TYPED(Button, engine::Component, "Engine.UI.Button")

    base::Event<EventAction> onClick;
};
