// A cut-scene from its first character to the moment when all stand as before.
#include "actors/CGController.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <array>
#include <set>

#include "actors/RegisterTypes.h"
#include "assets/AttachWorld.h"
#include "assets/TimelineAssetAttach.h"
#include "engine/Graphics.h"
#include "engine/LODGroup.h"
#include "engine/Renderer.h"
#include "engine/SceneEnvironment.h"
#include "support/TestEngine.h"
#include "ui/RegisterTypes.h"

using engine::AnimationTrack;
using engine::Animator;
using engine::Ref;
using engine::SceneObject;
using engine::Vector3;
using QelEngine::WebGL::LoadPriority;
using QelEngine::WebGL::SceneObjects;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Goes from 0 to `x` in two seconds, and from there on.
Ref<engine::AnimationClip> Walk(const std::string& path, float x) {
    const auto clip = engine::CreateAsset<engine::AnimationClip>();
    clip->keep = true;
    clip->length = 2;
    clip->transforms.push_back({path, {{0, {}}, {2, {x, 0, 0}}}, {}, {}});
    return clip;
}

// A stage with one track, whose placeholder is replaced by the hero in AddActor, and a hero with
// the things that a cut-scene changes on him, such as his place, his detail levels and the pose of
// his hand. ExpectHeroAsBefore checks these together.
class CutScenes : public testing::Test {
protected:
    // With Hold the scene rests on its last picture and reports 1 frame after frame until it is
    // ended; with Once it ends by itself and reports 0 a single time.
    static constexpr int Hold = 0, Once = 2;

    CutScenes() {
        actors::RegisterTypes(world.engine.types);
        ui::RegisterTypes(world.engine.types);
        // Off while it is built, so that its components awake with timeline, binding and
        // attachment already set.
        stage->SetActive(false);
        director = stage->AddComponent<engine::PlayableDirector>();
        director->playOnAwake = false;
        director->timeline = engine::CreateAsset<engine::TimelineAsset>();
        track = director->timeline->CreateTrack<AnimationTrack>("MainRoleActTrack");
        auto& clip = track->CreateDefaultClip();
        clip.settings.duration = 2;
        clip.asset->clip = Walk("hand", 2);

        const auto placeholder = SceneObject::Create("placeholder", stage);
        // The binding ties the track to the placeholder's Animator, and AddActor passes the
        // placeholder's attachment on to the hero. That is why he is found at (50, 0, 0), the
        // seat's place, during the play.
        director->SetGenericBinding(track, placeholder->AddComponent<Animator>());
        const auto seat = SceneObject::Create("seat", stage);
        seat->Transform().SetPosition({50, 0, 0});
        placeholder->AddComponent<AttachTransform>()->target = &seat->Transform();
        scene = stage->AddComponent<CGController>();
        stage->SetActive(true);

        // The hero gets no Animator here. He has one once a scene has taken him on and keeps it
        // afterwards, which is why ExpectHeroAsBefore looks for one that is enabled.
        SceneObject::Create("hand", hero);
        hero->Transform().SetPosition({1, 2, 3});
        hero->AddComponent<engine::LODGroup>();
        SceneObject::Create("body_LOD1", hero)->AddComponent<engine::SkinnedMeshRenderer>();
        world.Step();
    }

    void Begin(int mode) {
        scene->SwitchToTimeLine(-1, mode);
        ASSERT_TRUE(scene->AddActor(hero, "MainRoleActTrack"));
        scene->SetPlayEndCallback([this](int32_t state) { told.push_back(state); });
        scene->Play();
    }
    std::vector<int> Run(int halfSeconds) {
        // Clearing comes first, so a report made between two runs, as by Skip, isn't in the
        // result. A test that wants it reads `told` itself.
        told.clear();
        for (int i = 0; i < halfSeconds * 2; ++i) world.Step(0.25f);
        return told;
    }
    float Hand() const { return hero->FindChild("hand")->Transform().Place().x; }
    void ExpectHeroAsBefore() {
        EXPECT_EQ(hero->Transform().Position(), (Vector3{1, 2, 3}));
        EXPECT_FALSE(hero->Get<AttachTransform>());
        EXPECT_TRUE(hero->Get<engine::LODGroup>()->IsEnabled());
        EXPECT_TRUE(hero->FindChild("body_LOD1")->Get<engine::SkinnedMeshRenderer>()->IsEnabled());
        EXPECT_TRUE(hero->Get<Animator>()->IsEnabled());
        EXPECT_EQ(Hand(), 0);
    }

