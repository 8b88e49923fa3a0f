/*
 * Follows actors through their life: waiting to come into view, loading meshes and textures, being
 * shown, changing materials, fading, freezing into a ghost and going back to the pool. The actors
 * come from templates on the test's server, so Publish has to come before they are made, and Init
 * before they load and appear. Renderers are shared out by the pool again and again, and many
 * tests therefore check that the next user finds the authored state. The last tests measure how
 * the mesh level follows the size on the screen and how the work is spread over frames.
 */
#include "actors/ActorRender.h"

#include <random>

#include "actors/ActorWorld.h"
#include "actors/AttachObject.h"
#include "render/OptimizeShaderKeywordAsset.h"
#include "scene/SceneObjectAttach.h"

using namespace QelEngine::WebGL;
using engine::Ref;
using engine::Shader;

namespace {

class Actors : public test::ActorWorld {
protected:
    // Hair is 0 and body 1 because the template's renderList names them in that order.
    static Ref<engine::Renderer> Hair(const Ref<ActorRender>& actor) { return actor->GetRenderers()[0]; }
    static Ref<engine::Renderer> Body(const Ref<ActorRender>& actor) { return actor->GetRenderers()[1]; }
    // Four frames of 0.25 s make a second. A result equal to `most` means that the body was still
    // hidden when the count ended.
    int SecondsUntilShown(const Ref<ActorRender>& actor, int most = 300) {
        int seconds = 0;
        for (; seconds < most && Body(actor)->forceRenderingOff; ++seconds) Frames(4, 0.25f);
        return seconds;
    }
    static float Number(const Ref<engine::Renderer>& renderer, const char* property) {
        return renderer->SharedMaterial()->GetFloat(Shader::PropertyToID(property));
    }
    // From the pool, or a new one; returns its id.
    template <class T>
    int32_t Take(const std::string& archive, const std::string& asset, Ref<T>& taken) {
        // Without this a reference left from an earlier call would end the wait at once.
        taken = nullptr;
        const int32_t id = SceneObjects::Create(
            archive, asset, true, [&](int32_t, const Ref<engine::SceneObject>& go) { taken = go->Get<T>(); },
            LoadPriority::Normal);
        EXPECT_TRUE(Soon([&] { return bool(taken); }));
        return id;
    }
};

TEST_F(Actors, AppearOnceTheyWereInViewAndAllIsHere) {
    Publish();
    // The camera is at z = -10 and now looks away from the origin, where the hero is.
    camera->Transform().LookAt({0, 0, -20});
    const Ref<ActorRender> hero = MakeHero();
    Frames(20);
    EXPECT_EQ(ActorRender::WaitPlaneTestCount(), 1);
    // Before Init neither textures nor meshes are asked for, and afterwards not while the actor is
    // out of view.
    EXPECT_EQ(CountCalls("pictures") + CountCalls("meshes"), 0);
    Init(hero);
    Frames(20);
    EXPECT_EQ(CountCalls("pictures"), 0);
    EXPECT_FALSE(hero->IsMatAndMeshReady());
    EXPECT_TRUE(Body(hero)->forceRenderingOff);

    camera->Transform().LookAt({});
    Frames(2);
    EXPECT_EQ(ActorRender::WaitPlaneTestCount(), 0);
    // Coming into view ends the plane test but starts the loading, so the body remains hidden for
    // now.
    EXPECT_TRUE(Body(hero)->forceRenderingOff);
    ASSERT_TRUE(Soon([&] { return IsShown(hero); }));
    EXPECT_FALSE(Body(hero)->SharedMaterial()->textures.empty());
    // 5 is the sorting order and 2 the skin quality that the fixture hands to Init; the extents
    // below are those of the published mesh.
    EXPECT_EQ(Body(hero)->sortingOrder, 5);
    EXPECT_EQ(Body(hero)->Owner().layer, world.engine.LayerByName("CastShadow"));
    EXPECT_EQ(hero->GetSkinnedMeshRenderers()[1]->quality, 2);
    EXPECT_EQ(hero->GetBoundExtents(), (engine::Vector3{1, 1, 1}));

    // Switching off and on makes the actor wait for the camera anew, although everything it needs
    // has been loaded.
    camera->Transform().LookAt({0, 0, -20});
    for (bool isActive : {false, true}) hero->Owner().SetActive(isActive);
    EXPECT_FALSE(IsShown(hero));
    EXPECT_EQ(ActorRender::WaitPlaneTestCount(), 1);
    hero->SetIgnorePlaneTest(true);
    EXPECT_EQ(ActorRender::WaitPlaneTestCount(), 0);
    EXPECT_TRUE(Soon([&] { return IsShown(hero); }));
}

TEST_F(Actors, AreShownWithoutWhatIsLost) {
    Publish();
    // The meshes fail for good, but the textures still arrive. The actor waits 9 s or more and
    // then appears with what it has.
    Replace("meshes", {.status = 404});
    const Ref<ActorRender> hero = MakeHero();
    Init(hero);
    EXPECT_GE(SecondsUntilShown(hero), 9);
    EXPECT_FALSE(Body(hero)->forceRenderingOff);
    EXPECT_FALSE(Body(hero)->SharedMaterial()->textures.empty());
}

TEST_F(Actors, WaitForWhatIsLate) {
    Publish();
    const content::Bytes& pictures = files[FileOf("pictures")];
    // Nothing of the body is sent, yet the request doesn't fail. This is waited for longer than a
    // lost file: the body is still hidden after all 13 s.
    Replace("pictures", {.body = {pictures.begin(), pictures.end()}, .withholdAfter = 0});
    const Ref<ActorRender> hero = MakeHero();
    Init(hero);
    EXPECT_EQ(SecondsUntilShown(hero, 13), 13);
    server.Release();
    SecondsUntilShown(hero);
    EXPECT_FALSE(Body(hero)->SharedMaterial()->textures.empty());
}

TEST_F(Actors, DontBlinkWhenSomeOfTheirMaterialsChange) {
    Publish();
    const Ref<ActorRender> hero = MakeShownHero();
    ASSERT_TRUE(Hair(hero)->SharedMaterial() == Body(hero)->SharedMaterial());
    const Material ice = engine::Material::Create(Body(hero)->SharedMaterial()->shader);
    // The empty material ends the override. Both changes are checked after a single frame, since a
    // blink would last no longer than that.
    for (const Material& override : {ice, Material()}) {
        hero->SetRenderOverrideMaterial(override);
        Frame();
        EXPECT_FALSE(Hair(hero)->forceRenderingOff);
    }
}

TEST_F(Actors, ChangeTheirMaterials) {
    Publish();
    const Ref<ActorRender> hero = MakeShownHero();
    const Material high = Body(hero)->SharedMaterial();
    // Quality 4 leaves the body's material alone, while 3 picks the one for the UI. The hair has
    // none for the UI and keeps its own.
    hero->SetMaterialQuality(4);
    EXPECT_EQ(Body(hero)->SharedMaterial(), high);
    hero->SetMaterialQuality(3);
    const Material ui = Body(hero)->SharedMaterial();
    EXPECT_NE(ui, high);
    EXPECT_EQ(Hair(hero)->SharedMaterial(), high);
    ASSERT_TRUE(Soon([&] { return IsShown(hero) && !ui->textures.empty(); }));
    Frames(5);
    EXPECT_FALSE(high->textures.empty());  // the hair has it still
    // In UI quality the layer remains UI3D even when a shadow is asked for.
    hero->SetIsCastShadow(true);
    EXPECT_EQ(Body(hero)->Owner().layer, world.engine.LayerByName("UI3D"));

    // Queue 3000 needs a material of the actor's own, as the shared one must not change for
    // others. With 2999 the shared one is back.
    hero->SetRenderQueue(3000);
    EXPECT_EQ(Body(hero)->SharedMaterial()->renderQueue, 3000);
    EXPECT_NE(Body(hero)->SharedMaterial(), ui);
    hero->SetRenderQueue(2999);
    EXPECT_EQ(Body(hero)->SharedMaterial(), ui);
    const Material ice = engine::Material::Create(high->shader);
    // The override covers all renderers, also the hair that the quality didn't touch.
    hero->SetRenderOverrideMaterial(ice);
    EXPECT_EQ(Hair(hero)->SharedMaterial(), ice);
    EXPECT_EQ(Body(hero)->SharedMaterial(), ice);
    // Clear takes back override, quality and layer together, without a frame in between.
    hero->Clear();
    EXPECT_EQ(Body(hero)->SharedMaterial(), high);
    EXPECT_EQ(Body(hero)->Owner().layer, 0);
}

TEST_F(Actors, StayGrayWithNewMaterials) {
    Publish();
    // The masks 1, 2 and 4 are the numbers that _PostEffectType shows below for gray, multicolor
    // and HD texture.
    const auto keywords =
        engine::ReadAsset(nlohmann::json::parse(R"({"type":"OptimizeShaderKeywordAsset","name":"keywords",
            "keywords":[{"mask":1,"key":"NormalGray"},{"mask":2,"key":"MultiColor"},
                        {"mask":4,"key":"HDTexture"}]})"),
                          engine::ResolvePackaged);
    const Ref<ActorRender> hero = MakeShownHero();
    for (int32_t quality : {0, 3})  // which know it
        for (const Material& material : hero->GetMaterialsByQuality(quality))
            material->SetFloat(Shader::PropertyToID("_PostEffectType"), 0);
    hero->SetIsGray(true);
    EXPECT_EQ(Number(Body(hero), "_PostEffectType"), 1);
    // A fade swaps in other materials while it runs; the gray has to be carried over to them, as
    // it is for the new quality below.
    hero->PlayFadeEffect(true, 0.1f, {});
    Frames(3, 0.1f);
    EXPECT_EQ(Number(Body(hero), "_PostEffectType"), 1);
    hero->SetMaterialQuality(3);
    EXPECT_EQ(Number(Body(hero), "_PostEffectType"), 1);
    // The effects replace one another instead of adding up: it reads 2, not 1 + 2 = 3.
    hero->SetIsMultiColor(true, {1, 0, 0, 1});
    EXPECT_EQ(Number(Body(hero), "_PostEffectType"), 2);
    // Leaving multicolor gives 0 and not 1, although gray was never switched off.
    hero->SetIsMultiColor(false, {1, 0, 0, 1});
    EXPECT_EQ(Number(Body(hero), "_PostEffectType"), 0);
    hero->SetIsGray(false);
    // The second round shows that Clear forgets the HD texture, so that asking for it again takes
    // effect.
    for (int user : {1, 2}) {
        hero->SetIsHdTexture(true);
        EXPECT_EQ(Number(Body(hero), "_PostEffectType"), 4) << user;
        hero->SetMaterialQuality(2);
        EXPECT_EQ(Number(Body(hero), "_PostEffectType"), 4) << user;
        hero->Clear();
    }
}

