/*
 * Drives a particle made of a single mesh by hand and compares its state, its progress and what it
 * writes to its renderer. The fixture puts the particle on an inactive object, so a test first
 * sets its fields and then calls Start, which wakes it. UpdateParticle moves its time on directly,
 * while stepping the world also renders, and that decides whether a camera has seen it. The last
 * test needs no world and asks the movement curve itself.
 */
#include "render/MeshParticleRenderer.h"

#include "render/MaterialPropertyBlocks.h"
#include "render/RenderWorld.h"

using namespace QelEngine::Particle;
using State = ParticlePlayState;

namespace {

constexpr float Frame = 1.0f / 60;

class MeshParticle : public testing::Test {
protected:
    MeshParticle() {
        world.Camera("MainCamera", 0);
        renderer = world.Thing("Spark", {0, 0, 5});
        renderer->Owner().SetActive(false);
        particle = renderer->Owner().AddComponent<MeshParticleRenderer>();
        particle->duration = 2;
    }
    void Start() { renderer->Owner().SetActive(true); }
    engine::Vector4 Shown(const char* name) {
        return renderer->propertyBlock.vectors[engine::Shader::PropertyToID(name)];
    }

    test::RenderWorld world;
    engine::Ref<engine::Renderer> renderer;
    engine::Ref<MeshParticleRenderer> particle;
};

TEST_F(MeshParticle, WaitsPlaysAndHides) {
    particle->startDelay = 0.5f;
    // The duration is 2, so a start time of 5 leaves an age of 5 - 2 x 2 = 1.
    particle->startTime = 5;  // an age of 1
    Start();
    EXPECT_TRUE(renderer->forceRenderingOff);
    particle->PauseParticle();
    // The second pause must not overwrite the remembered state with the paused one, or resuming
    // would not lead back to Waiting. The update in between passes without effect.
    particle->PauseParticle();
    particle->UpdateParticle(1);
    particle->ResumeParticle();
    EXPECT_EQ(particle->GetPlayState(), State::Waiting);
    particle->UpdateParticle(1);
    EXPECT_EQ(particle->GetPlayState(), State::Playing);
    EXPECT_FALSE(renderer->forceRenderingOff);
    // The step of 1 used up the delay of 0.5, and the remaining 0.5 is not added to the age. It is
    // still 1 of 2, hence 0.5; with the rest added it would be 0.75.
    EXPECT_EQ(particle->Progress(), 0.5f);
    particle->UpdateParticle(1.5f);
    EXPECT_EQ(particle->GetPlayState(), State::Stop);
    EXPECT_TRUE(renderer->forceRenderingOff);

    particle->isLoop = true;
    particle->startDelay = 0;
    particle->PlayParticle();
    particle->UpdateParticle(1.3f);
    EXPECT_EQ(particle->GetPlayState(), State::Playing);
    // Playing begins at the age of 1 again: 1 + 1.3 = 2.3, which wraps to 0.3 of 2, or 0.15.
    EXPECT_NEAR(particle->Progress(), 0.15f, 1e-5f);
}

TEST_F(MeshParticle, ALowSpeedMovesItSeldomNotSlowly) {
    Start();
    particle->simulationSpeed = 0.1f;
    // At a speed of 0.1 the particle moves at about every tenth frame. Nine updates gather time
    // without showing anything; the next one applies all 11 frames of it, unscaled, over the
    // duration of 2.
    for (int i = 0; i < 9; ++i) particle->UpdateParticle(Frame);
    EXPECT_EQ(particle->Progress(), 0);
    particle->UpdateParticle(2 * Frame);
    EXPECT_NEAR(particle->Progress(), 11 * Frame / 2, 1e-5f);
}

// As content tells its animations: a bit each, and values by number.
TEST_F(MeshParticle, FollowsItsAuthoredValues) {
    const AnimationCurve line({{0, 0, 1, 1}, {1, 1, 1, 1}});
    particle->enableParticleFunc = 1 | 2 | 16;
    // The number 999 stands for nothing known and has to be passed over without harm to the
    // entries around it.
    particle->intValueArray = {{101, int32_t(MoveType::TargetDistance)}, {401, 8}, {301, 5}, {999, 1}};
    particle->vector4ValueArray = {{103, {4, 0, 0, 0}}, {102, {2, 1, 1, 0}}, {207, {9, 9, 9, 9}}};
    particle->vertor3IntValueArray = {{403, {4, 2, 0, 0}}};
    particle->animCurveValueArray = {{404, line}};
    engine::Gradient fade;
    // The keys are an alpha and a time, given here out of order: alpha is 1 at time 0 and 0 at
    // time 1, so half way it is 0.5, as _VertColor shows below.
    fade.alphaKeys = {{1, 0}, {0, 1}};
    particle->gradientValueArray = {{1, fade}};
    QelEngine::SystemInfos::SetIsAssetBundle(true);
    Start();
    // No time passes, but a frame is rendered. Without it the update would concern a particle that
    // nobody has seen, and forceInvisiblesUpdate is not set here.
    world.Step(0);  // a camera sees it
    particle->UpdateParticle(1);
    world.Step(0);
    // Half way through, a distance of 4 has brought it 1 along x and not 2, so this movement is
    // not an even one.
    EXPECT_EQ(renderer->Transform().Position(), (engine::Vector3{1, 0, 5}));
    EXPECT_EQ(Shown("_UVAnimationSheet"), (engine::Vector4{0.75f, 0.5f, 4, 2}));
    EXPECT_EQ(Shown("_VertColor"), (engine::Vector4{1, 1, 1, 0.5f}));
    // The particle outlives its renderer here and is stepped and destroyed without it, which must
    // not raise an exception.
    engine::DestroyImmediate(renderer);
    world.Step(0.1f);
    engine::DestroyImmediate(&particle->Owner());
    EXPECT_FALSE(world.Logged("[exception]"));
}

TEST_F(MeshParticle, EachRunBeginsAtTheSamePlace) {
    const auto hero = engine::SceneObject::Create("Hero");
    hero->Transform().SetPosition({10, 0, 0});
    renderer->Owner().SetParent(hero, false);
    particle->moveParticles.emplace();
    particle->moveParticles->enable = true;
    particle->moveParticles->type = MoveType::TargetDistance;
    particle->moveParticles->moveDistance = {0, 4, 0};
    // This test renders no frame, so no camera ever sees the particle; without this it could not
    // count on being moved.
    particle->forceInvisiblesUpdate = true;
    for (int run = 0; run < 3; ++run) {
        Start();
        EXPECT_EQ(renderer->Transform().Position(), (engine::Vector3{10, 0, 5})) << run;
        particle->UpdateParticle(1);
        // The run is at 1 of 2, so half of the distance of 4 is added to y. Being switched off in
        // the middle must not make this the starting point of the next run.
        EXPECT_EQ(renderer->Transform().Position(), (engine::Vector3{10, 2, 5})) << run;
        renderer->Owner().SetActive(false);
    }
    renderer->Transform().SetPosition({0, 0, 7});  // somebody has moved it
    Start();
    // A place given from outside while it was off is kept, and the remembered start does not
    // override it.
    EXPECT_EQ(renderer->Transform().Position(), (engine::Vector3{0, 0, 7}));
}

TEST_F(MeshParticle, BillboardsTellTheirShaderHowTheyStand) {
    particle->enableBillBoard = particle->isLocal = true;
    particle->startLocalEuler = {0, 370, 0};
    particle->startLocalScale = {2, 2, 2};
    Start();
    world.Step();
    EXPECT_EQ(Shown("_BillboardScale"), (engine::Vector4{2, 2, 2, float(renderer.InstanceId())}));
    // An angle of 370 is wrapped to 10 before it goes to the shader.
    EXPECT_EQ(Shown("_BillboardRot"), (engine::Vector4{0, 10, 0, 0}));
}

TEST(MeshParticleCurves, GoAroundASquare) {
    Move move;
    move.enable = true;
    move.type = MoveType::Square;
    move.moveSquareDistance = {2, 1};
    struct {
        float progress;
        Vector3 at;
    } cases[] = {
        {0, {-1, 1, 0}}, {0.25f, {1, 1, 0}}, {0.5f, {1, -1, 0}}, {0.75f, {-1, -1, 0}}, {0.875f, {-1, 0, 0}}};
    for (const auto& [progress, at] : cases) EXPECT_EQ(move.GetTrsMove(progress), at) << progress;
    move.squareMoveDir = SquareMoveDir::Y;
    // With this direction the same path lies flat, in x and z, with y staying 0.
    EXPECT_EQ(move.GetTrsMove(0), (Vector3{1, 0, -1}));
}

}  // namespace
