/*
 * Checks that values set on effect renderers are held back until a render begins, and that
 * instances of one looping effect then share them. The fixture publishes an archive with three
 * kinds of effect, Make creates an instance, Set gives it a colour and a vector, and Shown reads
 * what has reached the renderer's own block. In between, OnPipelineMonitorRenderBegin must be
 * called, as it does the handing over. MaterialPropertyBlocks keeps its state in statics, so the
 * fixture's destructor resets it for the next test.
 */
#include "render/MaterialPropertyBlocks.h"

#include "assets/AssetWorld.h"
#include "base/Format.h"
#include "render/RegisterTypes.h"

using namespace QelEngine::WebGL;
using engine::Ref;
using engine::Renderer;
using engine::Vector4;

namespace {

constexpr int32_t Tint = 1, Scroll = 2;

class PropertyBlocks : public test::AssetWorld {
protected:
    PropertyBlocks() {
        // The types have to be known before the archive's JSON, which refers to them by name, is
        // turned into objects.
        render::RegisterTypes(world.engine.types);
        auto effect = [](const char* particles) {
            return base::Format(R"({"name":"fx","components":[{"type":"Engine.ParticleRenderer"},{0},
                {"type":"QelEngine.QELEffect","cullingRendererList":[{"renderer":""}]}]})",
                                particles);
        };
        // The three differ in what plays and whether it loops; of these, instances of "loop" alone
        // are expected to share values.
        AddArchive("fx", {{"loop", effect(R"({"type":"Engine.ParticleSystem","loop":true})")},
                          {"once", effect(R"({"type":"Engine.ParticleSystem","loop":false})")},
                          {"mesh", effect(R"({"type":"QelEngine.Particle.MeshParticleRenderer","isLoop":false})")}});
        Publish();
        Hold("fx");
    }
    ~PropertyBlocks() override {
        // The switch is static and one test turns it off; left like that, it would change the
        // tests that run afterwards.
        MaterialPropertyBlocks::isUseSharedProperytBlock = true;
        MaterialPropertyBlocks::OnGameStop();
    }

    Ref<Renderer> Make(const std::string& effect) {
        const auto go = SceneObjects::TryGetOrCreate("fx", effect, false);
        // Update runs after each creation, so an instance has been through it before its first
        // value is set.
        MaterialPropertyBlocks::Update();
        return go->Get<Renderer>();
    }
    static void Set(const Ref<Renderer>& renderer, float value) {
        // The last argument says whether the value may be shared: true for the colour, false for
        // the vector. Comparing the two afterwards shows that sharing is decided value by value.
        MaterialPropertyBlocks::SetPropertyBlockColor(renderer, Tint, {value, 0, 0, 1}, true);
        MaterialPropertyBlocks::SetPropertyBlockVector(renderer, Scroll, {value, 2, 3, 4}, false);
    }
    // Reading with [] adds an empty entry when there is none, so a colour that never arrived reads
    // as 0.
    static float Shown(const Ref<Renderer>& renderer) { return renderer->propertyBlock.vectors[Tint].x; }
    // What two instances show after each has set its own value.
    static std::pair<float, float> Show(const Ref<Renderer>& first, const Ref<Renderer>& second) {
        Set(first, 5);
        Set(second, 6);
        MaterialPropertyBlocks::OnPipelineMonitorRenderBegin();
        return {Shown(first), Shown(second)};
    }
};

using Pair = std::pair<float, float>;

TEST_F(PropertyBlocks, InstancesOfALoopingEffectShowTheFirstValueOfAFrame) {
    const auto first = Make("loop"), second = Make("loop");
    EXPECT_EQ(Show(first, second), Pair(5, 5));
    EXPECT_EQ(second->propertyBlock.vectors[Scroll], (Vector4{6, 2, 3, 4}));  // not to be shared
    // The order is reversed, and the result is 5 again: who comes first is decided anew in each
    // frame and does not stick to one instance.
    EXPECT_EQ(Show(second, first), Pair(5, 5));
    // Another sorting order parts the two, and each then shows its own value.
    second->sortingOrder = 1;
    EXPECT_EQ(Show(first, second), Pair(5, 6));

    // Once both instances are gone, new ones must share among themselves and not with anything
    // left behind by the old.
    engine::DestroyImmediate(&first->Owner());
    engine::DestroyImmediate(&second->Owner());
    EXPECT_EQ(Show(Make("loop"), Make("loop")), Pair(5, 5));
}

TEST_F(PropertyBlocks, OthersShowTheirOwn) {
    EXPECT_EQ(Show(Make("once"), Make("once")), Pair(5, 6));
    EXPECT_EQ(Show(Make("mesh"), Make("mesh")), Pair(5, 6));
    MaterialPropertyBlocks::isUseSharedProperytBlock = false;
    EXPECT_EQ(Show(Make("loop"), Make("loop")), Pair(5, 6));
}

TEST_F(PropertyBlocks, AreHandedOverAsARenderBegins) {
    const auto renderer = Make("loop");
    Set(renderer, 5);
    EXPECT_EQ(Shown(renderer), 0);
    MaterialPropertyBlocks::OnPipelineMonitorRenderBegin();
    EXPECT_EQ(Shown(renderer), 5);
    // The 6 is still waiting when the renderer is unregistered, so it is dropped and the renderer
    // goes on showing the 5 it already had.
    Set(renderer, 6);
    MaterialPropertyBlocks::UnRegister(renderer);
    MaterialPropertyBlocks::OnPipelineMonitorRenderBegin();
    EXPECT_EQ(Shown(renderer), 5);
    MaterialPropertyBlocks::SetPropertyBlockVector(renderer, Scroll, {}, false);
    MaterialPropertyBlocks::OnPipelineMonitorRenderBegin();
    EXPECT_FALSE(renderer->propertyBlock.vectors.contains(Tint));  // a new block

    Set(renderer, 7);
    // A value is waiting for a renderer that no longer exists; the handover has to pass over it.
    engine::DestroyImmediate(&renderer->Owner());
    MaterialPropertyBlocks::OnPipelineMonitorRenderBegin();
}

TEST_F(PropertyBlocks, TooManyAreReportedOnce) {
    // The report comes with the 10001st block, one past the limit of 10000. The 10002nd is there
    // to show that it is not repeated.
    std::vector<Ref<Renderer>> renderers(10'002);
    for (auto& renderer : renderers) {
        renderer = engine::SceneObject::Create("r")->AddComponent<engine::MeshRenderer>();
        Set(renderer, 1);
    }
    EXPECT_EQ(world.CountLogged("[MaterialPropertyBlocks] GetOrNewMaterialPropertyBlock, "
                                "数量超过预期值10000，可能已经泄漏！10001"),
              1);
    EXPECT_EQ(world.CountLogged("[error]"), 1);
}

}  // namespace
