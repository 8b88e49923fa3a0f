// Which features run, as data of the pipeline asset: by name, or by the feature's type.
#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "engine/Asset.h"
#include "render/RenderEnums.h"

namespace QelEngine {

struct BaseFeatureSetting {
    bool enable = false;
    std::string featureName;  // set when it is added
    void Fields(engine::FieldVisitor& v);
};

class FeaturesSettings : public engine::DataAsset {
    TYPED(FeaturesSettings, engine::DataAsset, "QelEngine.FeaturesSettings")

    void Fields(engine::FieldVisitor& v) override;

    // `featureSetting`: a member of the derived asset, or null.
    void AddFeatureSetting(const std::string& featureName, BaseFeatureSetting* featureSetting);
    bool IsQualityEnable(const std::string& featureName) const;

    QELQualityLevel qualityLevel = QELQualityLevel::Perfect;

private:
    std::unordered_map<std::string, BaseFeatureSetting*> featureSettingDic;
};

// Switches one type of feature; derived classes add its settings.
class QelFeaturesComponent : public engine::DataAsset {
    TYPED(QelFeaturesComponent, engine::DataAsset, "QelEngine.QelFeaturesComponent")

    void Fields(engine::FieldVisitor& v) override;

    bool active = true;
    std::string typeFeatureFullName;
    std::string displayName;
    bool isDirty = true;
};

class QelFeaturesProfile final : public engine::DataAsset {
    TYPED(QelFeaturesProfile, engine::DataAsset, "QelEngine.QelFeaturesProfile")

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;

    bool Has(const base::TypeInfo& type) const;
    template <class T>
    engine::Ref<T> GetCom() const {  // of exactly this type
        for (const auto& component : components)
            if (component && &component->Type() == &T::Info) return engine::Cast<T>(component);
        return nullptr;
    }
    bool IsQualityEnable(const base::TypeInfo& typeFeature);

    QELQualityLevel qualityLevel = QELQualityLevel::Perfect;
    std::vector<engine::Ref<QelFeaturesComponent>> components;
    bool isDirty = true;

private:
    std::unordered_map<const base::TypeInfo*, bool> qualityEnableDic;  // answers given once
};

}  // namespace QelEngine
