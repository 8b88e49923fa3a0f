/*
 * These tests cover the attach components that connect clips, textures and avatars from archives
 * to the components of a scene object. Most build an object from JSON whose asset numbers come
 * from Guid, step frames until the pools have delivered, and then look at what the engine
 * component plays or shows. Failed downloads are staged by replacing a published file with a 404
 * and later putting the original bytes back. Where references are counted, the test ends by
 * releasing or destroying the holder and checking that the count came out even.
 */
#include "assets/AnimationAttach.h"

#include "assets/ActorAnimControllerSetting.h"
#include "assets/AttachWorld.h"
#include "assets/AvatarAttach.h"
#include "assets/ReflectionProbeAttach.h"
#include "assets/TimelineAssetAttach.h"

using namespace QelEngine::WebGL;
using engine::AnimationClip;
using engine::Ref;
using engine::SceneObject;

namespace {

// The constructor adds archives without publishing them, so a test can add its own first. Publish
// has to come after the last AddMany or AddArchive and before the objects are made.
class Animations : public test::AttachWorld {
protected:
    Animations() {
        AddMany("clips", "Engine.AnimationClip", 4);
        AddMany("anims/ui_anim", "Engine.AnimationClip", 1);
        // The number of a pooled asset is made from its archive and asset name joined by a slash,
        // so guids[2] stands for "clips/2". Animation names such as "run" go through the same
        // function.
        for (int i = 0; i < 4; ++i) guids[i] = Guid("clips/" + std::to_string(i));
    }
    static Ref<AnimationClip> Clip(int number) {
        return AnimationClipPools::Detection("clips", std::to_string(number));
    }

    int32_t guids[4];
};

// The data is broken on purpose: the third clip has a number that belongs to none of the archives
// and no name, and the second animations entry is empty. Neither may keep the two good clips from
// playing.
TEST_F(Animations, ShowNothingUntilAllTheirClipsAreHere) {
    const int32_t run = Guid("run"), jump = Guid("jump");
    Publish();
    // The placeholders are filled in order: {0} and {1} are the clips, {2} is "run" and {3} is
    // "jump". So "run" names clip 0 and is the default, while "jump" names clip 1.
    const auto object = Make(base::Format(
        R"({"type":"Engine.Animation"},{"type":"Engine.MeshRenderer"},
           {"type":"QelEngine.WebGL.AnimationAttach","animations":[
             {"animation":"#1","defaultNameId":{2},"renderers":["#2"],
              "clips":[{"guidStrId":{0},"nameStrId":{2}},{"guidStrId":{1},"nameStrId":{3}},{"guidStrId":777}]},
             {}]})",
        guids[0], guids[1], run, jump));
    const auto animation = object->Get<engine::Animation>();
    const auto renderer = object->Get<engine::Renderer>();
    const auto attach = object->Get<AnimationAttach>();
    EXPECT_TRUE(world.Logged("[AnimationAttach] Animation missing thing"));
    EXPECT_TRUE(renderer->forceRenderingOff);
    // The wish comes before the clips do, so nothing plays yet, but it is remembered. Once loading
    // is done, clip 1 starts and not the default clip 0.
    attach->PlayClip(animation, "jump");
    EXPECT_FALSE(animation->Playing());
    ASSERT_TRUE(Soon([&] { return bool(animation->Playing()); }));
    EXPECT_EQ(animation->Playing(), Clip(1));
    EXPECT_FALSE(renderer->forceRenderingOff);
    attach->PlayClip(animation, "run");
    EXPECT_EQ(animation->Playing(), Clip(0));

    // Deactivating the object must not give up its clips. The check for unused clips therefore
    // comes after the destroy, which is what gives them back.
    object->SetActive(false);
    AnimationClipPools::TryGet("clips", "0");
    AnimationClipPools::Release("clips", "0");
    EXPECT_FALSE(world.Logged("BigBug"));  // still held
    engine::DestroyImmediate(object);
    ExpectUnused<AnimationClipPools>("clips", "0");
}

