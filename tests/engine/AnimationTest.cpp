/*
 * Plays animators, single clips and timelines in a test engine, mostly in steps of a quarter
 * second, and checks which calls they make, in which order, and where they put the scene's
 * objects. A state behaviour and a component write what they are told into the shared list calls
 * and then run act if a test has set it, so that a test can interfere from inside a call. The
 * fixture registers both types before it opens the archive whose controller names one of them. The
 * timeline fixture builds on it with a second archive that refers to clips in the first.
 */
#include "engine/Animation.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "content/ArchiveWriter.h"
#include "engine/Animator.h"
#include "engine/Archive.h"
#include "engine/AuthoredData.h"
#include "engine/PlayableDirector.h"
#include "engine/Renderer.h"
#include "engine/SignalReceiver.h"
#include "support/TestEngine.h"

using namespace engine;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

std::vector<std::string> calls;
// Gets the animator and the same text that goes into calls. Tests capture their locals by
// reference in it, so it must be emptied before those go.
std::function<void(Animator&, const std::string&)> act;  // within any call

// Reports enter, update and exit of its state. Updates reach act but stay out of calls, or they
// would fill the expected lists.
struct Reaction : StateMachineBehaviour {
    TYPED(Reaction, StateMachineBehaviour, "Test.Reaction")
    void Note(Animator& animator, const std::string& what) const {
        if (what != "update") calls.push_back(Name() + " " + what);
        // Works on a copy, so the function stays alive even if act is replaced while it runs.
        if (auto now = act) now(animator, Name() + " " + what);
    }
    using Handle = AnimatorControllerPlayable;
    void OnStateEnter(Animator& at, const AnimatorStateInfo&, int, const Handle&) override {
        Note(at, "enter");
    }
    void OnStateUpdate(Animator& at, const AnimatorStateInfo&, int, const Handle&) override {
        Note(at, "update");
    }
    void OnStateExit(Animator& at, const AnimatorStateInfo&, int, const Handle&) override {
        Note(at, "exit");
    }
};

// Receives the events of clips and the listeners of signals, and writes them down as method and
// argument, such as "Step 1". It runs act just when its object has an Animator, so on the
// timeline's scene it merely takes notes.
struct Dancer : Component {
    TYPED(Dancer, Component, "Test.Dancer")
    void CallByName(std::string_view method, int32_t argument) override {
        calls.push_back(std::string(method) + " " + std::to_string(argument));
        if (auto now = act; now && Get<Animator>()) now(*Get<Animator>(), calls.back());
    }
};

// The body layer goes in a circle: stand fades into walk over half a second once speed is high
// enough, walk changes to jump on its trigger, and jump returns to stand when its clip has run
// through. The arms layer has half weight and rests in a state without a clip until status is 2.
constexpr const char* Controller = R"({"type":"Engine.AnimatorController",
  "parameters":[{"name":"speed","type":1},{"name":"status","type":3},{"name":"jump","type":9}],
  "layers":[
    {"name":"body","states":[
      {"name":"stand","clip":{"archive":"anims","asset":"stand"},
       "behaviours":[{"type":"Test.Reaction","name":"stand"}],
       "transitions":[{"to":"walk","duration":0.5,"conditions":[{"parameter":"speed","comparison":2,"value":0.5}]}]},
      {"name":"walk","clip":{"archive":"anims","asset":"walk"},
       "behaviours":[{"type":"Test.Reaction","name":"walk"}],
       "transitions":[{"to":"jump","conditions":[{"parameter":"jump"}]}]},
      {"name":"jump","clip":{"archive":"anims","asset":"jump"},
       "behaviours":[{"type":"Test.Reaction","name":"jump"}],
       "transitions":[{"to":"stand","exitTime":1}]}]},
    {"name":"arms","weight":0.5,"states":[
      {"name":"rest","transitions":[{"to":"wave","conditions":[{"parameter":"status","comparison":4,"value":2}]}]},
      {"name":"wave","clip":{"archive":"anims","asset":"wave"}}]}]})";

