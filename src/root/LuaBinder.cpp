#include "root/LuaBinder.h"

#include "base/Format.h"
#include "engine/AsyncOperation.h"
#include "engine/Engine.h"
#include "root/bindings/Bindings.h"
#include "script/Binding.h"
#include "script/CallbackTypes.h"
#include "ui/PointerEventData.h"

struct Row {
    std::string_view name;
    void (*bind)(script::ClassTree& tree) = nullptr;  // null while the client doesn't have the class
};

template <class D>
constexpr Row Constructor{script::DelegateTraits<D>::Info.ShortName(), [](script::ClassTree& tree) {
                              tree.Callback<D>(script::DelegateTraits<D>::Info.ShortName());
                          }};

// clang-format off
constexpr Row Globals[] = {
    {"LuaConsole"},
    {"Log", BindLog},
    {"Projectile", BindProjectile},
    {"ProjectileSingle", BindProjectileSingle},
    {"DropdownEx"},
    {"UtilClient", BindUtilClient},
    {"MoveableObject", BindMoveableObject},
    {"CameraFollow", BindCameraFollow},
    {"CameraForward", BindCameraForward},
    {"GuideMask"},
    {"ClickManager", BindClickManager},
    {"ClickableObject", BindClickableObject},
    {"ActorAttachment", BindActorAttachment},
    {"AttachObject", BindAttachObject},
    {"FollowTarget", BindFollowTarget},
    {"CGController", BindCGController},
    {"Fazhen", BindFazhen},
    {"UIJoystick"},
    {"FPSSampler", BindFPSSampler},
    {"GameLayers", BindGameLayers},
    {"CameraShake", BindCameraShake},
    {"ScreenAdaptive", BindScreenAdaptive},
    {"AssetID", BindAssetID},
    {"Scheduler", BindScheduler},
    {"UINameTable", BindUINameTable},
    {"SignalHandle", BindSignalHandle},
    {"AccordionElement"},
    {"EventTriggerListener"},
    {"UIGrayscale"},
    {"MinimapCamera", BindMinimapCamera},
    {"NodeTemplateList"},
    {"NodeTemplateElement"},
    {"SceneOptimizeMgr", BindSceneOptimizeMgr},
    {"OverrideOrderGroupMgr"},
    {"LuaUInt64", BindLuaUInt64},
    {"EffectControl", BindEffectControl},
    {"DeviceTool", BindDeviceTool},
    {"WebView", BindWebView},
    {"PageView"},
    {"QualityConfig", BindQualityConfig},
    {"ChannelAgent", BindChannelAgent},
    {"ChannelUserInfo", BindChannelUserInfo},
    {"UIGradient"},
    {"AudioItem", BindAudioItem},
    {"AudioSourcePool", BindAudioSourcePool},
    {"MD5", BindMD5},
    {"MD52", BindMD52},
    {"StringUtil", BindStringUtil},
    {"UIDrag"},
    {"ListViewDelegate"},
    {"ListViewCell"},
    {"ListViewPageScroll"},
    {"ListViewPageScroll2"},
    {"ListViewSimpleDelegate"},
    {"PageViewSimpleDelegate"},
    {"ListenTrigger", BindListenTrigger},
    {"GameRoot", BindGameRoot},
    {"GridFindWay", BindGridFindWay},
    {"Gestures", BindGestures},
    {"Gesture", BindGesture},
    {"EditorResourceMgr"},
    {"UIEffect"},
    {"ActorRender", BindActorRender},
    {"UIOverrideOrder"},
    {"UI3DModel"},
    {"MeshSprite"},
    {"EmojiText"},
    {"UIGrey"},
    {"K2Grey"},
    {"RuntimeGUIMgr"},
    {"ShadowProjector", BindShadowProjector},
    {"CameraSnapshot", BindCameraSnapshot},
    {"UICameraSnapshotK2", BindUICameraSnapshotK2},
    {"UI3DShadow"},
    {"SafeAreaAdpater"},
    {"UIAttachName"},
    {"UIFollowTarget"},
    {"PostEffectHelperK2", BindPostEffectHelperK2},
    {"LightningMove", BindLightningMove},
    {"BindBones", BindBindBones},
    {"Bones", BindBonesOfPart},
    {"CGAttachCamera", BindCGAttachCamera},
    {"AttachTransform", BindAttachTransform},
    {"ShowFPS"},
    {"DamageTextControllerUV"},
    {"OptimizeShaderKeywordAsset", BindOptimizeShaderKeywordAsset},
    {"WebGLPlayerPrefs", BindWebGLPlayerPrefs},
    {"EncryptMgr", BindEncryptMgr},
    {"ApkAssets", BindApkAssets},
    {"ReportMgr", BindReportMgr},
    {"WebGLChannelAgent", BindWebGLChannelAgent},
    {"WebGLLoadUtility", BindWebGLLoadUtility},
    {"WebGLPlatSetting", BindWebGLPlatSetting},
    {"WebGLDevice", BindWebGLDevice},
    {"QELEffect", BindQELEffect},
    {"WebGLWXAudio", BindWebGLWXAudio},
    {"WebGLWXAudioSetting", BindWebGLWXAudioSetting},
    {"AudioSourceItem", BindAudioSourceItem},
    {"WebGLWebAudio", BindWebGLWebAudio},
    {"WebGLBundleCache", BindWebGLBundleCache},
    {"WXKeyboardInput", BindWXKeyboardInput},
    {"RawImageAttach", BindRawImageAttach},
    {"ImageAttach", BindImageAttach},
    {"WebGLSocketNetClient", BindWebGLSocketNetClient},
    {"BaseNetClient", BindBaseNetClient},
    {"ActorAnimController", BindActorAnimController},
    {"AssetLoadPools", BindAssetLoadPools},
    {"WebGLMemory", BindWebGLMemory},
    {"SceneObjects", BindSceneObjects},
    {"SceneLoads", BindSceneLoads},
    {"StringPool", BindStringPool},
    {"WebGLGameEngineEvent", BindWebGLGameEngineEvent},
    {"LuaCall", BindLuaCall},
    {"WebGLJSUtility", BindWebGLJSUtility},
    {"DeviceInfo", BindDeviceInfo},
    {"RenderTextures", BindRenderTextures},
    {"WXRewardedVideo", BindWXRewardedVideo},
    {"RSceneEngine", BindRSceneEngine},
    {"RSceneLoads", BindRSceneLoads},
    {"UIFollowDistance"},
    {"WebGLHWQuickAudio", BindWebGLHWQuickAudio},
    {"WebGLByteGameAudio", BindWebGLByteGameAudio},
    {"EmbedWebView", BindEmbedWebView},
    {"TweenBridge", BindTweenBridge},
    {"MainCameraCullUI", BindMainCameraCullUI},
};
constexpr Row EngineClasses[] = {
    {"Object", BindObject},
    {"Component", BindComponent},
    {"SceneObject", BindSceneObject},
    {"Transform", BindTransform},
    {"RectTransform", BindRectTransform},
    {"Camera", BindCamera},
    {"Skybox", BindSkybox},
    {"Light", BindLight},
    {"Projector", BindProjector},
    {"ComputeShader", BindComputeShader},
    {"Collider", BindCollider},
    {"BoxCollider", BindBoxCollider},
    {"TextAsset", BindTextAsset},
    {"Texture", BindTexture},
    {"RenderTexture", BindRenderTexture},
    {"Sprite", BindSprite},
    {"Shader", BindShader},
    {"Material", BindMaterial},
    {"Asset", BindAsset},
    {"DataAsset", BindDataAsset},
    {"Archive", BindArchive},
    {"ArchiveRequest", BindArchiveRequest},
    {"Renderer", BindRenderer},
    {"MeshFilter", BindMeshFilter},
    {"SkinnedMeshRenderer", BindSkinnedMeshRenderer},
    {"SpriteRenderer", BindSpriteRenderer},
    {"TrailRenderer", BindTrailRenderer},
    {"LODGroup", BindLODGroup},
    {"ParticleSystem", BindParticleSystem},
    {"ParticleRenderer", BindParticleRenderer},
    {"Animation", BindAnimation},
    {"Animator", BindAnimator},
    {"Avatar", BindAvatar},
    {"AnimatorStateInfo", BindAnimatorStateInfo},
    {"RuntimeAnimatorController", BindRuntimeAnimatorController},
    {"AnimatorController", BindAnimatorController},
    {"AnimatorOverrideController", BindAnimatorOverrideController},
    {"PlayableDirector", BindPlayableDirector},
    {"TimelineAsset", BindTimelineAsset},
    {"TrackAsset", BindTrackAsset},
    {"AnimationTrack", BindAnimationTrack},
    {"SignalTrack", BindSignalTrack},
    {"SignalAsset", BindSignalAsset},
    {"SignalReceiver", BindSignalReceiver},
    {"AudioListener", BindAudioListener},
    {"AnimationPlayableAsset", BindAnimationPlayableAsset},
    {"MeshCollider", BindMeshCollider},
    {"BoxCollider2D", BindBoxCollider2D},
    {"ReflectionProbe", BindReflectionProbe},
    {"AudioClip", BindAudioClip},
    {"AudioMixerGroup", BindAudioMixerGroup},
    {"AudioSource", BindAudioSource},
    {"Mesh", BindMesh},
    {"SpriteAtlas", BindSpriteAtlas},
    {"SkeletonAtlas", BindSkeletonAtlas},
    {"SkeletonData", BindSkeletonData},
    {"ShaderVariantCollection", BindShaderVariantCollection},
    {"RenderPipelineAsset", BindRenderPipelineAsset},
    {"Font", BindFont},
    {"Tween", BindTween},
    {"AsyncOperation", BindAsyncOperation},
    {"Application", BindApplication},
    {"Screen", BindScreen},
    {"SystemInfo", BindSystemInfo},
    {"Time", BindTime},
    {"Physics", BindPhysics},
    {"Volume", BindVolume},
    {"VolumeProfile", BindVolumeProfile},
    {"Preferences", BindPreferences},
    {"Log", BindLog},
};
constexpr Row UIClasses[] = {
    {"Canvas", BindCanvas},
    {"CanvasGroup", BindCanvasGroup},
    {"CanvasScaler", BindCanvasScaler},
    {"Graphic", BindGraphic},
    {"Shadow", BindShadow},
    {"Outline", BindOutline},
    {"Image", BindImage},
    {"RawImage", BindRawImage},
    {"Button", BindButton},
    {"Slider", BindSlider},
    {"UIData", BindUIData},
    {"Text", BindText},
    {"InputField", BindInputField},
};
constexpr Row EventSystemClasses[] = {
    {"EventSystem", BindEventSystem},
    {"BaseInput", BindBaseInput},
    {"BaseInputModule", BindBaseInputModule},
    {"PointerEventData", BindPointerEventData},
};
constexpr Row EngineEvents[] = {
    Constructor<EventAction>,
    Constructor<EventAction_bool>,
    Constructor<EventAction_string>,
    Constructor<EventAction_float>,
    Constructor<EventAction_Vec2>,
    Constructor<EventAction_int>,
};
constexpr Row AudioClipCallbacks[] = {
    Constructor<SampleReadCallback>,
    Constructor<SamplePositionCallback>,
};
constexpr Row KestrelClasses[] = {
    {"CircleImage"},
    {"ListView"},
    {"LookTarget", BindLookTarget},
    {"Singleton_OverrideOrderGroupMgr"},
    {"Singleton_RuntimeGUIMgr"},
};
constexpr Row TriggerCallbacks[] = {
    Constructor<PointerEventDelegate>,
};
constexpr Row ListViewCallbacks[] = {
    Constructor<GetCellSizeDelegate>,
};
constexpr Row UserClasses[] = {
    {"UISpriteSwitch"},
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
constexpr Row ScrollerCallbacks[] = {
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
    {"ScrollView"},
    {"Context"},
    {"Cell"},
    {"CommonScrollView"},
    {"CommonCell"},
};
constexpr Row QyvClasses[] = {
    {"Billboard", BindBillboard},
};
constexpr Row TweenCallbacks[] = {
    Constructor<TweenHook>,
};
constexpr Row GameClasses[] = {
    {"SceneObjectAttach", BindSceneObjectAttach},
};
constexpr Row VellSDKClasses[] = {
    {"VellSDKManagerHandler", BindVellSDKManagerHandler},
};
constexpr Row WXAudioClasses[] = {
    {"ClipItem", BindClipItem},
};
constexpr Row WeChatClasses[] = {
    {"ClientRect", BindClientRect},
};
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
    {"Engine.MeshRenderer", BindMeshRenderer},
    {"Engine.AnimationClip", BindAnimationClip},
    {"Engine.AnimationState", BindAnimationState},
};
// clang-format on