// Four objects share one data set in which "run" can be loaded and "jump" cannot. They differ in
// their default and in what is asked of them while "jump" is missing, and that decides who
// switches when it arrives at last.
TEST_F(Animations, ShowWhatIsThereWithoutLostClips) {
    const int32_t run = Guid("run"), jump = Guid("jump"), missing = Guid("late/0");
    AddMany("late", "Engine.AnimationClip", 1);
    Publish();
    // Replacing the file after Publish leaves the archive known and makes just its download fail.
    // The original bytes stay in files, from where they are restored further down.
    Replace("late", {.status = 404});
    auto make = [&](int32_t first) {
        return Make(base::Format(R"({"type":"Engine.Animation"},{"type":"Engine.MeshRenderer"},
            {"type":"QelEngine.WebGL.AnimationAttach","animations":[
              {"animation":"#1","defaultNameId":{0},"renderers":["#2"],
               "clips":[{"guidStrId":{1},"nameStrId":{2}},{"guidStrId":{3},"nameStrId":{4}}]}]})",
                                 first, guids[0], run, missing, jump));
    };
    // The argument is the default name. The jumper's default is the lost clip, so it has nothing
    // to play at first, while the other three begin with "run".
    const Ref<SceneObject> jumper = make(jump), later = make(run), undecided = make(run), own = make(run);
    auto playing = [](const Ref<SceneObject>& of) { return of->Get<engine::Animation>()->Playing(); };
    auto ask = [](const Ref<SceneObject>& of, const char* name) {
        of->Get<AnimationAttach>()->PlayClip(of->Get<engine::Animation>(), name);
    };
    // 240 frames of a quarter second are a minute of game time. Soon would cover just half a
    // second, too little for a download to be given up.
    for (int i = 0; i < 240 && own->Get<engine::Renderer>()->forceRenderingOff; ++i) Frame(0.25f);
    // The object becomes visible although its default clip is missing, because staying hidden for
    // good would be worse than standing still.
    EXPECT_FALSE(jumper->Get<engine::Renderer>()->forceRenderingOff);
    EXPECT_FALSE(playing(jumper));
    // Looping keeps clip 0 playing through the long waits below. Without it the clip could run
    // out, and the later comparisons would say nothing about who switched.
    Clip(0)->loop = true;
    for (const auto& one : {later, undecided, own}) {
        EXPECT_EQ(playing(one), Clip(0));
        ask(one, "jump");
    }
    // The newer wish replaces the one for "jump", so this object must stay with clip 0 when the
    // late clip comes.
    ask(undecided, "run");
    const auto dance = engine::CreateAsset<AnimationClip>();
    dance->loop = true;
    own->Get<engine::Animation>()->AddClip(dance, "dance");
    // This clip is started on the Animation itself, past the attach component. A late clip must
    // not interrupt what other code has started since the wish was made.
    own->Get<engine::Animation>()->Play("dance");

    Replace("late", {.body = std::string(files[FileOf("late")].begin(), files[FileOf("late")].end())});
    for (int i = 0; i < 400 && !playing(jumper); ++i) Frame(0.25f);
    const auto late = AnimationClipPools::Detection("late", "0");
    // Without this check the comparisons below could pass with null on both sides.
    EXPECT_TRUE(late);
    EXPECT_EQ(playing(jumper), late);
    EXPECT_EQ(playing(later), late);
    EXPECT_EQ(playing(undecided), Clip(0));
    EXPECT_EQ(playing(own), dance);
    // Now that the clip is here, an explicit wish takes effect at once, even over the foreign
    // clip.
    ask(own, "jump");
    EXPECT_EQ(playing(own), late);
}

// The archive is already held, and a single frame must be enough for the clip to play, hence Frame
// and not Soon. The clip has no name and there is no default, yet it starts.
TEST_F(Animations, OfTheUIAreUrgent) {
    const int32_t clip = Guid("anims/ui_anim/0");
    Publish();
    Hold("anims/ui_anim");
    const auto object = Make(base::Format(R"({"type":"Engine.Animation"},
        {"type":"QelEngine.WebGL.AnimationAttach","animations":[{"animation":"#1","clips":[{"guidStrId":{0}}]}]})",
                                          clip));
    Frame();
    EXPECT_TRUE(object->Get<engine::Animation>()->Playing());
}