    test::TestEngine world;
    Ref<SceneObject> stage = SceneObject::Create("stage"), hero = SceneObject::Create("hero");
    Ref<engine::PlayableDirector> director;
    Ref<AnimationTrack> track;
    Ref<CGController> scene;
    std::vector<int> told;
};

TEST_F(CutScenes, HoldAtTheirEndUntilTheyAreSkipped) {
    EXPECT_FALSE(scene->AddActor(hero, "nobody"));
    Begin(Hold);
    EXPECT_THAT(Run(2), IsEmpty());
    EXPECT_EQ(Hand(), 1);
    EXPECT_EQ(hero->Transform().Position(), (Vector3{50, 0, 0}));
    EXPECT_FALSE(hero->FindChild("body_LOD1")->Get<engine::SkinnedMeshRenderer>()->IsEnabled());
    EXPECT_FALSE(stage->FindChild("placeholder")->IsActive());
    EXPECT_EQ(scene->CurDirectorTime(), 1);

    scene->Pause();
    EXPECT_FALSE(hero->Get<Animator>()->IsEnabled());
    EXPECT_THAT(Run(9), IsEmpty());
    scene->Resume();
    // Ten steps of 0.25 go on from time 1, for the pause didn't count. Four of them reach the end
    // at 2, and the six after that report 1 each.
    EXPECT_EQ(Run(5), std::vector<int>(6, 1));
    EXPECT_EQ(Hand(), 2);
    scene->Pause();  // it holds all the same
    EXPECT_THAT(Run(1), ElementsAre(1, 1));
    EXPECT_EQ(Hand(), 2);
    scene->Resume();

    // Skipped while it rests, with the next one prepared by whoever hears of it.
    scene->Pause();
    // The callback sets its successor while it is being called. If the old ending were told to the
    // new one as well, a number from 10 up would follow the 0.
    scene->SetPlayEndCallback([this](int32_t state) {
        told.push_back(state);
        scene->SetPlayEndCallback([this](int32_t next) { told.push_back(10 + next); });
    });
    told.clear();
    scene->Skip();
    EXPECT_THAT(told, ElementsAre(0));
    EXPECT_THAT(Run(3), IsEmpty());
    ExpectHeroAsBefore();
}

TEST_F(CutScenes, EndByThemselvesOrAreStoppedInSilence) {
    Begin(Once);
    EXPECT_THAT(Run(8), ElementsAre(0));
    ExpectHeroAsBefore();
    Begin(Once);
    Run(2);
    const auto crowd = SceneObject::Create("crowd");
    // As Stop runs he is inactive through his parent, so putting back his place and pose mustn't
    // depend on his being active.
    hero->SetParent(crowd);
    crowd->SetActive(false);  // hidden with others as it ends
    scene->Stop();
    crowd->SetActive(true);
    EXPECT_THAT(Run(3), IsEmpty());
    ExpectHeroAsBefore();

    Begin(Once);
    scene->Pause();  // before its first picture
    EXPECT_THAT(Run(3), IsEmpty());
    scene->Resume();
    // The clip now lasts just one step, so the scene starts and is over in the same frame. Its end
    // must still be told once, in a later step, as Run drops what was told before.
    track->clips[0].settings.duration = 0.25f;
    world.Step(0.25f);  // all of it in one frame
    EXPECT_THAT(Run(3), ElementsAre(0));
    // Taken away while it rests.
    Begin(Hold);
    // Pause has switched his Animator off. With the stage gone nobody is left to resume, so its
    // destruction has to switch it on.
    scene->Pause();
    engine::DestroyImmediate(stage);
    EXPECT_TRUE(hero->Get<Animator>()->IsEnabled());
}

