// A game with all kinds of screens under a player who taps, drags and closes whatever he can, while its
// scripts, texts and pictures never rest, some of which never arrive, over many restarts. A short run by
// default; a long one, or another, with SOAK_FRAMES and SOAK_SEED in the environment.
#include <gtest/gtest.h>

#include <iostream>
#include <random>

#include "assets/MaterialDatas.h"
#include "assets/SceneObjects.h"
#include "base/Files.h"
#include "core/RunNumber.h"
#include "engine/Camera.h"
#include "engine/Input.h"
#include "root/GameRoot.h"
#include "root/LuaBinder.h"
#include "script/Binding.h"
#include "support/HttpServer.h"
#include "support/SampleClient.h"
#include "support/Soak.h"
#include "ui/controls/Selectable.h"
#include "ui/graphics/QelGraphic.h"
#include "widgets/emoji/EmojiText.h"
#include "widgets/events/UIDrag.h"
#include "widgets/images/LoadRawImageURL.h"

using engine::Ref;
using engine::SceneObject;
using engine::TouchPhase;
using engine::Vector2;
using QelEngine::WebGL::SceneObjects;

namespace {

// Read by the constructor with a path relative to the working directory, so the test has to start
// where this path leads to the file.
constexpr const char* Picture = "sample/content/archives/images/shield/shield.png";

// What the scripts see of the run.
namespace player {
// One generator serves the player and the scripts alike. A run therefore depends on the seed and
// on the order of all draws: one more call of Any(), here or in a script, changes everything after
// it.
std::mt19937 random;
// False while the client starts and while LetGo() waits for it to come to rest. The scripts ask
// for it through IsActing().
bool isActing = true;

// From 0 to count - 1. A count of 0 or less is taken as 1 and gives 0, so there is no division by
// zero, but it still draws a number. !Any(4) is true one time in four.
int Any(int count) { return int(random() % uint32_t(std::max(count, 1))); }
bool IsActing() { return isActing; }
void Bind(script::ClassTree& tree) { tree.Library("Player").Fn<&Any>("Any").Fn<&IsActing>("IsActing"); }
}  // namespace player

using player::Any;

// Owns the client and a picture server and leads the client through one life after another: start,
// count, play, let go, count, restart. The first count at each of the two stations sets the limit
// for the later ones. Faults in the client's log fail the test at the frame where they appear.
class UISoak {
public:
    UISoak() {
        // Has to be in the list before Play() takes the first steps, in which the scripts start.
        LuaBinder::hostLibraries.push_back(player::Bind);
        // /late stops after the first 10 until pictures.Release(). /missing, which ChangePicture()
        // asks for as well, has no entry here.
        pictures.On("/good", {.body = base::ReadFile(Picture).value()});
        pictures.On("/bad", {.body = "no picture"});
        pictures.On("/late", {.body = base::ReadFile(Picture).value(), .withholdAfter = 10});
        // Reads memoryMb at each call, so LetGo() changes what the client sees by a plain
        // assignment. The shift turns MiB into bytes: 1100 becomes 1,153,433,600.
        client.engine.device.reservedMemory = [this] { return memoryMb << 20; };
        Play();
    }

    // The frames of Play() and LetGo() don't count here. Nor does a life end early when the count
    // runs out: with 100 frames left and a life of 600, all 600 are played and frames ends at
    // -500. The first failure ends both loops.
    void Run(int frames) {
        while (frames > 0 && !testing::Test::HasFailure()) {
            for (int left = 300 + Any(500); left && !testing::Test::HasFailure(); --left, --frames) {
                if (!Any(4)) Act();
                MoveFingers();
                Step();
                // Play() also takes over the new run number; without it this would be true again
                // in the next frame.
                if (RunNumber::Current() != run) Play();  // a script has restarted
            }
            // A life has at least 300 frames, so this leaves out one whose scripts have restarted
            // shortly before its end, or which a failure has cut short. So brief a visit would
            // make a poor measure for the later ones.
            if (frame - lastStart > 200) LetGo();
            GameRoot::Instance->Restart();
            Play();
        }
    }

private:
    // ---- time and restarts ----

