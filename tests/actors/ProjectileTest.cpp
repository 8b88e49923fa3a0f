// Flights, with real effects from the pool.
#include "actors/Projectile.h"

#include "actors/ActorAttachment.h"
#include "actors/RegisterTypes.h"
#include "assets/AssetWorld.h"

using engine::Ref;
using engine::SceneObject;
using engine::Vector3;
using QelEngine::WebGL::SceneObjects;

namespace {

// Flies projectiles from a launcher towards a target and checks them by what shows below the
// effect layer and by what the callbacks tell. The constructor publishes and holds the effect
// archive, then hands the layer to Projectile; tests launch with Play or Play2 and let time pass
// in frames. The callbacks append to one string, so it records their order as well as their
// number. Several tests compare the pool's counters at the end to see that effects went back, and
// others hand a pooled object to a next user while something still refers to it.
class Flights : public test::AssetWorld {
protected:
    Flights() {
        actors::RegisterTypes(world.engine.types);
        // One fades for three seconds after its start at least, the other lasts half a second.
        AddArchive("effects", {{"arrow", Effect("arrow", R"("looping":true,"duration":0,"fadeout":3)")},
                               {"hit", Effect("hit", R"("duration":0.25,"fadeout":0.25)")},
                               {"plain", R"({"name":"plain"})"}});
        Publish();
        Hold("effects");
        layer = SceneObject::Create("effects");
        // The string is static, and flights that end with the previous test's engine still write
        // to it, so their text has to go before a new flight starts.
        told.clear();
        Projectile::getEffectLayer = [] { return Projectile::Target(&layer->Transform()); };
        target->Transform().SetPosition({10, 0, 0});
    }
    ~Flights() override {
        // The hook is static too and reads layer when it is called, so it goes before layer is
        // emptied. Both happen here, while the engine of the base class still exists.
        Projectile::getEffectLayer = nullptr;
        layer = nullptr;
    }
    // The fields are pasted unquoted behind the component's type, so they must be the inside of a
    // JSON object, without braces or a comma at either end.
    static std::string Effect(const std::string& name, const std::string& fields) {
        return R"({"name":")" + name + R"(","components":[{"type":"Kestrel.EffectControl",)" + fields + "}]}";
    }

    template <class T>
    Ref<T> Launcher() {
        return SceneObject::Create("launcher")->AddComponent<T>();
    }
    // Only the pointer is kept, so the text must outlive the callback, as a literal does. The
    // blank at the end of each word keeps the entries apart.
    Callback Note(const char* what) {
        return Callback([what] { told += what; });
    }
    void Play(const Ref<Projectile>& projectile) {
        projectile->Play({2, 2, 2}, &target->Transform(), 7, Note("hit "), Note("complete "));
    }
    // An effect that was released stays as an inactive object, so it counts as not shown, just
    // like one that was never made.
    static Ref<SceneObject> Shown(const std::string& name) {
        const auto found = layer->FindChild(name + "(Clone)");
        return found && found->IsActive() ? found : nullptr;
    }

