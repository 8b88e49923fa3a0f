/*
 * Binds actors to the tracks of a PlayableDirector and follows the play with a small state
 * machine. AddActor and AddFaceAndHair engage a CutSceneRole for each actor. Play leaves the scene
 * Awaited until OnPlayed or Update finds it running; once the director has stopped, Update goes
 * through OnPlayEnd to End, which stops the directors and drops the roles. Faces and hair run on
 * directors of their own beside the main one. The timeline has to be chosen before actors are
 * added, since bindings go by its tracks and SwitchToTimeLine destroys the extra directors.
 */
#include "actors/CGController.h"

#include <algorithm>
#include <utility>

#include "actors/ActorRender.h"
#include "assets/SceneObjects.h"
#include "assets/TimelineAssetAttach.h"
#include "core/Extensions.h"
#include "engine/Bind.h"
#include "engine/FieldVisitor.h"

using engine::AnimationTrack;
using engine::Animator;
using engine::PlayableDirector;
using engine::Ref;
using engine::TrackAsset;
using QelEngine::WebGL::SceneObjects;
using QelEngine::WebGL::TimelineAssetAttach;

static constexpr std::string_view MainRoleTrack = "MainRoleActTrack", FaceTrack = "face", HairTrack = "hair";

void CGController::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("Camera", Camera);
    v("skinBtn", skinBtn);
    v("roleEffcts", roleEffcts);
    v("timelineAssets", timelineAssets);
}

void CGController::Awake() {
    if (const auto directors = Owner().GetInChildren<PlayableDirector>(); !directors.empty()) {
        director = directors.front();
        defaultTimeLineAsset = director->timeline;
        playsOnAwake = director->playOnAwake;
        director->played += engine::Bind<&CGController::OnPlayed>(this);
    }
    // Engage searches this list for other scenes that hold the same actor, so a scene stays in it
    // until its roles are gone.
    all.push_back(this);
    SceneObjects::pooled += engine::Bind<&CGController::OnPooled>(this);
    signalReceiver = Get<engine::SignalReceiver>();
    if (skinBtn) skinBtn->onClick += engine::Bind<&CGController::Skip>(this);
}

void CGController::Start() {
    if (const auto camera = Camera ? Camera->Get<engine::Camera>() : nullptr) camera->rendersDepth = true;
}

void CGController::Update() {
    // The end that OnDisable made is told here, on the first frame back. endCallback is still
    // there because End leaves it alone.
    if (state == State::Hidden) return OnPlayEnd();
    if (director && director->IsPlaying()) state = State::Playing;
    if (state != State::Playing) return;
    if (director && director->wrapMode == engine::DirectorWrapMode::Hold &&
        director->Time() >= director->Duration())
        endCallback(1);
    // The callback may have ended it.
    if (state == State::Playing && (!director || director->IsStopped())) OnPlayEnd();
}

void CGController::OnDisable() {
    if (state == State::Idle) return;
    // End sets Idle, so Hidden has to be written after it.
    End();
    state = State::Hidden;
}

void CGController::OnDestroy() {
    SceneObjects::pooled -= engine::Bind<&CGController::OnPooled>(this);
    End();
    std::erase(all, this);
}

// ---- the timeline -------------------------------------------------------------------------------

// The tracks of that name; `T` leaves out those of other kinds.
template <class T>
static std::vector<Ref<T>> TracksNamed(const Ref<PlayableDirector>& director, std::string_view name) {
    // Looks at the top level only, unlike Mute, which goes down into child tracks.
    std::vector<Ref<T>> found;
    if (!director || !director->timeline) return found;
    for (const Ref<TrackAsset>& output : director->timeline->tracks)
        if (const Ref<T> track = engine::Cast<T>(output); track && track->Name() == name)
            found.push_back(track);
    return found;
}

void CGController::SwitchToTimeLine(int32_t index, int32_t mode_index) {
    if (!director) return;
    if (index < 0) {
        director->timeline = defaultTimeLineAsset;
    } else if (size_t(index) < timelineAssets.size()) {
        director->timeline = timelineAssets[size_t(index)];
        director->SetTime(0);
    }
    director->wrapMode = engine::DirectorWrapMode(mode_index);
    // The extra directors hold clips copied from the timeline in use until now, so they go, even
    // if only the mode changes, and AddFaceAndHair has to be called again. The map is emptied
    // first, so ForEachDirector can't meet one that is being destroyed.
    for (const auto& [track, extra] : std::exchange(playableDirectorDic, {})) {
        if (!extra) continue;
        extra->Stop();  // or it would pose them once more in this frame
        engine::Destroy(&extra->Owner());
    }
}

