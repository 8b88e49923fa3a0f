// Loads an actor's clips as its animator comes to need them, and keeps the actor hidden until it has
// something to play.
#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "assets/ActorAnimControllerSetting.h"
#include "assets/IAnimControllerAttach.h"
#include "engine/Animator.h"
#include "script/CallbackTypes.h"

class ActorRender;

class ActorAnimController final : public engine::Component, public QelEngine::WebGL::IAnimControllerAttach {
    TYPED(ActorAnimController, engine::Component, "ActorAnimController")

    using Setting = engine::Ref<QelEngine::WebGL::ActorAnimControllerSetting>;
    using Clip = engine::Ref<engine::AnimationClip>;
    using Clips = std::vector<Clip>;

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override { TryInitialize(); }
    void Update() override;
    void OnDisable() override;
    void OnDestroy() override { TryDestroy(); }

    const engine::Ref<engine::Animator>& Animator() const { return animator; }
    void SetAnimator(const engine::Ref<engine::Animator>& value) { Replace(animator, value); }
    const Setting& GetSetting() const { return setting; }
    void SetSetting(const Setting& value) { Replace(setting, value); }

    void Clear();  // for the next user of a pooled actor
    void SetLoadPriority(QelEngine::WebGL::LoadPriority loadPriority) override;
    bool IsActiveClipsAllLoaded() const { return setting && setting->IsActiveClipsAllLoaded(); }
    float GetAnimationClipLength(const Clip& clip) const;  // seconds
    // Before they are played: clips by their names, with commas between them. `action` is told once, when
    // they are here; a later call takes its place. Meanwhile the actor may be hidden.
    void PreActiveClip(const std::string& clipNameStr, bool isForceRenderingOff, const Callback& action);

    // ---- how far it goes on out of sight ----
    void SetIsMainRole(bool value) { isMainRole = value; }  // it keeps its clips while disabled, too
    void SetIsInUI(bool value) { isInUI = value; }
    void SetAnimatorIsAlwaysAnimate(bool value) { isAlwaysAnimate = value; }
    void SetAnimatorIsCullComplete(bool value) { isCullComplete = value; }

    // Its animator entered or left a state.
    void OnStateChange(int32_t layerIndex, const engine::AnimatorControllerPlayable& playable);

private:
    void TryInitialize();
    void TryDestroy();
    // What it holds of the old one is given back.
    template <class T>
    void Replace(engine::Ref<T>& field, const engine::Ref<T>& value) {
        if (field == value) return;
        const bool wasInitialized = isInitialized;
        TryDestroy();
        field = value;
        if (wasInitialized) TryInitialize();
    }

    engine::AnimatorCulling ChooseCullingMode() const;
    void UpdateClipActive();
    bool UpdateClipList(Clips& clips) const;  // true when none is left
    void UpdateRenderingOff();
    void TryActiveClips(const Clips& clips) const;

    engine::Ref<engine::Animator> animator;
    Setting setting;

    bool isInitialized = false;  // it holds a reference on the setting
    engine::AnimatorCulling orignalCullingMode = engine::AnimatorCulling::AlwaysAnimate;
    engine::Ref<ActorRender> actorRender;
    bool isMainRole = false, isInUI = false, isAlwaysAnimate = false, isCullComplete = false;
    bool isNeedUpdateAnimatorClipInfo = false;
    bool isRenderingOff = false;  // by this component
    Callback preActiveAction;
    Clips preActiveClipActiveList;  // the actor is hidden until they are here
    Clips onlyPreActiveClipList;
};

// Finds the component that drives an animator.
class ActorAnimControllers {
public:
    static void AddController(ActorAnimController& controller);  // the first of an animator stays
    static void RemoveController(ActorAnimController& controller);
    static void OnStateChange(engine::Animator& animator, int32_t layerIndex,
                              const engine::AnimatorControllerPlayable& playable);

private:
    static inline std::unordered_map<engine::Ref<engine::Animator>, engine::Ref<ActorAnimController>>
        controllerDic;
};

// Authored on the states of actors' controllers.
class ActorAnimStateMachineBehaviour final : public engine::StateMachineBehaviour {
    TYPED(ActorAnimStateMachineBehaviour, engine::StateMachineBehaviour, "ActorAnimStateMachineBehaviour")

    void OnStateEnter(engine::Animator& animator, const engine::AnimatorStateInfo&, int layer,
                      const engine::AnimatorControllerPlayable& playable) override {
        ActorAnimControllers::OnStateChange(animator, layer, playable);
    }
    void OnStateExit(engine::Animator& animator, const engine::AnimatorStateInfo&, int layer,
                     const engine::AnimatorControllerPlayable& playable) override {
        ActorAnimControllers::OnStateChange(animator, layer, playable);
    }
};
