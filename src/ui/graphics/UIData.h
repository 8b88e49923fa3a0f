// The texts that the graphics of one template share, kept once and known by their index.
#pragma once

#include <string>

#include "engine/Component.h"

class UIData : public engine::Component {
    TYPED(UIData, engine::Component, "Engine.UI.UIData")

    virtual std::string GetString(int32_t index) = 0;  // empty for an index that isn't there
};
