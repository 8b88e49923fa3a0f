/*
 * Shows how UI3DModel fits renderers in among the graphics of a screen. It gives them sorting
 * orders, layers, a render queue of 3000 and clip or grey values, and takes layer and queue back
 * when they leave or the model is hidden. A test builds a small tree below a screen, usually
 * announces the content with OnAddSceneObject, and lets Frame() and Sort() pass before it reads
 * the renderers. Further cases cover attachments that are held back, pooled effects that must come
 * back with their first orders, and the light and target that UI3DShadow passes to a projector.
 */
#include "widgets/models/UI3DModel.h"

#include "engine/Particles.h"
#include "ui/masks/RectMask2D.h"
#include "widgets/models/ModelWorld.h"
#include "widgets/models/UI3DShadow.h"
#include "widgets/orders/UIOverrideOrder.h"

using engine::MeshRenderer;
using engine::ParticleRenderer;
using engine::Ref;
using engine::Renderer;
using QelEngine::WebGL::LoadPriority;
using QelEngine::WebGL::MaterialDatas;
using QelEngine::WebGL::SceneObjects;

namespace {

class Models : public test::ModelWorld {
protected:
    // The model starts on an empty rect, so what is put below it later is announced with
    // OnAddSceneObject. The first test goes the other way and adds the model last, to a window
    // that already has its renderers.
    Ref<UI3DModel> AddModel(const char* name, const Object& parent) {
        return AddRect(name, parent)->AddComponent<UI3DModel>();
    }
    int32_t Layer(const char* name) { return world.engine.LayerByName(name); }
};

TEST_F(Models, StandBetweenTheGraphicsWithTheirParticlesLast) {
    Publish();
    // Switched off at first, so that IsActive() below proves it was switched on along the way. It
    // stands first in the tree and still ends at 1059, the last order of the screen's band.
    const auto depth = AddRect("UIClearZDepth", screen);
    depth->AddComponent<Canvas>();
    depth->SetActive(false);
    const auto window = AddRect("window", screen);
    // These orders count within the window. Both meshes have 0 and share 1001. The -5 of the
    // sparks would put them in front, but particles come after the meshes, so they get 1002.
    const auto first = AddRenderer<MeshRenderer>("first", window, 0),
               second = AddRenderer<MeshRenderer>("second", window, 0),
               sparks = AddRenderer<ParticleRenderer>("sparks", window, -5);
    sparks->Owner().AddComponent<engine::ParticleSystem>();
    window->AddComponent<UI3DModel>();
    // Stands right behind the window, so its 1003 shows that the window used up 1001 and 1002 and
    // nothing more.
    const auto above = AddRect("above", screen);
    above->AddComponent<Canvas>();
    above->AddComponent<UIOverrideOrder>();
    Frame();
    Sort();
    EXPECT_EQ(first->sortingOrder, 1001);
    EXPECT_EQ(second->sortingOrder, 1001);
    EXPECT_EQ(sparks->sortingOrder, 1002);
    EXPECT_EQ(above->Get<Canvas>()->SortingOrder(), 1003);
    EXPECT_TRUE(depth->IsActive());
    EXPECT_EQ(depth->Get<Canvas>()->SortingOrder(), 1059);
    EXPECT_EQ(first->Owner().layer, Layer("UI3D"));
    EXPECT_EQ(sparks->Owner().layer, Layer("UI3DEffect"));

    // On another screen, also when it went there while it was hidden.
    const auto other = AddScreen("other", 2000);
    window->SetParent(other, false);
    Sort();
    EXPECT_EQ(first->sortingOrder, 2001);
    // Hiding gives back layer and queue, but the order stays at 2001, as a hidden window isn't
    // sorted. The move to the first screen shows once the window is active again.
    window->SetActive(false);
    window->SetParent(screen, false);
    // In front of its siblings again; behind "above" it couldn't get 1001 a second time.
    window->SetSiblingIndex(0);
    Sort();
    EXPECT_EQ(first->sortingOrder, 2001);
    EXPECT_EQ(first->Owner().layer, 0);
    EXPECT_EQ(first->SharedMaterial()->RenderQueue(), 2450);
    window->SetActive(true);
    Sort();
    EXPECT_EQ(first->sortingOrder, 1001);
    EXPECT_EQ(first->SharedMaterial()->RenderQueue(), 3000);
}

TEST_F(Models, StayVisibleWithNewMaterials) {
    Publish();
    const auto hero = MakeShownHero();
    const auto model = AddModel("window", screen);
    hero->Owner().SetParent(&model->Owner(), false);
    model->OnAddSceneObject(&hero->Owner());
    // The queue is read from the shared material, because the steps below may put other materials
    // on the hero, and those have to be brought to 3000 as well. The text names the step after
    // which a check failed.
    const auto expectShown = [&](const char* after) {
        for (const auto& renderer : hero->GetRenderers()) {
            EXPECT_EQ(renderer->SharedMaterial()->RenderQueue(), 3000) << after;
            EXPECT_EQ(renderer->Owner().layer, Layer("UI3D")) << after;
        }
    };
    expectShown("coming");
    hero->SetMaterialQuality(3);
    Frame();
    expectShown("another quality");
    hero->PlayFadeEffect(true, 0.05f, {});
    Frames(10);
    expectShown("a fade");
    hero->SetRenderOverrideMaterial(MaterialDatas::GetSharedMaterial(plain));
    Frame();
    expectShown("another material");

    // No frame passes before the checks, so the removal itself has to restore layer and queue, not
    // some later update.
    model->OnRemoveSceneObject(&hero->Owner());
    EXPECT_EQ(hero->GetRenderers()[0]->Owner().layer, 0);
    EXPECT_LT(hero->GetRenderers()[0]->SharedMaterial()->RenderQueue(), 3000);
}

TEST_F(Models, LeaveAloneWhatAnotherOneHasByNow) {
    Publish();
    const auto first = AddModel("first", screen), second = AddModel("second", screen);
    const auto glow = AddRenderer<ParticleRenderer>("glow", &first->Owner(), 0);
    first->OnAddSceneObject(&glow->Owner());
    Frame();
    // Moved without a word to the first model, which was told about the glow before and hasn't
    // been told that it left.
    glow->Owner().SetParent(&second->Owner(), false);
    second->OnAddSceneObject(&glow->Owner());
    Frame();
    EXPECT_EQ(glow->Owner().layer, Layer("UI3DEffect"));
    EXPECT_EQ(glow->SharedMaterial()->RenderQueue(), 3000);
    // A model that is switched off gives back what it holds. The glow stands below the second one
    // by now, so its layer must stay as it is.
    first->Owner().SetActive(false);
    EXPECT_EQ(glow->Owner().layer, Layer("UI3DEffect"));

    // Nobody calls OnRemoveSceneObject here. The second model has to notice within the frame that
    // the glow isn't below it any more.
    glow->Owner().SetParent(nullptr, false);
    Frame();
    EXPECT_EQ(glow->Owner().layer, 0);
    EXPECT_EQ(glow->SharedMaterial()->RenderQueue(), 2450);
}

TEST_F(Models, AreCutOffAndGrey) {
    Publish();
    const auto list = AddRect("list", screen, {200, 100});
    const auto mask = list->AddComponent<RectMask2D>();
    const auto model = AddModel("model", list);
    const auto body = AddRenderer<MeshRenderer>("body", &model->Owner(), 0);
    model->OnAddSceneObject(&body->Owner());
    Frame();
    EXPECT_EQ(Value(body, "_PostEffectType"), 0);
    // Standing below a mask isn't enough, as the 0 above shows; clipping has to be asked for.
    model->SetIsSupportClip(true);
    Frame();
    EXPECT_EQ(Value(body, "_PostEffectType"), Clipped);
    // Left, bottom, right and top in pixels. The list is 200 by 100 around the middle of the
    // screen at (960, 540), so it starts at 960 - 100 = 860 and 540 - 50 = 490. With the screen
    // doubled below, the four numbers double too.
    EXPECT_EQ(ClipRect(body), (engine::Vector4{860, 490, 1060, 590}));
    // Grey and clipping share one material value, and grey wins while it is on. Both calls work
    // without a frame in between, and the second must lead back to clipping, not to 0.
    model->SetIsGrey(true);
    EXPECT_EQ(Value(body, "_PostEffectType"), Gray);
    model->SetIsGrey(false);
    EXPECT_EQ(Value(body, "_PostEffectType"), Clipped);

    model->Owner().SetActive(false);
    EXPECT_EQ(Value(body, "_PostEffectType"), 0);
    Frame();
    model->Owner().SetActive(true);
    Frame();
    EXPECT_EQ(Value(body, "_PostEffectType"), Clipped) << "hidden and shown again";
    world.engine.device.screenWidth *= 2;
    world.engine.device.screenHeight *= 2;
    Frame();
    EXPECT_EQ(ClipRect(body), (engine::Vector4{1720, 980, 2120, 1180}));
    mask->SetEnabled(false);
    Frame();
    EXPECT_EQ(Value(body, "_PostEffectType"), 0);
}

TEST_F(Models, TheirAttachmentsWaitForThem) {
    AddArchive("effects", {{"glow.prefab", R"({"name":"glow","components":[
        {"type":"Engine.ParticleSystem"},{"type":"Engine.ParticleRenderer"}]})"}});
    Publish();
    const auto model = AddModel("model", screen);
    std::vector<bool> calls;
    // The callback writes into a local vector, so it is taken off further down, before the vector
    // goes out of scope.
    model->OnDisableCall = Callback_bool([&](bool isEnabled) { calls.push_back(isEnabled); });
    const auto body = AddRenderer<MeshRenderer>("body", &model->Owner(), 0);
    // Plays a body that isn't on show yet. While this is set, what hangs on the hand is held back,
    // and thirty frames leave the hand without children.
    body->forceRenderingOff = true;
    const auto hand = Read(R"({"name":"hand","components":[
        {"type":"Game.SceneObjectAttach","bundleName":"effects","assetName":"glow"}]})");
    hand->SetParent(&model->Owner(), false);
    model->OnAddSceneObject(&body->Owner());
    model->OnAddSceneObject(hand);
    Frames(30);
    EXPECT_TRUE(hand->Children().empty());

    world.engine.time.scale = 0;  // windows may stop the game
    body->forceRenderingOff = false;
    Frames(60);
    ASSERT_EQ(hand->Children().size(), 1u);
    EXPECT_EQ(hand->Children()[0]->layer, Layer("UI3DEffect"));

    // What still waits isn't held any longer by a model that is switched off.
    body->forceRenderingOff = true;
    // Announcing the hand again makes it wait anew: the glow it already had is gone until the
    // model lets go.
    model->OnAddSceneObject(hand);
    Frames(30);
    EXPECT_TRUE(hand->Children().empty());
    model->SetEnabled(false);
    Frames(30);
    EXPECT_EQ(hand->Children().size(), 1u);
    // One call with false and no other, so neither the adding nor the frames before may have
    // reported anything.
    EXPECT_THAT(calls, testing::ElementsAre(false));

    // Nor is one that is switched off itself, but that waits until it is on.
    model->OnDisableCall = {};
    // The body is still forced off from above, so the removal has to release the object; the body
    // doesn't come on show.
    model->SetEnabled(true);
    const auto off = Read(R"({"name":"off","active":false,"components":[
        {"type":"Game.SceneObjectAttach","bundleName":"effects","assetName":"glow"}]})");
    off->SetParent(&model->Owner(), false);
    model->OnAddSceneObject(off);
    model->OnRemoveSceneObject(off);
    off->SetParent(nullptr, false);
    Frames(30);
    EXPECT_TRUE(off->Children().empty());
    off->SetActive(true);
    Frames(30);
    EXPECT_EQ(off->Children().size(), 1u);
}

