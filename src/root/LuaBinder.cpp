/*
 * Fills a Lua state with the client's classes and callback constructors from constant tables. Bind
 * walks Modules in order, and BindModule opens one nested module for each part of a dotted path
 * before BindRows runs that table's rows on the shared ClassTree. The host's libraries follow
 * inside the same outermost module, and the PreLoads rows come last, between BeginPreLoad and
 * EndPreLoad. To expose a class, write its Bind function and add a row to a table that Modules
 * lists.
 */
#include "root/LuaBinder.h"

#include "base/Format.h"
#include "engine/AsyncOperation.h"
#include "engine/Engine.h"
#include "script/Binding.h"
#include "script/CallbackTypes.h"
#include "ui/events/EventData.h"

// Binds one thing into whatever module is open at the time. The function is a plain pointer, which
// the lambdas below convert to because they capture nothing; that lets the tables be compile-time
// constants.
struct Row {
    std::string_view name;
    void (*bind)(script::ClassTree& tree);
};

// Each class has its function Bind<Class> in bindings/.
#define BOUND(Class) BOUND_AS(#Class, Class)
// The lambda declares the bind function in its own body, so no header is needed for it:
// BOUND(Camera) calls BindCamera(tree). Such a declaration names a function of the enclosing
// namespace, here the global one, so the definition must be there with external linkage. A
// misspelt class compiles and shows up only when linking. Class has to be a single identifier, as
// it is pasted onto Bind; a dotted name can only go in the first argument.
#define BOUND_AS(name, Class)                     \
    {                                             \
        name, [](script::ClassTree& tree) {       \
            void Bind##Class(script::ClassTree&); \
            Bind##Class(tree);                    \
        }                                         \
    }

// One row for each delegate type, made when a table mentions it. The name comes from the type's
// traits and must be a constant expression, since the row is one. Two aliases of one type would
// give the same row with the same name, so signatures that scripts should tell apart need distinct
// types.
template <class D>
constexpr Row Constructor{script::DelegateTraits<D>::Info.ShortName(), [](script::ClassTree& tree) {
                              tree.Callback<D>(script::DelegateTraits<D>::Info.ShortName());
                          }};

