// On the root of every character, creature and mount: gives its renderers their materials, keeps them hidden
// until all they need is here, asks for that only near the main camera's view, and changes how they look.
#pragma once

#include <memory>
#include <optional>
#include <set>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "actors/IActorRender.h"
#include "actors/TurnQueue.h"
#include "assets/RendererVisibles.h"
#include "script/CallbackTypes.h"

class ActorAnimController;
class ActorGhost;
class IActorRenderEffect;
enum class ActoRenderEffectType : int32_t;

namespace Game {
class SceneObjectAttach;
}

class ActorRender final : public engine::Component, public QelEngine::WebGL::IActorRender {
    TYPED(ActorRender, engine::Component, "ActorRender")

    using Material = engine::Ref<engine::Material>;
    using RenderingReason = QelEngine::WebGL::RenderingReason;

    struct RenderItem {
        static constexpr base::TypeInfo Info{"ActorRender.RenderItem", &base::Typed::Info};

        engine::Ref<engine::Renderer> renderer;
        // Of numbers of the material data, 0 for none; without archives as authored.
        Material highMaterial, uiMaterial;
        int32_t highMaterialId = 0, uiMaterialId = 0;
        bool notCastShadow = false;  // whatever the actor does
        void Fields(engine::FieldVisitor& v);
    };

    ActorRender();
    ~ActorRender() override;

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override;
    void OnEnable() override;
    void Update() override;
    void OnDisable() override;
    void OnDestroy() override;

    // ---- setting it up, and back for the next user of a pooled one ----
    void Init(bool isMainRole, int32_t sortingOrder, int32_t meshLodLevel, int32_t materialLodLevel,
              bool ignorePlaneTest, int32_t materialQuality, bool isDisableAllAttachEffect,
              int32_t effectQualityLevel, bool isCastShadow, bool isGray, int32_t boneWeight);
    void Clear();
    // As the pool gets it: a moving one again, without what Clear leaves. Loads nothing.
    void ReturnToTemplate(const ActorRender& authored);

    // ---- what it loads ----
    void SetIgnorePlaneTest(bool value);                           // as if it were in view
    bool IsLate() const { return loadingTime >= MaxLoadingTime; }  // nobody waits for it any more
    void SetUseMeshLODLevel(int32_t value) override;
    void SetUseMaterialLODLevel(int32_t value) override { materialLodLevel = value; }
    void SetIsUseLODCulling(bool useCulling, int32_t lodLevelBias);           // by its size on the screen
    void SetUseLOD(bool /*useLOD*/) {}                                        // kept for the scripts
    void SetIsDisableAllAttachEffects(bool isDisable, int32_t qualityLevel);  // -1: their own quality
    void StartLoadAttachEffect();

    // ---- animation ----
    const engine::Ref<ActorAnimController>& AnimController();  // beside it, if there is one
    void SetIsMainRole(bool value);
    void SetAnimatorIsAlwaysAnimate(bool value);
    void PreActiveAnimationClip(const std::string& clipNameStr, bool isForceRenderingOff,
                                const Callback& action);

    // ---- materials ----
    static constexpr int32_t UIQuality = 3;  // shown in the UI
    void SetMaterialQuality(int32_t value);  // 0 to 3
    int32_t GetMaterialQuality() const { return materialQuality; }
    void SetRenderOverrideMaterial(const Material& material);  // null: their own again
    std::vector<Material> GetMaterialsByQuality(int32_t quality) const;
    void SetRenderQueue(int32_t renderQueue);  // below 3000: as authored

    // ---- looks; the last post effect wins ----
    void SetPostEffect(bool isEnable, int32_t postEffectType, engine::Vector4 postEffectParam);
    void SetIsGray(bool value);
    void SetIsMultiColor(bool value, engine::Color color);
    void SetIsHdTexture(bool value);
    void SetIsCastShadow(bool value);
    void ApplyLooks();  // to materials that don't have them yet
    void SetDyeingColor(bool /*isDyeing*/, engine::Color, const std::string& /*json*/) {}  // for the scripts
    void SetForceRendererOff(bool /*forceRendereringOff*/) {}                              // these two

