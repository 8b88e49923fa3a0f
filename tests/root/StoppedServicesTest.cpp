// Between a restart and the next start nothing runs any more, yet old scripts and late callbacks still call.
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <lua.hpp>

#include "assets/FontAttach.h"
#include "assets/MaterialDatas.h"
#include "assets/MaterialMgr.h"
#include "assets/MaterialPools.h"
#include "assets/RendererVisibles.h"
#include "assets/Renderers.h"
#include "assets/SceneObjects.h"
#include "assets/ShaderWarmup.h"
#include "assets/SpriteAtlasPools.h"
#include "assets/TextWarmup.h"
#include "assets/TypedPools.h"
#include "assets/UILods.h"
#include "assets/UIMinLods.h"
#include "assets/WebGLPreLoad.h"
#include "assets/WebGLStealLoad.h"
#include "delivery/WebGLBundleCache.h"
#include "delivery/WebGLDiskCache.h"
#include "delivery/WebGLJSGC.h"
#include "delivery/WebGLLoadCache.h"
#include "delivery/WebGLLoadUtility.h"
#include "delivery/WebGLLzmaBundles.h"
#include "delivery/WebGLMemory.h"
#include "delivery/WebGLStealDownload.h"
#include "delivery/WebGLUpdateUrl.h"
#include "root/ServiceOrder.h"
#include "script/LuaState.h"
#include "support/TestClient.h"

using namespace QelEngine::WebGL;

namespace {

// Brings a game up, stops its services with a restart and runs calls against them before another
// frame passes. Errors() returns what was logged meanwhile, and each test expects that list to be
// empty. The destructor then lets the game start once more, so a call that seemed harmless but
// spoilt the next run still fails its test.
struct StoppedServices : testing::Test {
    // What was logged as an error while `calls` ran against the stopped services of a started game.
    std::vector<std::string> Errors(const std::function<void()>& calls) {
        // The services have to have run before they are stopped; otherwise the calls would meet
        // services that never started, which is another state.
        client.StepUntilPlaying();
        client.Steps(3);
        // No step may come between this and calls(), because the next frames carry the restart on.
        GameRoot::Instance->Restart();
        // Drops what the start and the stop logged, so the result holds just what the calls
        // caused.
        client.log.clear();
        calls();
        std::vector<std::string> errors;
        // Other lines, such as plain messages, are allowed. The errors are returned as text, so
        // that a failing matcher prints them.
        for (const std::string& line : client.log)
            if (line.starts_with("[error]") || line.starts_with("[exception]")) errors.push_back(line);
        return errors;
    }
    // Runs after the body of each test, while `client` still exists, as members are destroyed
    // after this body. The log hasn't been cleared since Errors() did so, so this also covers
    // exceptions from the calls themselves. ASSERT_ macros can't be used in a destructor, hence
    // EXPECT_.
    ~StoppedServices() override {
        client.StepUntilPlaying();
        client.Steps(3);
        EXPECT_FALSE(client.Logged("[exception]"));
    }