class Animators : public testing::Test {
protected:
    Animators() {
        // The list is global and would otherwise still hold the previous test's calls.
        calls.clear();
        world.engine.types.Add<Reaction>();
        world.engine.types.Add<Dancer>();
        OpenClips();
    }
    // Apart from the constructor so that a test which destroys assets can open a fresh archive.
    // The numbers are picked for easy sums: walk moves the hip from 0 to 1 in one second, wave
    // holds the hand at 2, and jump has its event exactly at its end.
    void OpenClips() {
        content::ArchiveWriter writer("anims");
        writer.AddAuthored("stand", R"({"type":"Engine.AnimationClip","loop":true})");
        writer.AddAuthored("walk", R"({"type":"Engine.AnimationClip","loop":true,
            "events":[{"time":0.5,"method":"Step","argument":1}],
            "transforms":[{"path":"hip","positions":[{"time":0,"value":[0,0,0]},{"time":1,"value":[1,0,0]}]}]})");
        writer.AddAuthored("jump", R"({"type":"Engine.AnimationClip","length":0.5,
            "events":[{"time":0.5,"method":"Land","argument":7}]})");
        writer.AddAuthored("wave", R"({"type":"Engine.AnimationClip","loop":true,
            "transforms":[{"path":"hip/hand","positions":[{"time":0,"value":[0,2,0]}]}]})");
        writer.AddAuthored("actor", Controller);
        anims = Archive::Open(writer.Write());
    }
    // Runs before world is destroyed, so nothing called during the clearing up can reach a
    // finished test's locals.
    ~Animators() override { act = nullptr; }

    Ref<AnimationClip> Clip(const char* name) { return anims->Load<AnimationClip>(name); }
    // The objects hip and hip/hand carry the paths that the clips move.
    Ref<SceneObject> AddActor() {
        const auto actor = SceneObject::Create("actor");
        SceneObject::Create("hand", SceneObject::Create("hip", actor));
        actor->AddComponent<Dancer>();
        actor->AddComponent<Animator>()->SetController(anims->Load<AnimatorController>("actor"));
        return actor;
    }
    static Vector3 Place(const Ref<SceneObject>& object, const char* path) {
        return object->FindChild(path)->Transform().Place();
    }
    // Clears the list first, so the result holds the calls of this one step.
    std::vector<std::string> Step() {
        calls.clear();
        world.Step(0.25f);
        return calls;
    }

    // Declared before the archives, and therefore destroyed after them.
    test::TestEngine world;
    Ref<Archive> anims;
};

TEST_F(Animators, AnAnimatorWalksThroughItsController) {
    const auto actor = AddActor();
    const auto animator = actor->Get<Animator>();
    EXPECT_TRUE(animator->IsInitialized());
    EXPECT_EQ(animator->CurrentState(0).shortNameHash, NameHash("stand"));
    EXPECT_THAT(Step(), ElementsAre("stand enter"));

    animator->SetFloat("speed", 1);
    // The next state is entered as soon as the fade begins, while the current one stays stand
    // until the fade is over, two steps later.
    EXPECT_THAT(Step(), ElementsAre("walk enter"));
    EXPECT_EQ(animator->CurrentState(0).shortNameHash, NameHash("stand"));
    EXPECT_THAT(animator->NextClips(0), ElementsAre(Clip("walk")));
    EXPECT_THAT(Step(), IsEmpty());
    EXPECT_FLOAT_EQ(Place(actor, "hip").x, 0.125f);  // half of the way into the walk's first quarter
    // The fade is complete: stand is left, and walk counts fully at 0.5 seconds, which puts the
    // hip at 0.5.
    EXPECT_THAT(Step(), ElementsAre("stand exit"));
    EXPECT_FLOAT_EQ(Place(actor, "hip").x, 0.5f);
    // Walk reached 0.5 in the step before, but its event at 0.5 comes now, in the step that goes
    // on from there to 0.75.
    EXPECT_THAT(Step(), ElementsAre("Step 1"));
    EXPECT_DOUBLE_EQ(animator->CurrentState(0).normalizedTime, 0.75);

    animator->SetTrigger(NameHash("jump"));
    // This transition has no duration, so leaving and entering fall into the same step.
    EXPECT_THAT(Step(), ElementsAre("walk exit", "jump enter"));
    EXPECT_EQ(Place(actor, "hip"), Vector3());  // the jump doesn't move it: back to its rest
    EXPECT_THAT(Step(), IsEmpty());
    // Keeps stand from going straight on to walk once the jump has ended.
    animator->SetFloat("speed", 0);
    // The jump's event lies at its very end and comes in the step that reaches it, after the calls
    // for leaving and entering.
    EXPECT_THAT(Step(), ElementsAre("jump exit", "stand enter", "Land 7"));

    animator->SetInteger("status", 2);
    for (int i = 0; i < 3; ++i) {
        Step();
        // Half weight of a hand at 2 over a rest at 0 gives 1. Repeating it shows that the layer
        // blends from the rest each time and doesn't add to the last result.
        EXPECT_FLOAT_EQ(Place(actor, "hip/hand").y, 1);  // half of the wave, however long
    }
    animator->SetLayerWeight(1, 0);
    Step();
    EXPECT_FLOAT_EQ(Place(actor, "hip/hand").y, 0);
}

