// Sets a text in columns, from top to bottom.
#pragma once

#include "ui/graphics/Modifiers.h"

class VirticalText final : public MeshEffect {
    TYPED(VirticalText, MeshEffect, "VirticalText")

    enum class PosType : int32_t { leftToRight, righTotLeft };

    void Fields(engine::FieldVisitor& v) override;
    void ModifyMesh(VertexBuilder& builder) override;

private:
    float spacing = 1;  // from letter to letter, of the font's size
    PosType orientation = PosType::leftToRight;
};