// Face and hair tracks made earlier by AddDirector keep the settings they copied then, so offsets
// and angles have to be set before AddFaceAndHair.
void CGController::SetActorOffset(const std::string& track_name, engine::Vector3 offset) {
    for (const auto& track : TracksNamed<AnimationTrack>(director, track_name))
        track->settings.position = offset;
}
void CGController::SetActorRotation(const std::string& track_name, engine::Vector3 angle) {
    for (const auto& track : TracksNamed<AnimationTrack>(director, track_name))
        track->settings.eulerAngles = angle;
}

static void Mute(const std::vector<Ref<TrackAsset>>& tracks, const std::string& name, bool value) {
    for (const Ref<TrackAsset>& track : tracks) {
        if (!track) continue;
        if (track->Name() == name) track->muted = value;
        Mute(track->children, name, value);
    }
}
void CGController::SetTrackMute(const std::string& track_name, bool is_mute) {
    if (director && director->timeline) Mute(director->timeline->tracks, track_name, is_mute);
}

void CGController::ClearGenericBinding(const std::string& track) {
    // Idle keeps Update from reporting an end, while the pause below keeps the position. That is
    // why IsUnderWay asks the directors as well as the state.
    state = State::Idle;
    if (!director) return;
    ForEachDirector([](PlayableDirector& one) { one.Pause(); });
    for (const auto& output : TracksNamed<TrackAsset>(director, track)) director->ClearGenericBinding(output);
}

// ---- the characters -----------------------------------------------------------------------------

CutSceneRole* CGController::RoleOf(const Actor& actor) const {
    // Each role has its own unique_ptr, so the pointer handed out survives growth of the list, but
    // not Clear.
    const auto found =
        std::ranges::find(newActorList, actor, [](const auto& role) { return role->GetActor(); });
    return found == newActorList.end() ? nullptr : found->get();
}

// One that lost a binding in its middle is idle, but only paused.
bool CGController::IsUnderWay() const {
    bool isUnderWay = state != State::Idle;
    ForEachDirector([&](const PlayableDirector& one) { isUnderWay |= !one.IsStopped(); });
    return isUnderWay;
}

// One who is put in twice, or into two cut-scenes, is given back to where the first one found him.
CutSceneRole& CGController::Engage(const Actor& actor, bool isSeated) {
    // A place is remembered only if the actor isn't seated and no scene that holds him is under
    // way. Say scene A plays with him and B takes him too: isMoved becomes true, B's new role gets
    // A's role as other, and B doesn't record the spot where A has put him.
    const CutSceneRole* other = nullptr;
    bool isMoved = isSeated;
    for (const CGController* scene : all)
        if (const CutSceneRole* role = scene->RoleOf(actor)) {
            isMoved |= scene->IsUnderWay();
            if (!other && scene != this) other = role;
        }
    CutSceneRole* role = RoleOf(actor);
    if (!role) role = newActorList.emplace_back(std::make_unique<CutSceneRole>(actor, other)).get();
    if (!isMoved) role->RememberPlace();
    return *role;
}

// Who has gone to the pool must not play on at his next user's.
void CGController::OnPooled(const Actor& tree, const Actor& /*templateObject*/) {
    // The scene itself goes to the pool. Its callback is dropped, or it would be called at the end
    // of the next user's play.
    if (Owner().IsPartOf(tree.Get())) {
        endCallback = {};
        return End();
    }
    ForEachDirector([&](PlayableDirector& one) {
        if (!one.timeline) return;
        for (const Ref<TrackAsset>& track : one.timeline->tracks) {
            const auto bound = engine::Cast<engine::SceneObject>(one.GenericBinding(track));
            if (bound && bound->IsPartOf(tree.Get())) one.ClearGenericBinding(track);
        }
    });
    std::vector<std::unique_ptr<CutSceneRole>> gone;  // their end may come back here
    for (auto& role : newActorList)
        if (role->GetActor() && role->GetActor()->IsPartOf(tree.Get())) gone.push_back(std::move(role));
    // The emptied entries have to go before gone is destroyed at the end of the method: RoleOf
    // reads through each entry and would meet a null one if a role's end led back to it.
    std::erase(newActorList, nullptr);
}

