/*
 * Switches effects on a material by changing bits of one integer property, with a table that turns
 * names into masks. Enabling an asset makes it Instance and sorts its keywords into two maps, one
 * for each direction. The overloads that take a name look the mask up through Instance and hand it
 * to the mask overloads, which read, alter and write the property through Change. Those never
 * touch the table, so they work without a loaded asset.
 */
#include "render/OptimizeShaderKeywordAsset.h"

#include "base/Format.h"
#include "base/Numbers.h"
#include "engine/FieldVisitor.h"
#include "engine/Log.h"

void OptimizeShaderKeywordAsset::Keyword::Fields(engine::FieldVisitor& v) {
    v("mask", mask);
    v("key", key);
}
void OptimizeShaderKeywordAsset::Fields(engine::FieldVisitor& v) {
    DataAsset::Fields(v);
    v("keywords", keywords);
}

void OptimizeShaderKeywordAsset::ClearInstance() {
    // Instance is emptied before the asset is destroyed, so code that runs during the destruction
    // no longer finds it there.
    engine::DestroyImmediate(std::exchange(Instance, nullptr));
}

void OptimizeShaderKeywordAsset::OnEnable() {
    Instance = this;
    // A repeated key or mask ends the loop with an error, and the entries after it stay out of the
    // maps.
    for (const auto& [mask, key] : keywords)
        if (!key2IndexMap.emplace(key, mask).second || !index2Keymap.emplace(mask, key).second)
            return engine::LogError(
                base::Format("[OptimizeShaderKeywordAsset] {0} = {1} stands there twice", key, mask));
}
void OptimizeShaderKeywordAsset::OnDisable() {
    // A newer asset may have taken Instance over by now, and that one has to stay.
    if (Instance.Get() == this) Instance = nullptr;
}

// ---- the table ----------------------------------------------------------------------------------

std::string OptimizeShaderKeywordAsset::GetKeyword(int32_t mask) const {
    auto found = index2Keymap.find(mask);
    return found == index2Keymap.end() ? std::string() : found->second;
}
int32_t OptimizeShaderKeywordAsset::GetKeywordMask(const std::string& key) const {
    auto found = key2IndexMap.find(key);
    // An unknown key gives 0, a mask that changes nothing when it is added or removed.
    return found == key2IndexMap.end() ? 0 : found->second;
}

// Writes mask only when it returns true, which is why callers may pass an uninitialised variable.
// A missing asset fails silently, an unknown key is logged.
static bool Find(const std::string& key, int32_t& mask, std::string_view complaint) {
    if (!OptimizeShaderKeywordAsset::Instance) return false;
    const auto& known = OptimizeShaderKeywordAsset::Instance->key2IndexMap;
    auto found = known.find(key);
    if (found == known.end()) {
        engine::LogError(base::Format(complaint, key));
        return false;
    }
    mask = found->second;
    return true;
}
static constexpr std::string_view CantEnable = "EnableKeyword Fail! Not Exist Key:{0}";
static constexpr std::string_view CantDisable = "DisableKeyword Fail! Not Exist Key:{0}";

bool OptimizeShaderKeywordAsset::TryGetMask(const std::string& key, int32_t& mask) {
    return Find(key, mask, CantEnable);
}

// ---- on materials -------------------------------------------------------------------------------

static int32_t Property() {
    static const int32_t id = engine::Shader::PropertyToID("_PostEffectType");
    return id;
}
template <class F>
static void Change(const OptimizeShaderKeywordAsset::Material& material, F change) {
    // A null material or one without the property is left alone, so callers need not check either.
    if (!material || !material->HasProperty(Property())) return;
    material->SetInt(Property(), change(material->GetInt(Property())));
}

void OptimizeShaderKeywordAsset::EnableKeyword(const Material& material, const std::string& key,
                                               bool isSingle) {
    int32_t mask;
    if (Find(key, mask, CantEnable)) EnableKeyword(material, mask, isSingle);
}
void OptimizeShaderKeywordAsset::EnableKeyword(const Material& material, int32_t mask, bool isSingle) {
    // With 5 stored and a mask of 2 the result is 7, or just 2 when isSingle is set.
    Change(material, [&](int32_t now) { return isSingle ? mask : now | mask; });
}
void OptimizeShaderKeywordAsset::DisableKeyword(const Material& material, const std::string& key) {
    int32_t mask;
    if (Find(key, mask, CantDisable)) DisableKeyword(material, mask);
}
void OptimizeShaderKeywordAsset::DisableKeyword(const Material& material, int32_t mask) {
    // With 7 stored and a mask of 2 the result is 5; bits that are not set stay as they are.
    Change(material, [&](int32_t now) { return now & ~mask; });
}
void OptimizeShaderKeywordAsset::DisablePostEffect(const Material& material) {
    Change(material, [](int32_t) { return 0; });
}