TEST_F(CutScenes, GiveTheCharactersBackWhateverEndsThem) {
    // `told` lists what the frames after the ending report. Hiding the stage tells its 0 in a
    // later step; Skip tells its own at once, before Run clears the list, so its row is empty.
    // "destroyed" has to come last, as Begin needs the scene.
    const struct {
        const char* what;
        std::function<void()> act;
        std::vector<int> told;
    } ends[] = {{"hidden",
                 [this] {
                     stage->SetActive(false);
                     ExpectHeroAsBefore();
                     stage->SetActive(true);
                 },
                 {0}},
                {"skipped", [this] { scene->Skip(); }, {}},
                {"stopped", [this] { scene->Stop(); }, {}},
                {"destroyed", [this] { engine::DestroyImmediate(scene); }, {}}};
    for (const auto& [what, act, expected] : ends) {
        SCOPED_TRACE(what);
        Begin(Hold);
        Run(2);
        EXPECT_FALSE(hero->Get<engine::LODGroup>()->IsEnabled());
        act();
        ExpectHeroAsBefore();
        EXPECT_EQ(Run(3), expected);
        ExpectHeroAsBefore();
    }

    const auto next = stage->AddComponent<CGController>();
    EXPECT_TRUE(next->AddActor(hero, "MainRoleActTrack"));
    // AddActor has noted his place already, so this later move is undone although nothing was
    // played.
    hero->Transform().SetPosition({9, 9, 9});
    engine::DestroyImmediate(stage);  // never played
    ExpectHeroAsBefore();
}

TEST_F(CutScenes, FacesAndHairMoveWithTheLastTrackThatIsHeard) {
    const auto face = SceneObject::Create("face"), hair = SceneObject::Create("hair");
    for (const char* name : {"quiet", "heard", "muted"}) {
        const auto child = engine::CreateAsset<AnimationTrack>(name);
        auto& clip = child->CreateDefaultClip();
        clip.settings.duration = 2;
        // The walks to 4 and 8 tell which track leads. After one second the face is at 2, half of
        // 4; with "quiet" or "muted" it would be at 4.
        clip.asset->clip = Walk("", name[0] == 'h' ? 4 : 8);
        track->children.push_back(child);
    }
    scene->SetTrackMute("muted", true);
    Begin(Hold);
    scene->Stop();
    scene->AddFaceAndHair(face, hair, "MainRoleActTrack");
    EXPECT_EQ(Run(2), std::vector<int>());
    EXPECT_EQ(face->Transform().Place().x, 0);  // not before the play
    scene->Play();
    Run(2);
    EXPECT_EQ(face->Transform().Place().x, 2);
    EXPECT_EQ(hair->Transform().Place().x, 2);

    const auto other = SceneObject::Create("other face");
    // The newcomer joins at the time the scene has reached: at 1.5 of 2 seconds the walk to 4 is
    // at 3. The face it replaces is left at 2 until the end, where it goes back to 0 with the
    // others.
    scene->AddFaceAndHair(other, hair, "MainRoleActTrack");
    Run(1);
    EXPECT_EQ(other->Transform().Place().x, 3);
    EXPECT_EQ(face->Transform().Place().x, 2);
    scene->Skip();
    Run(1);
    for (const auto& part : {face, hair, other}) EXPECT_EQ(part->Transform().Place().x, 0);
    scene->SwitchToTimeLine(0, Hold);
    Run(1);
    EXPECT_FALSE(stage->FindChild("stage_face_hair"));
}

