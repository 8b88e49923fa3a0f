// The graphics quality levels, chosen by the scripts; each has a pipeline asset a kind of platform.
#pragma once

#include <deque>
#include <string>
#include <vector>

#include "engine/Asset.h"
#include "render/TarnRenderPipelineAsset.h"
#include "script/CallbackTypes.h"

namespace Kestrel {

struct QualityLevel : base::Typed {
    TYPED(QualityLevel, base::Typed, "Kestrel.QualityLevel")
    using PipelineAsset = engine::Ref<QelEngine::TarnRenderPipelineAsset>;

    void Fields(engine::FieldVisitor& v);
    void Active() const;
    const std::string& Name() const { return name; }

    std::string name;
    PipelineAsset editorRenderPipeline, androidWebRenderPipeline, iosWebRenderPipeline, pcWebRenderPipeline,
        appRenderPipeline;
    engine::QualitySettings settings;  // of the engine; only what a level sets
    bool enableOutLine = true, enableShadow = true;

private:
    const PipelineAsset& OfPlatform() const;
};

// Who wants to know of a change; what the answer to listening is good for is to end it.
struct QualityListener : base::Typed {
    TYPED(QualityListener, base::Typed, "Kestrel.QualityListener")
    explicit QualityListener(Callback c) : callback(std::move(c)) {}
    const Callback callback;
};

class QualityConfig final : public engine::DataAsset {
    TYPED(QualityConfig, engine::DataAsset, "Kestrel.QualityConfig")

    static inline engine::Ref<QualityConfig> Instance;  // the one loaded last
    static void ClearInstance();                        // unloads it, too

    static int32_t GetQualityLevel() { return qualityLevel; }
    static void SetQualityLevel(int32_t value);
    using Node = std::shared_ptr<QualityListener>;
    static Node ListenQualityChanged(const Callback& callback);
    static void UnlistenQualtiy(const Node& node);
    static void OnGameStop();

    int32_t GetLevelCount() const { return int32_t(levels.size()); }
    const QualityLevel* GetLevel(int32_t index) const;  // null when there is none
    const QualityLevel* GetLevel(const std::string& name) const;
    static int32_t GetMaxQualityLevel() { return 0; }

    // Of the pipeline asset in use; without one they read as their defaults and can't be set.
    static bool GetOpenSceneObjCulling();
    static void SetOpenSceneObjCulling(bool value);
    static bool GetOpenActorLOD();
    static void SetOpenActorLOD(bool value);
    static bool GetTerrainDetailsSync();
    static void SetTerrainDetailsSync(bool value);
    static bool GetOpenShadowNoCascades();
    static void SetOpenShadowNoCascades(bool value);

    static void OnPixelRatioChanged();
    static inline void (*onPixelRatioChanged)() = nullptr;  // of the texts laid out by it

    static void SetIsFullView(bool isInFullScreenView);  // shows all of the UI's shadows and outlines
    static void EnableUIShadow(bool enableShadow, bool enableOutline);

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
    void OnDisable() override;

    std::vector<QualityLevel> levels;

private:
    void OnQualityLevelChanged() const;
    static void UpdateUIShadow();

    static inline int32_t qualityLevel = 0;
    static inline bool isFullView = false, useUIShadow = true, useUIOutline = true;
};

// Carried with scene objects that art tuned a level by a level.
class QualityControlActive final : public engine::Component {
    TYPED(QualityControlActive, engine::Component, "Kestrel.QualityControlActive")

    struct ControlItem {
        engine::Ref<engine::Object> Target;
        std::deque<bool> EnabledLevels;
        void Fields(engine::FieldVisitor& v);
    };

    void Fields(engine::FieldVisitor& v) override;
    void SetOverrideLevel(int32_t level) { overrideLevel = level; }

    std::vector<ControlItem> controls;
    int32_t overrideLevel = -1;
    bool isBestFlagByArt = false;
};

}  // namespace Kestrel