// A pooled actor is given back at any moment, in any state, and is as new for the next user.
TEST_F(Actors, AreAsNewAfterHundredsOfUsers) {
    Publish();
    // With a fixed seed the same users come in the same order on each run, so a failure can be
    // repeated.
    std::minstd_rand random(3);
    // True about once in `one` calls: chance(3) lets a third of the users do a thing.
    auto chance = [&](uint32_t one) { return random() % one == 0; };
    int32_t id = 0;
    Ref<ActorRender> hero;
    auto take = [&] {
        id = Take("heroes", "hero", hero);
        // This leaves just the lambda when it fails, not the test.
        ASSERT_TRUE(hero);
        Init(hero);
    };
    const Material ice = MaterialDatas::GetSharedMaterial(plain);
    for (int user = 0; user < 300; ++user) {
        take();
        Frames(int(random() % 8));
        // The camera isn't turned back between users, so later ones may begin out of view and be
        // given back while they still wait.
        if (chance(3)) camera->Transform().LookAt({0, 0, chance(2) ? -20.0f : 0.0f});
        if (chance(3)) hero->SetRenderOverrideMaterial(ice);
        if (chance(3)) hero->SetMaterialQuality(3);
        if (chance(3)) hero->SetIsGray(true);
        if (chance(3)) hero->PlayFadeEffect(chance(2), 0.05f, {});
        if (chance(3)) hero->PlayBlinkEffect();
        if (chance(3)) hero->TryCreateGhost();
        if (chance(3)) hero->SetRenderOverrideMaterial(nullptr);
        if (chance(3)) hero->SetIgnorePlaneTest(true);
        if (chance(3)) hero->SetUseMeshLODLevel(int(random() % 4));
        Frames(int(random() % 8));
        hero->Clear();
        SceneObjects::Release(id);
        // An actor left in the waiting list would be tested for visibility while it lies in the
        // pool.
        EXPECT_EQ(ActorRender::WaitPlaneTestCount(), 0);
    }
    // All 300 users had the same object; had one not been given back, another would have been
    // made.
    EXPECT_EQ(SceneObjects::GetCounts().goCount, 1);
    // The last user may have left the camera turned away, and this one would then never be shown.
    camera->Transform().LookAt({});
    take();
    ASSERT_TRUE(Soon([&] { return IsShown(hero); }));
    // It has to be the shared material itself; a clone left by a fade or another queue would
    // differ. Children below the body would be a ghost left behind.
    EXPECT_EQ(Body(hero)->SharedMaterial(), hero->GetMaterialsByQuality(0)[1]);
    EXPECT_TRUE(Body(hero)->IsEnabled());
    EXPECT_TRUE(Body(hero)->Owner().Children().empty());
    SceneObjects::Release(id);
    Frames(3);
    EXPECT_FALSE(world.Logged("BigBug"));
    for (const char* picture : {"0", "1", "2"}) ExpectUnused<TexturePools>("pictures", picture);
    ExpectUnused<MeshPools>("meshes", "0");
}

