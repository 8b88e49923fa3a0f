// A frame with 10,000 active objects of which 1,000 have an Update, beside a bare loop over virtual calls.
#include <benchmark/benchmark.h>

#include "engine/Engine.h"

using namespace engine;

// Frame times engine.Frame() over objects that carry one component each, Busy with an Update or
// Still without. BareLoop calls the same Update on 1,000 Busy through base pointers, to show what
// the calls alone cost.
struct Still : Component {
    TYPED(Still, Component, "Still")
};
struct Busy : Component {
    TYPED(Busy, Component, "Busy")
    float at = 0;
    void Update() override { at += 1; }
};

static void Frame(benchmark::State& run) {
    Engine engine({std::filesystem::temp_directory_path(), std::filesystem::temp_directory_path()});
    engine.types.Add<Still>();
    engine.types.Add<Busy>();
    for (int i = 0; i < run.range(0); ++i) {
        auto object = SceneObject::Create("object");
        // Both arguments give 1,000 Busy: every tenth of 10,000 objects, or every one of 1,000.
        // Below 1,000 the divisor would be zero.
        if (i % (run.range(0) / 1000) == 0)
            object->AddComponent<Busy>();
        else
            object->AddComponent<Still>();
    }
    engine.Frame();
    for (auto _ : run) engine.Frame();
}
BENCHMARK(Frame)->Arg(1000)->Arg(10000);

static void BareLoop(benchmark::State& run) {
    std::vector<std::unique_ptr<Busy>> all;
    std::vector<Component*> list;
    for (int i = 0; i < 1000; ++i) list.push_back(all.emplace_back(std::make_unique<Busy>()).get());
    for (auto _ : run)
        for (Component* component : list) component->Update();
}
BENCHMARK(BareLoop);