TEST_F(Animators, AnAnimatorBeginsAnewWithEachEnabling) {
    const auto animator = AddActor()->Get<Animator>();
    // One behaviour for each of the three body states. Another animator with the same controller
    // has its own, as the comparison below shows.
    const auto own = animator->Behaviours<Reaction>();
    ASSERT_EQ(own.size(), 3u);
    EXPECT_NE(own.front(), AddActor()->Get<Animator>()->Behaviours<Reaction>().front());
    Step();
    animator->SetInteger("status", 5);
    // Layer -1 leaves it to the animator to find the state, and 1.5 is the starting time in
    // lengths of the clip. A name that no state has returns false and changes nothing.
    EXPECT_TRUE(animator->Play("walk", -1, 1.5f));
    EXPECT_FALSE(animator->Play("swim"));
    EXPECT_THAT(Step(), ElementsAre("stand exit", "walk enter"));
    EXPECT_TRUE(animator->Play("walk"));  // goes on
    Step();
    // The step that entered walk left it at 1.5 and the next added a quarter of its one second.
    // Had the second Play begun anew, the time would be smaller; it also isn't wrapped for a
    // looping clip.
    EXPECT_DOUBLE_EQ(animator->CurrentState(0).normalizedTime, 1.75);

    // While inactive the animator still answers with its last values. Enabling it puts the
    // parameters and the state back to their beginning but keeps the same behaviour objects.
    animator->Owner().SetActive(false);
    EXPECT_FALSE(animator->IsInitialized());
    EXPECT_EQ(animator->GetInteger("status"), 5);
    EXPECT_EQ(animator->CurrentState(0).shortNameHash, NameHash("walk"));
    animator->Owner().SetActive(true);
    EXPECT_EQ(animator->GetInteger("status"), 0);
    EXPECT_THAT(Step(), ElementsAre("stand enter"));
    EXPECT_EQ(animator->Behaviours<Reaction>(), own);

    const auto other = CreateAsset<AnimatorOverrideController>();
    other->controller = anims->Load<AnimatorController>("actor");
    // Replaces the clip and not the state: stand plays wave from SetController on, without a step
    // in between. GetClip is still asked by the original name, and a clip without a replacement
    // comes back itself.
    other->overrides[Clip("stand")] = Clip("wave");
    animator->SetController(other);
    EXPECT_THAT(animator->CurrentClips(0), ElementsAre(Clip("wave")));
    EXPECT_EQ(other->GetClip("stand"), Clip("wave"));
    EXPECT_EQ(other->GetClip("walk"), Clip("walk"));
}

