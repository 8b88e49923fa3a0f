/*
 * Hangs effects on a sword through SceneObjectAttach and looks at the object's children to see
 * what is there. ChangeAsset turns names into string ids and notes the name of the object that
 * each callback brings, or "nothing". Shown lets 20 frames pass before it reads the children, so
 * requests have time to settle. The tests go through replacement, the switches that take an effect
 * away, delayed requests, a failed download and a callback that makes a new request.
 */
#include "scene/SceneObjectAttach.h"

#include <nlohmann/json.hpp>

#include "assets/AssetWorld.h"
#include "core/SystemInfos.h"
#include "delivery/StringPool.h"
#include "engine/AuthoredData.h"
#include "render/RegisterTypes.h"
#include "scene/RegisterTypes.h"

using Game::SceneObjectAttach;
using namespace QelEngine::WebGL;

namespace {

class Attachments : public test::AssetWorld {
protected:
    Attachments() {
        render::RegisterTypes(world.engine.types);
        scene::RegisterTypes(world.engine.types);
        // A static that outlives the fixture, so the destructor has to set it back for the tests
        // that follow.
        QelEngine::SystemInfos::s_isAssetBundle = true;
        AddArchive("effects", {{"glow.prefab", R"({"name":"glow"})"}, {"aura.prefab", R"({"name":"aura"})"}});
        AddArchive("auras", {{"red.prefab", R"({"name":"red"})"}});
        Publish();
        // Keeps "effects" loaded for the whole test. "auras" isn't held, so its download can be
        // made to fail.
        Hold("effects");
        attach = sword->AddComponent<SceneObjectAttach>();
    }
    ~Attachments() override { QelEngine::SystemInfos::s_isAssetBundle = false; }

    void ChangeAsset(const std::string& bundle, const std::string& asset) {
        attach->ChangeAsset(
            StringPool::LuaStringToId(bundle), StringPool::LuaStringToId(asset),
            Callback_int_SceneObject([this](int32_t id, const engine::Ref<engine::SceneObject>& go) {
                // A positive id and an object come together, or neither does.
                EXPECT_EQ(id > 0, bool(go));
                answers.push_back(go ? go->Name() : "nothing");
            }));
    }
    // What hangs on the object once all has come to rest.
    std::string Shown() {
        Frames(20);
        std::string names;
        // The names are strung together, so a leftover instance would show up as
        // "glow(Clone)aura(Clone)".
        for (const engine::SceneObject* child : sword->Children()) names += child->Name();
        return names;
    }