TEST_F(Actors, FadeOutAndThenInAgain) {
    Publish();
    const Ref<ActorRender> hero = MakeShownHero();
    const int32_t diffuse = Shader::PropertyToID("_Diffuse_color");
    const Material shared = Body(hero)->SharedMaterial();
    shared->SetColor(diffuse, {});
    // Reads through the renderer each time, because the material changes when a fade begins and
    // ends.
    auto alpha = [&] { return Body(hero)->SharedMaterial()->GetColor(diffuse).a; };
    std::string told;
    hero->PlayFadeEffect(false, 1, Callback([&] {
                             told += "out ";
                             hero->PlayFadeEffect(true, 0.5f, Callback([&] { told += "in "; }));
                         }));
    // The alpha lags a frame behind the time: the first frame draws 1, the second 0.75, the fourth
    // 0.25. That fourth one completes the second, so "out " is told while 0.25 is still seen.
    Frames(2, 0.25f);
    EXPECT_EQ(alpha(), 0.75f);
    Frames(2, 0.25f);
    EXPECT_EQ(told, "out ");
    EXPECT_EQ(alpha(), 0.25f);
    // The fade works on a clone, so others with the shared material don't fade along.
    EXPECT_NE(Body(hero)->SharedMaterial(), shared);
    // The fade in was started from the callback and begins at 0; after two frames of 0.25 s its
    // half second is over and the shared material is back.
    Frames(1, 0.25f);
    EXPECT_EQ(alpha(), 0);
    Frames(1, 0.25f);
    EXPECT_EQ(told, "out in ");
    EXPECT_EQ(Body(hero)->SharedMaterial(), shared);

    hero->PlayFadeEffect(false, 1, Callback([&] { told += "broken off "; }));
    Frame(0.5f);
    // A new fade tells the callback of the one it breaks off, within the call and before a frame
    // has passed. StopAllRenderEffects below drops its callback untold.
    hero->PlayFadeEffect(true, 1, Callback([&] { told += "never"; }));
    EXPECT_EQ(told, "out in broken off ");
    EXPECT_EQ(alpha(), 0);
    hero->StopAllRenderEffects();
    Frames(10, 0.25f);
    EXPECT_EQ(told, "out in broken off ");
}

