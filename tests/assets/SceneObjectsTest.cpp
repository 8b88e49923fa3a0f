/*
 * Exercises the pool that makes scene objects from templates, hands them out under ids, takes them
 * back and uses them again. A Sync request is answered inside the call; Normal and High ones wait
 * for an update, which works within a budget. Answers are collected in made, and the tests then
 * release by id or by object, run frames and compare counts. Clean-up callbacks, delayed releases
 * and ageing depend on frames, so it matters where a test lets one pass. The last tests stop and
 * restart the pool and use it from scripts.
 */
#include "assets/AssetWorld.h"
#include "assets/IAnimControllerAttach.h"
#include "core/RunNumber.h"
#include "delivery/StringPool.h"
#include "root/LuaBinder.h"
#include "script/DelegateFactory.h"
#include "script/LuaState.h"

using namespace QelEngine::WebGL;
using engine::Ref;
using engine::SceneObject;
using testing::ElementsAre;

namespace test {

// Does what a test tells it as it is enabled.
class Actor final : public engine::Component, public IAnimControllerAttach {
    // The string is the type name under which the template below asks for this component.
    TYPED(Actor, engine::Component, "Actor")

    void OnEnable() override {
        if (onEnable) onEnable(&Owner());
    }
    void SetLoadPriority(LoadPriority loadPriority) override { last = loadPriority; }

    // Static, because a test has to set it before the object exists. It applies to whichever actor
    // is enabled next and stays until it is replaced.
    static inline std::function<void(const Ref<SceneObject>&)> onEnable;
    static inline LoadPriority last;
};

}  // namespace test

namespace {

class SceneObjectPool : public test::AssetWorld {
protected:
    SceneObjectPool() {
        // The type has to be known before the template that contains it is read.
        world.engine.types.Add<test::Actor>();
        AddArchive("effects", {{"orb", R"({"name":"orb","components":[
                                   {"type":"Engine.Transform","position":[1,2,3],"scale":[2,2,2]}]})"},
                               {"actor", R"({"name":"actor","components":[{"type":"Actor"}]})"}});
        Publish();
        // Keeps the archive at hand, so that Sync requests can be answered inside the call.
        Hold("effects");
    }
    // The hook would otherwise outlive the test and run in the next one.
    ~SceneObjectPool() override { test::Actor::onEnable = nullptr; }

    // Returns the id of the request; the answer itself lands in made. Without a parent a null
    // transform is passed.
    int32_t Create(LoadPriority priority = LoadPriority::Sync, const std::string& asset = "orb",
                   const Ref<SceneObject>& parent = nullptr) {
        return SceneObjects::Create(
            "effects", asset, true,
            [this](int32_t id, const Ref<SceneObject>& go) {
                made.push_back({id, go});
            },
            priority, parent ? Ref<engine::Transform>(&parent->Transform()) : nullptr);
    }
    // Takes the answers out of made along the way, so earlier ones that were not read yet are
    // lost.
    Ref<SceneObject> CreateNow(const std::string& asset = "orb") {
        Create(LoadPriority::Sync, asset);
        EXPECT_FALSE(made.empty());
        return made.empty() ? nullptr : Made().back().go;
    }

    // A failed request is answered with id 0 and no object.
    struct Answer {
        int32_t id;
        Ref<SceneObject> go;
    };
    std::vector<Answer> Made() { return std::exchange(made, {}); }

    // Every object and every request gave its reference back.
    void ExpectTemplateUnused(const std::string& asset = "orb") {
        // Releases one reference more than was taken. The pool complains only if the count was
        // already at zero, so a leaked reference makes this fail.
        world.log.clear();
        TemplatePools::Release("effects", asset);
        EXPECT_TRUE(world.Logged("BigBug!!! effects " + asset + "，引用小于0"));
    }

    std::vector<Answer> made;
};