    engine::Ref<engine::SceneObject> sword = engine::SceneObject::Create("sword");
    engine::Ref<SceneObjectAttach> attach;
    std::vector<std::string> answers;
};

TEST_F(Attachments, HaveOneInstanceWhileTheyAreEnabled) {
    ChangeAsset("Effects", "Glow");
    EXPECT_EQ(Shown(), "glow(Clone)");
    EXPECT_TRUE(attach->AttachIsLoaded());
    ChangeAsset("Effects", "Glow");  // it is that already
    ChangeAsset("effects", "aura.prefab");
    // False at once, before a frame has passed: the glow no longer counts once the aura is asked
    // for.
    EXPECT_FALSE(attach->AttachIsLoaded());
    EXPECT_EQ(Shown(), "aura(Clone)");
    ChangeAsset("effects", "missing");
    EXPECT_EQ(Shown(), "");
    ChangeAsset("nowhere", "glow");
    // Five requests but four answers, as asking for the asset already shown doesn't call back. No
    // frame has passed since the request to "nowhere", so that one was answered within the call.
    EXPECT_THAT(answers, testing::ElementsAre("glow(Clone)", "aura(Clone)", "nothing", "nothing"));

    ChangeAsset("effects", "glow");
    EXPECT_EQ(Shown(), "glow(Clone)");
    attach->SetEnabled(false);
    EXPECT_EQ(Shown(), "");
    // Lifting this switch doesn't bring the effect back while the component is disabled; enabling
    // it does.
    attach->SetIsDisableEffect(false);
    EXPECT_EQ(Shown(), "");
    attach->SetEnabled(true);
    EXPECT_EQ(Shown(), "glow(Clone)");
    ChangeAsset("effects", "");
    EXPECT_EQ(Shown(), "");
}

TEST_F(Attachments, AreSwitchedOffByTheirOwners) {
    ChangeAsset("effects", "glow");
    struct Case {
        const char* what;
        std::function<void()> act;
        const char* shown;
    };
    // The rows build on each other. Two switches are on after the second row, so the third, which
    // lifts one, still shows nothing. Disabling and enabling brings the effect back although
    // rendering was never switched on again.
    for (const auto& [what, act, shown] : std::vector<Case>{
             {"optimised away", [&] { attach->SetIsSceneOptimize(true, 2); }, ""},
             {"hidden, too", [&] { attach->SetIsForceRenderingOff(true); }, ""},
             {"only hidden", [&] { attach->SetIsSceneOptimize(false, -1); }, ""},
             {"shown", [&] { attach->SetIsForceRenderingOff(false); }, "glow(Clone)"},
             {"hidden again", [&] { attach->SetIsForceRenderingOff(true); }, ""},
             {"enabled anew", [&] { attach->SetEnabled(false), attach->SetEnabled(true); }, "glow(Clone)"},
             {"with its object", [&] { sword->SetActive(false); }, ""}}) {
        act();
        EXPECT_EQ(Shown(), shown) << what;
    }
}

TEST_F(Attachments, ARebuildVoidsTheRequestThatStillWaits) {
    const auto shield = engine::ReadTree(nlohmann::json::parse(R"({"name":"shield","components":[
        {"type":"Game.SceneObjectAttach","delayTime":1,"bundleName":"effects","assetName":"glow"}]})"),
                                         engine::ResolvePackaged, false);
    const auto slow = shield->Get<SceneObjectAttach>();
    // Asks for the aura while the authored glow still waits for its delay of 1 second.
    slow->ChangeAsset(StringPool::LuaStringToId("effects"), StringPool::LuaStringToId("aura"), {});
    Frames(20);
    ASSERT_TRUE(slow->AttachIsLoaded());
    // These 2 seconds go past that delay. Had the old request survived, it would replace the aura
    // and the attachment would for a while not be loaded.
    for (int i = 0; i < 20; ++i) {
        Frame(0.1f);
        EXPECT_TRUE(slow->AttachIsLoaded()) << i;
    }
    // Switching off and on builds the effect anew, and now the delay counts: nothing is loaded
    // after the 20 frames, but it is after 2 more seconds.
    slow->SetIsDisableEffect(true);
    slow->SetIsDisableEffect(false);
    Frames(20);
    EXPECT_FALSE(slow->AttachIsLoaded());
    for (int i = 0; i < 20; ++i) Frame(0.1f);
    EXPECT_TRUE(slow->AttachIsLoaded());
}

TEST_F(Attachments, MissedInAnOutageComeLater) {
    Replace("auras", {.status = 500});
    ChangeAsset("auras", "red");
    const auto pass = [&](float seconds) {
        for (float passed = 0; passed < seconds; passed += 0.05f) Frame(0.05f);
    };
    // Goes on until the failure is answered, for at most 300 seconds of game time.
    for (int i = 0; i < 300 && answers.empty(); ++i) pass(1);
    const content::Bytes& bytes = files[FileOf("auras")];
    Replace("auras", {.body = {bytes.begin(), bytes.end()}});
    // The mended archive isn't tried at once. After 50 seconds there is still nothing, and 15 more
    // bring the effect.
    pass(50);
    EXPECT_EQ(Shown(), "");
    pass(15);
    EXPECT_EQ(Shown(), "red(Clone)");
    // The late arrival calls nobody: the callback was used up by the failure.
    EXPECT_THAT(answers, testing::ElementsAre("nothing"));
}

TEST_F(Attachments, CallbackMayAskForAnother) {
    attach->ChangeAsset(StringPool::LuaStringToId("effects"), StringPool::LuaStringToId("glow"),
                        Callback_int_SceneObject([this](int32_t, const auto&) {
                            ChangeAsset("effects", "aura");
                            // The inner request has taken over already, so the glow just delivered
                            // must not be marked as loaded when the callback returns.
                            EXPECT_FALSE(attach->AttachIsLoaded());
                        }));
    EXPECT_EQ(Shown(), "aura(Clone)");
    EXPECT_TRUE(attach->AttachIsLoaded());
}

}  // namespace