    // ---- timed effects ----
    IActorRenderEffect* GetRenderEffect(ActoRenderEffectType type);  // lives as long as the actor
    void PlayDissolveEffect(const engine::Ref<engine::Texture>& texture);
    void PlayFadeEffect(bool isFadeIn, float time, const Callback& callback);
    void PlayBlinkEffect();
    void StopAllRenderEffects();

    // ---- its pose, frozen; false when not all of it could be ----
    bool TryCreateGhost();
    void ClearGhost();

    // ---- renderers ----
    void TrySetForceRenderingOff(bool value, RenderingReason reason);
    void SetRenderingValue(bool value, RenderingReason reason);  // by scripts: until it goes to the pool
    bool IsMatAndMeshReady() const;
    const std::vector<RenderItem>& GetRenderList() const { return renderList; }
    std::vector<engine::Ref<engine::Renderer>> GetRenderers() const;  // with the missing ones
    std::vector<engine::Ref<engine::SkinnedMeshRenderer>> GetSkinnedMeshRenderers() const override;
    engine::Vector3 GetBoundExtents() const override;
    void GetAttach(engine::Ref<QelEngine::WebGL::MeshAttach>& meshes,
                   engine::Ref<QelEngine::WebGL::MaterialAttach>& materials) const override;
    engine::Ref<engine::SceneObject> GetSceneObject() const override;
    void DebugLog() const;

    static int32_t WaitPlaneTestCount() { return waitPlaneTest.Count(); }  // enabled, but not seen yet

private:
    struct PostEffect {
        bool isEnable = false;
        int32_t type = 0;
        engine::Vector4 param;
    };

    void PassPlaneTest();
    void TryEnableMaterialAttach();
    void UpdateReadiness();
    bool IsLoading() const;
    bool IsMaterialReady(bool withoutLost) const;

    const Material& ChooseMaterial(const RenderItem& item, int32_t quality) const;
    void UpdateSharedMaterial();
    void ApplyHdTexture();
    void ApplyGray();
    void ApplyMultiColor();

    std::vector<RenderItem> renderList;  // the effects refer to it
    engine::Ref<QelEngine::WebGL::MaterialAttach> materialAttach;
    engine::Ref<QelEngine::WebGL::MeshAttach> meshAttach;
    std::vector<engine::Ref<Game::SceneObjectAttach>> allAttachEffects;

    std::unordered_set<Material> orignalMaterialSet;  // chosen for the renderers, without an override
    Material overrideMaterial;
    int32_t materialQuality = -1;  // not chosen yet
    int32_t meshLodLevel = -1;     // none asked for
    int32_t materialLodLevel = 0;
    bool isNeedCalcMatRenderering = false, isNeedCalcMeshRenderering = false;
    static constexpr float MaxLoadingTime = 10;  // seconds
    float loadingTime = 0;                       // since it last had all it needs

    static inline TurnQueue waitPlaneTest;
    TurnQueue::Place planeTestTurn;
    bool isPassPlaneTest = false;  // it has been near the view since it was enabled
    bool ignorePlaneTest = false;

    bool isMainRole = false;
    bool isDisableAllAttachEffect = false;
    int32_t effectQualityLevel = -1;
    bool isGray = false, isHdTexture = false, isMultiColor = false;
    engine::Color multiColor;
    PostEffect postEffect;  // as its clones have it
    std::set<RenderingReason> scriptReasons;
    std::vector<std::unique_ptr<IActorRenderEffect>> rendEffects;
    std::optional<std::unordered_map<engine::Ref<engine::SkinnedMeshRenderer>, engine::Ref<ActorGhost>>>
        ghostDic;
    engine::Ref<ActorAnimController> actorAnimController;
};