TEST_F(Actors, DissolveAndFlash) {
    Publish();
    const Ref<ActorRender> hero = MakeShownHero();
    const int32_t param = Shader::PropertyToID("_PostEffectParam");
    hero->PlayDissolveEffect(engine::CreateAsset<engine::Texture>());
    // After 20 frames, a third of a second, about a fifth has dissolved; after 70 it is complete
    // and stays at 1.
    Frames(20);
    EXPECT_NEAR(Body(hero)->SharedMaterial()->GetVector(param).x, 0.2f, 0.02f);
    Frames(50);
    EXPECT_EQ(Body(hero)->SharedMaterial()->GetVector(param).x, 1);
    hero->PlayBlinkEffect();
    // The blink is at its full 10 after 0.06 s, still lit after 0.26 s and over after 0.46 s, when
    // its keyword must be off again.
    Frames(3, 0.02f);  // rises, and holds
    EXPECT_EQ(Number(Body(hero), "_RimIntensity"), 10);
    Frames(2, 0.1f);
    EXPECT_TRUE(Body(hero)->SharedMaterial()->IsKeywordEnabled("ENABLE_RIM"));
    Frames(2, 0.1f);
    EXPECT_FALSE(Body(hero)->SharedMaterial()->IsKeywordEnabled("ENABLE_RIM"));
}

