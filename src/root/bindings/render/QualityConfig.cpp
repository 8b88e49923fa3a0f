#include "render/QualityConfig.h"

#include "script/Binding.h"

using Kestrel::QualityConfig;
using Kestrel::QualityLevel;

static std::shared_ptr<QualityLevel> LevelAt(const QualityConfig& config, int32_t index) {
    const QualityLevel* level = config.GetLevel(index);
    if (!level) throw ScriptError("no quality level of this index");
    return std::make_shared<QualityLevel>(*level);
}
static std::shared_ptr<QualityLevel> LevelNamed(const QualityConfig& config, const std::string& name) {
    const QualityLevel* level = config.GetLevel(name);
    return level ? std::make_shared<QualityLevel>(*level) : nullptr;
}

void BindQualityConfig(script::ClassTree& tree) {
    tree.Class<QualityConfig>()
        .Fn<&QualityConfig::OnGameStop>("OnGameStop")
        .Fn<&QualityConfig::ClearInstance>("ClearInstance")
        .Fn<&QualityConfig::ListenQualityChanged>("ListenQualityChanged")
        .Fn<&QualityConfig::UnlistenQualtiy>("UnlistenQualtiy")
        .Fn<&QualityConfig::OnPixelRatioChanged>("OnPixelRatioChanged")
        .Fn<&QualityConfig::SetIsFullView>("SetIsFullView")
        .Fn<&LevelAt, &LevelNamed>("GetLevel")
        .Var<&QualityConfig::Instance>("Instance")
        .Property<&QualityConfig::GetQualityLevel, &QualityConfig::SetQualityLevel>("QualityLevel")
        .Property<&QualityConfig::GetOpenSceneObjCulling, &QualityConfig::SetOpenSceneObjCulling>(
            "OpenSceneObjCulling")
        .Property<&QualityConfig::GetOpenActorLOD, &QualityConfig::SetOpenActorLOD>("OpenActorLOD")
        .Property<&QualityConfig::GetTerrainDetailsSync, &QualityConfig::SetTerrainDetailsSync>(
            "TerrainDetailsSync");
}