    static inline Ref<SceneObject> layer;
    Ref<SceneObject> target = SceneObject::Create("target");
    static inline std::string told;  // an engine that ends still tells what it ends
};

TEST_F(Flights, AnArrowFollowsItsTargetHitsAndFades) {
    const auto launcher = Launcher<ProjectileMulitiply>();
    auto& arrow = launcher->projectileObjects.emplace_back();
    // The archive and the effect are published in small letters, so finding them here needs a
    // lookup that ignores case.
    arrow.effectAssetID = {"Effects", "Arrow"};
    arrow.hitEffectAssetID = {"effects", "hit"};
    arrow.delay = 0.15f;
    Play(launcher);
    Frame(0.1f);
    // The frame of 0.1 s is shorter than the delay of 0.15 s, so nothing has been made or is
    // waiting to be made. The launcher and the target don't count, since they didn't come from the
    // pool.
    EXPECT_EQ(SceneObjects::GetCounts().waitCreatCount + SceneObjects::GetCounts().goCount, 0);
    ASSERT_TRUE(Soon([] { return bool(Shown("arrow")); }));
    Frame(0.1f);
    // 10 a second, on a way that stands 1 up and 1 aside.
    const Vector3 before = Shown("arrow")->Transform().Position();
    Frame(0.1f);
    const Vector3 there = Shown("arrow")->Transform().Position();
    EXPECT_NEAR(there.x - before.x, 1, 0.01f);
    EXPECT_NEAR(there.y, 1, 0.01f);
    // The arrow may swerve to either side, so only the distance is compared.
    EXPECT_NEAR(std::fabs(there.z), 1, 0.01f);
    EXPECT_EQ(Shown("arrow")->Transform().LocalScale(), (Vector3{2, 2, 2}));

    int asked = 0;
    launcher->Play2({}, {-9, 0, 0}, nullptr, 0, {}, [&] { ++asked; });
    EXPECT_EQ(asked, 1);  // at once, without harm to the first
    // Moved in mid-flight: the hit effect must later stand at (9, 3, 0) and not at (10, 0, 0),
    // where the target was at the launch.
    target->Transform().SetPosition({9, 3, 0});
    Frames(2, 0.1f);
    EXPECT_EQ(told, "");
    ASSERT_TRUE(Soon([] { return !told.empty(); }, 60));
    EXPECT_EQ(told, "hit complete ");
    ASSERT_TRUE(Soon([] { return bool(Shown("hit")); }));
    EXPECT_EQ(Shown("hit")->Transform().Position(), (Vector3{9, 3, 0}));
    EXPECT_EQ(Shown("hit")->layer, 7);
    // 40 frames of 0.1 s are 4 s, enough for the arrow's fade of 3 s and the hit's half second.
    Frames(40, 0.1f);
    EXPECT_FALSE(Shown("hit"));
    EXPECT_FALSE(Shown("arrow"));
    // Equal counts mean that each object the pool has made is back in it.
    EXPECT_EQ(SceneObjects::GetCounts().goCount, SceneObjects::GetCounts().goCountInPool);
    EXPECT_EQ(told, "hit complete ");
}

TEST_F(Flights, EffectsThatComeTooLateAreNotLeftBehind) {
    const auto launcher = Launcher<ProjectileMulitiply>();
    launcher->projectileObjects.resize(2);
    launcher->projectileObjects[0].effectAssetID = {"effects", "arrow"};
    // It has no EffectControl, so it must get back to the pool without a fade to wait for.
    launcher->projectileObjects[1].effectAssetID = {"effects", "plain"};
    // So near that the first frame reaches it: at 10 a second the arrow covers 1 in 0.1 s. The
    // flight is over before its effects are loaded, and they arrive with nothing to join.
    target->Transform().SetPosition({0.1f, 0, 0});
    Play(launcher);
    Frame(0.1f);
    // Two projectiles flew, but each callback is told once for the whole launch.
    EXPECT_EQ(told, "hit complete ");
    target->Transform().SetPosition({50, 0, 0});
    Play(launcher);
    ASSERT_TRUE(Soon([] { return bool(Shown("arrow")); }));
    engine::Destroy(&launcher->Owner());  // in mid-flight
    Frames(40, 0.1f);
    EXPECT_EQ(SceneObjects::GetCounts().goCount, SceneObjects::GetCounts().goCountInPool);
}

TEST_F(Flights, AnOrbFliesItselfAndMayFlyOnFromItsHit) {
    const auto orb = Launcher<ProjectileSingle>();
    orb->Play({1, 1, 1}, nullptr, 0, {}, {});  // to the origin, where it is, with nobody to tell
    Frame(0.1f);
    // Set only now, so the first flight leaves no hit effect and the one found below belongs to
    // the next hit.
    orb->hitEffectAsset = {"effects", "hit"};
    orb->Play2(
        {1, 1, 1}, {5, 0, 0}, nullptr, 0,
        [&] {
            told += "hit ";
            // Launches the orb again from inside its own hit callback. The first flight must still
            // tell its completion, and the new one must not lose its target or callbacks to that.
            orb->Play2({1, 1, 1}, {5, 100, 0}, nullptr, 0, Note("hit again "), Note("end "));
        },
        Note("complete "));
    Frames(5, 0.1f);  // 6, 7, 8, 9, 10 a second
    // 0.6 + 0.7 + 0.8 + 0.9 + 1.0 = 4, which leaves 1 for the next frame to cover.
    EXPECT_NEAR(orb->Transform().Position().x, 4, 0.01f);
    Frame(0.1f);
    EXPECT_EQ(told, "hit complete ");
    Frames(3, 0.1f);
    EXPECT_GT(orb->Transform().Position().y, 1);
    ASSERT_TRUE(Shown("hit"));
    // The effect stays where the first hit was, though the orb has flown on upwards.
    EXPECT_EQ(Shown("hit")->Transform().Position(), (Vector3{5, 0, 0}));
    Frames(60, 0.1f);
    EXPECT_EQ(told, "hit complete hit again end ");
}

// Effects serve as what is pooled.
TEST_F(Flights, TakeNoNoticeOfTheNextUserOfATargetOrAnOrb) {
    auto create = [] { return SceneObjects::TryGetOrCreate("effects", "plain", true, &layer->Transform()); };
    layer->Transform().SetPosition({0, 50, 0});
    const auto prey = create();
    prey->Transform().SetPosition({5, 0, 0});
    const auto orb = Launcher<ProjectileSingle>();
    orb->Play({1, 1, 1}, &prey->Transform(), 0, {}, Note("complete "));
    SceneObjects::ReleaseInObj(prey);
    // The pool hands out the same object, so the orb's target still exists but belongs to somebody
    // else. A check for null couldn't tell the difference.
    EXPECT_EQ(create(), prey);
    Frames(10, 0.1f);
    EXPECT_EQ(told, "complete ");
    // The orb ends where the prey was when it was released.
    EXPECT_EQ(orb->Transform().Position(), (Vector3{5, 0, 0}));

    const auto pooled = prey->AddComponent<ProjectileSingle>();
    // The goal is far enough that the orb is still under way when its own object is released. A
    // flight that went on would drag the next user along.
    pooled->Play2({1, 1, 1}, {500, 0, 0}, nullptr, 0, {}, Note("never "));
    SceneObjects::ReleaseInObj(prey);
    EXPECT_EQ(create(), prey);
    const Vector3 place = prey->Transform().Position();
    Frames(60, 0.1f);
    EXPECT_EQ(prey->Transform().Position(), place);
    EXPECT_EQ(told, "complete ");
}

TEST_F(Flights, RidersDontFollowTheNextUserOfTheirHorse) {
    auto create = [] { return SceneObjects::TryGetOrCreate("effects", "plain", true); };
    const auto horse = create(), rider = create();
    const auto seat = rider->AddComponent<ActorAttachment>();
    auto ride = [&](Vector3 to) {
        horse->Transform().SetPosition(to);
        // The rider takes its new place during a frame, so its position is read only after one.
        Frame();
        return rider->Transform().Position();
    };
    seat->AddMount(horse);
    EXPECT_EQ(ride({3, 0, 0}), (Vector3{3, 0, 0}));
    SceneObjects::ReleaseInObj(horse);
    EXPECT_EQ(create(), horse);
    EXPECT_EQ(ride({4, 0, 0}), (Vector3{3, 0, 0}));
    EXPECT_FALSE(seat->HasMount());
    // The mount is already forgotten here, but the rider must still be put back to its own place.
    seat->RemoveMount();
    EXPECT_EQ(rider->Transform().Position(), Vector3());

    // Now the other way round: the rider is released while it is mounted, and its next user must
    // stay at the origin.
    seat->AddMount(horse);
    SceneObjects::ReleaseInObj(rider);
    EXPECT_EQ(create(), rider);
    EXPECT_EQ(ride({5, 0, 0}), Vector3());
}

TEST_F(Flights, OneIsOverWhenItsLauncherGoesBackToThePool) {
    const auto launcher = Launcher<ProjectileMulitiply>();
    launcher->projectileObjects.emplace_back().effectAssetID = {"effects", "arrow"};
    // 100 s away at 10 a second, so what is told below can only come from switching the launcher
    // off.
    target->Transform().SetPosition({1000, 0, 0});
    Play(launcher);
    ASSERT_TRUE(Soon([] { return bool(Shown("arrow")); }));
    launcher->Owner().SetActive(false);
    // Told within SetActive, as no frame has passed. A ProjectileSingle that is released tells
    // nothing, as the test with the pooled orb shows.
    EXPECT_EQ(told, "hit complete ");
    Frames(40, 0.1f);
    EXPECT_FALSE(Shown("arrow"));

    launcher->Owner().SetActive(true);
    Play(launcher);
    EXPECT_TRUE(Soon([] { return bool(Shown("arrow")); }));
    // The ended flight doesn't tell again, and the new one is still far from its target.
    EXPECT_EQ(told, "hit complete ");
}

}  // namespace
