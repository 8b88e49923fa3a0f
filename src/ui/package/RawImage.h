// Shows a whole texture.
#pragma once

#include "engine/Component.h"
#include "engine/Texture.h"

// Holds a reference to one texture, empty until set, and offers it to field visitors.
class RawImage final : public engine::Component {
    TYPED(RawImage, engine::Component, "Engine.UI.RawImage")

    void Fields(engine::FieldVisitor& v) override;

    engine::Ref<engine::Texture> texture;
};
