// Letters as pictures.
#pragma once

#include <set>
#include <utility>

#include "engine/Asset.h"
#include "engine/Material.h"

namespace engine {

class Font final : public Asset {
    TYPED(Font, Asset, "Engine.Font")

    void Fields(FieldVisitor& v) override;

    Ref<Material> material;                         // with the letters as its texture
    std::set<std::pair<char16_t, int32_t>> glyphs;  // the letters drawn so far, each with its size
};

}  // namespace engine
