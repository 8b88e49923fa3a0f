// Hair and cloth that swing behind a character.
#include "actors/Trelvin.h"

#include <gtest/gtest.h>

#include "actors/RegisterTypes.h"
#include "support/TestEngine.h"

using engine::Vector3;

// Lets a chain of three hair bones swing below a small skeleton and compares the bones with places
// worked out by hand. The fixture builds the skeleton, adds Trelvin and spends one empty frame; a
// test then sets the values with InitTrelvin, steps the engine and reads the bones. At rest the
// tip is at (2, 0, 0) from the hero, the place it must return to whenever the swinging ends. The
// colliders are also tried alone, by calling Collide without any frame.
static void ExpectNear(Vector3 a, Vector3 b, float tolerance = 1e-4f) {
    EXPECT_LT((a - b).Length(), tolerance) << a.x << " " << a.y << " " << a.z;
}

// A character with thighs and one lock of hair: three bones of 1 m, one behind the other.
class Springs : public ::testing::Test {
protected:
    Springs() {
        actors::RegisterTypes(engine.engine.types);
        hero = engine::SceneObject::Create("hero");
        // InitTrelvin looks the bones up by name, so the names here and in the loop below must
        // stay as they are.
        auto skeleton = Child(Child(hero, "SceneObject"), "Bip001");
        auto spine = Child(Child(skeleton, "Bip001 Pelvis"), "Bip001 Spine");
        left = Child(spine, "Bip001 L Thigh");
        right = Child(spine, "Bip001 R Thigh");
        // InitTrelvin gives each thigh a collider, which would push the hair if it stood near.
        left->Transform().SetPosition({50, 0, 0});  // out of the way
        right->Transform().SetPosition({50, 0, 0});
        for (const char* name : {"bone_01", "bone_02", "bone_03"}) {
            auto above = hair.empty() ? skeleton : hair.back();
            hair.push_back(Child(above, name));
            // The first bone stays at the skeleton's own place and each later one is 1 further
            // along x, which puts the tip at 2.
            if (above != skeleton) hair.back()->Transform().SetPlace({1, 0, 0});
        }
        springs = hero->AddComponent<Trelvin>();
        engine.Step();  // the first frame takes no time
    }
    static engine::Ref<engine::SceneObject> Child(const engine::Ref<engine::SceneObject>& parent,
                                                  const char* name) {
        return engine::SceneObject::Create(name, parent);
    }
    // A force upwards, per step.
    void Init(float force, float rate = 60, float stiffness = 0) {
        // The second value is the rate, the third the damping, the fifth the stiffness and the
        // twelfth the upward force. The rest are zero, so that nothing else moves the hair.
        springs->InitTrelvin(0, rate, 0.1f, 0, stiffness, 0, 0, 0, 0, 0, 0, force, 0);
    }
    Vector3 Tip() const { return hair.back()->Transform().Position(); }

    // Declared before the references, so it is destroyed after them.
    test::TestEngine engine;
    engine::Ref<engine::SceneObject> hero, left, right;
    std::vector<engine::Ref<engine::SceneObject>> hair;
    engine::Ref<Trelvin> springs;
};

TEST_F(Springs, AFrameRunsTheStepsThatAreDueAndAtMostThree) {
    // At 60 steps a second a frame of 0.05 s makes 3 steps. One of 1 s would make 60 but is cut to
    // 3, and one of 1/120 s makes a step every other time. A rate of 0 makes one step a frame,
    // however long the frame is.
    const struct {
        float rate, frame;
        int steps[4];  // so far, after each frame
    } cases[] = {{60, 0.05f, {3, 6, 9, 12}},
                 {60, 1, {3, 6, 9, 12}},
                 {60, 1.0f / 120, {0, 1, 1, 2}},
                 {0, 5, {1, 2, 3, 4}}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.frame);
        constexpr float force = 1e-4f;
        // Without damping, unlike Init, because the sum below holds only if no speed is lost. Each
        // call also starts the hair anew, so every case counts from zero.
        springs->InitTrelvin(0, c.rate, 0, 0, 0, 0, 0, 0, 0, 0, 0, force, 0);
        for (const int steps : c.steps) {
            engine.Step(c.frame);
            // Each step adds the force to the speed and the speed to the place, so after n steps
            // the rise is force * (1 + 2 + ... + n). Three steps give 6 times the force.
            const float rise = force * float(steps * (steps + 1)) / 2;
            EXPECT_NEAR(hair[1]->Transform().Position().y, rise, force / 10) << steps;
        }
    }
}