// Whatever happens inside a call, the engine goes on; nothing is called for what has ended.
TEST_F(Animators, CallsMayEndOrChangeTheirAnimator) {
    // Each action is tried within each of the nine calls below, 72 runs in all.
    const std::pair<const char*, std::function<void(Animator&)>> actions[] = {
        {"destroy", [](Animator& at) { DestroyImmediate(&at.Owner()); }},
        {"remove", [](Animator& at) { DestroyImmediate(&at); }},
        {"rebind", [](Animator& at) { at.Rebind(); }},
        {"restart", [](Animator& at) { at.SetEnabled(false), at.SetEnabled(true); }},
        {"take its controller", [](Animator& at) { at.SetController(nullptr); }},
        {"unload its controller", [](Animator& at) { DestroyImmediate(at.Controller()); }},
        {"play", [](Animator& at) { at.Play("walk", 0, 0.25f); }},
        {"advance", [](Animator& at) { at.Advance(0.1f); }},
    };
    for (const auto& [name, action] : actions)
        for (const char* when : {"stand enter", "stand update", "walk enter", "walk update", "stand exit",
                                 "Step 1", "walk exit", "jump enter", "Land 7"}) {
            SCOPED_TRACE(std::string(name) + " in " + when);
            // A fresh archive for every run, since one of the actions destroys the controller that
            // the archive has loaded.
            anims->Unload(true);
            OpenClips();
            calls.clear();
            bool done = false;
            act = [&, action = action](Animator& at, const std::string& what) {
                // Acts at the first match alone. Otherwise a rebind within "stand enter" would
                // lead to the next "stand enter" and so on without end.
                if (what == when && !std::exchange(done, true)) action(at);
            };
            const auto actor = AddActor();
            size_t count = 0;
            for (int i = 0; i < 14; ++i) {
                // The reference turns false once its object is destroyed, and the animator may be
                // gone while the actor remains, so both are asked in every step.
                if (const auto animator = actor ? actor->Get<Animator>() : nullptr) {
                    animator->SetFloat("speed", 1);
                    if (i == 5) animator->SetTrigger("jump");
                }
                world.Step(0.25f);
                // Remembers the number of calls at the end of the step in which the actor died.
                // The list isn't empty by then, so zero can mean "not yet".
                if (!actor && !count) count = calls.size();
            }
            // Without this a call that never came would let its run pass untested.
            EXPECT_TRUE(done);
            // For a destroyed actor not a single call may have been added since. For a living one
            // the comparison holds by itself.
            EXPECT_EQ(calls.size(), actor ? calls.size() : count);
            // Emptied before the actor goes, as it refers to locals of this run.
            act = nullptr;
            DestroyImmediate(actor);
        }
    EXPECT_FALSE(world.Logged("[exception]"));
}

TEST_F(Animators, OptimizedBonesMoveWhatStaysInTheScene) {
    const auto actor = AddActor();
    const auto animator = actor->Get<Animator>();
    const auto hip = actor->FindChild("hip"), hand = actor->FindChild("hip/hand");
    const auto sword = SceneObject::Create("sword", hand);
    sword->AddComponent<MeshRenderer>();
    // Hand, sword and walk each use an axis of their own, so every share can be seen in the sums
    // below.
    hand->Transform().SetPlace({0, 1, 0});
    sword->Transform().SetPlace({0, 0, 3});
    SceneObject::Create("finger", hand);
    Step();

    animator->OptimizeHierarchy({"hip/hand"});
    // The hip is gone as an object. Directly below the actor remain the hand, which was asked for
    // by path, and the sword, which has a renderer; the finger has neither reason to stay.
    EXPECT_FALSE(hip);
    EXPECT_EQ(actor->Children().size(), 2u);
    animator->Play("walk", 0, 0.5f);
    Step();
    // The place now counts from the actor and so contains the removed hip: 0.5 from the walk and 1
    // from the hand itself. The sword adds its own 3 to that.
    EXPECT_EQ(hand->Transform().Place(), (Vector3{0.5f, 1, 0}));
    EXPECT_EQ(sword->Transform().Place(), (Vector3{0.5f, 1, 3}));

    // Brings back the removed objects and hangs the kept ones where they were, with places
    // relative to their parents again. The walk goes on meanwhile, from 0.5 to 0.75.
    animator->RestoreHierarchy();
    ASSERT_TRUE(actor->FindChild("hip/hand/finger"));
    EXPECT_EQ(actor->FindChild("hip/hand/sword"), sword);
    EXPECT_EQ(sword->Transform().Place(), (Vector3{0, 0, 3}));
    Step();
    EXPECT_EQ(Place(actor, "hip"), (Vector3{0.75f, 0, 0}));
}

