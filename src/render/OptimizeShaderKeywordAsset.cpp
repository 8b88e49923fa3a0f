#include "render/OptimizeShaderKeywordAsset.h"

#include "engine/FieldVisitor.h"

void OptimizeShaderKeywordAsset::Keyword::Fields(engine::FieldVisitor& v) {
    v("mask", mask);
    v("key", key);
}

void OptimizeShaderKeywordAsset::ClearInstance() {
    engine::DestroyImmediate(std::exchange(Instance, nullptr));
}

void OptimizeShaderKeywordAsset::Fields(engine::FieldVisitor& v) {
    DataAsset::Fields(v);
    v("keywords", keywords);
}

void OptimizeShaderKeywordAsset::OnEnable() {
    Instance = this;
    for (const Keyword& keyword : keywords) {
        key2IndexMap[keyword.key] = keyword.mask;
        index2Keymap[keyword.mask] = keyword.key;
    }
}
