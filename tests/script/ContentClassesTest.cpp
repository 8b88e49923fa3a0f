// What content delivery, the asset pools and the diagnostics show to the scripts, on real downloads.
#include "assets/AssetWorld.h"
#include "delivery/StringPool.h"
#include "diagnostics/FPSSampler.h"
#include "root/LuaBinder.h"
#include "script/DelegateFactory.h"
#include "support/ScriptState.h"

using namespace QelEngine::WebGL;

// Each test gets its own asset world with one archive, ui, that holds a single texture, icon, and
// a script state with the classes bound and started. The tests talk to the classes through Lua
// text and compare what comes back as text.
class ContentClassesTest : public test::AssetWorld {
protected:
    // The archive is only added here. A test that loads from it has to call Publish() first; the
    // others do without.
    ContentClassesTest() {
        AddArchive("ui", {{"icon", R"({"type":"Engine.Texture"})"}});
        LuaBinder::Bind(scripts);
        DelegateFactory::Init();
        scripts.Start();
    }
    // This body runs before the members and the AssetWorld base are destroyed, so the script state
    // is disposed while the world its objects belong to still stands.
    ~ContentClassesTest() override { scripts.Dispose(); }

    // Results come back joined by commas, with nil as "nil". An error raised by the code comes
    // back as text that starts with "error: ", so failures can be compared like results.
    std::string Eval(const std::string& code) { return test::Eval(scripts.L, code); }

    LuaState scripts;
};

TEST_F(ContentClassesTest, HaveTheirFunctions) {
    // A class with an empty list is still checked for its table and for the lack of New.
    const std::pair<const char*, std::vector<const char*>> classes[] = {
        {"EncryptMgr",
         {"InitEncryptKey", "IsEncryptAsset", "ReadEncryptFile", "DecryptAgentAssets", "GetAliasResPath"}},
        {"WebGLLoadUtility",
         {"Initialize", "Clear", "Update", "SetDoloadSpeedRatio", "SetMaxDownloadKbSize",
          "SetBusyQueueDownloadingCount", "SetMaxSynLoadCountOnce", "SetIsUseSyncLoadFromWxCache",
          "IsDownloaded", "RequestGet"}},
        {"WebGLMemory",
         {"Initialize", "OnGameStop", "IncMemoryTagSize", "DecMemoryTagSize", "GetMemoryTagSize",
          "IsMemoryTagWarming", "Update"}},
        {"StringPool", {"GetString", "IdToLuaString", "LuaStringToId"}},
        {"WebGLBundleCache", {"Initialize", "OnGameStop", "Update"}},
        {"AssetLoadPools",
         {"Initialize", "OnGameStop", "Update", "ReleaseInObj", "Release", "TryGetAssetInId",
          "LoadAssetAttachInId", "LoadAssetInId", "LoadAsset"}},
        {"SceneObjects",
         {"Initialize", "OnGameStop", "TryGetOrCreateInId", "CreateAndAttachInId", "CreateInId",
          "CreateAndAttachInIdWithRequester", "CreateInIdWithRequester", "Create", "ReleaseInObj", "Release",
          "Update", "TryGetGoAbAssetName", "TryGetGoTemplate"}},
        {"ImageAttach", {"Clear", "LoadSpriteInId", "LoadSprite"}},
        {"RawImageAttach", {"LoadTextureInId"}},
        {"MainCameraCullUI", {}},
        {"FPSSampler", {}},
        {"ReportMgr", {"GetDeviceID", "GetDeviceModel", "GetDeviceSystem", "Step", "GetReportPlatName"}},
        {"OptimizeShaderKeywordAsset", {"ClearInstance"}},
    };
    for (const auto& [name, functions] : classes) {
        // New has to be nil: scripts use these classes but can't construct them. If the class
        // itself were missing, indexing it would raise an error, and that text would fail the
        // comparison too.
        EXPECT_EQ(Eval("return type(" + std::string(name) + "), " + name + ".New"), "table,nil") << name;
        for (const char* function : functions)
            EXPECT_EQ(Eval("return type(" + std::string(name) + "." + function + ")"), "function")
                << name << "." << function;
    }
}

