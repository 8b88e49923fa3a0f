// The texts, colours and other values that the graphics of one template share, kept once and known by their
// index.
#pragma once

#include <string>

#include "engine/Component.h"
#include "engine/Material.h"

class UIData : public engine::Component {
    TYPED(UIData, engine::Component, "Engine.UI.UIData")

    // For an index that isn't there: an empty text, none, white.
    virtual std::string GetString(int32_t /*index*/) { return {}; }
    virtual engine::Ref<engine::Material> GetMaterial(int32_t /*index*/) { return nullptr; }
    virtual engine::Color GetColor(int32_t /*index*/) { return {}; }
};
