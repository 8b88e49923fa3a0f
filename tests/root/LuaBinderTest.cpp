/*
 * Binds the client's classes to a fresh Lua state and checks what scripts get from them: values,
 * error texts and callbacks. The fixture prepares the state, and Check runs pairs of Lua code and
 * the text that Eval makes of the results. Pieces of code in one test share the state, so a global
 * set by one case is used by later ones and their order matters. Where a script waits for
 * something, the test raises the event or steps the world in C++ and then asks the script again.
 */
#include "root/LuaBinder.h"

#include <gtest/gtest.h>

#include "core/RegisterTypes.h"
#include "core/Scheduler.h"
#include "engine/AsyncOperation.h"
#include "engine/RegisterTypes.h"
#include "engine/Renderer.h"
#include "platform/ChannelAgent.h"
#include "platform/WebGLChannelAgent.h"
#include "script/DelegateFactory.h"
#include "support/ScriptState.h"
#include "ui/RegisterTypes.h"
#include "ui/controls/Button.h"

class LuaBinderTest : public testing::Test, public test::ScriptState {
protected:
    // The order is types, bindings, delegates, start: when the state starts, what scripts can name
    // is already in place.
    LuaBinderTest() {
        core::RegisterTypes(world.engine.types);
        LuaBinder::Bind(*state);
        DelegateFactory::Init();
        state->Start();
    }
    // The state is disposed here because the ScriptState base, with its world, is still whole
    // while this destructor runs.
    ~LuaBinderTest() override { state->Dispose(); }

    using Cases = std::initializer_list<std::pair<const char*, const char*>>;
    // Eval joins several results with commas, writes a missing value as nil and gives an empty
    // text when nothing is returned. An error comes back as text too, with "error: " in front, so
    // failing calls are listed like the others.
    void Check(Cases cases) {
        for (auto [code, expected] : cases) EXPECT_EQ(Eval(code), expected) << code;
        // The stack must be empty at the end, after failed calls as well as good ones. A binding
        // that leaves a value behind is noticed here.
        EXPECT_EQ(lua_gettop(state->L), 0);
    }
};

TEST_F(LuaBinderTest, TimeScaleStaysWithinReason) {
    // Values outside 0 to 100 are brought to the nearer end, so 1e30 gives 100 and -1 gives 0. 0/0
    // isn't a number and compares false with both ends, so limits alone wouldn't stop it. The old
    // 2 must stay, and pcall lets the assignment raise an error on the way.
    Check({{"local t = Engine.Time; t.timeScale = 1e30; return t.timeScale", "100"},
           {"local t = Engine.Time; t.timeScale = -1; return t.timeScale", "0"},
           {"local t = Engine.Time; t.timeScale = 2; pcall(function() t.timeScale = 0/0 end); return "
            "t.timeScale",
            "2"}});
}