TEST_F(Actors, CanBeFrozen) {
    Publish();
    const Ref<ActorRender> early = MakeHero();
    Frame();
    // It has had no Init and isn't shown, so there is nothing to freeze.
    EXPECT_FALSE(early->TryCreateGhost());
    const Ref<ActorRender> hero = MakeShownHero();
    const auto body = hero->GetSkinnedMeshRenderers()[1];
    // The ghost is a child of the body with a plain mesh renderer. It is looked up afresh because
    // freezing and clearing may change it.
    auto copy = [&] { return body->Owner().GetInChildren<engine::MeshRenderer>().at(0); };
    // Freezing twice works, but the second call logs a warning; `count` is how many there are
    // after each round.
    for (int count : {0, 1}) {
        EXPECT_TRUE(hero->TryCreateGhost());
        EXPECT_EQ(world.CountLogged("TryCreateGhost 尽可能不要多次调用! hero"), count);
        EXPECT_FALSE(body->IsEnabled());
        EXPECT_TRUE(copy()->IsActiveAndEnabled());
        EXPECT_EQ(copy()->DrawnMesh()->vertexCount, 8);
    }
    const Ref<engine::Mesh> mesh = body->SharedMesh();
    // Without a mesh nothing can be copied. The body must then be visible again, and the old copy
    // must not go on drawing the earlier pose.
    body->SetSharedMesh(nullptr);
    EXPECT_FALSE(hero->TryCreateGhost());
    EXPECT_TRUE(body->IsEnabled());
    EXPECT_FALSE(copy()->IsEnabled() || copy()->DrawnMesh());
    body->SetSharedMesh(mesh);

    hero->ClearGhost();
    EXPECT_TRUE(body->IsEnabled());
    EXPECT_TRUE(body->Owner().Children().empty());
    EXPECT_TRUE(hero->TryCreateGhost());
    // Destroyed while frozen, with the copy still below the body; that must not log an error
    // either.
    engine::DestroyImmediate(&hero->Owner());
    EXPECT_FALSE(world.Logged("BigBug"));
}

TEST_F(Actors, MoveAgainForTheirNextUserWhoeverFrozeThem) {
    Publish();
    Ref<ActorRender> hero, first;
    for (int user : {1, 2, 3}) {
        const int32_t id = Take("heroes", "hero", hero);
        if (user == 1) first = hero;
        // The checks mean something only if the pool hands out the very same object each time.
        ASSERT_EQ(hero, first);
        Init(hero);
        ASSERT_TRUE(Soon([&] { return IsShown(hero); })) << user;
        EXPECT_TRUE(Body(hero)->IsEnabled()) << user;
        EXPECT_TRUE(Body(hero)->Owner().Children().empty()) << user;
        EXPECT_TRUE(hero->TryCreateGhost());
        EXPECT_FALSE(Body(hero)->IsEnabled());
        // Given back frozen and without Clear, so release itself has to remove the ghost.
        SceneObjects::Release(id);
    }
    // One freeze for each user is no repeated call, so the count of them must not survive the
    // pool.
    EXPECT_FALSE(world.Logged("TryCreateGhost 尽可能不要多次调用! hero(Clone)"));
}

