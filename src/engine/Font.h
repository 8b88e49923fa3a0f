// Letters as pictures.
#pragma once

#include "engine/Asset.h"
#include "engine/Material.h"

namespace engine {

class Font final : public Asset {
    TYPED(Font, Asset, "Engine.Font")

    void Fields(FieldVisitor& v) override;

    Ref<Material> material;  // with the letters as its texture
};

}  // namespace engine
