// What callbacks may do to the very things that call them. The sanitizers watch.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <nlohmann/json.hpp>
#include <optional>

#include "engine/AuthoredData.h"
#include "engine/Graphics.h"
#include "support/TestEngine.h"

using namespace engine;
using testing::ElementsAre;

namespace {

std::vector<std::string> calls;

// Notes each callback, then does what the test wants done in it.
struct Actor : Component {
    TYPED(Actor, Component, "Test.Actor")
    static inline std::function<void(Actor&, const std::string&)> act;
    void Note(const std::string& what) {
        calls.push_back(Name() + "." + what);
        // Calls a copy, because the hook may replace or clear `act` while it runs and would
        // otherwise destroy itself.
        if (auto now = act) now(*this, what);
    }
    void Awake() override { Note("Awake"); }
    void OnEnable() override { Note("OnEnable"); }
    void Update() override { Note("Update"); }
    void OnDisable() override { Note("OnDisable"); }
    void OnDestroy() override { Note("OnDestroy"); }
};
struct EarlyActor : Actor {
    TYPED(EarlyActor, Actor, "Test.EarlyActor")
};

class Reentrancy : public testing::Test {
protected:
    Reentrancy() : world(std::in_place) {
        calls.clear();
        Actor::act = nullptr;
        world->engine.types.Add<Actor>();
        // The order -1 puts its Update before that of Actor, which has the default order.
        world->engine.types.Add<EarlyActor>(-1);
    }
    // Hooks capture a test's locals by reference. Those are gone by now, and ending the world,
    // which comes next, still calls OnDisable and OnDestroy.
    ~Reentrancy() override { Actor::act = nullptr; }