TEST_F(Actors, CanBeHiddenAndFadedWhileFrozen) {
    Publish();
    const Ref<ActorRender> hero = MakeShownHero();
    const auto body = hero->GetSkinnedMeshRenderers()[1];
    ASSERT_TRUE(hero->TryCreateGhost());
    const auto copy = body->Owner().GetInChildren<engine::MeshRenderer>().at(0);
    // The copy draws in place of the body and therefore needs its layer, order, mask and shadows.
    EXPECT_EQ(copy->Owner().layer, world.engine.LayerByName("CastShadow"));
    EXPECT_EQ(std::tuple(copy->sortingOrder, copy->renderingLayerMask, copy->castShadows),
              std::tuple(5, body->renderingLayerMask, true));
    for (bool isHidden : {true, false}) {
        // Hiding is meant for the actor, so it has to reach the copy, which isn't in the actor's
        // own render list.
        hero->SetRenderingValue(isHidden, RenderingReason::Culling);
        Frame();
        EXPECT_EQ(copy->forceRenderingOff, isHidden);
    }
    hero->PlayFadeEffect(false, 1, {});
    Frame();
    EXPECT_TRUE(MaterialDatas::IsCloneMaterial(copy->SharedMaterial()));
    // New materials are given to the body as well, but that must not switch it on, or it would be
    // drawn together with its copy.
    hero->SetMaterialQuality(3);
    EXPECT_FALSE(body->IsEnabled());
    // The next frame switches it off again, for as long as the actor is frozen.
    body->SetEnabled(true);  // by somebody else
    Frame();
    EXPECT_FALSE(body->IsEnabled());
    EXPECT_EQ(copy->SharedMaterial(), body->SharedMaterial());
    hero->ClearGhost();
    Frame();
    EXPECT_TRUE(body->IsEnabled());
}