TEST_F(Animators, SingleClipsPlayByName) {
    const auto object = SceneObject::Create("effect");
    const auto animation = object->AddComponent<Animation>();
    object->AddComponent<Dancer>();
    // There is no clip yet, so nothing can be played.
    EXPECT_FALSE(animation->Play());
    // Both the default clip and those of the list get a state, hence two; Play without a name
    // takes the default.
    animation->clip = Clip("jump");
    animation->clips = {Clip("walk")};
    EXPECT_EQ(animation->States().size(), 2u);
    EXPECT_TRUE(animation->Play());
    // At double speed the half second of the clip is over after a quarter, so the second step
    // already ends it.
    animation->GetState("jump")->speed = 2;
    Step();
    EXPECT_THAT(Step(), ElementsAre("Land 7"));
    EXPECT_FALSE(animation->Playing());
    animation->SetEnabled(false);
    animation->SetEnabled(true);
    // Enabling starts the default clip again without a call to Play.
    EXPECT_EQ(animation->Playing(), Clip("jump"));
}

// A scene whose director moves a hero by the walk clip and sends the same signal at 0.5 and at 1.
// The hero's track refers into the anims archive, which the base class has opened by then.
class Timelines : public Animators {
protected:
    Timelines() {
        content::ArchiveWriter writer("cg");
        writer.AddAuthored("hero",
                           R"({"type":"Engine.AnimationTrack","settings":{"position":[10,0,0]},"clips":[
            {"asset":{"type":"Engine.AnimationPlayableAsset","clip":{"archive":"anims","asset":"walk"}}}]})");
        writer.AddAuthored("cue", R"({"type":"Engine.SignalAsset"})");
        writer.AddAuthored("cues", R"({"type":"Engine.SignalTrack","signals":[
            {"time":0.5,"signal":{"archive":"cg","asset":"cue"}},{"time":1,"signal":{"archive":"cg","asset":"cue"}}]})");
        writer.AddAuthored("timeline", R"({"type":"Engine.TimelineAsset",
            "tracks":[{"archive":"cg","asset":"hero"},{"archive":"cg","asset":"cues"}]})");
        // The director doesn't start by itself, so each test decides when to call Play. The
        // listener written into the scene ends at its Dancer, which is why every signal shows up
        // as "Cue 3".
        writer.AddAuthored("scene", R"({"name":"scene","components":[
            {"type":"Engine.PlayableDirector","playOnAwake":false,"timeline":{"archive":"cg","asset":"timeline"},
             "bindings":[{"track":{"archive":"cg","asset":"hero"},"object":"hero"},
                         {"track":{"archive":"cg","asset":"cues"},"object":""}]},
            {"type":"Engine.SignalReceiver","reactions":[{"signal":{"archive":"cg","asset":"cue"},
             "listeners":[{"target":"#3","method":"Cue","argument":3}]}]},
            {"type":"Test.Dancer"}],
            "children":[{"name":"hero","children":[{"name":"hip"}]}]})");
        cg = Archive::Open(writer.Write());
        scene = Instantiate(cg->Load<SceneObject>("scene"));
        director = scene->Get<PlayableDirector>();
        world.Step();
    }
    Ref<Archive> cg;
    Ref<SceneObject> scene;
    Ref<PlayableDirector> director;
};

TEST_F(Timelines, EndAsTheirModeSays) {
    using Mode = DirectorWrapMode;
    struct Case {
        Mode mode;
        bool isPlaying;
        double time;
        size_t cues;  // at 0.5 and 1
    };
    // Seven steps make 1.75 seconds on a timeline of one second. Hold stays at 1 and still counts
    // as playing; Loop comes to 0.75 and has passed 0.5 a second time, hence three cues; None
    // stops after both cues and goes back to 0.
    for (const Case& expected :
         {Case{Mode::Hold, true, 1, 2}, Case{Mode::Loop, true, 0.75, 3}, Case{Mode::None, false, 0, 2}}) {
        SCOPED_TRACE(int(expected.mode));
        director->wrapMode = expected.mode;
        director->Play();
        calls.clear();
        for (int i = 0; i < 7; ++i) world.Step(0.25f);
        EXPECT_EQ(director->IsPlaying(), expected.isPlaying);
        EXPECT_DOUBLE_EQ(director->Time(), expected.time);
        EXPECT_EQ(calls, std::vector<std::string>(expected.cues, "Cue 3"));
        // Ends the modes that are still playing, so that the next case starts from the beginning.
        director->Stop();
    }
}

