/*
 * Decides whether a feature may run, from two kinds of data. FeaturesSettings looks a name up in a
 * dictionary of pointers filled by AddFeatureSetting and reads `enable` at the moment of asking.
 * QelFeaturesProfile searches its components for the full name of the feature's type and remembers
 * the answer. Both answer false for what they don't know.
 */
#include "render/FeaturesSettings.h"

#include <algorithm>

#include "engine/FieldVisitor.h"

namespace QelEngine {

void BaseFeatureSetting::Fields(engine::FieldVisitor& v) { v("enable", enable); }

void FeaturesSettings::Fields(engine::FieldVisitor& v) { v("qualityLevel", qualityLevel); }

void FeaturesSettings::AddFeatureSetting(const std::string& featureName, BaseFeatureSetting* featureSetting) {
    if (!featureSetting) return;
    featureSetting->featureName = featureName;
    // A name added twice leads to the later setting. The dictionary owns nothing, so a setting
    // must outlive it and stay at its address.
    featureSettingDic[featureName] = featureSetting;
}
bool FeaturesSettings::IsQualityEnable(const std::string& featureName) const {
    auto found = featureSettingDic.find(featureName);
    return found != featureSettingDic.end() && found->second->enable;
}

void QelFeaturesComponent::Fields(engine::FieldVisitor& v) {
    v("active", active);
    v("typeFeatureFullName", typeFeatureFullName);
    v("displayName", displayName);
}

void QelFeaturesProfile::Fields(engine::FieldVisitor& v) {
    v("qualityLevel", qualityLevel);
    v("components", components);
}
void QelFeaturesProfile::OnEnable() {
    std::erase_if(components, [](const auto& component) { return !component; });
}

bool QelFeaturesProfile::Has(const base::TypeInfo& type) const {
    return std::any_of(components.begin(), components.end(),
                       [&](const auto& component) { return component && &component->Type() == &type; });
}

bool QelFeaturesProfile::IsQualityEnable(const base::TypeInfo& typeFeature) {
    if (auto known = qualityEnableDic.find(&typeFeature); known != qualityEnableDic.end())
        return known->second;
    auto component = std::find_if(components.begin(), components.end(), [&](const auto& c) {
        // Compares the feature's type name held as text, whereas Has compares the component's own
        // type. The first match decides.
        return c && c->typeFeatureFullName == typeFeature.fullName;
    });
    return qualityEnableDic[&typeFeature] = component != components.end() && (*component)->active;
}

}  // namespace QelEngine