TEST_F(Actors, TakeNothingAlongToTheirNextUser) {
    AddArchive("monks", {{"monk", R"({"name":"monk","components":[
        {"type":"ActorRender","meshAttach":"#2","materialAttach":"#3","renderList":[{"renderer":"body#1"}],
         "allAttachEffects":["glow#1","aura#1"]},
        {"type":"QelEngine.WebGL.MeshAttach","lodEnableMethod":2},
        {"type":"QelEngine.WebGL.MaterialAttach"}],"children":[
          {"name":"body","components":[{"type":"Engine.SkinnedMeshRenderer","sortingOrder":3}]},
          {"name":"glow","components":[{"type":"Game.SceneObjectAttach","bundleName":"glows","assetName":"g"}]},
          {"name":"aura","components":[{"type":"Game.SceneObjectAttach","bundleName":"glows","assetName":"a",
                                        "isDisableEffect":true}]}]})"}});
    AddArchive("glows", {{"g.prefab", R"({"name":"g"})"}, {"a.prefab", R"({"name":"a"})"}});
    Publish();
    // The second round has Init and a later call switch the effects off, so the pool must bring
    // back different states.
    for (bool isEffectFree : {false, true}) {
        Ref<ActorRender> monk;
        const int32_t id = Take("monks", "monk", monk);
        const Ref<engine::Renderer> body = monk->GetRenderers()[0];
        const auto effects = monk->Owner().GetInChildren<Game::SceneObjectAttach>(true);
        monk->Init(false, 70, 0, 0, false, 0, isEffectFree, -1, false, false, 0);
        monk->SetRenderingValue(true, RenderingReason::Split);
        // The reason Anim is set in two ways, and Split in one. Release takes back Split but
        // leaves Anim, so the next user below removes it itself.
        monk->TrySetForceRenderingOff(true, RenderingReason::Anim);
        monk->SetRenderingValue(true, RenderingReason::Anim);
        effects[0]->SetBundleName("other");
        effects[0]->SetIsDisableEffect(true);
        effects[1]->SetIsDisableEffect(false);
        // The template brings no mesh, and without bounds there would be no size to choose a level
        // by.
        const auto mesh = engine::CreateAsset<engine::Mesh>();
        mesh->SetBounds({{}, {1, 1, 1}});
        monk->GetSkinnedMeshRenderers()[0]->SetSharedMesh(mesh);
        monk->SetIsUseLODCulling(true, 2);
        EXPECT_EQ(monk->Get<MeshAttach>()->GetUseLodLevel(), 2);
        monk->Clear();
        // Clear leaves the sorting order of Init as it is; the authored 3 returns with the
        // release.
        EXPECT_EQ(body->sortingOrder, 70);
        if (isEffectFree) monk->SetIsDisableAllAttachEffects(true, -1);
        SceneObjects::Release(id);
        EXPECT_EQ(body->sortingOrder, 3);
        EXPECT_EQ(monk->Get<MeshAttach>()->GetUseLodLevel(), 0);
        EXPECT_FALSE(RendererVisibles::IsSetForceReneringOff(body, RenderingReason::Split));
        EXPECT_TRUE(RendererVisibles::IsSetForceReneringOff(body, RenderingReason::Anim));
        // The bundle name goes back to the template's. The glow stays off if the user wanted no
        // effects, while the aura is off in both rounds, as authored.
        EXPECT_EQ(effects[0]->GetBundleName(), "glows");
        EXPECT_EQ(effects[0]->IsSceneOptimize(), isEffectFree);
        EXPECT_TRUE(effects[1]->IsSceneOptimize());

        Ref<ActorRender> next;
        const int32_t again = Take("monks", "monk", next);
        ASSERT_EQ(next, monk);
        Frames(20);
        EXPECT_EQ(next->Get<MeshAttach>()->GetUseLodLevel(), 0);  // nobody culls it
        // What was left off isn't loaded for the next user either, even after 20 frames.
        EXPECT_EQ(effects[0]->AttachIsLoaded(), !isEffectFree);
        EXPECT_FALSE(effects[1]->AttachIsLoaded());
        next->TrySetForceRenderingOff(false, RenderingReason::Anim);
        next->Clear();
        SceneObjects::Release(again);
    }

    // Cleared only there, which switches all its effects on.
    Ref<ActorRender> monk;
    const int32_t id = Take("monks", "monk", monk);
    monk->SetIsDisableAllAttachEffects(true, -1);
    SceneObjects::Release(id, Callback_SceneObject([](const Ref<engine::SceneObject>& go) {
                              go->Get<ActorRender>()->Clear();
                          }));
    Frames(3);
    const auto effects = monk->Owner().GetInChildren<Game::SceneObjectAttach>(true);
    // The glow is on again, but the aura is authored as disabled and has to stay off.
    EXPECT_FALSE(effects[0]->IsSceneOptimize());
    EXPECT_TRUE(effects[1]->IsSceneOptimize());
}

TEST_F(Actors, LeaveTheirWeaponsToOthers) {
    AddArchive("swords", {{"sword", R"({"name":"sword","components":[{"type":"AttachObject","physiqueConfig":[
        {"Prof":1,"Position":[0,0,1],"Scale":[1,1,1]}]}]})"}});
    Publish();
    Ref<AttachObject> sword;
    const int32_t id = Take("swords", "sword", sword);
    const Ref<AttachObject> first = sword;
    first->SetTransform(1);
    first->SetAttached(&camera->Transform());
    Frame();
    // The camera's -10 plus the offset of 1 that profession 1 has along z.
    EXPECT_EQ(first->Transform().Position(), (engine::Vector3{0, 0, -9}));
    SceneObjects::Release(id);
    Take("swords", "sword", sword);
    ASSERT_EQ(sword, first);
    Frame();
    // Back from the pool it no longer follows the camera, which it was never explicitly taken off.
    EXPECT_EQ(sword->Transform().Position(), engine::Vector3());
    sword->SetAttached(&camera->Transform());
    Frame();
    // The offset is forgotten too: without SetTransform the sword is right at the camera, at -10
    // and not -9.
    EXPECT_EQ(sword->Transform().Position(), (engine::Vector3{0, 0, -10}));
}