// clang-format off
constexpr Row Globals[] = {
    BOUND(LuaConsole),
    BOUND(Log),
    BOUND(Projectile),
    BOUND(ProjectileSingle),
    BOUND(DropdownEx),
    BOUND(UtilClient),
    BOUND(MoveableObject),
    BOUND(CameraFollow),
    BOUND(CameraForward),
    BOUND(GuideMask),
    BOUND(ClickManager),
    BOUND(ClickableObject),
    BOUND(ActorAttachment),
    BOUND(AttachObject),
    BOUND(FollowTarget),
    BOUND(CGController),
    BOUND(Fazhen),
    BOUND(UIJoystick),
    BOUND(FPSSampler),
    BOUND(GameLayers),
    BOUND(CameraShake),
    BOUND(ScreenAdaptive),
    BOUND(AssetID),
    BOUND(Scheduler),
    BOUND(UINameTable),
    BOUND(SignalHandle),
    BOUND(AccordionElement),
    BOUND(EventTriggerListener),
    BOUND(UIGrayscale),
    BOUND(MinimapCamera),
    BOUND(NodeTemplateList),
    BOUND(NodeTemplateElement),
    BOUND(SceneOptimizeMgr),
    BOUND(OverrideOrderGroupMgr),
    BOUND(LuaUInt64),
    BOUND(EffectControl),
    BOUND(DeviceTool),
    BOUND(WebView),
    BOUND(PageView),
    BOUND(QualityConfig),
    BOUND(ChannelAgent),
    BOUND(ChannelUserInfo),
    BOUND(UIGradient),
    BOUND(AudioItem),
    BOUND(AudioSourcePool),
    BOUND(MD5),
    BOUND(MD52),
    BOUND(StringUtil),
    BOUND(UIDrag),
    BOUND(ListViewDelegate),
    BOUND(ListViewCell),
    BOUND(ListViewPageScroll),
    BOUND(ListViewPageScroll2),
    BOUND(ListViewSimpleDelegate),
    BOUND(PageViewSimpleDelegate),
    BOUND(ListenTrigger),
    BOUND(GameRoot),
    BOUND(GridFindWay),
    BOUND(Gestures),
    BOUND(Gesture),
    BOUND(EditorResourceMgr),
    BOUND(UIEffect),
    BOUND(ActorRender),
    BOUND(UIOverrideOrder),
    BOUND(UI3DModel),
    BOUND(MeshSprite),
    BOUND(UIGrey),
    BOUND(EmojiText),
    BOUND(K2Grey),
    BOUND(RuntimeGUIMgr),
    BOUND(ShadowProjector),
    BOUND(CameraSnapshot),
    BOUND(UICameraSnapshotK2),
    BOUND(UI3DShadow),
    BOUND(SafeAreaAdpater),
    BOUND(UIAttachName),
    BOUND(UIFollowTarget),
    BOUND(PostEffectHelperK2),
    BOUND(LightningMove),
    BOUND(BindBones),
    BOUND(Bones),
    BOUND(CGAttachCamera),
    BOUND(AttachTransform),
    BOUND(ShowFPS),
    BOUND(DamageTextControllerUV),
    BOUND(OptimizeShaderKeywordAsset),
    BOUND(WebGLPlayerPrefs),
    BOUND(EncryptMgr),
    BOUND(ApkAssets),
    BOUND(ReportMgr),
    BOUND(WebGLChannelAgent),
    BOUND(WebGLLoadUtility),
    BOUND(WebGLPlatSetting),
    BOUND(WebGLDevice),
    BOUND(QELEffect),
    BOUND(WebGLWXAudio),
    BOUND(WebGLWXAudioSetting),
    BOUND(AudioSourceItem),
    BOUND(WebGLWebAudio),
    BOUND(WebGLBundleCache),
    BOUND(WXKeyboardInput),
    BOUND(RawImageAttach),
    BOUND(ImageAttach),
    BOUND(WebGLSocketNetClient),
    BOUND(BaseNetClient),
    BOUND(ActorAnimController),
    BOUND(AssetLoadPools),
    BOUND(WebGLMemory),
    BOUND(SceneObjects),
    BOUND(SceneLoads),
    BOUND(StringPool),
    BOUND(WebGLGameEngineEvent),
    BOUND(LuaCall),
    BOUND(WebGLJSUtility),
    BOUND(DeviceInfo),
    BOUND(RenderTextures),
    BOUND(WXRewardedVideo),
    BOUND(RSceneEngine),
    BOUND(RSceneLoads),
    BOUND(UIFollowDistance),
    BOUND(WebGLHWQuickAudio),
    BOUND(WebGLByteGameAudio),
    BOUND(EmbedWebView),
    BOUND(TweenBridge),
    BOUND(MainCameraCullUI),
};
// Log stands here and in Globals, so BindLog runs twice, once with the global table open and once
// inside Engine, and must work in both.
constexpr Row EngineClasses[] = {
    BOUND(Object),
    BOUND(Component),
    BOUND(SceneObject),
    BOUND(Transform),
    BOUND(RectTransform),
    BOUND(Camera),
    BOUND(Skybox),
    BOUND(Light),
    BOUND(Projector),
    BOUND(ComputeShader),
    BOUND(Collider),
    BOUND(BoxCollider),
    BOUND(TextAsset),
    BOUND(Texture),
    BOUND(RenderTexture),
    BOUND(Sprite),
    BOUND(Shader),
    BOUND(Material),
    BOUND(Asset),
    BOUND(DataAsset),
    BOUND(Archive),
    BOUND(ArchiveRequest),
    BOUND(Renderer),
    BOUND(MeshFilter),
    BOUND(SkinnedMeshRenderer),
    BOUND(SpriteRenderer),
    BOUND(TrailRenderer),
    BOUND(LODGroup),
    BOUND(ParticleSystem),
    BOUND(ParticleRenderer),
    BOUND(Animation),
    BOUND(Animator),
    BOUND(Avatar),
    BOUND(AnimatorStateInfo),
    BOUND(RuntimeAnimatorController),
    BOUND(AnimatorController),
    BOUND(AnimatorOverrideController),
    BOUND(PlayableDirector),
    BOUND(TimelineAsset),
    BOUND(TrackAsset),
    BOUND(AnimationTrack),
    BOUND(SignalTrack),
    BOUND(SignalAsset),
    BOUND(SceneEnvironment),
    BOUND(SignalReceiver),
    BOUND(AudioListener),
    BOUND(AnimationPlayableAsset),
    BOUND(MeshCollider),
    BOUND(BoxCollider2D),
    BOUND(PolygonCollider2D),
    BOUND(ReflectionProbe),
    BOUND(AudioClip),
    BOUND(AudioMixerGroup),
    BOUND(AudioSource),
    BOUND(Mesh),
    BOUND(SpriteAtlas),
    BOUND(SkeletonAtlas),
    BOUND(SkeletonData),
    BOUND(ShaderVariantCollection),
    BOUND(RenderPipelineAsset),
    BOUND(Font),
    BOUND(Tween),
    BOUND(AsyncOperation),
    BOUND(Application),
    BOUND(Screen),
    BOUND(SystemInfo),
    BOUND(Time),
    BOUND(Physics),
    BOUND(Volume),
    BOUND(VolumeProfile),
    BOUND(Preferences),
    BOUND(Log),
};
constexpr Row UIClasses[] = {
    BOUND(Canvas),
    BOUND(CanvasGroup),
    BOUND(CanvasScaler),
    BOUND(GraphicRaycaster),
    BOUND(Graphic),
    BOUND(MaskableGraphic),
    BOUND(QelGraphic),
    BOUND(MeshEffect),
    BOUND(Shadow),
    BOUND(Outline),
    BOUND(Image),
    BOUND(RawImage),
    BOUND(Selectable),
    BOUND(Button),
    BOUND(Slider),
    BOUND(Toggle),
    BOUND(ToggleGroup),
    BOUND(Dropdown),
    BOUND(UIData),
    BOUND(Text),
    BOUND(InputField),
    BOUND(ScrollRect),
    BOUND(LayoutElement),
    BOUND(AspectRatioFitter),
    BOUND(Mask),
    BOUND(RectMask2D),
    BOUND(ContentSizeFitter),
    BOUND(LayoutGroup),
    BOUND(HorizontalOrVerticalLayoutGroup),
    BOUND(HorizontalLayoutGroup),
    BOUND(VerticalLayoutGroup),
    BOUND(GridLayoutGroup),
    BOUND(LayoutRebuilder),
};
constexpr Row EventSystemClasses[] = {
    BOUND(EventSystem),
    BOUND(BaseInput),
    BOUND(BaseInputModule),
    BOUND(StandaloneInputModule),
    BOUND(BaseRaycaster),
    BOUND(EventTrigger),
    BOUND(BaseEventData),
    BOUND(PointerEventData),
};
constexpr Row EngineEvents[] = {
    Constructor<EventAction>,
    Constructor<EventAction_bool>,
    Constructor<EventAction_string>,
    Constructor<EventAction_float>,
    Constructor<EventAction_Vec2>,
    Constructor<EventAction_int>,
};
// Added to Engine.AudioClip, after EngineClasses has bound AudioClip itself.
constexpr Row AudioClipCallbacks[] = {
    Constructor<SampleReadCallback>,
    Constructor<SamplePositionCallback>,
};
constexpr Row KestrelClasses[] = {
    BOUND(CircleImage),
    BOUND(ListView),
    BOUND(LookTarget),
    BOUND(Singleton_OverrideOrderGroupMgr),
    BOUND(Singleton_RuntimeGUIMgr),
};
constexpr Row TriggerCallbacks[] = {
    Constructor<PointerEventDelegate>,
};
constexpr Row ListViewCallbacks[] = {
    Constructor<GetCellSizeDelegate>,
};
constexpr Row UserClasses[] = {
    BOUND(UISpriteSwitch),
};
constexpr Row SystemCallbacks[] = {
    Constructor<Callback>,
    Constructor<Callback_float>,
    Constructor<Callback_Director>,
    Constructor<Callback_bool_string>,
    Constructor<Callback_int>,
    Constructor<Callback_bool>,
    Constructor<Callback_float_float>,
    Constructor<Callback_bool_int>,
    Constructor<Callback_string>,
    Constructor<Callback_Texture>,
    Constructor<Match_string>,
    Constructor<Match_Sprite>,
    Constructor<Callback_SceneObject_int_int>,
    Constructor<Callback_int_SceneObject>,
    Constructor<Callback_strings>,
    Constructor<Callback_double>,
    Constructor<Callback_int_EngineObject>,
    Constructor<Callback_SceneObject>,
    Constructor<Callback_string_AnimStateInfo>,
    Constructor<Callback_UICanvas>,
    Constructor<Callback_AsyncOp>,
};
// Classes and a callback constructor can share a table, since both are plain rows bound into the
// same module.
constexpr Row ListScrollerRows[] = {
    BOUND(RecyclingScroller),
    BOUND(CellView),
    Constructor<ScrollingChangedDelegate>,
};
constexpr Row GestureCallbacks[] = {
    Constructor<SwipeBeganHandler>,
    Constructor<SwipeMovedHandler>,
    Constructor<SwipeEndedHandler>,
    Constructor<PinchChangedHandler>,
    Constructor<TapHandler>,
};
constexpr Row TrackCallbacks[] = {
    Constructor<TrackCallback>,
    Constructor<TrackEventCallback>,
};
constexpr Row CellScrollClasses[] = {
    BOUND(Scroller),
    BOUND(ScrollViewBase),
    BOUND(CellBase),
};
// Short names such as Cell and Context are still global in C++: the module isn't part of the
// function's name, so a Cell of another module would need a different identifier, with the
// script's name given through BOUND_AS.
constexpr Row CellScrollK2Classes[] = {
    BOUND(ScrollView),
    BOUND(Context),
    BOUND(Cell),
    BOUND(CommonScrollView),
    BOUND(CommonCell),
};
constexpr Row QyvClasses[] = {
    BOUND(Billboard),
};
constexpr Row TweenCallbacks[] = {
    Constructor<TweenHook>,
};
constexpr Row GameClasses[] = {
    BOUND(SceneObjectAttach),
};
constexpr Row VellSDKClasses[] = {
    BOUND(VellSDKManagerHandler),
};
constexpr Row WXAudioClasses[] = {
    BOUND(ClipItem),
};
constexpr Row WeChatClasses[] = {
    BOUND(ClientRect),
};
// This table and the next four extend classes whose rows are in Globals: ClickManager, UIDrag,
// ListViewSimpleDelegate, PageViewSimpleDelegate and WebGLSocketNetClient.
constexpr Row ClickManagerCallbacks[] = {
    Constructor<ClickGroundDelegate>,
};
constexpr Row UIDragCallbacks[] = {
    Constructor<DropCallBackAction>,
};
constexpr Row ListDelegateCallbacks[] = {
    Constructor<ListNumberOfCellsDelegate>,
    Constructor<ListCellSizeDelegate>,
    Constructor<ListCellRefreshDelegate>,
};
constexpr Row PageDelegateCallbacks[] = {
    Constructor<PageNumberOfCellsDelegate>,
    Constructor<PageCellRefreshDelegate>,
};
constexpr Row SocketCallbacks[] = {
    Constructor<ReceiveMessageDelegate>,
};
// The path has three parts, so these end up three modules deep: QelEngine, then WebGL, then
// BaseNetClient.
constexpr Row NetClientCallbacks[] = {
    Constructor<ReceiveDelegate>,
    Constructor<DisconnectDelegate>,
    Constructor<ConnectDelegate>,
};
constexpr Row SceneEngineCallbacks[] = {
    Constructor<GetSceneNameDelegate>,
};