    void Step(float seconds = 1.0f / 30) {
        client.Step(seconds);
        ++frame;
        // Read after each step, so that a fault is reported with the frame it came from, and
        // cleared below, so that it is reported once.
        for (const std::string& line : client.log)
            if (IsFault(line)) ADD_FAILURE() << "frame " << frame << ": " << line;
        client.log.clear();
    }
    // The client also writes its platform as an error.
    static bool IsFault(const std::string& line) {
        // A picture that fails to load is expected here, since ChangePicture() asks for some that
        // can't be shown.
        return (line.starts_with("[exception]") || line.starts_with("[error]")) &&
               line.find("Load image from url failed") == line.npos && line.find("platform=") == line.npos;
    }
    // Until the next run has started.
    void Play() {
        client.engine.input->touches.clear();
        player::isActing = false;
        run = RunNumber::Current();
        // Compares with the root of the previous run, not with the present one: when a script has
        // restarted, the new GameRoot may stand already, and waiting for yet another would take
        // forever. On the first call the previous one is empty, so any root will do.
        const auto isPlaying = [last = std::exchange(root, GameRoot::Instance)] {
            return GameRoot::Instance && GameRoot::Instance != last && GameRoot::Instance->HasStarted();
        };
        // At most 1000 steps, some 33 seconds of the game's time. The assertion leaves just this
        // method; Run() notices the failure through HasFailure().
        for (int i = 0; i < 1000 && !isPlaying(); ++i) Step();
        ASSERT_TRUE(isPlaying()) << "the client didn't come back, frame " << frame;
        root = GameRoot::Instance;
        // The same distance from each start, so that the counts can be compared.
        for (int i = 0; i < 10; ++i) Step();
        ExpectNoMoreThan(atFirstStart);
        lastStart = frame;
        player::isActing = true;
    }

    // ---- what a player does, and what happens to him ----

    // The first finger taps, the others drag.
    void MoveFingers() {
        auto& touches = client.engine.input->touches;
        // A touch that has ended stays in the list for one frame, in which the client can see its
        // last phase, and goes here.
        std::erase_if(touches, [](const auto& touch) { return touch.phase >= TouchPhase::Ended; });
        for (engine::Touch& touch : touches) {
            // Finger 0 ends in the frame after it began. The others go on for 8 frames on average;
            // three in four of the ends are regular ones, the rest are canceled.
            const bool ends = touch.fingerId == 0 || !Any(8);
            touch.phase = !ends ? TouchPhase::Moved : Any(4) ? TouchPhase::Ended : TouchPhase::Canceled;
            if (ends || !Any(3)) continue;
            // Half of the moves go up to 50 pixels along each axis and may leave the screen; the
            // others leap to a new place. One move in three, skipped above, stays where it was.
            touch.position =
                Any(2) ? touch.position + Vector2{float(Any(101) - 50), float(Any(101) - 50)} : AnyPlace();
        }
        // Any(4) - 1 gives -1, 0, 1 or 2, so finger 0 comes twice as often as 1 or 2. With no
        // touch down a new one begins at once, otherwise one time in ten, and not with a finger
        // that is down already.
        const int32_t finger = std::max(Any(4) - 1, 0);
        if (!touches.empty() &&
            (Any(10) || std::ranges::find(touches, finger, &engine::Touch::fingerId) != touches.end()))
            return;
        touches.push_back({.fingerId = finger, .position = AnyPlace(), .phase = TouchPhase::Began});
    }
    // On the screen, most often where something stands.
    Vector2 AnyPlace() {
        const engine::Device& device = client.engine.device;
        const auto camera = client.engine.Find("GameRoot/UICamera")->Get<engine::Camera>();
        Ref<engine::Component> part;
        // Half of the draws go to graphics of any kind, the rest to the parts that answer a finger
        // in their own ways. Inactive parts are left out, since they can't be hit.
        switch (Any(6)) {
            case 0:
                part = AnyPart<EmojiTextSpace::EmojiText>(false);
                break;
            case 1:
                part = AnyPart<UIDrag>(false);
                break;
            case 2:
                part = AnyPart<Selectable>(false);
                break;
            default:
                part = AnyPart<Graphic>(false);
        }
        if (!part || !Any(5)) return {float(Any(device.screenWidth)), float(Any(device.screenHeight))};
        const engine::Vector3 place = camera->WorldToScreenPoint(part->Transform().Position());
        return {place.x, place.y};
    }