// In the order in which they are opened; one named after a class adds to that class.
struct Module {
    std::string_view path;  // empty: the global table
    std::span<const Row> rows;
};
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
    {"ListScroller.UI", ScrollerCallbacks},
    {"TouchGestures.Gestures", GestureCallbacks},
    {"SkeletalAnimation.AnimationState", TrackCallbacks},
    {"CellScroll.K2", CellScrollClasses},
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
    for (const Row& row : rows)
        if (row.bind) row.bind(tree);
}

static void BindModule(script::ClassTree& tree, std::string_view path, std::span<const Row> rows) {
    if (path.empty()) return BindRows(tree, rows);
    size_t end = std::min(path.find('.'), path.size());
    tree.Module(path.substr(0, end),
                [&] { BindModule(tree, path.substr(std::min(end + 1, path.size())), rows); });
}

void LuaBinder::Bind(LuaState& L) {
    float begin = engine::Current().time.Realtime();
    script::ClassTree tree(L);
    tree.Module("", [&] {
        for (const Module& module : Modules) BindModule(tree, module.path, module.rows);
        for (auto bind : hostLibraries) bind(tree);
    });
    L.BeginPreLoad();
    BindRows(tree, PreLoads);
    L.EndPreLoad();
    engine::LogInfo(
        base::Format("Register lua type cost time: {0}", engine::Current().time.Realtime() - begin));
}
