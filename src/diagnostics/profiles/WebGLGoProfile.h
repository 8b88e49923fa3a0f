// Scene objects made from templates: how often, for whom, and how many particle renderers each one has.
#pragma once

#include "diagnostics/profiles/Records.h"
#include "diagnostics/profiles/ReportingProfile.h"

namespace QelEngine::WebGL {

class WebGLGoProfile final : public TableProfile {
public:
    static constexpr WebGLProfileType Kind = WebGLProfileType::WebGLGoProfile;
    WebGLGoProfile() : TableProfile(Kind, "go.csv", "Res-SceneObject") {}
    static void ReceiveHooks();

    void OnCreateSceneObject(std::string_view bundleName, std::string_view assetName,
                             const engine::Ref<engine::SceneObject>& go, LoadPriority loadPriority);

private:
    struct GoItem {
        int32_t instantiateCount = 0, frame = 0;  // of the last one
        int32_t particleCount = 0;                // of the first one, like its priority
        LoadPriority priority = LoadPriority::Normal;
    };
    std::string WriteTable() override;

    OrderedMap<std::string, OrderedMap<std::string, GoItem>> goItemDic;
};

}  // namespace QelEngine::WebGL