TEST_F(Models, LeaveTheirOrdersToNobodyElse) {
    // The outer list names both parts and the spark but not the rays; "part[1]" is the second
    // child of that name. The inner effect lists the spark again, so two effects lay claim to it.
    AddArchive("effects", {{"glow", R"({"name":"glow","components":[
        {"type":"QelEngine.QELEffect","cullingRendererList":[{"renderer":"part#1"},{"renderer":"part[1]#1"},
            {"renderer":"inner/spark#1"}]}],
        "children":[
          {"name":"part","components":[{"type":"Engine.ParticleRenderer","sortingOrder":7}]},
          {"name":"part","components":[{"type":"Engine.ParticleRenderer","sortingOrder":3}]},
          {"name":"rays","components":[{"type":"Engine.MeshRenderer","sortingOrder":5}]},
          {"name":"inner",
           "components":[{"type":"QelEngine.QELEffect","cullingRendererList":[{"renderer":"inner/spark#1"}]}],
           "children":[{"name":"spark","components":[{"type":"Engine.ParticleRenderer","sortingOrder":1}]}]}]})"}});
    Publish();
    pipeline->modulesSetting->effect.useOrder = true;
    const auto other = engine::SceneObject::Create("other");
    // Inactive until its list is filled in, so that the effect finds both renderers when it is
    // switched on.
    other->SetActive(false);
    other->AddComponent<QelEngine::QELEffect>()->cullingRendererList = {
        {AddRenderer<MeshRenderer>("a", other, 0)}, {AddRenderer<MeshRenderer>("b", other, 0)}};
    other->SetActive(true);  // the next effect comes above it

    Object glow;
    // Fetches a glow and waits until the callback has delivered it. The old value is cleared
    // first, or it would end the wait at once. A failing ASSERT_TRUE leaves this lambda, not the
    // whole test.
    const auto take = [&](const Object& parent) {
        glow = nullptr;
        SceneObjects::Create(
            "effects", "glow", true, [&](int32_t, const Object& go) { glow = go; }, LoadPriority::Normal,
            parent ? &parent->Transform() : nullptr);
        ASSERT_TRUE(Soon([&] { return bool(glow); }));
    };
    take(nullptr);
    // These references serve for the rest of the test, because a released glow is handed out again
    // as the same instance, which the loop checks with parts[0]. A part that was destroyed reads
    // as -1.
    const auto parts = glow->GetInChildren<Renderer>(true);
    const auto orders = [&] {
        std::vector<int32_t> found;
        for (const auto& part : parts) found.push_back(part ? part->sortingOrder : -1);
        return found;
    };
    const std::vector<int32_t> fresh = orders();
    // Listed renderers are raised by a common offset, measured here on the part authored with 7.
    // It is at least 2 because of the two renderers in "other". An offset of 2 would give 9, 5, 5
    // and more than 3: the rays aren't listed and keep their 5, and the spark is raised further by
    // its second effect.
    const int32_t offset = fresh[0] - 7;
    EXPECT_GE(offset, 2);
    EXPECT_THAT(fresh, testing::ElementsAre(7 + offset, 3 + offset, 5, testing::Gt(1 + offset)));
    SceneObjects::ReleaseInObj(glow);
    EXPECT_EQ(orders(), fresh) << "never in a window";

    // Twice, because the second window gets a glow that has already been in one; orders left over
    // from the first would show up there.
    for (const char* name : {"first", "second"}) {
        const auto model = AddModel(name, screen);
        const auto body = AddRenderer<MeshRenderer>("body", &model->Owner(), 0);
        model->OnAddSceneObject(&body->Owner());
        take(&model->Owner());
        ASSERT_EQ(glow->GetInChildren<Renderer>(true)[0], parts[0]);
        model->OnAddSceneObject(glow);
        Sort();
        EXPECT_THAT(orders(), testing::Each(testing::Gt(1000))) << name;
        model->OnAddSceneObject(&body->Owner());  // the window is sorted once more
        // Released while a sort is still due. The Sort() that follows mustn't hand orders of the
        // window to renderers that have left it.
        SceneObjects::ReleaseInObj(glow);
        Sort();
        EXPECT_EQ(orders(), fresh) << name;
    }

    // Scripts give it orders, too, add to it and take from it.
    take(nullptr);
    for (const auto& part : parts) part->sortingOrder = 50;
    // The new renderer takes the place of the first part, which is destroyed next. There are as
    // many renderers as before, but not the same ones, and the three old ones left must still get
    // their own orders back.
    AddRenderer<MeshRenderer>("more", glow, 0)->Owner().SetSiblingIndex(0);
    engine::DestroyImmediate(&parts[0]->Owner());
    SceneObjects::ReleaseInObj(glow);
    EXPECT_THAT(orders(), testing::ElementsAre(-1, fresh[1], fresh[2], fresh[3]));
}

TEST_F(Models, HaveAShadowAlongTheirOwnLight) {
    const auto shadow = AddRect("shadow", screen);
    const auto light = engine::SceneObject::Create("light", shadow);
    light->AddComponent<engine::Light>();
    // Looks along x, so the direction that reaches the projector must have an x near 1. The light
    // is switched off before the shadow component comes, and its direction counts all the same.
    light->Transform().LookAt(light->Transform().Position() + engine::Vector3{1, 0, 0});
    light->SetActive(false);
    const auto projector = shadow->AddComponent<QelEngine::ShadowProjector>();
    // Set to false so that the check below shows UI3DShadow turning it on.
    projector->SetIsReplaceShadow(false);
    const auto own = shadow->AddComponent<UI3DShadow>();
    own->SetTarget(&screen->Transform());
    EXPECT_NEAR(projector->overrideLightForward.x, 1, 1e-5f);
    EXPECT_TRUE(projector->isReplaceShadow);
    EXPECT_EQ(projector->target.Get(), &screen->Transform());
}

}  // namespace