TEST_F(LuaBinderTest, EveryCallbackTypeHasItsConstructor) {
    // This list has to be complete. The number of names is compared with DelegateFactory::dict at
    // the end, so a newly registered callback type fails the test until it is added here under the
    // module that offers its constructor.
    const std::pair<const char*, std::vector<const char*>> modules[] = {
        {"Engine.Events",
         {"EventAction", "EventAction_bool", "EventAction_string", "EventAction_float", "EventAction_Vec2",
          "EventAction_int"}},
        {"Engine.AudioClip", {"SampleReadCallback", "SamplePositionCallback"}},
        {"Kestrel.EventTriggerListener", {"PointerEventDelegate"}},
        {"Kestrel.ListView", {"GetCellSizeDelegate"}},
        {"System",
         {"Callback",
          "Callback_float",
          "Callback_Director",
          "Callback_bool_string",
          "Callback_int",
          "Callback_bool",
          "Callback_float_float",
          "Callback_bool_int",
          "Callback_string",
          "Callback_Texture",
          "Match_string",
          "Match_Sprite",
          "Callback_SceneObject_int_int",
          "Callback_int_SceneObject",
          "Callback_strings",
          "Callback_double",
          "Callback_int_EngineObject",
          "Callback_SceneObject",
          "Callback_string_AnimStateInfo",
          "Callback_UICanvas",
          "Callback_AsyncOp"}},
        {"ListScroller.UI", {"ScrollingChangedDelegate"}},
        {"TouchGestures.Gestures",
         {"SwipeBeganHandler", "SwipeMovedHandler", "SwipeEndedHandler", "PinchChangedHandler"}},
        {"SkeletalAnimation.AnimationState", {"TrackCallback", "TrackEventCallback"}},
        {"Tweening.Core", {"TweenHook"}},
        {"ClickManager", {"ClickGroundDelegate"}},
        {"UIDrag", {"DropCallBackAction"}},
        {"ListViewSimpleDelegate", {"NumberOfCellsDelegate", "CellSizeDelegate", "CellRefreshDelegate"}},
        {"PageViewSimpleDelegate", {"NumberOfCellsDelegate", "CellRefreshDelegate"}},
        {"WebGLSocketNetClient", {"ReceiveMessageDelegate"}},
        {"QelEngine.WebGL.BaseNetClient", {"ReceiveDelegate", "DisconnectDelegate", "ConnectDelegate"}},
        {"QelEngine.WebGL.RSceneEngine", {"GetSceneNameDelegate"}},
    };
    size_t count = 0;
    for (const auto& [module, names] : modules)
        for (const char* name : names) {
            std::string make = std::string(module) + "." + name;
            // Three things are asked of a constructor: nil gives an object and not nil, nil with a
            // further table argument gives that same object, and a real function gives a different
            // one.
            EXPECT_EQ(Eval("local f = " + make +
                           " local a = f(nil) return a ~= nil, a == f(nil, {}), f(print) ~= a"),
                      "true,true,true")
                << make;
            ++count;
        }
    EXPECT_EQ(count, DelegateFactory::dict.size());
    // The constructor can be called, but no delegate is registered for its type. The script must
    // get an error that names the type, not a nil it would trip over later.
    EXPECT_EQ(Eval("TouchGestures.Gestures.TapHandler(nil)"), "error: Delegate TapHandler not register");
    EXPECT_TRUE(world.Logged("Register lua type cost time: "));
}

TEST_F(LuaBinderTest, ScriptsHandleSceneObjects) {
    // parent and child are made in the first case and used to the end. With the parent at (1, 2,
    // 3) and the child at (1, 0, 0) within it, the child stands at (2, 2, 3). Once the child is
    // inactive, its camera is found when the extra true is passed and not without it. After
    // DestroyImmediate the script still holds child: it equals nil, reading a field and calling a
    // method give two different errors, and the parent isn't affected.
    Check({
        {"parent = Engine.SceneObject.New('parent') child = Engine.SceneObject.New('child', parent) "
         "return child.name, child.transform.parent.name, parent.transform.childCount",
         "child,parent,1"},
        {"parent.transform.position = Vector3(1, 2, 3) child.transform.localPosition = Vector3(1, 0, 0) "
         "return child.transform.position",
         "(2, 2, 3)"},
        {"return Engine.SceneObject.Find('parent/child') == child, "
         "parent.transform:Find('child').sceneObject == child",
         "true,true"},
        {"return child:GetComponent(Engine.Transform) == child.transform, child:GetComponent(Engine.Camera)",
         "true,nil"},
        {"camera = child:AddComponent(typeof(Engine.Camera)) camera.depth = 3 "
         "return camera.name, parent:GetComponentInChildren(Engine.Camera).depth",
         "child,3"},
        {"child:SetActive(false) return child.activeSelf, parent:GetComponentInChildren(Engine.Camera), "
         "parent:GetComponentInChildren(Engine.Camera, true) == camera",
         "false,nil,true"},
        {"local copy = Engine.Object.Instantiate(parent) return copy.name, copy.transform.childCount",
         "parent(Clone),1"},
        {"child.transform:SetParent(nil) return parent.transform.childCount, child.transform.parent",
         "0,nil"},
        {"child:AddComponent('Camera')", "error: type expected, got string"},
        {"Engine.Object.DestroyImmediate(child) return child:Equals(nil), parent:Equals(nil)", "true,false"},
        {"return child.layer", "error: attempt to index layer on a nil value"},
        {"return child:SetActive(true)", "error: the object is missing or has been destroyed"},
    });
}