TEST_F(SceneObjectPool, ReleasedObjectsAreHandedOutAgain) {
    const auto parent = SceneObject::Create("parent");
    const int32_t first = Create();
    const Answer answer = Made().at(0);  // urgent: inside the call
    EXPECT_EQ(answer.id, first);
    EXPECT_EQ(answer.go->Transform().Place(), (engine::Vector3{1, 2, 3}));
    // Place and activity are changed so that reuse can be seen to reset both.
    answer.go->Transform().SetPlace({9, 9, 9});
    answer.go->SetActive(false);

    std::string bundle, asset;
    EXPECT_TRUE(SceneObjects::TryGetGoAbAssetName(answer.go, bundle, asset));
    EXPECT_EQ(bundle + "/" + asset, "effects/orb");
    EXPECT_EQ(SceneObjects::TryGetGoTemplate(answer.go), TemplatePools::Detection("effects", "orb"));

    SceneObjects::Release(first);
    EXPECT_FALSE(answer.go->IsActive());
    EXPECT_FALSE(SceneObjects::TryGetGoAbAssetName(answer.go, bundle, asset));
    // The names are emptied as well, and do not keep the "effects" and "orb" from the successful
    // call above.
    EXPECT_EQ(bundle + asset, "");
    SceneObjects::Release(first);  // once is enough

    const int32_t second = Create(LoadPriority::Sync, "orb", parent);
    // The object is the same, but its id is new. An old id therefore cannot reach the next holder.
    EXPECT_GT(second, first);
    const Answer again = Made().at(0);
    EXPECT_EQ(again.id, second);
    EXPECT_EQ(again.go, answer.go);
    EXPECT_TRUE(again.go->IsActive());
    EXPECT_EQ(again.go->Parent(), parent.Get());
    EXPECT_EQ(again.go->Transform().Place(), (engine::Vector3{1, 2, 3}));
    EXPECT_EQ(SceneObjects::GetCounts().goCount, 1);

    // The stale id must not take the object away from its new holder.
    SceneObjects::Release(first);
    EXPECT_TRUE(again.go->IsActive());
    // True just for an object that is handed out at the moment: a second release and a foreign
    // object both give false.
    EXPECT_TRUE(SceneObjects::ReleaseInObj(again.go));
    EXPECT_FALSE(SceneObjects::ReleaseInObj(again.go));
    EXPECT_FALSE(SceneObjects::ReleaseInObj(parent));
    // Longer than a released object is kept; afterwards its reference to the template is given
    // back, too.
    Frame(61);
    Frame();
    EXPECT_FALSE(answer.go);
    ExpectTemplateUnused();
}

TEST_F(SceneObjectPool, NobodyGetsWhatIsNotCleanedUp) {
    const auto go = CreateNow();
    int cleaned = 0;
    // With a clean-up callback the object is withheld until the callback has run in the next
    // frame. The request below therefore gets a new object, while the one after the frame gets
    // this one.
    EXPECT_TRUE(SceneObjects::ReleaseInObj(go, [&](const Ref<SceneObject>& released) {
        EXPECT_EQ(released, go);
        ++cleaned;
    }));
    const auto other = CreateNow();
    EXPECT_NE(other, go);
    EXPECT_EQ(cleaned, 0);
    Frame();
    EXPECT_EQ(cleaned, 1);
    EXPECT_EQ(CreateNow(), go);
    Frames(3);
    EXPECT_EQ(cleaned, 1);
}

TEST_F(SceneObjectPool, DelayedReleasesWaitForTheNextUpdate) {
    const int32_t id = Create();
    const auto go = Made().at(0).go;
    // The last argument postpones the release, so the object stays active until a frame has
    // passed.
    SceneObjects::Release(id, {}, true);
    EXPECT_TRUE(go->IsActive());
    Frame();
    EXPECT_FALSE(go->IsActive());
}

