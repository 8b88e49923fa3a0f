// Widens the gaps between a text's letters.
#pragma once

#include "ui/graphics/Modifiers.h"

class TextSpacing final : public MeshEffect {
    TYPED(TextSpacing, MeshEffect, "TextSpacing")

    void Fields(engine::FieldVisitor& v) override;
    void ModifyMesh(VertexBuilder& builder) override;

private:
    float textSpacing = 1;
};