// A class of the engine or the UI package is bound in the change that creates it.
TEST_F(LuaBinderTest, ScriptsReachEveryClassOfTheEngineAndTheUI) {
    // The fixture registers the core's types alone, so the classes of the engine and the UI have
    // to be added before the loop can go through them.
    engine::RegisterTypes(world.engine.types);
    ui::RegisterTypes(world.engine.types);
    // From each registered type the inner loop climbs to its bases, so a base class that isn't
    // registered itself is checked too. Names outside "Engine." are passed over.
    for (const auto& [name, info] : world.engine.types.All())
        for (const base::TypeInfo* type = info.type; type; type = type->base)
            if (type->fullName.starts_with("Engine.")) {
                std::string path(type->fullName);
                // A class counts as reachable if its global path exists or if package.preload has
                // a loader for it, which means that scripts get it by require.
                EXPECT_EQ(Eval("return " + path + " ~= nil or package.preload['" + path + "'] ~= nil"),
                          "true")
                    << path;
            }
    // One object named b carries all these components. Its animator is given no controller, so the
    // 2 set through the hash reads back as 0 and both forms of Play answer false. The director
    // calls its played handler from within Play and passes itself, so the script can compare it
    // with the object it holds.
    Check({
        {"button = Engine.SceneObject.New('b'):AddComponent(Engine.UI.Button) "
         "button.onClick = button.onClick + function() clicked = true end",
         ""},
        {"image = button.sceneObject:AddComponent(Engine.UI.Image) image.sprite = nil return image.material",
         "nil"},
        {"local r = button.sceneObject:AddComponent(Engine.SpriteRenderer) r.sharedMaterials = {} "
         "return r.sharedMaterials.Length, r.sortingOrder",
         "0,0"},
        {"animator = button.sceneObject:AddComponent(Engine.Animator) animator:SetTrigger('jump') "
         "animator:SetInteger(Engine.Animator.StringToHash('status'), 2) "
         "return animator:GetInteger('status'), animator:Play('walk'), animator:Play(5, 0, 0.5), "
         "animator:GetCurrentState(0).normalizedTime",
         "0,false,false,0"},
        {"director = button.sceneObject:AddComponent(Engine.PlayableDirector) director:Stop() "
         "director.played = director.played + function(at) played = at == director end director:Play() "
         "return played, director.time, director.duration",
         "true,0,0"},
    });
    // The click is raised on the C++ side. That clicked becomes true shows that adding a function
    // and assigning the sum back changed the button's own event and not a copy of it.
    world.engine.Find("b")->Get<Button>()->onClick.Raise();
    EXPECT_EQ(Eval("return clicked"), "true");
}

TEST_F(LuaBinderTest, SomeEngineClassesComeOnRequire) {
    // The second case adds this component, and the fixture hasn't registered its type.
    world.engine.types.Add<engine::MeshRenderer>();
    // Before the require, the global path gives nil. Lua's require keeps what a module returned,
    // so asking twice for AnimationClip gives the same table.
    Check({
        {"return Engine.MeshRenderer, Engine.AnimationClip", "nil,nil"},
        {"local Type = require 'Engine.MeshRenderer' "
         "local renderer = Engine.SceneObject.New('r'):AddComponent(typeof(Type)) renderer.sortingOrder = 4 "
         "return renderer.sortingOrder, renderer.sharedMaterial, renderer.name",
         "4,nil,r"},
        {"return require 'Engine.AnimationClip' == require 'Engine.AnimationClip'", "true"},
    });
}