TEST_F(SceneObjectPool, AFrameMakesOnlySoMany) {
    // Loads the template first, so that the counts below depend on the budget and not on loading.
    CreateNow();
    // Queues count requests for each priority and returns how many a single update answers. The
    // rest is then made without a limit and thrown away, so the next measurement starts with an
    // empty queue.
    auto madeInAFrame = [&](std::initializer_list<LoadPriority> priorities, int count) {
        for (LoadPriority priority : priorities)
            for (int i = 0; i < count; ++i) Create(priority);
        SceneObjects::Update();
        const size_t result = Made().size();
        SceneObjects::isUseBudgetLimit = false;
        while (SceneObjects::GetCounts().waitCreatCount) SceneObjects::Update();
        SceneObjects::isUseBudgetLimit = true;
        Made();
        return result;
    };
    SceneObjects::Update();
    // Two of five. With a second priority below it becomes four of ten, so these two do not share
    // one allowance.
    EXPECT_EQ(madeInAFrame({LoadPriority::Normal}, 5), 2u);
    EXPECT_EQ(madeInAFrame({LoadPriority::Normal, LoadPriority::SceneActorNormal}, 5), 4u);
    // Fifteen are waiting and ten are made.
    EXPECT_EQ(madeInAFrame({LoadPriority::High, LoadPriority::UIRawImage, LoadPriority::UISprite}, 5), 10u);
    // Sync requests bypass the budget and are answered in their calls.
    for (int i = 0; i < 20; ++i) Create(LoadPriority::Sync);
    EXPECT_EQ(Made().size(), 20u);
    // Without the limit one update makes all twenty. The lambda switches the limit on again for
    // later tests.
    SceneObjects::isUseBudgetLimit = false;
    EXPECT_EQ(madeInAFrame({LoadPriority::Normal}, 20), 20u);
}

TEST_F(SceneObjectPool, WhatIsReleasedInTimeIsNeverMade) {
    // Released while still waiting, so no object is made for it.
    SceneObjects::Release(Create(LoadPriority::Normal));
    CreateNow();
    std::vector<int32_t> ids;
    for (int i = 0; i < 5; ++i) ids.push_back(Create(LoadPriority::Normal));
    SceneObjects::Update();
    EXPECT_EQ(Made().size(), 2u);
    // Two of the five exist by now and go to the pool; the other three are dropped from the queue.
    // With the one from CreateNow that makes three objects, two of them pooled.
    for (int32_t id : ids) SceneObjects::Release(id);
    Frames(5);
    EXPECT_THAT(Made(), testing::IsEmpty());
    EXPECT_EQ(SceneObjects::GetCounts().goCount, 3);
    EXPECT_EQ(SceneObjects::GetCounts().goCountInPool, 2);
}

TEST_F(SceneObjectPool, FailuresAreReported) {
    // An archive that is not in the manifest is refused at once with id 0.
    EXPECT_EQ(SceneObjects::Create("nowhere", "orb", true, {}, LoadPriority::Sync), 0);
    EXPECT_TRUE(world.Logged("[SceneObjects] Create失败, 资源不在manifest中 nowhere, orb"));
    // Numbers that are no priority throw instead of being queued.
    for (int priority : {-1, 18}) EXPECT_THROW(Create(LoadPriority(priority)), std::out_of_range);
    EXPECT_FALSE(SceneObjects::TryGetOrCreate("effects", "missing", true));

    // Here the archive is known but the asset is not, which shows only on loading. The call still
    // returns an id, and the failure comes later as an answer with id 0.
    EXPECT_GT(Create(LoadPriority::Normal, "missing"), 0);
    ASSERT_TRUE(Soon([&] { return !made.empty(); }));
    const Answer answer = Made().at(0);
    EXPECT_EQ(answer.id, 0);
    EXPECT_FALSE(answer.go);
    EXPECT_TRUE(world.Logged("[SceneObjects]UpdateLoad, 加载失败, effects, missing"));
}

TEST_F(SceneObjectPool, ThePoolOfATemplateIsLimited) {
    std::vector<Ref<SceneObject>> objects;
    for (int i = 0; i < 101; ++i) objects.push_back(CreateNow());
    for (const auto& go : objects) EXPECT_TRUE(SceneObjects::ReleaseInObj(go));
    Frame();
    EXPECT_EQ(SceneObjects::GetCounts().goCountInPool, 100);
    EXPECT_TRUE(objects[99]);
    // The pool takes 100 objects of a template; the one released last finds it full and is
    // destroyed.
    EXPECT_FALSE(objects[100]);
}

