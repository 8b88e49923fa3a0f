// Fits a root canvas to the screen; every object of a screen finds its root by it.
#pragma once

#include "engine/Component.h"

class CanvasScaler final : public engine::Component {
    TYPED(CanvasScaler, engine::Component, "Engine.UI.CanvasScaler")
};