    void Act() {
        // What stands here twice is twice as likely. Run() acts in one frame of four, so
        // Destroy(), which itself goes ahead one time in four, strikes at most once in 4 * 6 * 4 =
        // 96 frames on average.
        static constexpr void (UISoak::*Actions[])() = {&UISoak::ChangePicture, &UISoak::ChangePicture,
                                                        &UISoak::Switch,        &UISoak::Switch,
                                                        &UISoak::Destroy,       &UISoak::Resize};
        (this->*Actions[Any(int(std::size(Actions)))])();
    }
    Ref<SceneObject> Layer() const { return client.engine.Find("GameRoot/UILayer"); }
    // Each part below the layer is equally likely; the result is empty when there is none.
    template <class T>
    Ref<T> AnyPart(bool includeInactive = true) {
        const auto all = Layer()->GetInChildren<T>(includeInactive);
        return all.empty() ? Ref<T>() : all[size_t(Any(int(all.size())))];
    }
    void ChangePicture() {
        static constexpr const char* Paths[] = {"/good", "/bad", "/late", "/missing"};
        // One time in five, the answers withheld so far arrive now, perhaps after their image has
        // been given another address or destroyed.
        if (!Any(5)) pictures.Release();
        if (const auto picture = AnyPart<Kestrel::LoadRawImageURL>())
            picture->SetURL(Any(5) ? pictures.Url(Paths[Any(int(std::size(Paths)))]) : "");
    }
    // Never what other screens hang in.
    Ref<SceneObject> AnyObject() {
        // Gives up instead of drawing again when it hits the layer or one of its direct children,
        // so callers have to expect null.
        const auto part = AnyPart<engine::RectTransform>();
        return part && part->Owner().Parent() != Layer().Get() && &part->Owner() != Layer().Get()
                   ? &part->Owner()
                   : nullptr;
    }
    // What the client hides itself may be a template: it stays so.
    void Switch() {
        if (const auto object = AnyObject(); object && object->IsActive() && Any(2)) {
            object->SetActive(false);
            hidden.push_back(object);
        } else if (!hidden.empty()) {
            // The order of the list doesn't matter, so the chosen one is swapped to the end and
            // popped. It may be gone by now, since the list is kept over restarts; then it is just
            // dropped.
            std::swap(hidden[size_t(Any(int(hidden.size())))], hidden.back());
            if (hidden.back()) hidden.back()->SetActive(true);
            hidden.pop_back();
        }
    }
    void Destroy() {
        // Inactive objects are spared for the same reason as in Switch(): they may be templates.
        if (const auto object = AnyObject(); object && object->IsActive() && !Any(4)) engine::Destroy(object);
    }
    void Resize() {
        // 800 to 1799 by 400 to 1399, so the screen may also stand upright.
        client.engine.device.screenWidth = 800 + Any(1000);
        client.engine.device.screenHeight = 400 + Any(1000);
    }

    // ---- what must be left ----

    void LetGo() {
        // First everything the test itself holds on to is let go: fingers, withheld pictures, the
        // scripts' activity. What then remains is the client's own.
        client.engine.input->touches.clear();
        pictures.Release();
        player::isActing = false;
        memoryMb = 1100;  // so much that nothing is kept for later
        // 50 * 0.1 + 150 * 5 = 755 seconds of the game's time, so that delays and timers of up to
        // some twelve minutes run out.
        for (int i = 0; i < 200; ++i) Step(i < 50 ? 0.1f : 5);
        memoryMb = 0;
        ExpectNoMoreThan(afterFirstVisit);
        // The test's own records would otherwise grow from life to life and show in the heap size
        // printed below.
        pictures.ForgetCalls();
        client.fetched.Take();
        client.sent.Take();
        std::cout << "frame " << frame << ": " << test::HeapInUse() / 1024 << " KiB\n";
    }
    using Census = std::map<std::string, int>;
    Census Count() const {
        Census census;
        for (const engine::Asset* asset : client.engine.Assets())
            ++census[std::string(asset->Type().fullName)];
        // Pooled materials wait for reuse and are no leak.
        census["Engine.Material"] -= QelEngine::WebGL::MaterialDatas::GetCounts().poolMaterialCount;
        for (const auto& object : client.engine.Roots())
            for (const auto& part : object->GetInChildren<engine::Transform>(true))
                if (!part->Get<QelGraphic>())  // idle ones wait for the next graphic
                    ++census["scene object " + part->Owner().Name()];
        return census;
    }
    // What is counted first sets the measure.
    void ExpectNoMoreThan(Census& measure) {
        // Unused assets go first and get a step to do so, else they would be counted.
        client.engine.UnloadUnusedAssets();
        Step();
        const Census now = Count();
        if (measure.empty()) measure = now;
        // A type that is missing from the measure gets the limit 0 here, so a kind that first
        // turns up in a later life fails. A lower count passes and leaves the limit as it is.
        for (const auto& [type, count] : now) EXPECT_LE(count, measure[type]) << type << ", frame " << frame;
    }

    // Declared before the client and therefore destroyed after it: the client may still have
    // requests open when it goes.
    test::HttpServer pictures;
    test::SampleClient client{nlohmann::json::object(), "tests/widgets/soak"};
    Ref<GameRoot> root;
    int run = 0, frame = 0, lastStart = 0;
    int64_t memoryMb = 0;
    std::vector<Ref<SceneObject>> hidden;
    Census atFirstStart, afterFirstVisit;
};

TEST(UISoak, LeavesNothingBehind) {
    const int seed = test::FromEnvironment("SOAK_SEED", 1);
    std::cout << "SOAK_SEED=" << seed << "\n";
    // Seeded before UISoak is made, since its constructor already runs scripts that may draw
    // numbers. The seed is printed first, so that a failed run can be repeated.
    player::random.seed(uint32_t(seed));
    UISoak().Run(test::FromEnvironment("SOAK_FRAMES", 1500));
}

}  // namespace
