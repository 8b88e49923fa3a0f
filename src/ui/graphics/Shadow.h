// Effects that draw a graphic once more behind itself; a switch for all of each kind.
#pragma once

#include "engine/Component.h"
#include "engine/Math.h"

class Shadow : public engine::Component {
    TYPED(Shadow, engine::Component, "Engine.UI.Shadow")

    void Fields(engine::FieldVisitor& v) override;
    virtual bool IsDrawn() const { return IsActiveAndEnabled() && enabledShadow; }
    static bool EnabledShadow() { return enabledShadow; }

    engine::Color effectColor{0, 0, 0, 0.5f};
    engine::Vector2 effectDistance{1, -1};
    bool useGraphicAlpha = true;

    static inline bool enabledShadow = true;
};

// On all four sides.
class Outline final : public Shadow {
    TYPED(Outline, Shadow, "Engine.UI.Outline")

    bool IsDrawn() const override { return IsActiveAndEnabled() && enabledOutLine; }
    static bool EnabledOutLine() { return enabledOutLine; }

    static inline bool enabledOutLine = true;
};