TEST_F(LuaBinderTest, ScriptsHearOfTheEndOfWhatTheyLoad) {
    // The test keeps its own pointer to the operation that Lua knows as load, so it can complete
    // it from outside while the script listens.
    const auto operation = std::make_shared<engine::AsyncOperation>();
    state->Push(state->L, ScriptObject{{}, operation});
    lua_setglobal(state->L, "load");
    const std::string listen =
        "load:AddCompletedListener(function(at) ends = (ends or 0) + 1 same = at == "
        "load end) return ends, same";
    // Nothing is called before the end, so both globals are still nil. Complete then calls the
    // first listener and ends becomes 1. The second run of the same code adds another listener,
    // which raises it to 2 before the return. same compares what the listener was given with the
    // script's own load.
    EXPECT_EQ(Eval(listen), "nil,nil");
    operation->Complete();
    EXPECT_EQ(Eval(listen), "2,true");  // told at once, now that it is there
}

TEST_F(LuaBinderTest, CoreClassesTakeWhatScriptsPass) {
    // Wrong argument types are refused with the name of the method. Other cases show conversions:
    // 3.9 is stored as the whole number 3, and the Chinese character, three bytes in UTF-8, counts
    // as one, which makes 2 with the letter. Changing id leaves AssetID.Empty empty, so a script
    // gets a value of its own. GameRoot.Instance is nil because no game runs here, though the
    // static functions of GameRoot can be called.
    Check({
        {"UtilClient.RequestGet('http://127.0.0.1:1', 'text')",
         "error: invalid arguments to method: UtilClient.RequestGet"},
        {"UtilClient.RequestPost('http://127.0.0.1:1', 1, {})",
         "error: invalid arguments to method: UtilClient.RequestPost"},
        {"UtilClient.Upload('a', 'b')", "error: invalid arguments to method: UtilClient.Upload"},
        {"UtilClient.CacheData('k', {5}) return UtilClient.GetCacheData('k')[1]", "5"},
        {"return WebGLPlayerPrefs.GetString('missing'), WebGLPlayerPrefs.GetInt('missing'), "
         "WebGLPlayerPrefs.GetFloat('missing', 0.5)",
         ",0,0.5"},
        {"WebGLPlayerPrefs.SetInt('n', 3.9) return WebGLPlayerPrefs.GetInt('n'), "
         "WebGLPlayerPrefs.HasKey('n')",
         "3,true"},
        {"local id = AssetID.Empty id.BundleName = 'b' id.AssetName = 'a' "
         "return id, id.IsEmpty, AssetID.Empty.IsEmpty, id:Equals(AssetID.Empty)",
         "b: a,false,true,false"},
        {"return AssetID.Empty:Equals(nil)", "error: Kestrel.AssetID expected, got nil"},
        {"return MD52.GetMD5('a'), StringUtil.GetCharacterCount('中a')",
         "0cc175b9c0f1b6a831c399e269772661,2"},
        {"return GameLayers.Default, GameLayers.New, LuaCall.New", "0,nil,nil"},
        {"return GameRoot.Instance, GameRoot.GetLuaVersoin()", "nil,1"},
        {"GameRoot.UpdateLogEnable()", "error: invalid arguments to method: GameRoot.UpdateLogEnable"},
        {"GameRoot.AddLuaWarning('note') GameRoot.AddLuaWarning('note', 'High')", ""},
    });
    // The scheduler must exist before the scripts hand it their calls, and here no client has
    // created it.
    Kestrel::Scheduler::CheckInstance();
    // Two calls are scheduled, one without a delay and one with a delay of 1. The three short
    // steps run the first and done is 1. The long step brings the second due and makes it 1 + 10 =
    // 11. As done is nil until the first has run, the second relies on that order.
    Eval(
        "Scheduler.Delay(function() done = (done or 0) + 1 end) Scheduler.Delay(function() done = done + 10 "
        "end, 1)");
    world.Steps(3);
    EXPECT_EQ(Eval("return done"), "1");
    world.Step(1);
    EXPECT_EQ(Eval("return done"), "11");
}