TEST_F(SceneObjectPool, AgeAndPolicyDecideWhatIsKept) {
    WebGLBaseResSetting setting;
    // Objects of a template named here are kept whatever their age, and are counted separately in
    // the pool.
    setting.notDestoryNames = {"actor"};
    WebGLBaseRes::Initialize(setting);
    const auto orb = CreateNow(), actor = CreateNow("actor");
    for (const auto& go : {orb, actor}) SceneObjects::ReleaseInObj(go);
    EXPECT_EQ(SceneObjects::GetCounts().goMemPolicyCountInPool, 1);
    // After 59 seconds the orb is still there; the next second completes 60 and it goes.
    Frame(59);
    Frame();
    EXPECT_TRUE(orb);
    Frame(1);
    Frame();
    EXPECT_FALSE(orb);
    EXPECT_TRUE(actor);
    ExpectTemplateUnused();
}

TEST_F(SceneObjectPool, ObjectsMayBeDestroyedByAnybody) {
    // The pool is not told of this and has to notice it in the next frame.
    engine::DestroyImmediate(CreateNow());
    Frame();
    EXPECT_EQ(SceneObjects::GetCounts().goCount, 0);

    const auto pooled = CreateNow();
    SceneObjects::ReleaseInObj(pooled);
    // Leaves a dead entry in the pool. The next request must skip it, report it and make a new
    // object, and the dead one no longer counts.
    engine::DestroyImmediate(pooled);
    const auto next = CreateNow();
    EXPECT_TRUE(next);
    EXPECT_TRUE(world.Logged("[SceneObjects] TryGetGoInPool，SceneObject已被业务层非法释放, effects, orb"));
    EXPECT_EQ(SceneObjects::GetCounts().goCount, 1);

    const auto parent = SceneObject::Create("parent");
    next->SetParent(parent);
    // Destroyed along with its parent, which must return the reference to the template just as
    // well.
    engine::DestroyImmediate(parent);
    Frame();
    ExpectTemplateUnused();
}

TEST_F(SceneObjectPool, WhatDestroysItselfAsItIsHandedOutIsNone) {
    for (const bool isReused : {false, true}) {
        // Has to happen before the hook is set, or this object would destroy itself, too, and
        // nothing would be pooled for the second round.
        if (isReused) SceneObjects::ReleaseInObj(CreateNow("actor"));
        test::Actor::onEnable = [](const Ref<SceneObject>& go) { engine::DestroyImmediate(go); };
        Create(LoadPriority::Sync, "actor");
        const auto answers = Made();
        // One answer, though an empty one: whoever asked must not be left waiting.
        ASSERT_EQ(answers.size(), 1u) << isReused;
        EXPECT_EQ(answers[0].id, 0);
        EXPECT_FALSE(answers[0].go);
        EXPECT_FALSE(SceneObjects::TryGetOrCreate("effects", "actor", true));
        test::Actor::onEnable = nullptr;
    }
    Frame();
    EXPECT_EQ(SceneObjects::GetCounts().goCount, 0);
    ExpectTemplateUnused("actor");
}

TEST_F(SceneObjectPool, NothingIsMadeForAParentThatIsGone) {
    // Loads the template, so that the next frame can answer both requests.
    CreateNow();
    const auto parent = SceneObject::Create("parent");
    Create(LoadPriority::Normal, "orb", parent);
    Create(LoadPriority::Normal);
    engine::DestroyImmediate(parent);
    Frame();
    const auto answers = Made();
    ASSERT_EQ(answers.size(), 2u);
    // The request whose parent is gone fails by itself, and the one behind it is still served.
    EXPECT_EQ(answers[0].id, 0);
    EXPECT_FALSE(answers[0].go);
    EXPECT_TRUE(answers[1].go);
    EXPECT_EQ(SceneObjects::GetCounts().goCount, 2);
}