TEST_F(CutScenes, FacesAndHairRestAndEndWithTheirBodies) {
    const auto face = SceneObject::Create("face");
    track->clips[0].asset->clip = Walk("", 2);
    Begin(Hold);
    scene->AddFaceAndHair(face, nullptr, "MainRoleActTrack");
    scene->Play();
    Run(1);
    scene->Pause();
    Run(1);
    scene->Resume();
    Run(1);
    // Three runs of half a second, the middle one paused: director and face both stand at 1 and
    // not at 1.5.
    EXPECT_EQ(scene->CurDirectorTime(), 1);
    EXPECT_EQ(face->Transform().Place().x, 1);
    scene->SwitchToTimeLine(-1, Hold);
    scene->Stop();
    Run(1);
    EXPECT_EQ(face->Transform().Place().x, 0);
}

TEST_F(CutScenes, GiveBackWhomTheyShareAsTheFirstOneFoundHim) {
    const auto other = SceneObject::Create("other stage");
    other->SetActive(false);
    const auto timeline = other->AddComponent<engine::PlayableDirector>();
    timeline->playOnAwake = false;
    timeline->timeline = director->timeline;
    const auto next = other->AddComponent<CGController>();
    other->SetActive(true);
    // The second controller meets him on the seat at (50, 0, 0) with his LODGroup off. If it gave
    // back what it had found, he would be left like that. Both orders of stopping are tried, and
    // he must be as before after the first Stop already.
    for (const auto& [first, last] : {std::pair(scene, next), std::pair(next, scene)}) {
        Begin(Hold);
        Run(1);
        ASSERT_TRUE(next->AddActor(hero, "MainRoleActTrack"));
        next->Play();
        Run(1);
        for (const auto& one : {first, last}) {
            one->Stop();
            ExpectHeroAsBefore();
            world.Step();
        }
        ExpectHeroAsBefore();
    }
    // One that was only prepared hasn't moved him.
    next->AddActor(hero, "MainRoleActTrack");
    // `next` noted (1, 2, 3) but hasn't played, so the place that counts is this one, which he has
    // when `scene` takes him.
    hero->Transform().SetPosition({9, 9, 9});
    Begin(Hold);
    Run(1);
    scene->Stop();
    EXPECT_EQ(hero->Transform().Position(), (Vector3{9, 9, 9}));
}

TEST_F(CutScenes, GiveBackWhoCameTwiceAsHeWas) {
    // Without the attachment it is the clip that moves him, so the second AddActor below meets him
    // away from (1, 2, 3) and must not take that place for his own.
    engine::DestroyImmediate(stage->FindChild("placeholder")->Get<AttachTransform>());
    track->clips[0].asset->clip = Walk("", 2);
    Begin(Hold);
    Run(1);
    const Vector3 onStage = hero->Transform().Position();
    EXPECT_NE(onStage, (Vector3{1, 2, 3}));
    scene->ClearGenericBinding("MainRoleActTrack");
    ASSERT_TRUE(scene->AddActor(hero, "MainRoleActTrack"));
    EXPECT_EQ(hero->Transform().Position(), onStage);
    scene->Resume();
    Run(1);
    scene->Stop();
    ExpectHeroAsBefore();
}

class CutSceneFogs : public testing::Test, public test::TestEngine {
protected:
    CutSceneFogs() {
        actors::RegisterTypes(engine.types);
        seen().fogStart = 1;
    }
    engine::Environment& seen() { return engine.graphics->environment; }
    static Ref<CGCameraFog> Show(float start) {
        const auto object = SceneObject::Create("fog");
        // The fog takes hold as soon as its component is enabled, so the object stays off until
        // the start has been set; otherwise the default fog would come first.
        object->SetActive(false);
        const auto fog = object->AddComponent<CGCameraFog>();
        fog->fog.start = start;
        object->SetActive(true);
        return fog;
    }
};