// Bound only when a script requires them.
constexpr Row PreLoads[] = {
    BOUND_AS("Engine.MeshRenderer", MeshRenderer),
    BOUND_AS("Engine.AnimationClip", AnimationClip),
    BOUND_AS("Engine.AnimationState", AnimationState),
};
// clang-format on

// In the order in which they are opened; one named after a class adds to that class.
struct Module {
    std::string_view path;  // empty: the global table
    // Views a constexpr table, which lives as long as the program. The length comes from the
    // array, so a new row needs no count changed.
    std::span<const Row> rows;
};
// Globals comes first, so its classes are bound before the later modules that add to them. A
// prefix may recur: Engine is opened five times, once for its own classes and again for UI,
// EventSystems, Events and AudioClip, so opening a module that already exists has to add to it and
// not replace it. Apart from PreLoads, a table takes effect only by being listed here.
constexpr Module Modules[] = {
    {"", Globals},
    {"Engine", EngineClasses},
    {"Engine.UI", UIClasses},
    {"Engine.EventSystems", EventSystemClasses},
    {"Engine.Events", EngineEvents},
    {"Engine.AudioClip", AudioClipCallbacks},
    {"Kestrel", KestrelClasses},
    {"Kestrel.EventTriggerListener", TriggerCallbacks},
    {"Kestrel.ListView", ListViewCallbacks},
    {"User", UserClasses},
    {"System", SystemCallbacks},
    {"ListScroller.UI", ListScrollerRows},
    {"TouchGestures.Gestures", GestureCallbacks},
    {"SkeletalAnimation.AnimationState", TrackCallbacks},
    {"CellScroll", CellScrollClasses},
    {"CellScroll.K2", CellScrollK2Classes},
    {"qyv", QyvClasses},
    {"Tweening.Core", TweenCallbacks},
    {"Game", GameClasses},
    {"VellSDK", VellSDKClasses},
    {"WebGLWXAudio", WXAudioClasses},
    {"WeChatWASM", WeChatClasses},
    {"ClickManager", ClickManagerCallbacks},
    {"UIDrag", UIDragCallbacks},
    {"ListViewSimpleDelegate", ListDelegateCallbacks},
    {"PageViewSimpleDelegate", PageDelegateCallbacks},
    {"WebGLSocketNetClient", SocketCallbacks},
    {"QelEngine.WebGL.BaseNetClient", NetClientCallbacks},
    {"QelEngine.WebGL.RSceneEngine", SceneEngineCallbacks},
};

