// The texts, colours and other values that the graphics of one template share, kept once and known by their
// index.
#pragma once

#include <string>

#include "engine/Component.h"
#include "engine/Material.h"
#include "ui/text/FontData.h"

class UIData : public engine::Component {
    TYPED(UIData, engine::Component, "Engine.UI.UIData")

    // For an index that isn't there: an empty text, none, white, nothing to set a text with.
    virtual std::string GetString(int32_t /*index*/) { return {}; }
    virtual engine::Ref<engine::Material> GetMaterial(int32_t /*index*/) { return nullptr; }
    virtual engine::Color GetColor(int32_t /*index*/) { return {}; }
    virtual FontData GetFontData(int32_t /*index*/) {
        return {.fontSize = 0, .lineSpacing = 0, .richText = false, .minSize = 0, .maxSize = 0};
    }
};