TEST_F(Animations, OfATimelineBeginTogether) {
    AddArchive("timelines", {{"first", R"({"type":"Engine.AnimationPlayableAsset"})"},
                             {"second", R"({"type":"Engine.AnimationPlayableAsset"})"}});
    Publish();
    // The archive is held so that PeekAssetBundle finds it and both playable assets can be taken
    // from it directly.
    Hold("timelines");
    const auto archive = WebGLBundleCache::PeekAssetBundle("timelines");
    const auto first = archive->Load<engine::AnimationPlayableAsset>("first");
    const auto second = archive->Load<engine::AnimationPlayableAsset>("second");

    const auto object = SceneObject::Create("cg");
    // The object stays inactive while its tracks are filled in, so that the component wakes with
    // complete data. With playOnAwake off, the director can start just through TryPlay.
    object->SetActive(false);
    const auto director = object->AddComponent<engine::PlayableDirector>();
    director->playOnAwake = false;
    const auto attach = object->AddComponent<TimelineAssetAttach>();
    using Track = TimelineAssetAttach::TrackItem;
    // Two items are wrong on purpose. The null asset at index 2 of the first track gives the first
    // message below, and the unknown number 12345 gives the second. The latter also points at
    // "first", which must nevertheless keep clip 0.
    attach->tracks = {Track{{}, nullptr, {{guids[0], first}, {guids[1], second}, {guids[0], nullptr}}},
                      Track{{}, nullptr, {{12345, first}}}};
    object->SetActive(true);
    // The call comes too early and starts nothing, but it is kept: the director begins by itself
    // once both clips are in place.
    attach->TryPlay();
    EXPECT_FALSE(director->IsPlaying());
    ASSERT_TRUE(Soon([&] { return director->IsPlaying(); }));
    EXPECT_EQ(first->clip, Clip(0));
    EXPECT_EQ(second->clip, Clip(1));
    EXPECT_TRUE(world.Logged("1 ApplyAllAssets，playableAsset is null，请重新收集资源, cg  index:2"));
    EXPECT_TRUE(world.Logged("2 ApplyAllAssets，animtionClip使用出错，请重新收集资源, cg"));
    director->Stop();
    // With the clips in place a second call starts the director at once, without another frame.
    attach->TryPlay();
    EXPECT_TRUE(director->IsPlaying());
    engine::DestroyImmediate(object);
    ExpectUnused<AnimationClipPools>("clips", "0");
}

// A cut-scene that never began would never end for the player.
TEST_F(Animations, OfATimelineDontWaitForLostOnes) {
    AddArchive("timelines", {{"first", R"({"type":"Engine.AnimationPlayableAsset"})"}});
    AddMany("late", "Engine.AnimationClip", 1);
    const int32_t guid = Guid("late/0");
    Publish();
    Replace("late", {.status = 404});
    Hold("timelines");
    const auto first =
        WebGLBundleCache::PeekAssetBundle("timelines")->Load<engine::AnimationPlayableAsset>("first");
    const auto object = SceneObject::Create("cg");
    object->SetActive(false);
    const auto director = object->AddComponent<engine::PlayableDirector>();
    director->playOnAwake = false;
    const auto attach = object->AddComponent<TimelineAssetAttach>();
    attach->tracks = {TimelineAssetAttach::TrackItem{{}, nullptr, {{guid, first}}}};
    object->SetActive(true);
    attach->TryPlay();
    // Up to a minute of game time passes here, until the missing clip is given up and the director
    // starts without it.
    for (int i = 0; i < 240 && !director->IsPlaying(); ++i) Frame(0.25f);
    EXPECT_TRUE(director->IsPlaying());
    director->Stop();
    // The clip is still wanted after the timeline began without it. When the download works again,
    // it is put into the playable asset, but the stopped director is left alone.
    Replace("late", {.body = std::string(files[FileOf("late")].begin(), files[FileOf("late")].end())});
    for (int i = 0; i < 120 && !first->clip; ++i) Frame(0.5f);
    EXPECT_TRUE(first->clip);
    EXPECT_FALSE(director->IsPlaying());  // not before somebody plays it again
}

// One probe's texture can be loaded and the other's fails at first. The loaded one must be held
// back until its partner is there too.
TEST_F(Animations, ProbesGetAllTheirTexturesOrNone) {
    const int32_t picture = Guid("pictures/0"), late = Guid("late/0");
    AddMany("late", "Engine.Texture", 1);
    Publish();
    Replace("late", {.status = 404});
    const auto object =
        Make(base::Format(R"({"type":"Engine.ReflectionProbe"},{"type":"Engine.ReflectionProbe"},
            {"type":"QelEngine.WebGL.ReflectionProbeAttach","probes":[
              {"reflectionProbe":"#1","guidStrId":{0}},{"reflectionProbe":"#2","guidStrId":{1}}]})",
                          picture, late));
    const auto probes = object->GetInChildren<engine::ReflectionProbe>();
    ASSERT_TRUE(Soon([&] { return TexturePools::IsExists("pictures", "0"); }));
    // The first texture is already in the pool, so these extra frames give a premature assignment
    // the time to show itself.
    Frames(20);
    EXPECT_FALSE(probes[0]->customBakedTexture);
    Replace("late", {.body = std::string(files[FileOf("late")].begin(), files[FileOf("late")].end())});
    ASSERT_TRUE(Soon([&] { return bool(probes[1]->customBakedTexture); }));
    EXPECT_EQ(probes[0]->customBakedTexture, TexturePools::Detection("pictures", "0"));
    engine::DestroyImmediate(object);
    ExpectUnused<TexturePools>("pictures", "0");
}

