// A graphic that masks above it can cut off.
#pragma once

#include "ui/graphics/Graphic.h"

class MaskableGraphic : public Graphic {
    TYPED(MaskableGraphic, Graphic, "Engine.UI.MaskableGraphic")

    void Fields(engine::FieldVisitor& v) override;

protected:
    bool m_Maskable = true;
    bool m_MaskStencilable = true;  // takes part in stencil masking
};
