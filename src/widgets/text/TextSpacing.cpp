#include "widgets/text/TextSpacing.h"

#include "engine/FieldVisitor.h"

void TextSpacing::Fields(engine::FieldVisitor& v) {
    MeshEffect::Fields(v);
    v("textSpacing", textSpacing);
}

// Counted over the whole text: lines don't begin anew.
void TextSpacing::ModifyMesh(VertexBuilder& builder) {
    if (!IsActiveAndEnabled()) return;
    for (int32_t i = 0; i < builder.CurrentVertCount(); ++i)
        builder.Vertex(i).position.x += textSpacing * float(i / 4);
}
