// What the skinned meshes of actors and effects cost: their triangles, and for how long they were there.
#pragma once

#include <map>
#include <vector>

#include "diagnostics/profiles/Records.h"
#include "diagnostics/profiles/ReportingProfile.h"
#include "render/QELEffect.h"

namespace QelEngine::WebGL {

class WebGLSkinProfile final : public TableProfile {
public:
    static constexpr WebGLProfileType Kind = WebGLProfileType::WebGLSkinProfile;
    WebGLSkinProfile() : TableProfile(Kind, "skin.csv", "WebGLSkinProfile") {}
    static void ReceiveHooks();

    using Actor = engine::Ref<IActorRender>;

    void Start() override;
    void Update() override;
    void OnEffectEnable(const engine::Ref<QELEffect>& effect);
    void OnEffectDisable(const engine::Ref<QELEffect>& effect);
    void OnEffectDestroy(const engine::Ref<QELEffect>& effect);
    void OnActorRenderEnable(const Actor& actorRender);
    void OnActorRenderDisable(const Actor& actorRender);
    void OnActorRenderDestroy(const Actor& actorRender);

private:
    struct GoItem {  // may be both an effect and an actor
        engine::Ref<engine::SceneObject> go;
        engine::Ref<QELEffect> effect;
        Actor actorRender;
        std::string abName, assetName;  // empty until known
        Stay active;
    };
    struct SkinRecordItem {
        std::string name, meshName;
        float totalActiveTime = 0;
        int32_t triangleCounts[3] = {};  // of the full mesh and the two coarser ones, once seen
    };
    using Renderers = std::vector<engine::Ref<engine::SkinnedMeshRenderer>>;

    GoItem& OnObjectEnable(const engine::Ref<engine::SceneObject>& go);
    void OnObjectDisable(const engine::Ref<engine::SceneObject>& go);
    void OnObjectDestroy(const engine::Ref<engine::SceneObject>& go);
    static void TryCalcAbAssetName(GoItem& item);
    static Renderers GetSkinnedMeshRenderers(const GoItem& item);
    void CalcSkins(GoItem& item);
    std::string WriteTable() override;

    std::map<int32_t, GoItem> goDic;  // those that live, by instance id
    std::vector<int32_t> newOwners;   // whose templates are not known yet
    // By "archive#asset" or the object's name, then in the order of its renderers.
    OrderedMap<std::string, std::vector<SkinRecordItem>> skinRecordsDic;
};

}  // namespace QelEngine::WebGL