TEST_F(Timelines, MoveAndTellWhatIsBound) {
    int started = 0, heard = 0;
    director->played += PlayableDirector::Listener([&](const Ref<PlayableDirector>&) { ++started; });
    const auto receiver = scene->Get<SignalReceiver>();
    // The number selects one of the receiver's reactions. The scene has just one, so 1 is out of
    // range and throws.
    receiver->AddListener(0, [&] {
        ++heard;
        director->Pause();
    });
    EXPECT_THROW(receiver->AddListener(1, [] {}), std::out_of_range);
    director->initialTime = 0.25f;
    director->Play();
    Step();
    // The hero stands at the position from its track's settings, while the hip below it follows
    // the clip: 0.25 from the initial time and 0.25 from the step.
    EXPECT_EQ(Place(scene, "hero"), (Vector3{10, 0, 0}));
    EXPECT_EQ(Place(scene, "hero/hip"), (Vector3{0.5f, 0, 0}));
    // The signal at 0.5 comes in this step, which goes from 0.5 to 0.75, and the listener pauses
    // the director from inside the call. The time of the step still counts, so it rests at 0.75.
    Step();
    EXPECT_FALSE(director->IsPlaying());
    Step();
    EXPECT_DOUBLE_EQ(director->Time(), 0.75);  // kept
    director->Resume();
    // Removes what was added at run time but not the scene's own listener: the signal at 1 still
    // gives "Cue 3", while heard stays at 1.
    receiver->RemoveAddedListeners(0);
    EXPECT_THAT(Step(), ElementsAre("Cue 3"));
    EXPECT_EQ(heard, 1);
    // Play and Resume both count as a start.
    EXPECT_EQ(started, 2);

    // Made at run time, as for a face that follows its head.
    const auto timeline = CreateAsset<TimelineAsset>();
    const auto track = timeline->CreateTrack<AnimationTrack>("face");
    track->CreateDefaultClip().asset->clip = Clip("walk");
    director->timeline = timeline;
    // The track is new, so it has no binding in the scene and needs one before it can move the
    // hero.
    director->SetGenericBinding(track, scene->FindChild("hero"));
    director->SetTime(0);
    director->Play();
    Step();
    // Play has begun at the initial time of 0.25 again, although the time was set to 0 just
    // before.
    EXPECT_EQ(Place(scene, "hero/hip"), (Vector3{0.5f, 0, 0}));
    track->muted = true;
    Step();
    // A muted track no longer moves its object, which stays at 0.5 instead of going on to 0.75.
    EXPECT_EQ(Place(scene, "hero/hip"), (Vector3{0.5f, 0, 0}));
}

TEST_F(Timelines, SignalsMayEndTheirDirector) {
    // Destroying the scene has to come last, as it takes the receiver and the director along.
    for (auto action : std::initializer_list<std::function<void()>>{
             [&] { director->Stop(); }, [&] { director->SetTime(0); }, [&] { director->timeline = nullptr; },
             [&] { DestroyImmediate(scene); }}) {
        scene->Get<SignalReceiver>()->AddListener(0, action);
        director->Play();
        // The third step goes from 0.5 to 0.75 and sends the signal, so the action runs in the
        // middle of the director's own step.
        for (int i = 0; i < 3; ++i) world.Step(0.25f);
        if (!scene) break;
        scene->Get<SignalReceiver>()->RemoveAddedListeners(0);
        // One of the actions takes the timeline away, so it is put back for the next round.
        director->timeline = cg->Load<TimelineAsset>("timeline");
        director->Stop();
    }
    EXPECT_FALSE(director);
    EXPECT_FALSE(world.Logged("[exception]"));
}

}  // namespace
