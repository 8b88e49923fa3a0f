// Effects of actors and UI models as bits of one integer property, in place of a shader keyword each.
#pragma once

#include <cstdint>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/Material.h"

class OptimizeShaderKeywordAsset final : public engine::DataAsset {
    TYPED(OptimizeShaderKeywordAsset, engine::DataAsset, "OptimizeShaderKeywordAsset")

    using Material = engine::Ref<engine::Material>;

    struct Keyword {
        int32_t mask = 0;
        std::string key;
        void Fields(engine::FieldVisitor& v);
    };

    static inline engine::Ref<OptimizeShaderKeywordAsset> Instance;  // the one loaded last
    static void ClearInstance();                                     // unloads it, too

    // Without the asset these do nothing.
    static bool TryGetMask(const std::string& key, int32_t& mask);
    static void EnableKeyword(const Material& material, const std::string& key, bool isSingle);
    static void EnableKeyword(const Material& material, int32_t mask, bool isSingle);  // single: it alone
    static void DisableKeyword(const Material& material, const std::string& key);
    static void DisableKeyword(const Material& material, int32_t mask);
    static void DisablePostEffect(const Material& material);

    std::string GetKeyword(int32_t mask) const;
    int32_t GetKeywordMask(const std::string& key) const;

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
    void OnDisable() override;

    std::vector<Keyword> keywords;
    std::unordered_map<std::string, int32_t> key2IndexMap;
    std::unordered_map<int32_t, std::string> index2Keymap;
};