    Ref<SceneObject> Add(const char* name, const Ref<SceneObject>& parent = nullptr) {
        auto object = SceneObject::Create(name, parent);
        object->AddComponent<Actor>();
        return object;
    }
    // Forgets earlier notes first, so the result holds this one frame.
    std::vector<std::string> Step() {
        calls.clear();
        world->Step();
        return calls;
    }
    // Optional so that a test can end the engine itself and look at what was called meanwhile.
    std::optional<test::TestEngine> world;
};

TEST_F(Reentrancy, CopiesPutIntoADyingTreeNeverWake) {
    auto original = Add("original"), doomed = Add("doomed");
    Actor::act = [&](Actor& at, const std::string& what) {
        // The copy joins a tree that is already being destroyed. It must go down with it unheard:
        // no Awake, no OnEnable, and no Update in the next frame.
        if (what == "OnDisable") Instantiate(original, &at.Owner());
    };
    calls.clear();
    DestroyImmediate(doomed);
    EXPECT_THAT(calls, ElementsAre("doomed.OnDisable", "doomed.OnDestroy"));
    Actor::act = nullptr;
    EXPECT_THAT(Step(), ElementsAre("original.Update"));
    // Once the parent is gone, copying into it throws, while SetParent just refuses.
    EXPECT_THROW(Instantiate(original, doomed), std::runtime_error);
    EXPECT_FALSE(original->SetParent(doomed));
}

TEST_F(Reentrancy, CopiesPutIntoATemplateBelongToIt) {
    auto original = Add("original");
    auto tree = ReadTree({{"name", "template"}}, ResolvePackaged, true);
    calls.clear();
    EXPECT_TRUE(Instantiate(original, tree)->IsTemplate());
    // A template isn't among the engine's roots, so reordering it must neither fail nor add it
    // there.
    tree->SetSiblingIndex(0);
    EXPECT_THAT(calls, ElementsAre());
    EXPECT_EQ(world->engine.Roots().size(), 1u);
}

TEST_F(Reentrancy, AComponentThatTogglesItselfIsCalledOnceAFrame) {
    bool toggled = false;
    Actor::act = [&](Actor& at, const std::string& what) {
        // Lets the toggle happen once; the OnEnable caused by SetEnabled(true) would otherwise
        // toggle again without end.
        if (what != "OnEnable" || std::exchange(toggled, true)) return;
        at.SetEnabled(false);
        at.SetEnabled(true);
    };
    Add("a");
    EXPECT_THAT(Step(), ElementsAre("a.Update"));
}

TEST_F(Reentrancy, AnObjectActivatedAgainWhileItGoesOffStaysWhole) {
    auto object = Add("a");
    object->AddComponent<Actor>();
    Actor::act = [](Actor& at, const std::string& what) {
        // The first component switches the object on again while the second still waits to go off.
        // Both must end up enabled, hence two updates.
        if (what == "OnDisable") at.Owner().SetActive(true);
    };
    object->SetActive(false);
    Actor::act = nullptr;
    EXPECT_TRUE(object->IsActive());
    EXPECT_THAT(Step(), ElementsAre("a.Update", "a.Update"));
}

TEST_F(Reentrancy, WhatIsEnabledDuringAWalkJoinsTheNext) {
    auto late = Add("late");
    SceneObject::Create("early")->AddComponent<EarlyActor>();
    Step();
    late->SetActive(false);
    Actor::act = [&](Actor& at, const std::string& what) {
        // `early` updates first, so `late` is switched on before its own turn would come. OnEnable
        // runs at once, but its Update waits for the next frame.
        if (what == "Update" && at.Name() == "early") late->SetActive(true);
    };
    EXPECT_THAT(Step(), ElementsAre("early.Update", "late.OnEnable"));
    EXPECT_THAT(Step(), ElementsAre("early.Update", "late.Update"));
}

Routine Wait(std::function<bool()> condition) {
    // The condition, with all it captured, now lives in the coroutine's frame and dies with it.
    Until until{std::move(condition)};
    co_await until;
    calls.push_back("went on");
}

TEST_F(Reentrancy, ARoutinesConditionMayEndItOrFail) {
    auto object = Add("a"), other = Add("b");
    auto host = object->Get<Actor>();
    // 100 characters don't fit inside std::string itself, so they lie on the heap. If destroying
    // the host freed the routine while its condition runs, reading `text` would touch freed
    // memory.
    host->StartRoutine(Wait([object, text = std::string(100, 'x')] {
        DestroyImmediate(object);
        return text.size() == 100;  // still there
    }));
    auto failed =
        other->Get<Actor>()->StartRoutine(Wait([]() -> bool { throw std::runtime_error("broken"); }));
    Step();
    EXPECT_FALSE(object);
    EXPECT_TRUE(failed->IsDone());
    EXPECT_THAT(Step(), ElementsAre("b.Update"));
    // Logged once over two frames: a condition that throws ends its routine and isn't asked again.
    EXPECT_EQ(world->CountLogged("broken"), 1);
}

TEST_F(Reentrancy, TheEngineEndsWhateverLastCallbacksLeaveBehind) {
    Actor::act = [](Actor& at, const std::string& what) {
        if (what != "OnDestroy") return;
        // Made while the engine ends, this object gets an Actor that must never wake: no note from
        // "again" may appear below.
        SceneObject::Create("again")->AddComponent<Actor>();
        CreateAsset<TextAsset>("left over");
        Destroy(&at);
    };
    Add("a");
    world->engine.onQuit.push_back([] { CreateAsset<TextAsset>("later still"); });
    calls.clear();
    // Runs the engine's destructor here rather than after the test, so that the notes can be
    // checked.
    world.reset();
    EXPECT_THAT(calls, ElementsAre("a.OnDisable", "a.OnDestroy"));
}

struct Known : Component {
    TYPED(Known, Component, "Test.Known")
    static inline Ref<Known> last;
    Known() { last = this; }
};

TEST_F(Reentrancy, WhatCouldNotBeBuiltLeavesNothing) {
    world->engine.types.Add<Known>();
    // Known is built before the unknown type "?" makes the read fail. The half-built object must
    // be destroyed, which turns `last` null.
    EXPECT_ANY_THROW(ReadTree({{"name", "a"}, {"components", {{{"type", "Test.Known"}}, {{"type", "?"}}}}},
                              ResolvePackaged, false));
    EXPECT_FALSE(Known::last);
    EXPECT_ANY_THROW(SceneObject::Create("a")->AddComponent(TextAsset::Info));
}

struct Pipeline : RenderPipeline {
    int frames = 0;
    void Render(RenderContext&, const std::vector<Ref<Camera>>&) override {
        Current().graphics->SetPipelineAsset(nullptr);
        // Touches a member after the pipeline has been replaced. Had it been deleted on the spot,
        // this would write to freed memory.
        ++frames;
    }
};
struct PipelineAsset : RenderPipelineAsset {
    TYPED(PipelineAsset, RenderPipelineAsset, "Test.PipelineAsset")
    std::unique_ptr<RenderPipeline> CreatePipeline() override { return std::make_unique<Pipeline>(); }
};

TEST_F(Reentrancy, APipelineMayBeReplacedWhileItDraws) {
    world->engine.graphics->SetPipelineAsset(CreateAsset<PipelineAsset>());
    Step();
    EXPECT_EQ(world->engine.graphics->CurrentPipeline(), nullptr);
}

}  // namespace