TEST_F(SceneObjectPool, ComponentsAndCallbacksMayReleaseAndCreate) {
    test::Actor::onEnable = [](const Ref<SceneObject>& go) { SceneObjects::ReleaseInObj(go); };
    const int32_t first = Create(LoadPriority::Normal, "actor");
    // The request is only queued, so its id is known before the object exists. The hook can then
    // release that id in the middle of the creation: no answer comes, and no object remains, not
    // even in the pool.
    test::Actor::onEnable = [first](const Ref<SceneObject>&) { SceneObjects::Release(first); };
    Frames(3);
    EXPECT_THAT(Made(), testing::IsEmpty());
    test::Actor::onEnable = nullptr;
    EXPECT_EQ(SceneObjects::GetCounts().goCount, 0);

    int rounds = 0;
    std::function<void(int32_t, const Ref<SceneObject>&)> again = [&](int32_t id, const auto&) {
        // Released before the next request, so the five nested calls pass a single object around.
        SceneObjects::Release(id);
        if (++rounds < 5) SceneObjects::Create("effects", "actor", true, again, LoadPriority::Sync);
    };
    SceneObjects::Create("effects", "actor", true, again, LoadPriority::Sync);
    EXPECT_EQ(rounds, 5);
    EXPECT_EQ(SceneObjects::GetCounts().goCount, 1);

    test::Actor::onEnable = [](const Ref<SceneObject>& go) { SceneObjects::ReleaseInObj(go); };
    Create(LoadPriority::Sync, "actor");
    // An object that releases itself on being enabled is not handed out; it goes to the pool
    // instead.
    EXPECT_THAT(Made(), testing::IsEmpty());
    EXPECT_EQ(SceneObjects::GetCounts().goCountInPool, 1);
}

TEST_F(SceneObjectPool, ComponentsLoadAsUrgentlyAsTheirObject) {
    // Left is the priority the object is asked for with, right the one its components are told.
    // Normal and Sync are translated, High and WxSync are passed on unchanged.
    static constexpr std::pair<LoadPriority, LoadPriority> Cases[] = {
        {LoadPriority::Normal, LoadPriority::ActorAnimationClip},
        {LoadPriority::High, LoadPriority::High},
        {LoadPriority::Sync, LoadPriority::RenderSync},
        {LoadPriority::WxSync, LoadPriority::WxSync}};
    for (bool isReused : {false, true})
        for (auto [asked, told] : Cases) {
            const int32_t id = Create(asked, "actor");
            ASSERT_TRUE(Soon([&] { return !made.empty(); }));
            EXPECT_EQ(test::Actor::last, told) << int(asked) << isReused;
            // In the second round the object goes back each time, so the following case gets it
            // from the pool and must tell its components the new priority.
            if (isReused) SceneObjects::Release(id);
            Made();
        }
}

// Records what the pool calls on it, and gives its object up only to the requester whose name is
// partner.
struct Requester final : SceneObjects::IRequester {
    Requester(std::vector<std::string>& c, std::string n, std::string p)
        : calls(c), name(std::move(n)), partner(std::move(p)) {}
    // The cast relies on the test passing no other kind of requester; "-" stands for none.
    static std::string NameOf(const std::shared_ptr<IRequester>& other) {
        return other ? static_cast<Requester&>(*other).name : "-";
    }
    void OnCreate(const Ref<SceneObject>&) override { calls.push_back(name + " creates"); }
    void OnGetInPool(const std::shared_ptr<IRequester>& other) override {
        calls.push_back(name + " gets from " + NameOf(other));
    }
    bool IsCanGetInObjPool(const std::shared_ptr<IRequester>& other) const override {
        return NameOf(other) == partner;
    }
    void Dispose() override { calls.push_back(name + " ends"); }

    std::vector<std::string>& calls;
    const std::string name, partner;
};

TEST_F(SceneObjectPool, RequestersChooseWhoGetsTheirObjects) {
    std::vector<std::string> calls;
    const int32_t bundle = StringPool::LuaStringToId("effects"), asset = StringPool::LuaStringToId("orb");
    auto create = [&](const std::string& name, const std::string& partner) {
        return SceneObjects::CreateInIdWithRequester(bundle, asset, true, {}, LoadPriority::Sync,
                                                     std::make_shared<Requester>(calls, name, partner));
    };
    SceneObjects::Release(create("a", "c"));
    create("b", "");
    create("c", "");
    // The former holder a is asked about the newcomer. It refuses b, which gets a new object, and
    // accepts c, its partner. Only after c has taken over is a disposed of.
    EXPECT_THAT(calls, ElementsAre("a creates", "b creates", "c gets from a", "a ends"));
}