// Works with a field of view of 90 degrees, at which half the height of the view equals the
// distance. A mesh with extents of 1 then has the size 1 / distance.
class ActorLevels : public test::ActorWorld {
protected:
    ActorLevels() {
        Publish();
        camera->fieldOfView = 90;
        mesh->SetBounds({{}, {1, 1, 1}});
        Frame();
    }
    Ref<ActorRender> MakeSized(float size) {
        const auto object = Read(R"({"name":"actor","components":[
            {"type":"Engine.MeshRenderer"},{"type":"Engine.MeshFilter"},
            {"type":"ActorRender","renderList":[{"renderer":"#1"}],"materialAttach":"#4","meshAttach":"#5"},
            {"type":"QelEngine.WebGL.MaterialAttach"},
            {"type":"QelEngine.WebGL.MeshAttach","lodEnableMethod":2}]})");
        object->Get<engine::MeshFilter>()->SetSharedMesh(mesh);
        // The camera is at z = -10, so this is 1 / size before it: for 0.5 the actor is at z = -8,
        // 2 m away.
        object->Transform().SetPosition({0, 0, 1 / size - 10});
        return object->Get<ActorRender>();
    }
    static int32_t LevelOf(const Ref<ActorRender>& actor) {
        return actor->Get<MeshAttach>()->GetUseLodLevel();
    }

    Ref<engine::Mesh> mesh = engine::CreateAsset<engine::Mesh>("mesh");
};

TEST_F(ActorLevels, FollowTheirSizeOnTheScreen) {
    // The levels change at sizes close to 0.3 and 0.15. The bias is added to the level: 0 + 1
    // gives 1, 0 + 5 stops at 2, but -1 isn't raised to 0.
    const struct {
        float size;
        int32_t bias, level;
    } cases[] = {{0.5f, 0, 0},   {0.301f, 0, 0}, {0.299f, 0, 1}, {0.151f, 0, 1},
                 {0.149f, 0, 2}, {0.5f, 1, 1},   {0.5f, 5, 2},   {0.5f, -1, -1}};
    for (const auto& [size, bias, level] : cases) {
        const Ref<ActorRender> actor = MakeSized(size);
        actor->SetIsUseLODCulling(true, bias);
        // No frame has passed since culling was switched on; the first level is chosen in that
        // call.
        EXPECT_EQ(LevelOf(actor), level) << size << " " << bias;
        actor->SetIsUseLODCulling(false, bias);
        EXPECT_EQ(LevelOf(actor), 0);
    }
    // At 0.1 it would be level 2, but without a mesh the size is unknown and the level stays 0
    // until a frame finds the mesh.
    const Ref<ActorRender> bare = MakeSized(0.1f);
    bare->Get<engine::MeshFilter>()->SetSharedMesh(nullptr);
    bare->SetIsUseLODCulling(true, 0);
    EXPECT_EQ(LevelOf(bare), 0);
    bare->Get<engine::MeshFilter>()->SetSharedMesh(mesh);  // it has come
    Frame();
    EXPECT_EQ(LevelOf(bare), 2);
}

TEST_F(ActorLevels, AreChosenForAPartOfTheActorsInAFrame) {
    std::vector<Ref<ActorRender>> actors;
    for (int i = 0; i < 120; ++i) {
        actors.push_back(MakeSized(0.5f));
        actors.back()->SetIsUseLODCulling(true, 0);
        // Switched on at 0.5 and so at level 0, then moved to 10 m, where 1 / 10 asks for level 2.
        // The change waits for the coming frames.
        actors.back()->Transform().SetPosition({});
    }
    auto changed = [&] {
        return std::ranges::count_if(actors, [](const auto& a) { return LevelOf(a) == 2; });
    };
    // 50 actors are looked at in a frame and the next frame goes on after them: 50, 100, and the
    // last 20.
    for (int expected : {50, 100, 120}) {
        Frame();
        EXPECT_EQ(changed(), expected);
    }
}

}  // namespace