TEST_F(LuaBinderTest, UnsignedArithmeticIsExact) {
    // b holds eight bytes of 255, the largest value, and one more than that can't be read and
    // gives 0. Bytes are stored lowest first: \1\2 means 1 + 2 * 256 = 513, and the text after the
    // eighth byte is ignored. LongLongToLuaNumber takes the high half first, so (1, 4294967295) is
    // 4294967296 + 4294967295 = 8589934591, and a high half of 2147483648 sets the sign. RShift
    // keeps the sign, and a shift by 65 acts like a shift by 1, so 8 becomes 4.
    Check({
        {"b = LuaUInt64.FromString('18446744073709551615') return b.Length, b[0], b[7], "
         "LuaUInt64.ToString(b)",
         "8,255,255,18446744073709551615"},
        {"return LuaUInt64.ToString(LuaUInt64.FromString('12x')), "
         "LuaUInt64.ToString(LuaUInt64.FromString('18446744073709551616'))",
         "0,0"},
        {"return LuaUInt64.ToString(LuaUInt64.And(b, '\\1\\2\\0\\0\\0\\0\\0\\0tail'))", "513"},
        {"return b[8]", "error: index outside the array"},
        {"LuaUInt64.ToString('short')", "error: 8 bytes expected"},
        {"LuaUInt64.ToString(5)", "error: invalid arguments to method: LuaUInt64.ToString"},
        {"return LuaUInt64.LongLongToLuaNumber(0, 1), LuaUInt64.LongLongToLuaNumber(1, 4294967295), "
         "LuaUInt64.LongLongToLuaNumber(2147483648, 0) < 0",
         "1,8589934591,true"},
        {"return LuaUInt64.RShift(-8, 1), LuaUInt64.RShift(8, 65), LuaUInt64.DAnd(12, 10)", "-4,4,8"},
    });
}

TEST_F(LuaBinderTest, PlatformClassesTakeWhatScriptsPass) {
    // The second ChannelUserInfo starts with CreateTime 0, so the 5 belongs to info alone.
    // EmbedWebView.Open needs six numbers after its first argument and takes a flag as an optional
    // eighth. GetGameClubData accepts nil in its last place, while the clipboard call refuses a
    // table where it expects a function.
    Check({
        {"ChannelUserInfo.New(1)", "error: invalid arguments to ctor method: Kestrel.ChannelUserInfo.New"},
        {"info = ChannelUserInfo.New() info.CreateTime = 5 info.RoleName = 'r' "
         "return info.CreateTime, ChannelUserInfo.New().CreateTime, info.RoleName",
         "5,0,r"},
        {"WebGLDevice.GetScreenSafeArea()", "error: no overload for method takes '0' arguments"},
        {"DeviceTool.GetScreenSafeArea()", "error: no overload for method takes '0' arguments"},
        {"EmbedWebView.Open('u', 1, 2, 3, 4, 5)", "error: invalid arguments to method: EmbedWebView.Open"},
        {"EmbedWebView.Open('u', 1, 2, 3, 4, 5, 6) EmbedWebView.Open('u', 1, 2, 3, 4, 5, 6, false)", ""},
        {"return WebGLDevice.GetWxDeviceInfo(), WXRewardedVideo.Instance", "nil,nil"},
        {"WebGLDevice.GetGameClubData({1, 2}, print, print, nil)", ""},
        {"WebGLDevice.WX_SetClipboardData('text', {})", "error: function expected, got table"},
    });
}

