// Effects that draw a graphic once more behind itself; a switch for all of each kind.
#pragma once

#include "ui/graphics/StreamEffect.h"

// Holds a shadow's colour, distance and alpha rule, and adds the shadow while both the component
// and the switch for its kind are on. The colour may come from the template's table, which is read
// before the colour is first used or set.
class Shadow : public StreamEffect {
    TYPED(Shadow, MeshEffect, "Engine.UI.Shadow")

    void Fields(engine::FieldVisitor& v) override;
    bool Modify(std::vector<UIVertex>& verts) override;
    virtual bool IsDrawn() const { return IsActiveAndEnabled() && enabledShadow; }
    static bool EnabledShadow() { return enabledShadow; }

    // Not const, since the first call may read the table.
    const engine::Color& EffectColor();
    void SetEffectColor(const engine::Color& value);
    engine::Vector2 EffectDistance() const { return effectDistance; }
    void SetEffectDistance(engine::Vector2 value);  // held within 600 each way
    bool UseGraphicAlpha() const { return useGraphicAlpha; }
    void SetUseGraphicAlpha(bool value) { Change(useGraphicAlpha, value); }

    // Shared by all shadows; changing it marks no graphic, so it shows at each one's next rebuild.
    static inline bool enabledShadow = true;

protected:
    void ReadData(UIData& table) override;
    void DrawBehind(std::vector<UIVertex>& verts, size_t first, engine::Vector2 by) const;

private:
    engine::Color effectColor{0, 0, 0, 0.5f};
    int32_t effectColorIndex = 0;  // in the template's table
    engine::Vector2 effectDistance{1, -1};
    bool useGraphicAlpha = true;
};

// On all four sides.
class Outline final : public Shadow {
    TYPED(Outline, Shadow, "Engine.UI.Outline")

    bool Modify(std::vector<UIVertex>& verts) override;
    // Goes by its own switch, so turning shadows off leaves outlines on.
    bool IsDrawn() const override { return IsActiveAndEnabled() && enabledOutLine; }
    static bool EnabledOutLine() { return enabledOutLine; }

    static inline bool enabledOutLine = true;
};