TEST_F(ContentClassesTest, TakeWhatScriptsPass) {
    auto setting = engine::CreateAsset<WebGLStringPoolSetting>();
    // Ids are places in this list, so 1 gives "one", and 2, just past the end, gives an empty text
    // and no error.
    setting->strings = {"zero", "one"};
    StringPool::ReadDataInSo(*setting);
    // A power of two fits a double exactly, and the case below expects all 19 digits of 2^60, so a
    // value shortened to floating notation on its way to the script would fail.
    WebGLMemory::monoMem = int64_t(1) << 60;
    // The cases share one script state and run in order: monoMem is read before a later case sets
    // it to 5. LuaStringToId counts from 0 on its own, apart from the strings above, so 'text'
    // gets 0 although GetString has "zero" there. An id not yet given out yields nil, a negative
    // one an empty text. For tag 5, 60000000 - 1 leaves 59999999, and the unused tag 99 reads 0.
    const std::pair<const char*, const char*> cases[] = {
        {"return StringPool.GetString(1), StringPool.GetString(2)", "one,"},
        {"local id = StringPool.LuaStringToId('text') return id, StringPool.IdToLuaString(id), "
         "StringPool.IdToLuaString(id + 1), StringPool.IdToLuaString(-1)",
         "0,text,nil,"},
        {"return WebGLMemory.monoMem", "1152921504606846976"},
        {"WebGLMemory.monoMem = 5 return WebGLMemory.monoMem", "5"},
        {"WebGLMemory.IncMemoryTagSize(5, 60000000, 'a') WebGLMemory.DecMemoryTagSize(5, 1, 'a') "
         "return WebGLMemory.GetMemoryTagSize(5), WebGLMemory.IsMemoryTagWarming(5), "
         "WebGLMemory.GetMemoryTagSize(99)",
         "59999999,true,0"},
        {"return EncryptMgr.GetAliasResPath('a/b'), EncryptMgr.IsEncryptAsset()", "a/b,false"},
        {"return ReportMgr.GetReportPlatName(), OptimizeShaderKeywordAsset.Instance", "android_app,nil"},
        {"WebGLLoadUtility.RequestGet('u')",
         "error: invalid arguments to method: QelEngine.WebGL.WebGLLoadUtility.RequestGet"},
        {"AssetLoadPools.LoadAsset('ui', 'icon', 'Texture', nil, 3, false)",
         "error: type expected, got string"},
        {"AssetLoadPools.LoadAsset('ui', 'icon', Engine.Texture, nil, 18, false)",
         "error: no load priority: 18"},
    };
    for (auto [code, expected] : cases) EXPECT_EQ(Eval(code), expected) << code;
}

TEST_F(ContentClassesTest, AssetsAreLoadedByNameAndByNumber) {
    Publish();
    // The function and handle are globals, as later Eval calls use them again. A failed load would
    // leave heard without a name, so "1icon" proves both the id and the asset arrived.
    Eval(R"(function loaded(id, asset) heard = asset and id .. asset.name end
            handle = AssetLoadPools.LoadAsset('ui', 'icon', typeof(Engine.Texture), loaded, 3, false))");
    // The load ends some time after the call, so this waits for the callback. It asserts because
    // the lines below need the loaded asset.
    ASSERT_TRUE(Soon([&] { return Eval("return heard") != "nil"; }));
    EXPECT_EQ(Eval("return handle, heard"), "1,1icon");
    // The return list works from left to right: the name is read, the asset released, then loaded
    // twice more by number. Both loads return 1 again, so a handle is no running count of calls.
    EXPECT_EQ(Eval(R"(local ui, icon = StringPool.LuaStringToId('ui'), StringPool.LuaStringToId('icon')
                      local asset = AssetLoadPools.TryGetAssetInId(ui, icon, Engine.Texture)
                      return asset.name, AssetLoadPools.ReleaseInObj(asset),
                             AssetLoadPools.LoadAssetInId(ui, icon, Engine.Texture, loaded, 3, false),
                             AssetLoadPools.LoadAssetAttachInId(ui, icon, Engine.Texture, loaded, 3, false))"),
              "icon,true,1,1");
}

TEST_F(ContentClassesTest, ATextIsTriedEightTimesByDefault) {
    Publish();
    // A single reply given to On serves all requests for the path, so each try meets the same 404.
    server.On("/main/a.txt", {.status = 404});
    Eval("WebGLLoadUtility.RequestGet('" + server.Url("/main/a.txt") + "', function(ok) heard = ok end)");
    // Until the callback runs, heard is nil and not false, so the count below is taken only after
    // the loader has given up.
    EXPECT_TRUE(Soon([&] { return Eval("return heard") == "false"; }));
    EXPECT_EQ(server.CountCalls("/main/a.txt"), 8u);
}

TEST_F(ContentClassesTest, FrameRatesReachTheScripts) {
    // The type is registered with the engine before the script adds it as a component.
    world.engine.types.Add<FPSSampler>();
    EXPECT_EQ(Eval(R"(sampler = Engine.SceneObject.New('s'):AddComponent(typeof(FPSSampler))
                      function heard(rate) last = rate end
                      sampler.FPSEvent = sampler.FPSEvent + heard
                      sampler.SamplePeriod = 0.5
                      return sampler.SamplePeriod)"),
              "0.5");
    // 1/32 is exact in binary, so the rate is 32 with no rounding. The frame is far shorter than
    // the period of 0.5, yet the listener must have heard a rate after it.
    Frame(1.0f / 32);
    EXPECT_EQ(Eval("return last"), "32");
    // Listeners are added by assigning the event plus a function, as above. A bare function would
    // replace the other listeners and is refused.
    EXPECT_EQ(Eval("sampler.FPSEvent = heard"),
              "error: The event 'FPSSampler.FPSEvent' can only appear on the left hand side of += or -= when "
              "used outside of the type 'FPSSampler'");
}
