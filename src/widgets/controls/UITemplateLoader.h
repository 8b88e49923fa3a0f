// A place in a screen whose content is made when it is first shown.
#pragma once

#include "engine/Asset.h"
#include "engine/SceneObject.h"
#include "script/CallbackTypes.h"

class UITemplateLoader : public engine::Component {
    TYPED(UITemplateLoader, engine::Component, "UITemplateLoader")

    virtual void Wait(const Callback_SceneObject& callback) = 0;  // gets the content once it is there
};

class UITemplateLoaderSync final : public UITemplateLoader {
    TYPED(UITemplateLoaderSync, UITemplateLoader, "UITemplateLoaderSync")

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
    void Wait(const Callback_SceneObject& callback) override;

private:
    bool IsEndless() const;

    static inline std::vector<engine::Ref<UITemplateLoaderSync>>
        making;  // their content; the outermost first
    engine::Ref<engine::SceneObject> original, instance;
    Callback_SceneObject waitLoad;  // the last one who asked
};

// Authored records that nothing here reads.
class UITemplatePanel final : public engine::Component {
    TYPED(UITemplatePanel, engine::Component, "UITemplatePanel")

    void Fields(engine::FieldVisitor& v) override;

    engine::Ref<engine::SceneObject> panel;
};
class UIBundleDependChecker final : public engine::DataAsset {
    TYPED(UIBundleDependChecker, engine::DataAsset, "UIBundleDependChecker")

    struct Pair {
        engine::Ref<engine::Object> templateFolder, atlasFolder;
        void Fields(engine::FieldVisitor& v);
    };
    void Fields(engine::FieldVisitor& v) override;

    std::vector<Pair> pairs;
};