// Both templates name the same avatar, so it has two users. It must outlive the first release and
// be destroyed with the second, which the reference shows by turning false.
TEST_F(Animations, AvatarsGoWithTheLastTemplate) {
    const char* human =
        R"({"name":"human","components":[{"type":"Engine.Animator"},{"type":"QelEngine.WebGL.AvatarAttach",
        "avatars":[{"animator":"#1","avatar":{"archive":"humans","asset":"bones"}},{}]}]})";
    AddArchive("humans", {{"bones", R"({"type":"Engine.Avatar"})"}, {"monk", human}, {"smith", human}});
    Publish();
    Hold("humans");
    const auto monk = TemplatePools::TryGetOrLoad("humans", "monk", LoadPriority::Sync, false);
    const auto smith = TemplatePools::TryGetOrLoad("humans", "smith", LoadPriority::Sync, false);
    const auto avatar = smith->Get<engine::Animator>()->avatar;
    ASSERT_TRUE(avatar);
    monk->Get<AvatarAttach>()->ReleaseAvatars();
    EXPECT_TRUE(avatar);
    smith->Get<AvatarAttach>()->ReleaseAvatars();
    EXPECT_FALSE(avatar);
    const auto other = engine::CreateAsset<engine::Avatar>("other");
    // No template brought this avatar, so its count is 0 and the release is reported without
    // destroying it.
    AvatarAttachs::ReleaseAvatar(other);
    EXPECT_TRUE(world.Logged("[AvatarAttachs] ReleaseAvatar Error, BigBug!!!! avatar不存在0, other"));
}

TEST_F(Animations, OfActorsAreSharedByAllOfAKind) {
    Publish();
    const auto setting = engine::CreateAsset<ActorAnimControllerSetting>("monk");
    // The setting has no controller and no clips yet, which is reported as a wrong configuration.
    // The reference counts all the same, so after the second IncRef below there are two.
    setting->IncRef();
    EXPECT_TRUE(world.Logged("[ActorAnimControllerSetting] 配置出错 monk"));
    const auto controller = setting->sourceController =
        engine::CreateAsset<engine::AnimatorOverrideController>();
    for (const char* clip : {"0", "1", "missing"})
        setting->overrideClipItems.push_back({engine::CreateAsset<AnimationClip>(clip), "clips", clip, 3});
    const Ref<AnimationClip> stand = setting->GetActiveClipInName("0"),
                             walk = setting->GetActiveClipInName("1");

    setting->IncRef();
    EXPECT_FALSE(setting->IsHaveDefaultClip());
    setting->TryActiveClip(stand);
    EXPECT_FALSE(controller->overrides.at(stand));
    AnimationClipPools::TryCancleLoad("clips", "0");  // by somebody else who wanted it
    // The setting has to be updated by hand in every round, as the fixture's Frame does not do it.
    // The update belongs before the question, which would otherwise see the state of the round
    // before.
    auto check = [&] {
        setting->TryUpdateCheckClipLoad();
        return setting->IsActiveClipsAllLoaded();
    };
    ASSERT_TRUE(Soon(check));
    EXPECT_TRUE(setting->IsActiveClip(stand));
    EXPECT_EQ(controller->overrides.at(stand), Clip(0));
    setting->TryActiveClip(walk);
    EXPECT_EQ(controller->overrides.at(walk), Clip(0));  // meanwhile
    ASSERT_TRUE(Soon(check));
    EXPECT_EQ(controller->overrides.at(walk), Clip(1));
    EXPECT_FALSE(setting->IsAllOVerrided());
    EXPECT_EQ(setting->GetAnimationClipLength(walk), 3);
    EXPECT_EQ(setting->GetAnimationClipLength(Clip(1)), 1);

    // Two references are open. The first DecRef leaves one and the clips stay active, the second
    // reaches 0 and gives them back, and the third goes below 0 and is reported.
    setting->DecRef();
    EXPECT_TRUE(setting->IsActiveClip(walk));
    setting->DecRef();
    EXPECT_FALSE(setting->IsActiveClip(walk));
    ExpectUnused<AnimationClipPools>("clips", "1");
    setting->DecRef();
    EXPECT_TRUE(world.Logged("[ActorAnimControllerSetting] BigBug!!! monk，引用小于0"));
}

}  // namespace
