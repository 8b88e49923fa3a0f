/*
 * Drives scene objects through their lives in a test engine and compares the callbacks they get
 * with the expected order. Components note each callback in the shared list `calls`, and a test
 * takes the notes out after each stage, so it sees what that stage alone has caused. Other tests
 * send object trees through JSON and cloning, load scenes, sweep assets, and check the notices for
 * rectangles, delegates and triggers.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "engine/AuthoredData.h"
#include "engine/Bind.h"
#include "engine/FieldVisitor.h"
#include "support/TestEngine.h"

using namespace engine;
using testing::ElementsAre;

namespace {

std::vector<std::string> calls;

// Notes each callback; `on` lets a test act inside one.
struct Witness : Component {
    TYPED(Witness, Component, "Test.Witness")
    static inline std::function<void(Witness&, const std::string&)> on;
    void Note(const std::string& what) {
        calls.push_back(Name() + "." + what);
        // The copy keeps the hook alive even if it replaces `on` while running.
        if (auto act = on) act(*this, what);
    }
    void Awake() override { Note("Awake"); }
    void OnEnable() override { Note("OnEnable"); }
    void Start() override { Note("Start"); }
    void Update() override { Note("Update"); }
    void LateUpdate() override { Note("LateUpdate"); }
    void OnDisable() override { Note("OnDisable"); }
    void OnDestroy() override { Note("OnDestroy"); }
};

struct Inner {
    int32_t count = 0;
    Ref<Component> part;
    // Hands over names with references to the members, so the same list serves for writing a tree
    // and for filling one from JSON.
    void Fields(FieldVisitor& v) {
        v("count", count);
        v("part", part);
    }
};
struct Authored : Component {
    TYPED(Authored, Component, "Test.Authored")
    float speed = 1;
    std::string title;
    Vector3 offset;
    Ref<SceneObject> target;
    std::vector<Inner> items;
    void Fields(FieldVisitor& v) override {
        Component::Fields(v);
        v("speed", speed);
        v("title", title);
        v("offset", offset);
        v("target", target);
        v("items", items);
    }
};

// Counts destroyed Holders for the whole process and is never reset. The sweep test expects it to
// start at 0, so no other test may destroy a Holder before it.
int Gone = 0;
struct Holder : DataAsset {
    TYPED(Holder, DataAsset, "Test.Holder")
    ~Holder() override { ++Gone; }
    Ref<Asset> held;
    void Fields(FieldVisitor& v) override { v("held", held); }
};

// Sizes itself anew whenever it hears of its size.
struct Fitter : Component {
    TYPED(Fitter, Component, "Test.Fitter")
    static inline int heard = 0;
    void OnRectTransformDimensionsChange() override {
        ++heard;
        // NaN is unequal even to itself, so comparing the old size with the new one by == would
        // find a change every time.
        Transform().AsRect()->SetSizeDelta({std::numeric_limits<float>::quiet_NaN(), 1});
        (void)Transform().AsRect()->Rect();
    }
};

struct Listener : Component {
    TYPED(Listener, Component, "Test.Listener")
    int heard = 0;
    void OnRectTransformDimensionsChange() override { ++heard; }
};

class Scene : public testing::Test {
protected:
    Scene() {
        calls.clear();
        Witness::on = nullptr;
        // Registered by name, as the JSON trees below refer to "Test.Witness" and the like.
        world.engine.types.Add<Witness>();
        world.engine.types.Add<Authored>();
        world.engine.types.Add<Holder>();
    }
    ~Scene() override { Witness::on = nullptr; }
    // Empties the list as it returns it, so the next expectation starts afresh.
    std::vector<std::string> Taken() { return std::exchange(calls, {}); }
    test::TestEngine world;
};

TEST_F(Scene, ComponentLivesThroughItsCallbacksInOrder) {
    auto object = SceneObject::Create("a");
    object->AddComponent<Witness>();
    EXPECT_THAT(Taken(), ElementsAre("a.Awake", "a.OnEnable"));
    // Start waits for the first frame and comes once: after the object is switched off and on
    // again, only OnEnable and the updates follow.
    world.Step();
    EXPECT_THAT(Taken(), ElementsAre("a.Start", "a.Update", "a.LateUpdate"));
    object->SetActive(false);
    EXPECT_THAT(Taken(), ElementsAre("a.OnDisable"));
    world.Step();
    object->SetActive(true);
    world.Step();
    EXPECT_THAT(Taken(), ElementsAre("a.OnEnable", "a.Update", "a.LateUpdate"));
    // Destroy waits for the end of the frame, so the object is still there now and updates once
    // more. DestroyImmediate, used elsewhere, doesn't wait.
    Destroy(object);
    EXPECT_TRUE(object);
    world.Step();
    EXPECT_THAT(Taken(), ElementsAre("a.Update", "a.LateUpdate", "a.OnDisable", "a.OnDestroy"));
    EXPECT_FALSE(object);
    EXPECT_THROW(object->SetActive(true), std::runtime_error);
}

TEST_F(Scene, TreeWakesWholeBeforeAnythingIsEnabled) {
    auto tree = nlohmann::json::parse(R"({"name":"a","components":[{"type":"Test.Witness"}],"children":[
        {"name":"b","components":[{"type":"Test.Witness","enabled":false}]},
        {"name":"c","active":false,"components":[{"type":"Test.Witness"}]}]})");
    auto root = ReadTree(tree, ResolvePackaged, false);
    // b is disabled but its object is active, so it wakes without being enabled. c is inactive and
    // does neither. All of the tree's Awakes come before the first OnEnable.
    EXPECT_THAT(Taken(), ElementsAre("a.Awake", "b.Awake", "a.OnEnable"));
    DestroyImmediate(root);
    // OnDisable goes to what was enabled, OnDestroy to what had woken.
    EXPECT_THAT(Taken(), ElementsAre("a.OnDisable", "a.OnDestroy", "b.OnDestroy"));  // c never woke
}

TEST_F(Scene, CallbacksMayDestroyWhatHoldsThem) {
    auto root = SceneObject::Create("root"), child = SceneObject::Create("child", root);
    child->AddComponent<Witness>();
    root->AddComponent<Witness>();
    // Destroying the child calls this for the child; it destroys the root, which calls it again
    // for the root, inside the first call. Each of the two must still get its OnDisable and
    // OnDestroy exactly once, and the `late` objects must get nothing.
    Witness::on = [&](Witness& at, const std::string& what) {
        if (what != "OnDisable") return;
        auto late = SceneObject::Create("late", &at.Owner());  // joins the dying tree
        late->AddComponent<Witness>();
        // An object that is being destroyed can't escape by moving under another parent.
        EXPECT_FALSE(at.Owner().SetParent(SceneObject::Create("other")));
        DestroyImmediate(root);
        if (at.Name() == "child") {
            // Before the nested destruction the child could still take `late`; after it, the child
            // is gone and refuses.
            EXPECT_THROW(SceneObject::Create("later", &at.Owner()), std::runtime_error);
        }
    };
    Taken();
    DestroyImmediate(child);
    EXPECT_THAT(Taken(), testing::UnorderedElementsAre("child.OnDisable", "root.OnDisable", "child.OnDestroy",
                                                       "root.OnDestroy"));
    EXPECT_FALSE(root);
    world.Step();
}

TEST_F(Scene, ExceptionsStayInTheirCallback) {
    auto a = SceneObject::Create("a"), b = SceneObject::Create("b");
    a->AddComponent<Witness>();
    b->AddComponent<Witness>();
    world.Step();
    Taken();
    Witness::on = [&](Witness& at, const std::string& what) {
        if (at.Name() == "a" && what == "Update") throw std::runtime_error("broken rule");
    };
    world.Step();
    // The throw costs a nothing but the rest of that one Update: b still has its turn, and a still
    // gets its LateUpdate.
    EXPECT_THAT(Taken(), ElementsAre("a.Update", "b.Update", "a.LateUpdate", "b.LateUpdate"));
    EXPECT_EQ(world.CountLogged("[exception] broken rule"), 1);
}

TEST_F(Scene, ClonesAndSavesKeepReferencesInside) {
    auto text = nlohmann::json::parse(R"({"name":"a","layer":3,"children":[{"name":"b"}],"components":[
        {"type":"Test.Authored","speed":2.5,"title":"x","offset":[1,2,3],"target":"b",
         "items":[{"count":7,"part":"b#0"},{"part":""}]}]})");
    auto original = ReadTree(text, ResolvePackaged, true);
    // The same checks serve for a clone and for a tree written out and read again.
    for (auto copy : {Instantiate(original), ReadTree(WriteTree(*original), ResolvePackaged, false)}) {
        auto fields = copy->Get<Authored>();
        EXPECT_EQ(copy->layer, 3);
        EXPECT_EQ(fields->speed, 2.5f);
        EXPECT_EQ(fields->title, "x");
        EXPECT_EQ(fields->offset, (Vector3{1, 2, 3}));
        // References must lead into the copy. One that still pointed at the original's b would
        // fail here.
        EXPECT_EQ(fields->target, copy->FindChild("b"));
        ASSERT_EQ(fields->items.size(), 2u);
        EXPECT_EQ(fields->items[0].count, 7);
        EXPECT_EQ(fields->items[0].part.Get(), &fields->target->Transform());
        EXPECT_EQ(fields->items[1].part.Get(), &copy->Transform());
    }
    EXPECT_EQ(world.engine.Find("a").Get(), world.engine.Roots().back().Get());  // the template isn't found
    text["components"][0]["target"] = "nobody";
    EXPECT_THROW(ReadTree(text, ResolvePackaged, false), std::runtime_error);
}

TEST_F(Scene, ReferencesFindTheirWayAmongEqualAndOddNames) {
    auto root = SceneObject::Create("root");
    // Names that could confuse a path: repeated, empty, or holding the signs that paths themselves
    // use, such as # and [ ].
    for (const char* name : {"Item", "Item", "a/b", "c#1", "d[1]", "e\\", "", ""}) {
        auto child = SceneObject::Create(name, root);
        // Two leaves of one name under each child, so a path has to tell equals apart on both
        // levels.
        SceneObject::Create("leaf", child);
        SceneObject::Create("leaf", child);
    }
    auto fields = root->AddComponent<Authored>();
    for (SceneObject* child : root->Children())
        for (SceneObject* leaf : child->Children()) {
            fields->target = leaf;
            fields->items = {{1, &leaf->Transform()}, {2, &child->Transform()}};
            auto copy = ReadTree(WriteTree(*root), ResolvePackaged, false);
            auto read = copy->Get<Authored>();
            // Compares places among siblings, since names can't tell these objects apart.
            auto place = [](const SceneObject& of) {
                const auto& all = of.Parent()->Children();
                return std::find(all.begin(), all.end(), &of) - all.begin();
            };
            ASSERT_EQ(place(*read->target), place(*leaf)) << child->Name();
            ASSERT_EQ(place(*read->target->Parent()), place(*child)) << child->Name();
            ASSERT_EQ(read->items[0].part.Get(), &read->target->Transform());
            ASSERT_EQ(read->items[1].part.Get(), &read->target->Parent()->Transform());
        }
    // There are two Items, so 0 and 1 are valid and [2] is one too far. The rest lack a bracket or
    // a number, or have something left over after it.
    for (const char* broken : {"Item[2]", "Item[", "Item[x]", "Item[0", "Item[0]x", "Item#", "Item#0x"}) {
        auto text = WriteTree(*root);
        // Index 1, because the Transform is component 0 of the root and Authored was added after
        // it.
        text["components"][1]["target"] = broken;
        EXPECT_THROW(ReadTree(text, ResolvePackaged, false), std::runtime_error) << broken;
    }
}

TEST_F(Scene, SceneLoadReplacesAllButWhatIsKept) {
    world.folder.Write(
        "packaged/scenes/first.json",
        R"({"objects":[{"name":"old","components":[{"type":"Test.Witness"}]},{"name":"kept"}]})");
    world.engine.scenes = {"first"};
    int started = 0;
    world.engine.onFirstSceneLoaded.push_back([&] {
        ++started;
        calls.push_back("entry point");
    });
    // Only asks for the scene; the loading happens in the next step. That is why `old` is still
    // alive after the second request further down.
    world.engine.LoadScene(0);
    world.Step();
    // The entry point runs after the scene has woken and before any Start.
    EXPECT_THAT(Taken(), ElementsAre("old.Awake", "old.OnEnable", "entry point", "old.Start", "old.Update",
                                     "old.LateUpdate"));
    auto kept = world.engine.Find("kept"), old = world.engine.Find("old");
    world.engine.KeepOnSceneLoad(kept);
    world.engine.LoadScene(0);
    EXPECT_TRUE(old);
    world.Step();
    // The old scene goes completely before the new one wakes. The entry point is missing here, as
    // it belongs to the first scene alone.
    EXPECT_THAT(Taken(), ElementsAre("old.OnDisable", "old.OnDestroy", "old.Awake", "old.OnEnable",
                                     "old.Start", "old.Update", "old.LateUpdate"));
    EXPECT_TRUE(kept);
    EXPECT_FALSE(old);
    EXPECT_EQ(started, 1);
}

TEST_F(Scene, ARectangleOfNoSizeIsToldOnce) {
    world.engine.types.Add<Fitter>();
    const auto object = SceneObject::Create("text");
    const auto place = object->AddComponent<RectTransform>();
    for (int i = 0; i < 2; ++i) object->AddComponent<Fitter>();
    place->SetSizeDelta({5, 5});
    // Forgets notices that came while the object was being put together.
    Fitter::heard = 0;
    for (int frame = 0; frame < 5; ++frame) world.engine.TellRects();
    // Two Fitters hear of two sizes each: (5, 5), and then the NaN one they set themselves. If NaN
    // counted as a new size every time, the five frames would bring more than 4.
    EXPECT_EQ(Fitter::heard, 4);  // of the 5, and of what they have made of it
}

TEST_F(Scene, WhatIsEnabledLaterTakesNoNoticeFromTheOthers) {
    world.engine.types.Add<Listener>();
    auto object = SceneObject::Create("panel");
    auto place = object->AddComponent<RectTransform>();
    const auto first = object->AddComponent<Listener>();
    world.engine.TellRects();
    place->SetSizeDelta({5, 5});
    // Joins while the notice for (5, 5) is still due. It must not use up that notice, which
    // `first` has yet to hear.
    const auto second = object->AddComponent<Listener>();
    world.engine.TellRects();
    EXPECT_EQ(first->heard, 1);

    // One that hears of nothing meanwhile is told only what comes after it.
    const int before = second->heard;
    first->SetEnabled(false);
    second->SetEnabled(false);
    place->SetSizeDelta({6, 6});
    second->SetEnabled(true);
    world.engine.TellRects();
    // The size (6, 6) was set while it was disabled, so enabling it before TellRects brings no
    // notice.
    EXPECT_EQ(second->heard, before);
    place->SetSizeDelta({7, 7});
    world.engine.TellRects();
    EXPECT_EQ(second->heard, before + 1);
    EXPECT_EQ(first->heard, 1);
}

TEST_F(Scene, CastToAnotherTypeIsNull) {
    Ref<Object> object = SceneObject::Create("a");
    EXPECT_TRUE(Cast<SceneObject>(object));
    EXPECT_FALSE(Cast<Component>(object));
}

TEST_F(Scene, SweepTakesChainsNobodyRefersTo) {
    auto outer = CreateAsset<Holder>("outer");
    outer->held = CreateAsset<Holder>("inner");
    Ref<Asset> inner = outer->held;
    // While `outer` is held here, its field keeps the inner one as well, so the sweep takes
    // neither.
    world.engine.UnloadUnusedAssets();
    world.Step();
    EXPECT_TRUE(outer);
    EXPECT_EQ(Gone, 0);
    // Now the inner asset is referred to by the outer one alone. Both must go in a single sweep,
    // so a reference from an unused asset can't count.
    inner = nullptr;
    outer = nullptr;
    world.engine.UnloadUnusedAssets();
    world.Step();
    EXPECT_EQ(Gone, 2);
}

TEST_F(Scene, BoundDelegatesEndWithTheirObject) {
    auto object = SceneObject::Create("a");
    auto witness = object->AddComponent<Witness>();
    using Callback = base::Delegate<void()>;
    Callback all = Callback(Bind<&Witness::Start>(witness)) + Callback([] { calls.push_back("lambda"); });
    Taken();
    all();
    EXPECT_THAT(Taken(), ElementsAre("a.Start", "lambda"));
    // Removes the first entry through a newly made delegate, so two bindings are equal when their
    // method and object are.
    all -= Callback(Bind<&Witness::Start>(witness));
    all();
    EXPECT_THAT(Taken(), ElementsAre("lambda"));
    all = Bind<&Witness::Start>(witness);
    DestroyImmediate(object);
    // Throws away the notes of the destruction, so that what follows shows the call alone.
    Taken();
    // A binding whose object is gone does nothing; it doesn't throw as a direct call through the
    // Ref would.
    all();
    EXPECT_TRUE(Taken().empty());
}

struct Sensor : Component {
    TYPED(Sensor, Component, "Test.Sensor")
    void OnTriggerEnter2D(const Ref<Collider2D>& other) override {
        // Writes who noticed whom: "a<b" means that a was told of b.
        calls.push_back(Name() + "<" + other->Name());
    }
};

TEST_F(Scene, TriggersTellOnceWhatEntered) {
    world.engine.types.Add<Sensor>();
    auto add = [](const char* name, float x) {
        auto object = SceneObject::Create(name);
        object->Transform().SetPlace({x, 0, 0});
        object->AddComponent<Collider2D>();
        object->AddComponent<Sensor>();
        return object;
    };
    auto a = add("a", 0), b = add("b", 3);
    // Several steps each time, so that an entry told anew in every step would show up as extra
    // notes.
    world.Steps(5);
    EXPECT_TRUE(Taken().empty());
    // At 3 apart they don't touch; at 0.5 they overlap, and both sides are told, once.
    b->Transform().SetPlace({0.5f, 0, 0});
    world.Steps(5);
    EXPECT_THAT(Taken(), ElementsAre("a<b", "b<a"));
    // Going inactive ends the contact, so coming back at the same place counts as a new entry.
    b->SetActive(false);
    world.Steps(5);
    b->SetActive(true);
    world.Steps(5);
    EXPECT_THAT(Taken(), ElementsAre("a<b", "b<a"));
}

}  // namespace