static void BindRows(script::ClassTree& tree, std::span<const Row> rows) {
    for (const Row& row : rows) row.bind(tree);
}

// Peels one part off the path in each call. "Engine.UI" has its dot at 6, so Engine is opened and
// "UI" passed on. There find gives npos, which is cut to the size, 2, so UI is opened and the rest
// is empty; that ends the recursion and binds the rows.
static void BindModule(script::ClassTree& tree, std::string_view path, std::span<const Row> rows) {
    if (path.empty()) return BindRows(tree, rows);
    size_t end = std::min(path.find('.'), path.size());
    // Without the min, the last part would ask for substr(3) of a text of size 2, and string_view
    // throws when the start is past the end. The lambda borrows path, end and rows, so it has to
    // run before this call returns.
    tree.Module(path.substr(0, end),
                [&] { BindModule(tree, path.substr(std::min(end + 1, path.size())), rows); });
}

void LuaBinder::Bind(LuaState& L) {
    // Taken before the tree is built, so that the logged time covers its setup too.
    float begin = engine::Current().time.Realtime();
    script::ClassTree tree(L);
    // Held open around all the modules and the host's libraries, so each path starts from the
    // global table.
    tree.Module("", [&] {
        for (const Module& module : Modules) BindModule(tree, module.path, module.rows);
        // Last, so a host library finds the client's modules already built. The list is read at
        // this moment: a library added later misses this state. Entries are called unchecked, so
        // none may be null.
        for (auto bind : hostLibraries) bind(tree);
    });
    // The outermost module call has returned by now, so these rows carry full dotted names. Only
    // what is bound between this pair is deferred; a class to be held back belongs in PreLoads and
    // not in EngineClasses.
    L.BeginPreLoad();
    BindRows(tree, PreLoads);
    L.EndPreLoad();
    engine::LogInfo(
        base::Format("Register lua type cost time: {0}", engine::Current().time.Realtime() - begin));
}