TEST_F(Springs, HairIsLeftBehindKeepsItsLengthAndComesToRest) {
    Init(0, 60, 0.2f);
    springs->Transform().SetPosition({0, 0, 5});
    engine.Step();
    EXPECT_LT(Tip().z, 4.5f);
    for (size_t i = 1; i < hair.size(); ++i) {
        const Vector3 bone = hair[i]->Transform().Position() - hair[i - 1]->Transform().Position();
        EXPECT_NEAR(bone.Length(), 1, 1e-3f);
        ExpectNear(hair[i - 1]->Transform().Right(), bone, 1e-3f);  // it points to the next one
    }
    springs->Colliders.clear();
    engine.Steps(600);
    // Switching off puts the bones back in their rest pose, which has moved with the hero.
    springs->SetEnabled(false);
    ExpectNear(Tip(), {2, 0, 5});
}

TEST_F(Springs, TheRestPoseReturnsWhenItStopsSwinging) {
    const auto swing = [&] {
        engine.Steps(5);
        EXPECT_GT(Tip().y, 0.05f);
    };
    Init(0.01f);
    swing();
    // The component stays enabled; a weight of 0 alone must bring the rest pose back.
    springs->SetWeight(0);
    engine.Steps(3);
    ExpectNear(Tip(), {2, 0, 0});
    springs->SetWeight(1);
    swing();
    springs->SetEnabled(false);
    ExpectNear(Tip(), {2, 0, 0});
    springs->SetEnabled(true);
    swing();
    // Neither force nor stiffness acts after this, so nothing would pull bent hair straight. The
    // tip gets back only if the start is made from the rest pose and not from the bones as they
    // hang.
    Init(0);  // anew, while it swings
    engine.Steps(3);
    ExpectNear(Tip(), {2, 0, 0});
}

TEST_F(Springs, FarAwayNothingMoves) {
    auto watcher = engine::SceneObject::Create("watcher");
    springs->m_DistantDisable = true;
    springs->m_ReferenceObject = &watcher->Transform();
    Init(0.01f);
    engine.Steps(5);
    // The limit lies between this distance and the 19 used below.
    watcher->Transform().SetPosition({0, 0, 21});
    engine.Step();
    // Taken after the frame that crossed the limit, since that one may still move the bones.
    const Vector3 paused = Tip();
    engine.Steps(5);
    EXPECT_EQ(Tip(), paused);
    watcher->Transform().SetPosition({0, 0, 19});
    engine.Steps(2);
    EXPECT_NE(Tip(), paused);
}

TEST_F(Springs, ABoneWithTwoChildrenAndAMirroredOneKeepTheirRotation) {
    // With a second child there is no single bone for the first one to point to, so it isn't
    // turned.
    Child(hair[0], "bow");
    Init(0.01f);
    engine.Steps(5);
    EXPECT_EQ(hair[0]->Transform().LocalRotation(), engine::Quaternion());
    EXPECT_NE(hair[1]->Transform().LocalRotation(), engine::Quaternion());

    hero->Transform().SetLocalScale({-1, 1, 1});
    Init(0);
    engine.Steps(5);
    ExpectNear(Tip(), {-2, 0, 0});
    // The chain runs to the left in the mirrored hero, but the bone must not be turned half around
    // to follow it.
    ExpectNear(hair[1]->Transform().Right(), {1, 0, 0});
}