TEST_F(CutSceneFogs, EndInAnyOrder) {
    // The latest fog that is still on is the one seen. With the order 2, 0, 1 the start goes from
    // 12 to 11, stays at 11 and ends at 1: switching off the oldest changes nothing while a later
    // one is on.
    for (const auto& order : {std::array{0, 1, 2}, {0, 2, 1}, {1, 0, 2}, {1, 2, 0}, {2, 0, 1}, {2, 1, 0}}) {
        const Ref<CGCameraFog> fogs[] = {Show(10), Show(11), Show(12)};
        std::set<int> left{0, 1, 2};
        for (int one : order) {
            fogs[one]->SetEnabled(false);
            left.erase(one);
            EXPECT_EQ(seen().fogStart, left.empty() ? 1 : 10 + *left.rbegin())
                << testing::PrintToString(order);
        }
    }
}

TEST_F(CutSceneFogs, LeaveOtherScenesAlone) {
    const auto early = Show(10);
    // This covers the surroundings that `early` changed. When `early` ends, its 1 has to go back
    // to the covered ones and not into those now seen, where 11 stays. It comes to light once
    // `above` is destroyed.
    const auto above = SceneObject::Create("above")->AddComponent<engine::SceneEnvironment>();
    seen().fogStart = 2;
    const auto late = Show(11);
    early->SetEnabled(false);
    EXPECT_EQ(seen().fogStart, 11);
    late->SetEnabled(false);
    EXPECT_EQ(seen().fogStart, 2);
    engine::DestroyImmediate(above);
    EXPECT_EQ(seen().fogStart, 1);

    early->SetEnabled(true);
    seen().fogStart = 3;  // by a scene that has opened since
    late->SetEnabled(true);
    // `early` found 1 as it began, but 3 has been written since, so its end mustn't bring the 1
    // back. `late` found the 3 and returns to it.
    early->SetEnabled(false);
    late->SetEnabled(false);
    EXPECT_EQ(seen().fogStart, 3);
}

TEST_F(CutScenes, TheCameraRidesAlongWithTheFogAndGivesAllBack) {
    auto& scenery = world.engine.graphics->environment;
    scenery.fogStart = 5;
    const auto followed = SceneObject::Create("followed");
    followed->AddComponent<engine::Camera>()->fieldOfView = 30;
    followed->Transform().SetPosition({0, 0, 10});
    followed->Transform().SetForward({1, 0, 0});

    const auto camera = SceneObject::Create("camera");
    camera->AddComponent<engine::Camera>()->fieldOfView = 70;
    const auto ride = camera->AddComponent<CGAttachCamera>();
    const auto fog = camera->AddComponent<CGCameraFog>();
    EXPECT_EQ(scenery.fogStart, 0);
    // The offset is turned with the target. That looks along x, so (0, 0, 2) becomes (2, 0, 0) and
    // the camera stands at (2, 0, 10). With KeepRoation the offset is added as it is, giving (0,
    // 0, 12).
    ride->offset = {0, 0, 2};
    ride->SetTarget(&followed->Transform());
    world.Step();
    EXPECT_LT((camera->Transform().Position() - Vector3{2, 0, 10}).Length(), 1e-4f);
    EXPECT_EQ(camera->Get<engine::Camera>()->fieldOfView, 30);
    ride->KeepRoation = true;
    ride->UpdateImmediately();
    EXPECT_LT((camera->Transform().Position() - Vector3{0, 0, 12}).Length(), 1e-4f);

    camera->SetActive(false);
    EXPECT_EQ(camera->Get<engine::Camera>()->fieldOfView, 70);
    EXPECT_EQ(scenery.fogStart, 5);
}