TEST_F(SceneObjectPool, TheNextRunKnowsNothingOfTheLast) {
    const auto parent = SceneObject::Create("parent");
    Create(LoadPriority::Sync, "orb", parent);
    const auto inScene = Made().at(0).go, kept = CreateNow(), pooled = CreateNow();
    SceneObjects::ReleaseInObj(pooled);
    Create(LoadPriority::Normal);
    Create(LoadPriority::Normal);
    // Stops the pool from inside an answer, in the middle of an update and with two Normal
    // requests still queued. High is served first, so those two must never be answered.
    SceneObjects::Create(
        "effects", "orb", true,
        [&](int32_t, const auto&) {
            RunNumber::Raise();
            StopPools();
        },
        LoadPriority::High);
    Frames(2);
    EXPECT_THAT(Made(), testing::IsEmpty());
    EXPECT_TRUE(inScene);  // goes with its scene
    EXPECT_FALSE(kept);
    EXPECT_FALSE(pooled);
    // The object still exists at this point, but the pool no longer knows it.
    EXPECT_FALSE(SceneObjects::ReleaseInObj(inScene));
    // A stopped pool refuses requests with id 0.
    EXPECT_EQ(Create(), 0);
    Frame();
    EXPECT_FALSE(inScene);

    StartPools();
    // Ids start from 1 again after the restart.
    EXPECT_EQ(Create(), 1);
    EXPECT_EQ(Made().size(), 1u);
}

TEST_F(SceneObjectPool, ScriptsCreateAndRelease) {
    LuaState scripts;
    LuaBinder::Bind(scripts);
    DelegateFactory::Init();
    scripts.Start();
    // Runs a piece of Lua and returns its result as text, or the first line of an error. Booleans
    // have to go through tostring in the script, because lua_tostring yields null for them.
    // Clearing the stack keeps one run from affecting the next.
    auto run = [&](const std::string& code) {
        std::string result = luaL_dostring(scripts.L, code.c_str()) ? "error: " : "";
        result += lua_isnil(scripts.L, -1) ? "nil" : lua_tostring(scripts.L, -1);
        lua_settop(scripts.L, 0);
        return result.substr(0, result.find('\n'));
    };
    // Priority 15 answers inside the call, as the script reads created and go straight after it.
    // The two nil arguments stand for the output strings, which come back as extra results.
    EXPECT_EQ(run(R"(
        id = SceneObjects.Create('effects', 'orb', true, function(i, made) created = i go = made end, 15)
        local ok, bundle, asset = SceneObjects.TryGetGoAbAssetName(go, nil, nil)
        return table.concat({id, created, tostring(ok), bundle, asset}, ' '))"),
              "1 1 true effects orb");
    // Both calls give false and the two names are empty, hence "falsefalse". The clean-up callback
    // has not run yet; that takes the frame below.
    EXPECT_EQ(run(R"(
        SceneObjects.Release(id, function(released) cleaned = released == go end)
        local ok, bundle, asset = SceneObjects.TryGetGoAbAssetName(go, nil, nil)
        return tostring(ok) .. bundle .. asset .. tostring(SceneObjects.ReleaseInObj(go)))"),
              "falsefalse");
    Frame();
    EXPECT_EQ(run("return tostring(cleaned)"), "true");
    EXPECT_EQ(run(R"(
        local first, second
        id = SceneObjects.Create('effects', 'orb', true, function(_, made) first = made end, 15)
        SceneObjects.Release(id, nil, false)
        SceneObjects.Create('effects', 'orb', true, function(_, made) second = made end, 15)
        return tostring(first == second))"),
              "true");  // nobody has to clean it up
    // Releasing an old id again does no harm, and a bad priority reaches the script as an ordinary
    // Lua error.
    EXPECT_EQ(run("SceneObjects.Release(id) SceneObjects.Create('effects', 'orb', true, nil, 18)"),
              "error: no load priority: 18");
    scripts.Dispose();
}

}  // namespace