static void InheritAttachment(const engine::SceneObject& from, engine::SceneObject& to) {
    const auto old = from.Get<AttachTransform>();
    if (!old || to.Get<AttachTransform>()) return;
    const auto own = to.AddComponent<AttachTransform>();
    own->target = old->target;
    own->offset = old->offset;
    own->rotation = old->rotation;
}

bool CGController::AddActor(const Actor& new_actor, const std::string& track_name) {
    if (!new_actor || !director || !director->timeline) return false;
    new_actor->GetOrAdd<Animator>();
    const auto tracks = TracksNamed<AnimationTrack>(director, track_name);
    if (tracks.empty()) return false;
    // Has to be read before InheritAttachment, which may add an AttachTransform. Read afterwards,
    // an actor who stood free would count as seated, and Engage wouldn't remember his place.
    const bool isSeated = bool(new_actor->Get<AttachTransform>());
    if (const auto old = engine::Cast<Animator>(director->GenericBinding(tracks.front()))) {
        InheritAttachment(old->Owner(), *new_actor);
        // Off first, then on: if the old animator is the new actor's own, he ends up active.
        old->Owner().SetActive(false);
        new_actor->SetActive(true);
    }
    director->SetGenericBinding(tracks.front(), new_actor);
    if (track_name == MainRoleTrack) ChangeAttachTranform(new_actor->Transform());
    Engage(new_actor, isSeated).ShowInFull();
    return true;
}

void CGController::ChangeAttachTranform(engine::Transform& actor) {
    // Goes by the name of the present target, so it works again for a later main role. An effect
    // whose bone isn't found keeps its old target.
    for (const Ref<AttachTransform>& effect : roleEffcts) {
        if (!effect || !effect->target) continue;
        if (const auto bone = Kestrel::TransformExtensions::FindByName(actor, effect->target->Name()))
            effect->target = bone;
    }
}

// The list is already empty when old is destroyed at the end of the scope, so code run by a role's
// end finds no half-destroyed roles in it. The face and hair directors stay; SwitchToTimeLine
// removes them.
void CGController::Clear() {
    pausedScenery.Resume();
    const auto old = std::exchange(newActorList, {});
}

// ---- faces and hair -----------------------------------------------------------------------------

void CGController::AddFaceAndHair(const Actor& face, const Actor& hair, const std::string& track_name) {
    if (!director) return;
    auto& extra = playableDirectorDic[track_name];
    if (!extra) extra = AddDirector(track_name);
    BindParts(*extra, face, hair);
    for (const Actor& part : {face, hair})
        if (part) Engage(part, bool(part->Get<AttachTransform>()));
}

// Both tracks carry the same clips.
void CGController::BindParts(PlayableDirector& extra, const Actor& face, const Actor& hair) {
    for (const Ref<TrackAsset>& track : extra.timeline->tracks)
        extra.SetGenericBinding(track, track->Name() == FaceTrack ? hair : face);
}

// The track itself, or its last child that is heard.
static Ref<AnimationTrack> OriginOf(const Ref<AnimationTrack>& track) {
    // Later children win: with children A, B and a muted C, B is taken. If that child is no
    // AnimationTrack, the result is null and AddDirector makes no tracks.
    Ref<AnimationTrack> origin = track;
    for (const Ref<TrackAsset>& child : track->children)
        if (child && !child->muted) origin = engine::Cast<AnimationTrack>(child);
    return origin;
}