TEST_F(LuaBinderTest, ScriptsPlaySounds) {
    // The place of the callback must be filled: leaving it out is an argument error, while an
    // explicit nil is accepted. No case of this test sets parent, and a fixture's state is new, so
    // AudioSourcePool.New(parent) passes a single nil and is refused; two transforms are what it
    // takes. The last case lists classes that scripts can't construct.
    Check({
        {"WebGLWebAudio.PlayAudioClipInId(1, false)",
         "error: invalid arguments to method: QelEngine.WebGL.WebGLWebAudio.PlayAudioClipInId"},
        {"WebGLWXAudio.PlayAudioClipInId(1, false)",
         "error: invalid arguments to method: WebGLWXAudio.PlayAudioClipInId"},
        {"WebGLWebAudio.Initialize() return WebGLWebAudio.PlayAudioClipInId(1, false, print)", "nil"},
        {"return WebGLWXAudio.PlayAudioClipInId(1, false, nil, nil), WebGLWXAudio.ClipItem ~= nil",
         "nil,true"},
        {"WebGLByteGameAudio.PlayBgm('a') return WebGLByteGameAudio.PlayAudioClipInId(1, true, nil)", "nil"},
        {"WebGLHWQuickAudio.StopAudioClip(nil) return WebGLHWQuickAudio.PlayAudioClipInId(1, true, nil)",
         "nil"},
        {"AudioSourcePool.New(parent)",
         "error: invalid arguments to ctor method: Kestrel.AudioSourcePool.New"},
        {"local at = Engine.SceneObject.New('pool').transform return AudioSourcePool.New(at, at)",
         "Kestrel.AudioSourcePool"},
        {"return AudioItem.New, WebGLWebAudio.New, AudioSourceItem.New", "nil,nil,nil"},
    });
}

// A plain callback is replaced by assignment, an event takes only what "+" and "-" give.
TEST_F(LuaBinderTest, ScenesAreAskedForByModeNumber) {
    // The cases depend on each other: the first loads the scene in mode 1, so asking for it again
    // in that mode fails, while mode 0 is still accepted. The parentheses around pcall cut its
    // results down to the first, which keeps the error message out of the expected text.
    Check({{"SceneLoads.Initialize(); SceneLoads.LoadScene('ab', 'town', 1, function() end); "
            "return (pcall(SceneLoads.LoadScene, 'ab', 'town', 1, nil))",
            "false"},  // an additive scene loads once
           {"return (pcall(SceneLoads.LoadScene, 'ab', 'town', 0, nil))", "true"},
           {"SceneLoads.OnGameStop()", ""}});
}

TEST_F(LuaBinderTest, LoginCallbacksAndEventsDiffer) {
    // LoginEvent can be assigned a bare function, while PayEvent takes nothing but a sum or
    // difference made from itself. The handler paid is a named global and not an inline function,
    // because the subtraction below has to name the same function again.
    Check({
        {"WebGLChannelAgent.LoginEvent = function(text) heard = text end", ""},
        {"ChannelAgent.PayEvent = function() end",
         "error: The event 'Kestrel.ChannelAgent.PayEvent' can only appear on the left hand side of += or -= "
         "when "
         "used outside of the type 'Kestrel.ChannelAgent'"},
        {"function paid(ok, text) heard = tostring(ok) .. text end "
         "ChannelAgent.PayEvent = ChannelAgent.PayEvent + paid",
         ""},
    });
    WebGLChannelAgent::LoginEvent("in");
    EXPECT_EQ(Eval("return heard"), "in");
    // The handler gets both arguments with their Lua types: tostring(true) joined with "!" gives
    // the text expected below.
    Kestrel::ChannelAgent::PayEvent.Raise(true, "!");
    EXPECT_EQ(Eval("return heard"), "true!");
    // The subtraction must find the delegate that was made when paid was added, or the event would
    // keep its handler. Both callbacks are static and outlive this test's state, so they have to
    // be emptied before it is disposed; a later raise would otherwise call into a state that is
    // gone.
    Eval("ChannelAgent.PayEvent = ChannelAgent.PayEvent - paid WebGLChannelAgent.LoginEvent = nil");
    EXPECT_FALSE(Kestrel::ChannelAgent::PayEvent);
    EXPECT_FALSE(WebGLChannelAgent::LoginEvent);
}