    // The script defines nothing but an empty GameUpdate(), so it adds no calls of its own to
    // those under test.
    test::TestClient client{"function GameUpdate() end"};
};

TEST_F(StoppedServices, TheirStepsDoNothing) {
    EXPECT_THAT(
        Errors([] {
            // Runs the steps the way a frame does, through the lists of ServiceOrder; the loop
            // after it calls single functions directly, whether or not they are in those lists.
            for (auto order :
                 {ServiceOrder::frame, ServiceOrder::passes, ServiceOrder::frameEnd, ServiceOrder::stop})
                ServiceOrder::Run(order);
            // The braced list needs one common type, so a function can join it only if its
            // signature is the same as that of the others.
            for (auto update : {&WebGLLoadUtility::Update, &WebGLLoadCache::Update,
                                &WebGLStealDownload::Update, &WebGLStealLoad::Update, &MaterialDatas::Update,
                                &WebGLLoadUtility::Clear, &WebGLLoadCache::Clear, &WebGLStealDownload::Clear,
                                &WebGLStealLoad::Clear, &ShaderWarmup::Clear, &TextWarmup::Clear})
                update();
        }),
        testing::IsEmpty());
}

TEST_F(StoppedServices, TheirFunctionsAreHarmless) {
    // Left null on purpose: the functions below have to cope with missing objects as well as with
    // stopped services.
    const engine::Ref<engine::Renderer> renderer;
    const engine::Ref<engine::Object> object;
    // Takes arguments of whatever number and type, so it fits differing callbacks. Being called at
    // all is the failure: a stopped service must not answer.
    auto fail = [](const auto&...) { ADD_FAILURE() << "answered"; };
    struct Call {
        const char* service;
        std::function<void()> run;
    };
    // Building the table runs nothing. The lambdas are called inside Errors(), after the services
    // have stopped, and may refer to the locals above because these live until the test ends.
    const Call calls[] = {
        {"WebGLLoadUtility",
         [&] {
             WebGLLoadUtility::DownloadAssetBundle("a", fail, LoadPriority::High, LoadRequester::Unknown);
             WebGLLoadUtility::CancleDownload("a", LoadRequester::Unknown);
             WebGLLoadUtility::TryChangeDownloadPriority("a", LoadPriority::High);
             WebGLLoadUtility::FlushWxSyncReqDownload();
             WebGLLoadUtility::CalcBackgroundLoadingPriority();
         }},
        {"WebGLUpdateUrl",
         [] {
             WebGLUpdateUrl::SwitchUpdateUrl("http://127.0.0.1:9/a");
             // The switch before it must not take effect: an address kept now would show up here
             // instead of the empty text.
             EXPECT_EQ(WebGLUpdateUrl::GetUpdateUrl(), "");
         }},
        {"WebGLBundleCache",
         [] {
             EXPECT_FALSE(WebGLBundleCache::GetAssetBundle("a"));
             WebGLBundleCache::ReleaseAssetBundle("a");
             WebGLBundleCache::DelayReleaseAssetBundle("a", 1, true);
             WebGLBundleCache::TryDecAssetBundleRef("a");
             // Follows releases of an archive that was never loaded, none of which may leave an
             // entry that could be unloaded.
             EXPECT_FALSE(WebGLBundleCache::TryAssetBundleUnloadFalse("a"));
         }},
        {"WebGLLzmaBundles", [] { EXPECT_EQ(WebGLLzmaBundles::GetLzmaMd5("a"), ""); }},
        {"WebGLSharedBuffers",
         [] {
             // Allocate() still has to return something that Release() can be called on, since
             // callers chain the two without a check.
             WebGLSharedBuffers::Allocate(100, "a").Release(DestroyType::Delay);
             WebGLSharedBuffers::DestroyAllUnused();
         }},
        {"WebGLMemory",
         [&] {
             WebGLMemory::IncMemoryTagSize(MemoryTag{}, 1, "a");
             WebGLMemory::DecMemoryTagSize(MemoryTag{}, 1, "a");
             WebGLMemory::IsMemoryTagWarming(MemoryTag{});
             WebGLMemory::CalcAssetMemSize(object);
         }},
        {"TexturePools",
         [] {
             // Even a request with Sync priority gets nothing here, so callers have to be ready
             // for an empty result.
             EXPECT_FALSE(TexturePools::TryGetOrLoad("a", "b", LoadPriority::Sync, false, MemoryTag{}));
             TexturePools::Release("a", "b");
             TexturePools::TryCancleLoad("a", "b");
             // Zero also rules out that the request above left an entry or that the release
             // without a load counted below zero.
             EXPECT_EQ(TexturePools::GetCount(), 0);
         }},
        {"SpriteAtlasPools",
         [] {
             SpriteAtlasPools::ReleaseSprite("a", "b");
             SpriteAtlasPools::TryCancleLoadAsset("a", "b");
             SpriteAtlasPools::IncReqLoadCount("a");
             EXPECT_FALSE(SpriteAtlasPools::TryGetSprite("a", "b"));
         }},
        {"SceneObjects",
         [&] {
             // No object with this id was created in the test, so the release has to accept
             // unknown ids.
             SceneObjects::Release(1);
             EXPECT_FALSE(SceneObjects::ReleaseInObj(object));
             EXPECT_FALSE(SceneObjects::TryGetGoTemplate(nullptr));
         }},
        {"Materials",
         [] {
             MaterialDatas::ReleaseSharedMaterial(1);
             MaterialDatas::ReleaseClonedMaterial(nullptr);
             MaterialPools::ReleaseMatAssets(nullptr);
             EXPECT_FALSE(MaterialDatas::GetSharedMaterial(1));
         }},
        {"MaterialMgr",
         [&] {
             MaterialMgr::TryDestroyCloneMats(renderer);
             MaterialMgr::ResumeSharedMaterials(renderer);
         }},
        {"Renderers",
         [&] {
             Renderers::Remove(renderer);
             RendererVisibles::UnRegister(renderer);
         }},
        {"UILods",
         [] {
             UILods::StartSteal();
             UILods::TryLoadTemplateLod("a", "b", LoadPriority::Normal);
             EXPECT_FALSE(UILods::TryGetLodTexture("b"));
             // The result is looked at directly, so it has to be an empty container for an unknown
             // archive.
             EXPECT_TRUE(UIMinLods::GetArchiveBytes("a").empty());
         }},
        {"Warm-ups",
         [] {
             ShaderWarmup::StartWarmup(0, 0);
             TextWarmup::StartWarmup(0, 0);
             // Updating right after the start shows whether the warm-up was turned down: one that
             // had been accepted would begin its work here.
             ShaderWarmup::Update();
             TextWarmup::Update();
         }},
        {"Prefetch",
         [] {
             WebGLStealDownload::StartStealXinshou();
             WebGLStealDownload::OnRoleLevelChange();
             WebGLStealLoad::StartSteal();
             WebGLStealLoad::OnRoleLevelChange();
             // As with the warm-ups, the updates come after the starts, so that anything the
             // starts had queued would be worked on now.
             WebGLStealDownload::Update();
             WebGLStealLoad::Update();
         }},
        {"WebGLDiskCache",
         [] {
             WebGLDiskCache::OnRoleLevelChange();
             WebGLDiskCache::OnEnterGameScene();
             // 1 << 30 is 1,073,741,824 and still fits a 32-bit int; another shift to the left
             // would not.
             WebGLJSGC::OnRecordGLBufferData(1 << 30);
             WebGLJSGC::OnEnterGameScene();
         }},
    };
    EXPECT_THAT(Errors([&] {
                    for (const Call& call : calls) {
                        // Names the service when a check inside its lambda fails. Errors that were
                        // merely logged are compared after the loop, when this trace is gone, so
                        // they show only their own text.
                        SCOPED_TRACE(call.service);
                        // Catches per service, so that one which throws doesn't keep the rest from
                        // being tried.
                        EXPECT_NO_THROW(call.run());
                    }
                }),
                testing::IsEmpty());
}

// Everything that scripts can call of a service, in the frame in which they asked for the restart.
TEST_F(StoppedServices, ScriptsMayCallThem) {
    client.StepUntilPlaying();
    // Fetched before Errors() restarts the game. The pointer stays usable for the calls because
    // they run in the same frame as the restart; it must not be used after another step.
    lua_State* L = GameRoot::Instance->State()->L;  // ends in the next frame
    // Each entry is a chunk of Lua run by itself. Those that stop or initialize services by hand
    // stand last, so that the entries before them meet services as the restart left them.
    const char* calls[] = {
        "AssetLoadPools.Update()",
        "AssetLoadPools.LoadAsset('a', 'b', Engine.Texture, answered, 15, false)",
        "AssetLoadPools.LoadAssetInId(1, 2, Engine.Texture, answered, 5, true)",
        "AssetLoadPools.LoadAssetAttachInId(1, 2, Engine.Texture, answered, 5, true)",
        "AssetLoadPools.TryGetAssetInId(1, 2, Engine.Texture)",
        "AssetLoadPools.Release(1)",
        "AssetLoadPools.ReleaseInObj(GameRoot.Instance)",
        "SceneObjects.Update()",
        "SceneObjects.Create('a', 'b', true, answered, 15)",
        "SceneObjects.CreateInId(1, 2, true, answered, 5)",
        "SceneObjects.CreateAndAttachInId(1, 2, true, answered, 5)",
        "SceneObjects.TryGetOrCreateInId(1, 2, true)",
        "SceneObjects.Release(1)",
        "SceneObjects.ReleaseInObj(GameRoot.Instance.gameObject)",
        "SceneObjects.TryGetGoTemplate(GameRoot.Instance.gameObject)",
        "WebGLBundleCache.Update()",
        "WebGLLoadUtility.Update()",
        "WebGLLoadUtility.Clear()",
        "WebGLLoadUtility.SetDoloadSpeedRatio(0.5)",
        "WebGLLoadUtility.IsDownloaded('a')",
        "WebGLLoadUtility.RequestGet('http://127.0.0.1:9/', answered)",
        "WebGLMemory.Update()",
        "WebGLMemory.IncMemoryTagSize(1, 2, 'a')",
        "WebGLMemory.DecMemoryTagSize(1, 2, 'a')",
        "WebGLMemory.IsMemoryTagWarming(1)",
        "WebGLWebAudio.StopBgm()",
        "WebGLWebAudio.SetVolume(0.5, true)",
        "WebGLWebAudio.PlayAudioClipInId(1, false, answered)",
        "WebGLWebAudio.StopAudioClip(nil)",
        "StringPool.GetString(1)",
        "StringPool.LuaStringToId('a')",
        "StringPool.IdToLuaString(1)",
        "WebGLGameEngineEvent.OnExcute('LoginStep_EnterGameScene')",
        "WebGLGameEngineEvent.OnReqRoleLogin(1, 2, 1)",
        "WebGLGameEngineEvent.OnRoleLevelUp(2)",
        "WebGLGameEngineEvent.OnCloseLoadingSceneView()",
        "WebGLChannelAgent.GetChannelID()",
        "WebGLDevice.IsLowMem()",
        "Scheduler.Delay(answered, 0)",
        "UtilClient.RequestGet('http://127.0.0.1:9/', answered)",
        "GameRoot.Instance:Restart()",
        // Whoever starts or stops one by hand doesn't disturb the next run.
        "AssetLoadPools.OnGameStop() SceneObjects.OnGameStop() WebGLBundleCache.OnGameStop()",
        "WebGLMemory.OnGameStop() WebGLGameEngineEvent.OnGameStop()",
        "AssetLoadPools.Initialize() SceneObjects.Initialize() WebGLBundleCache.Initialize()",
        "WebGLMemory.Initialize() WebGLLoadUtility.Initialize('')",
    };
    EXPECT_THAT(Errors([&] {
                    // `answered` has to be global, because the chunks share no locals. Unlike
                    // `fail` above it accepts being called. If the definition fails, ASSERT_EQ
                    // leaves just this lambda, and none of the calls run.
                    ASSERT_EQ(luaL_dostring(L, "function answered() end"), 0);
                    for (const char* call : calls) {
                        // The result is nonzero for a syntax error as well as for a runtime error.
                        // Lua then leaves the message on top of the stack, where index -1 reads
                        // it.
                        EXPECT_EQ(luaL_dostring(L, call), 0) << call << ": " << lua_tostring(L, -1);
                        // Removes an error message that is left over, so that each call begins
                        // with an empty stack.
                        lua_settop(L, 0);
                    }
                }),
                testing::IsEmpty());
}

}  // namespace