Ref<PlayableDirector> CGController::AddDirector(const std::string& track_name) {
    const auto object = engine::SceneObject::Create(Name() + "_face_hair", &Owner());
    const auto extra = object->AddComponent<PlayableDirector>();
    extra->Stop();  // it began with its enabling
    extra->wrapMode = director->wrapMode;
    extra->playOnAwake = playsOnAwake;
    extra->updateMode = director->updateMode;
    extra->initialTime = director->initialTime;
    extra->timeline = engine::CreateAsset<engine::TimelineAsset>();

    const auto tracks = TracksNamed<AnimationTrack>(director, track_name);
    const auto origin = tracks.empty() ? nullptr : OriginOf(tracks.front());
    // The timeline is then empty but not null, so BindParts can still go through its tracks.
    if (!origin) return extra;
    for (std::string_view name : {FaceTrack, HairTrack}) {
        const auto clone = extra->timeline->CreateTrack<AnimationTrack>(std::string(name));
        clone->settings = origin->settings;
        clone->clips = origin->clips;  // what they play is shared, as it may still have to be loaded
    }
    return extra;
}

// ---- the play -----------------------------------------------------------------------------------

template <class F>
void CGController::ForEachDirector(F act) const {
    if (director) act(*director);
    for (const auto& [track, extra] : playableDirectorDic)
        if (extra) act(*extra);
}

void CGController::Play() {
    if (!director) return;
    // TryPlay may have to wait for clips, so the scene doesn't count as playing until OnPlayed or
    // Update says so.
    if (state != State::Playing) state = State::Awaited;
    if (const auto attach = Get<TimelineAssetAttach>())
        attach->TryPlay();
    else
        director->Play();
    for (const auto& [track, extra] : playableDirectorDic)
        if (extra) extra->Play();
    SetHdModel();
}

void CGController::SetHdModel() {
    for (const auto& render : Owner().GetInChildren<ActorRender>(true)) render->SetIsHdTexture(true);
}

// The state is left as it was. An Awaited scene has its waiting cancelled here, and Resume starts
// it with a new Play; a Playing one goes on from where its directors stand.
void CGController::Pause() {
    if (!director) return;
    pausedScenery.Pause(Owner());
    for (const auto& role : newActorList)
        if (role->GetActor()) role->paused.Pause(*role->GetActor());
    ForEachDirector([](PlayableDirector& one) { one.Pause(); });
    if (const auto attach = Get<TimelineAssetAttach>()) attach->CancelPlay();
}

void CGController::Resume() {
    if (!director) return;
    pausedScenery.Resume();
    for (const auto& role : newActorList) role->paused.Resume();
    if (state == State::Awaited) return Play();
    for (const auto& [track, extra] : playableDirectorDic)
        if (extra) extra->Resume();
    director->Resume();  // last, as its listeners may pause all again
}

void CGController::OnPlayed(const Ref<PlayableDirector>&) {
    state = State::Playing;  // also when the play ends within its first frame
    // A time past the start means that it goes on from a pause. With initialTime 0, a director at
    // 2.5 leaves the extras alone; one at 0 restarts them, so those that Play began earlier don't
    // run ahead.
    if (director->Time() > director->initialTime) return;
    // It may have waited for its clips. Faces and hair begin with it.
    for (const auto& [track, extra] : playableDirectorDic) {
        if (!extra) continue;
        extra->Stop();
        extra->Play();
    }
}

// However it comes about.
void CGController::End() {
    // The waiting is cancelled so that clips arriving later don't start a scene that is over. The
    // directors stop before Clear drops the roles, or they could still pose an actor who has been
    // given back.
    state = State::Idle;
    if (const auto attach = Get<TimelineAssetAttach>()) attach->CancelPlay();
    if (director) director->playOnAwake = playsOnAwake;
    ForEachDirector([](PlayableDirector& one) { one.Stop(); });
    Clear();
}

void CGController::Stop() {
    if (!director) return;
    endCallback = {};
    End();
}

void CGController::OnPlayEnd() {
    // The callback runs last and is taken out of its member first. It can therefore add actors,
    // set a new callback and play again, and nothing here wipes that afterwards.
    End();
    std::exchange(endCallback, {})(0);
}

// ---- signals and the camera ---------------------------------------------------------------------

void CGController::AddSignalCallBack(int32_t idx, const EventAction& action) {
    if (!signalReceiver) return;
    signalReceiver->RemoveAddedListeners(idx);
    signalReceiver->AddListener(idx, [action] { action(); });
}
void CGController::RemoveSignalCallBack(int32_t idx) {
    if (signalReceiver) signalReceiver->RemoveAddedListeners(idx);
}

void CGController::SetCameraActive(bool value) {
    if (Camera) Camera->Owner().SetActive(value);
}
