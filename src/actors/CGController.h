// Runs one cut-scene: puts the live characters into its timeline, plays it, and gives them back as they were.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "actors/CutSceneRole.h"
#include "core/ICutScene.h"
#include "engine/Animator.h"
#include "engine/SignalReceiver.h"
#include "script/CallbackTypes.h"
#include "ui/controls/Button.h"

class CGController final : public engine::Component, public ICutScene {
    TYPED(CGController, engine::Component, "CGController")

    using Actor = engine::Ref<engine::SceneObject>;

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override;
    void Start() override;
    void Update() override;
    void OnDisable() override;
    void OnDestroy() override;

    // ---- what is played; tracks go by their names ----
    // Below 0: the template's own; one that doesn't exist changes only the mode.
    void SwitchToTimeLine(int32_t index, int32_t mode_index);
    void SetActorOffset(const std::string& track_name, engine::Vector3 offset);
    void SetActorRotation(const std::string& track_name, engine::Vector3 angle);
    void SetTrackMute(const std::string& track_name, bool is_mute);
    void ClearGenericBinding(const std::string& track);  // and pauses

    // ---- who plays ----
    bool AddActor(const Actor& new_actor, const std::string& track_name);
    // Parts that move with a track's actor, on a copy of its clips.
    void AddFaceAndHair(const Actor& face, const Actor& hair, const std::string& track_name);

    // ---- the play ----
    void Play();
    void Pause();
    void Resume();
    void Stop();  // tells nobody
    void Skip() { OnPlayEnd(); }
    void Clear();  // gives the characters back

    // Gets 1 in every frame in which the timeline holds at its end, and 0 when the play is over.
    void SetPlayEndCallback(const Callback_int& value) { endCallback = value; }
    void AddSignalCallBack(int32_t idx, const EventAction& action);  // in place of those added before
    void RemoveSignalCallBack(int32_t idx);

    void SetCameraActive(bool value);
    float CurDirectorTime() const override { return director ? float(director->Time()) : 0; }

    engine::Ref<engine::Transform> Camera;

private:
    static inline std::vector<CGController*> all;  // from waking to the end

    enum class State {
        Idle,
        Awaited,  // as soon as its clips are here
        Playing,  // or paused
        Hidden    // in the middle, which was its end; that is told when it is shown again
    };

    void OnPlayed(const engine::Ref<engine::PlayableDirector>&);
    void End();
    void OnPlayEnd();
    void SetHdModel();
    template <class F>
    void ForEachDirector(F act) const;

    bool IsUnderWay() const;  // or paused
    CutSceneRole* RoleOf(const Actor& actor) const;
    CutSceneRole& Engage(const Actor& actor, bool isSeated);
    void OnPooled(const Actor& tree, const Actor& templateObject);
    void ChangeAttachTranform(engine::Transform& actor);

    engine::Ref<engine::PlayableDirector> AddDirector(const std::string& track_name);
    static void BindParts(engine::PlayableDirector& extra, const Actor& face, const Actor& hair);

    engine::Ref<Button> skinBtn;                           // skips
    std::vector<engine::Ref<AttachTransform>> roleEffcts;  // ride on bones of the main role
    std::vector<engine::Ref<engine::TimelineAsset>> timelineAssets;

    engine::Ref<engine::PlayableDirector> director;
    engine::Ref<engine::SignalReceiver> signalReceiver;
    engine::Ref<engine::TimelineAsset> defaultTimeLineAsset;
    bool playsOnAwake = false;  // as authored
    Callback_int endCallback;
    std::vector<std::unique_ptr<CutSceneRole>> newActorList;
    PausedAnimators pausedScenery;
    std::map<std::string, engine::Ref<engine::PlayableDirector>> playableDirectorDic;  // of faces and hair
    State state = State::Idle;
};
