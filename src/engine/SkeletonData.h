// Flat figures moved by bones: the bones as a text, the pictures on them as atlases.
#pragma once

#include <vector>

#include "engine/Asset.h"
#include "engine/Material.h"

namespace engine {

class SkeletonAtlas final : public DataAsset {
    TYPED(SkeletonAtlas, DataAsset, "Engine.SkeletonAtlas")

    void Fields(FieldVisitor& v) override;

    Ref<TextAsset> atlasFile;
    std::vector<Ref<Material>> materials;
};

class SkeletonData : public DataAsset {
    TYPED(SkeletonData, DataAsset, "Engine.SkeletonData")

    void Fields(FieldVisitor& v) override;

    Ref<TextAsset> skeletonJson;
    std::vector<Ref<SkeletonAtlas>> atlasAssets;
};

}  // namespace engine