// Their clips and characters come from archives.
class LateCutScenes : public test::AttachWorld {
protected:
    LateCutScenes() {
        actors::RegisterTypes(world.engine.types);
        AddMany("clips", "Engine.AnimationClip", 1);
        AddArchive("heroes", {{"hero", R"({"name":"hero"})"}});
        const int32_t guid = Guid("clips/0");
        Publish();
        // The stage stays off when the fixture is done; the tests switch it on themselves, so
        // playOnAwake can be changed before it awakes.
        stage->SetActive(false);
        body = stage->AddComponent<engine::PlayableDirector>();
        body->playOnAwake = false;
        body->wrapMode = engine::DirectorWrapMode::Hold;
        body->timeline = engine::CreateAsset<engine::TimelineAsset>();
        auto& clip = body->timeline->CreateTrack<AnimationTrack>("role")->CreateDefaultClip();
        // Ties the id of the clip in the archive to the clip in the timeline. Play has to wait
        // until the archive has brought it.
        stage->AddComponent<QelEngine::WebGL::TimelineAssetAttach>()->tracks = {
            {{}, nullptr, {{guid, clip.asset}}}};
        scene = stage->AddComponent<CGController>();
    }
    int32_t Create(Ref<SceneObject>& hero) {
        // Emptied first, so that the wait below ends with the new arrival and not with a character
        // from an earlier call.
        hero = nullptr;
        const int32_t id = SceneObjects::Create(
            "heroes", "hero", true, [&](int32_t, const Ref<SceneObject>& go) { hero = go; },
            LoadPriority::Normal);
        EXPECT_TRUE(Soon([&] { return bool(hero); }));
        return id;
    }

    Ref<SceneObject> stage = SceneObject::Create("stage");
    Ref<engine::PlayableDirector> body;
    Ref<CGController> scene;
};

TEST_F(LateCutScenes, DontBeginWhilePaused) {
    stage->SetActive(true);
    scene->Play();
    scene->Pause();
    Frames(30);
    EXPECT_FALSE(body->IsPlaying());
    scene->Resume();
    EXPECT_TRUE(body->IsPlaying());
}

class EagerCutScenes : public LateCutScenes, public testing::WithParamInterface<bool> {};

TEST_P(EagerCutScenes, DontBeginOnceTheyAreSkipped) {
    body->playOnAwake = GetParam();
    stage->SetActive(true);
    scene->Play();
    // The clips come after this, and neither their arrival nor playOnAwake, tried both ways, may
    // start the scene then.
    scene->Skip();
    Frames(30);
    EXPECT_FALSE(body->IsPlaying());
}
INSTANTIATE_TEST_SUITE_P(PlayOnAwake, EagerCutScenes, testing::Bool());

TEST_F(LateCutScenes, LetGoOfWhoGoesToThePool) {
    stage->SetActive(true);
    Ref<SceneObject> hero, next;
    const int32_t id = Create(hero);
    ASSERT_TRUE(scene->AddActor(hero, "role"));
    hero->AddComponent<AttachTransform>()->target = &stage->Transform();
    stage->Transform().SetPosition({50, 0, 0});
    scene->Play();
    ASSERT_TRUE(Soon([&] { return body->IsPlaying(); }));
    Frame();
    EXPECT_EQ(hero->Transform().Position().x, 50);
    hero->SetActive(false);
    SceneObjects::Release(id);
    Create(next);
    // The pool hands out the same object again, so anything the scene still held of the old hero
    // would now change the new one: the attachment would pull him to 50, and Skip would move him
    // away from 3.
    ASSERT_EQ(next, hero);
    next->Transform().SetPosition({3, 0, 0});
    Frames(3);
    EXPECT_FALSE(next->Get<AttachTransform>());
    EXPECT_FALSE(body->GenericBinding(body->timeline->tracks[0]));
    scene->Skip();
    EXPECT_EQ(next->Transform().Position().x, 3);
}

TEST_F(LateCutScenes, FacesWaitForTheClipsOfTheirBodies) {
    stage->SetActive(true);
    scene->AddFaceAndHair(SceneObject::Create("face"), SceneObject::Create("hair"), "role");
    const auto face = stage->FindChild("stage_face_hair")->Get<engine::PlayableDirector>();
    scene->Play();
    EXPECT_FALSE(body->IsPlaying());
    ASSERT_TRUE(Soon([&] { return body->IsPlaying(); }));
    EXPECT_TRUE(face->IsPlaying());
    Frame(0.1f);
    // Faces have a director of their own. Both must start in the same frame, or their times would
    // be a step apart here.
    EXPECT_EQ(face->Time(), body->Time());
}

}  // namespace