TEST_F(Springs, ValuesFollowTheirCurvesAlongTheChain) {
    // The curve rises evenly from 1 to 2. Over four particles that makes 0.5 * 1, 4/3, 5/3 and 2,
    // so the radii go from 0.5 to 1.
    springs->m_RadiusDistrib = engine::AnimationCurve({{0, 1, 1, 1}, {1, 2, 1, 1}});
    // The offset adds a particle behind the last bone, hence four of them for three bones.
    springs->m_EndOffset = {1, 0, 0};
    springs->InitTrelvin(1, 60, 5, 0, 0, 0, 0.5f, 0, 0, 0, 0, 0, 0);
    EXPECT_TRUE(springs->Chains().empty());  // a woman's hair has other names
    springs->InitTrelvin(0, 60, 5, 0, 0, 0, 0.5f, 0, 0, 0, 0, 0, 0);
    ASSERT_EQ(springs->Chains().size(), 1u);
    const auto& particles = springs->Chains()[0].particles;
    ASSERT_EQ(particles.size(), 4u);  // with the loose end
    for (size_t i = 0; i < 4; ++i) {
        EXPECT_NEAR(particles[i].m_Radius, 0.5f * (1 + float(i) / 3), 1e-4f);
        // The damping of 5 given above is cut to 1.
        EXPECT_EQ(particles[i].m_Damping, 1);
    }
    EXPECT_EQ(springs->Colliders.size(), 2u);  // the thighs, once
}

TEST_F(Springs, ALostBoneEndsTheSwinging) {
    Init(0.01f);
    engine.Steps(2);
    engine::DestroyImmediate(hair.back());
    // Tip must not read the destroyed bone; from here on it means the second one, which rests at
    // 1.
    hair.pop_back();
    engine.Steps(3);
    ExpectNear(Tip(), {1, 0, 0});
    EXPECT_FALSE(engine.Logged("[exception]"));
    engine::DestroyImmediate(springs);
    engine.Step();
    // The colliders that InitTrelvin put on the thighs go away with the component.
    EXPECT_FALSE(left->Get<TrelvinCollider>());
}

TEST_F(Springs, CollidersPushOutOrHoldInside) {
    using Direction = TrelvinCollider::Direction;
    using Bound = TrelvinCollider::Bound;
    auto thing = Child(hero, "thing");
    thing->Transform().SetPosition({10, 0, 0});
    thing->Transform().SetLocalScale({2, 2, 2});
    auto collider = thing->AddComponent<TrelvinCollider>();  // radius 1 in the world
    // The world radius of 1 and the particle's 0.5 make 1.5, the distance at which both bounds
    // place it. A height of 3 is 6 in the world; less a radius at each end, the axis reaches 2 to
    // each side, so beyond its end the limit is 2 + 1.5 = 3.5. A particle exactly on the axis has
    // no direction to be pushed in and stays.
    const struct {
        float height;
        Direction direction;
        Bound bound;
        Vector3 from, to;  // around the collider
    } cases[] = {
        {0.5f, Direction::X, Bound::Outside, {0, 0.5f, 0}, {0, 1.5f, 0}},  // too low for a capsule
        {0.5f, Direction::X, Bound::Outside, {0, 2, 0}, {0, 2, 0}},
        {0.5f, Direction::X, Bound::Outside, {}, {}},
        {0.5f, Direction::X, Bound::Inside, {0, 3, 0}, {0, 1.5f, 0}},
        {3, Direction::X, Bound::Outside, {1.5f, 0.5f, 0}, {1.5f, 1.5f, 0}},  // its axis: 2 to each side
        {3, Direction::X, Bound::Outside, {1.5f, 0, 0}, {1.5f, 0, 0}},
        {3, Direction::X, Bound::Outside, {3, 0, 0}, {3.5f, 0, 0}},
        {3, Direction::Y, Bound::Outside, {3, 0, 0}, {3, 0, 0}},
        {3, Direction::Z, Bound::Inside, {0, 0, -9}, {0, 0, -3.5f}},
        {3, Direction::Z, Bound::Inside, {0, 4, 1}, {0, 1.5f, 1}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        collider->m_Height = c.height;
        collider->m_Direction = c.direction;
        collider->m_Bound = c.bound;
        // The cases count from the collider's centre, while Collide works in world coordinates.
        Vector3 place = c.from + Vector3{10, 0, 0};
        collider->Collide(place, 0.5f);
        ExpectNear(place - Vector3{10, 0, 0}, c.to);
    }
}
