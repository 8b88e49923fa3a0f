// Which bits of a material's one integer property stand for which effect.
#pragma once

#include <cstdint>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/Asset.h"

class OptimizeShaderKeywordAsset final : public engine::DataAsset {
    TYPED(OptimizeShaderKeywordAsset, engine::DataAsset, "OptimizeShaderKeywordAsset")

    struct Keyword {
        int32_t mask = 0;
        std::string key;
        void Fields(engine::FieldVisitor& v);
    };

    static inline engine::Ref<OptimizeShaderKeywordAsset> Instance;  // the one loaded last

    static void ClearInstance();  // unloads it, too

    std::vector<Keyword> keywords;
    std::unordered_map<std::string, int32_t> key2IndexMap;
    std::unordered_map<int32_t, std::string> index2Keymap;

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
};
