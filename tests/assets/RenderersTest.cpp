/*
 * Checks what decides whether a renderer draws. RendererVisibles remembers the reasons against
 * drawing, and the renderer returns when the last one is withdrawn; Renderers sorts renderers into
 * classes by tag and can hide a whole class for a measurement. Both keep their state beyond a
 * test, so the fixture stops them at its end.
 */
#include "assets/Renderers.h"

#include <gtest/gtest.h>

#include "assets/RendererVisibles.h"
#include "support/TestEngine.h"

using namespace QelEngine::WebGL;
using engine::Ref;
using engine::Renderer;

namespace {

class RendererSwitches : public testing::Test {
protected:
    ~RendererSwitches() override { Stop(); }
    static void Stop() {
        Renderers::OnGameStop();
        RendererVisibles::OnGameStop();
    }
    static Ref<Renderer> Make() {
        return engine::SceneObject::Create("r")->AddComponent<engine::MeshRenderer>();
    }

    test::TestEngine world;
};

TEST_F(RendererSwitches, ARendererDrawsWhileNobodyHasAReasonAgainstIt) {
    using enum RenderingReason;
    // Reasons are flags, not counters: Culling is set twice and one removal suffices. Removing
    // Mesh, which was never set, changes nothing while Culling remains.
    static constexpr struct {
        bool isOff;
        RenderingReason reason;
        bool isHidden;
    } Steps[] = {{true, Material, true}, {true, Culling, true}, {false, Material, true},
                 {true, Culling, true},  {false, Mesh, true},   {false, Culling, false}};
    const auto renderer = Make();
    EXPECT_FALSE(RendererVisibles::IsSetForceReneringOff(renderer, Material));
    for (const auto& step : Steps) {
        RendererVisibles::SetForceRenderingOff(renderer, step.isOff, step.reason);
        EXPECT_EQ(RendererVisibles::IsSetForceReneringOff(renderer, step.reason), step.isOff);
        EXPECT_EQ(renderer->forceRenderingOff, step.isHidden) << &step - Steps;
    }
    // A null renderer must be tolerated.
    RendererVisibles::SetForceRenderingOff(nullptr, true, Mesh);
}

TEST_F(RendererSwitches, TooManyAreReportedOnceARun) {
    static constexpr const char* Warning =
        "[RendererVisibles] SetForceRenderingOff, 数量超过预期值10000，可能已经泄漏！10001";
    // Two more than expected: number 10001 triggers the warning, number 10002 must not repeat it.
    std::vector<Ref<Renderer>> renderers(10'002);
    for (auto& renderer : renderers) renderer = Make();
    for (int run : {1, 2}) {
        for (const auto& renderer : renderers)
            RendererVisibles::SetForceRenderingOff(renderer, true, RenderingReason::Culling);
        EXPECT_EQ(world.CountLogged(Warning), run);
        EXPECT_EQ(world.CountLogged("[error]"), run);
        // Forgets the renderers and the warning given, so the second run counts from zero and
        // warns again.
        RendererVisibles::OnGameStop();
    }
}

TEST_F(RendererSwitches, AMeasurementHidesWholeClasses) {
    const auto actor = Make(), scene = Make(), gone = Make();
    Renderers::Add(actor, RendererTag::Actor);
    Renderers::Add(actor, RendererTag::Scene);  // stays an actor's
    Renderers::Add(gone, RendererTag::Actor);
    // A destroyed renderer is still registered when its class is hidden and must not disturb that.
    engine::DestroyImmediate(&gone->Owner());
    Renderers::SetForceRenderingOffInPowerTesting(RendererTag::Actor, true);
    Renderers::Add(scene, RendererTag::Scene);
    const auto late = Make();
    // Joins during the measurement and is hidden at once.
    Renderers::Add(late, RendererTag::Actor);
    EXPECT_TRUE(actor->forceRenderingOff);
    EXPECT_FALSE(scene->forceRenderingOff);
    EXPECT_TRUE(late->forceRenderingOff);

    // A second reason, which the end of the measurement must leave alone.
    RendererVisibles::SetForceRenderingOff(late, true, RenderingReason::Mesh);
    Renderers::SetForceRenderingOffInPowerTesting(RendererTag::Actor, false);
    EXPECT_FALSE(actor->forceRenderingOff);
    EXPECT_TRUE(late->forceRenderingOff);
}

}  // namespace
