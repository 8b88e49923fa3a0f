/*
 * Lists the services' functions in constant tables, one table for each phase of the game's life,
 * and publishes each table as a span. The position of a row is the position of its call, so moving
 * a row changes behaviour although no function changes. Many services recur in several tables
 * under the same name, with another function and at another place. Start relies on values that
 * PlatformStart has set, and some rows of Frame and Passes reach through GameRoot::Instance, so
 * the root must exist while those run. The tables hold no state of their own; that lives in the
 * services.
 */
#include "root/ServiceOrder.h"

#include "actors/EffectOrderGroup.h"
#include "actors/WebGLActors.h"
#include "assets/AvatarAttach.h"
#include "assets/BakeMeshPools.h"
#include "assets/FontAttach.h"
#include "assets/ImageAttach.h"
#include "assets/MaterialDatas.h"
#include "assets/MaterialMgr.h"
#include "assets/MaterialPools.h"
#include "assets/RawImageAttach.h"
#include "assets/RendererVisibles.h"
#include "assets/Renderers.h"
#include "assets/SceneObjects.h"
#include "assets/ShaderWarmup.h"
#include "assets/SkeletonDataPools.h"
#include "assets/SpriteAtlasPools.h"
#include "assets/TextWarmup.h"
#include "assets/TypedPools.h"
#include "assets/UILods.h"
#include "assets/UIMinLods.h"
#include "assets/WebGLPreLoad.h"
#include "audio/WebGLWXAudio.h"
#include "audio/WebGLWebAudio.h"
#include "core/SystemInfos.h"
#include "core/WebGLGameEngineEvent.h"
#include "core/WebGLLogs.h"
#include "delivery/EncryptMgr.h"
#include "delivery/WebGLBundleCache.h"
#include "delivery/WebGLDiskCache.h"
#include "delivery/WebGLJSGC.h"
#include "delivery/WebGLLzmaBundles.h"
#include "delivery/WebGLMemory.h"
#include "delivery/WebGLSharedBuffers.h"
#include "delivery/WebGLUpdateUrl.h"
#include "diagnostics/window/ProfileWindow.h"
#include "platform/JsToGame.h"
#include "platform/WebGLChannelAgent.h"
#include "platform/WebGLDevice.h"
#include "platform/WebGLJSUtility.h"
#include "render/MainCameraCullUI.h"
#include "render/MaterialPropertyBlocks.h"
#include "root/GameRoot.h"
#include "root/LuaBundleLoader.h"
#include "scene/RSceneEngine.h"
#include "scene/SceneLoads.h"
#include "scene/SceneMeshPools.h"
#include "ui/UIStartup.h"
#include "widgets/NodeTemplateList.h"
#include "widgets/emoji/EmojiTexts.h"
#include "widgets/orders/OverrideOrderGroupMgr.h"
#include "widgets/screen/PCWebViewFitter.h"

using namespace QelEngine::WebGL;

namespace ServiceOrder {

// The last row copies a value out of WebGLDevice, so it has to stay behind the row that
// initializes WebGLDevice. WebGLMemory::Initialize comes only later, in Start, and by then finds
// the capacity already set.
static constexpr ServiceStep PlatformStart[] = {
    {"WebGLChannelAgent", &WebGLChannelAgent::Initialize},
    {"WebGLDevice", &WebGLDevice::Initialize},
    {"WebGLMemory.memoryCapacity", [] { WebGLMemory::memoryCapacity = WebGLDevice::memoryCapacity; }},
};

// A named function instead of a direct row, because whether the service starts depends on the
// channel, which is known only at run time.
static void StartWebGLJSGC() {
    // On other channels Initialize is left out, yet the Frame table still calls WebGLJSGC::Update
    // and has no such test. Update therefore has to cope with a service that was never
    // initialized.
    if (WebGLChannelAgent::IsWeb() || WebGLChannelAgent::IsAlipay())
        WebGLJSGC::Initialize(WebGLJSUtility::WebJS_StartAutoTriggerGC, WebGLJSUtility::WebJS_GC);
}

// UIStartup, WebGLDiskCache and RawImageAttachs take answers from WebGLDevice here, so
// PlatformStart must have run before. Lambdas stand where a function needs arguments or a plain
// value is set; they capture nothing, which lets them sit in a constexpr table. WebGLDiskCache has
// two rows: it is initialized first, and the channel's function for the cache mode is bound to it
// further down. A new service that reads another one while starting belongs below that one.
static constexpr ServiceStep Start[] = {
    {"WebGLGameEngineEvent",
     &WebGLGameEngineEvent::OnGameStop},  // the old scripts may report after their stop
    {"UIStartup",
     [] { UIStartup::Initialize(WebGLDevice::IsLowMem(), QelEngine::SystemInfos::s_isAssetBundle); }},
    {"WebGLMemory", &WebGLMemory::Initialize},
    {"WebGLSharedBuffers", &WebGLSharedBuffers::Initialize},
    {"WebGLLzmaBundles", &WebGLLzmaBundles::Initialize},
    {"WebGLBundleCache", &WebGLBundleCache::Initialize},
    {"AssetLoadPools", &AssetLoadPools::Initialize},
    {"AnimationClipPools", &AnimationClipPools::Initialize},
    {"AvatarPools", &AvatarPools::Initialize},
    {"SkeletonDataPools", &SkeletonDataPools::Initialize},
    {"TexturePools", &TexturePools::Initialize},
    {"SpriteAtlasPools", &SpriteAtlasPools::Initialize},
    {"SpritePools", &SpritePools::Initialize},
    {"MaterialPools", &MaterialPools::Initialize},
    {"MeshPools", &MeshPools::Initialize},
    {"BakeMeshPools", &BakeMeshPools::Initialize},
    {"SceneMeshPools", &SceneMeshPools::Initialize},
    {"TemplatePools", &TemplatePools::Initialize},
    {"SceneObjects", &SceneObjects::Initialize},
    {"SceneLoads", &SceneLoads::Initialize},
    {"WebGLPreLoad"},
    {"WebGLWXAudio", &WebGLWXAudio::Initialize},
    {"WebGLWebAudio", &WebGLWebAudio::Initialize},
    {"WebGLActors", &WebGLActors::Initialize},
    {"MainCamerCullUIs", &MainCamerCullUIs::Initialize},
    {"RSceneEngine", &RSceneEngine::Initialize},
    {"WebGLDiskCache", [] { WebGLDiskCache::Initialize(WebGLDevice::IsAndroidWx()); }},
    {"RawImageAttachs.AttachBangs", [] { RawImageAttachs::AttachBangs = !WebGLDevice::IsPCWeb(); }},
    {"WebGLByteGameAudio"},
    {"WxInputFieldKeyboard"},
    {"EmojiTexts"},
    {"JsToGame", &JsToGame::Initialize},
    {"WebGLDiskCache.setDiskCacheMode",
     [] { WebGLDiskCache::BindSetDiskCacheMode(&WebGLChannelAgent::SetDiskCacheMode); }},
    {"WebGLJSGC", &StartWebGLJSGC},
    {"EncryptMgr", &EncryptMgr::InitEncryptKey},
    {"ReportMgr"},
};

// The LuaBundleLoader row looks up GameRoot::Instance anew at each call and doesn't test it for
// null, so these steps may run only while the root and its script files exist. A service that must
// also move on in additional passes within one frame belongs in Passes instead.
static constexpr ServiceStep Frame[] = {
    {"MaterialMgr", &MaterialMgr::Update},
    {"WebGLMemory", &WebGLMemory::Update},
    {"WebGLWXAudio", &WebGLWXAudio::Update},
    {"WebGLWebAudio", &WebGLWebAudio::Update},
    {"WebGLUpdateUrl", &WebGLUpdateUrl::Update},
    {"WebGLJSGC", &WebGLJSGC::Update},
    {"WebGLActors", &WebGLActors::Update},
    {"MaterialPropertyBlocks", &MaterialPropertyBlocks::Update},
    {"UILods", &UILods::Update},
    {"WebGLLzmaBundles", &WebGLLzmaBundles::Update},
    {"WebGLByteGameAudio"},
    {"LuaBundleLoader", [] { GameRoot::Instance->ScriptFiles()->Update(); }},
    {"WebGLWasmSplitWindow"},
};

// As these rows can run several times in one frame, their functions must not take a call for a new
// frame; that holds for ClearInEveryFrame too, which opens each pass. The pools stand in another
// order than in Start: TexturePools, for example, starts before the sprite, material and mesh
// pools but is stepped after them. The last row needs a living GameRoot::Instance, as the script
// row of Frame does.
static constexpr ServiceStep Passes[] = {
    {"WebGLAssetPools.ClearInEveryFrame", &WebGLAssetPools::ClearInEveryFrame},
    {"WebGLPreLoad", &WebGLPreLoad::Update},
    {"AssetLoadPools", &AssetLoadPools::Update},
    {"SceneObjects", &SceneObjects::Update},
    {"TextWarmup", &TextWarmup::Update},
    {"ShaderWarmup", &ShaderWarmup::Update},
    {"WebGLBundleCache", &WebGLBundleCache::Update},
    {"SceneLoads", &SceneLoads::Update},
    {"WebGLSharedBuffers", &WebGLSharedBuffers::Update},
    {"ImageAttachs", &ImageAttachs::Update},
    {"RawImageAttachs", &RawImageAttachs::Update},
    {"AnimationClipPools", &AnimationClipPools::Update},
    {"AvatarPools", &AvatarPools::Update},
    {"MaterialPools", &MaterialPools::Update},
    {"MeshPools", &MeshPools::Update},
    {"BakeMeshPools", &BakeMeshPools::Update},
    {"SceneMeshPools", &SceneMeshPools::Update},
    {"SpritePools", &SpritePools::Update},
    {"SpriteAtlasPools", &SpriteAtlasPools::Update},
    {"SkeletonDataPools", &SkeletonDataPools::Update},
    {"TexturePools", &TexturePools::Update},
    {"TemplatePools", &TemplatePools::Update},
    {"WebGLLoader", [] { GameRoot::Instance->Loader()->Update(); }},
};

// ProfileWindow runs before RSceneEngine, so whatever it reads of that engine is the state before
// this frame's step.
static constexpr ServiceStep FrameEnd[] = {
    {"ProfileWindow", &ProfileWindow::Update},
    {"RSceneEngine", &RSceneEngine::Update},
    {"WebGLDiskCache"},
};

// This is no mirror image of Start. The asset pools stop before WebGLLzmaBundles and
// WebGLBundleCache, so the bundle services are still up while the pools shut down. UILods,
// UIMinLods and MaterialDatas have a row here but none in Start, because they are initialized
// later, when the resource pack is read in StartPacks.cpp. WebGLGameEngineEvent stops here and
// once more as the first row of the next Start, so its OnGameStop must bear being called twice in
// a row.
static constexpr ServiceStep Stop[] = {
    {"OverrideOrderGroupMgr", [] { OverrideOrderGroupMgr::Instance()->OnGameStop(); }},
    {"MaterialMgr", &MaterialMgr::OnGameStop},
    {"EffectOrderGroup", &EffectOrderGroup::OnGameStop},
    {"UILods", &UILods::OnGameStop},
    {"UIMinLods", &UIMinLods::OnGameStop},
    {"MaterialDatas", &MaterialDatas::OnGameStop},
    {"FontAttachs", &FontAttachs::OnGameStop},
    {"EmojiTexts", &EmojiTextSpace::EmojiTexts::OnGameStop},
    {"ImageAttachs", &ImageAttachs::OnGameStop},
    {"RawImageAttachs", &RawImageAttachs::OnGameStop},
    {"WebGLWXAudio", &WebGLWXAudio::OnGameStop},
    {"WebGLWebAudio", &WebGLWebAudio::OnGameStop},
    {"WebGLSharedBuffers", &WebGLSharedBuffers::OnGameStop},
    {"WebGLUpdateUrl", &WebGLUpdateUrl::OnGameStop},
    {"WebGLDevice", &WebGLDevice::OnGameStop},
    {"WebGLByteGameAudio"},
    {"WxInputFieldKeyboard"},
    {"SceneLoads", &SceneLoads::OnGameStop},
    {"WebGLPreLoad", &WebGLPreLoad::OnGameStop},
    {"AssetLoadPools", &AssetLoadPools::OnGameStop},
    {"SceneObjects", &SceneObjects::OnGameStop},
    {"AnimationClipPools", &AnimationClipPools::OnGameStop},
    {"AvatarPools", &AvatarPools::OnGameStop},
    {"SkeletonDataPools", &SkeletonDataPools::OnGameStop},
    {"TemplatePools",
     [] {
         // AvatarAttachs has no row of its own; its stop is tied to this one and follows directly
         // after the templates, before TexturePools and the pools below it stop.
         TemplatePools::OnGameStop();
         AvatarAttachs::OnGameStop();
     }},
    {"TexturePools", &TexturePools::OnGameStop},
    {"SpriteAtlasPools", &SpriteAtlasPools::OnGameStop},
    {"SpritePools", &SpritePools::OnGameStop},
    {"MaterialPools", &MaterialPools::OnGameStop},
    {"MeshPools", &MeshPools::OnGameStop},
    {"BakeMeshPools", &BakeMeshPools::OnGameStop},
    {"SceneMeshPools", &SceneMeshPools::OnGameStop},
    {"WebGLLzmaBundles", &WebGLLzmaBundles::OnGameStop},
    {"WebGLBundleCache", &WebGLBundleCache::OnGameStop},
    {"WebGLMemory", &WebGLMemory::OnGameStop},
    {"Renderers", &Renderers::OnGameStop},
    {"RendererVisibles", &RendererVisibles::OnGameStop},
    {"WebGLActors", &WebGLActors::OnGameStop},
    {"MainCamerCullUIs", &MainCamerCullUIs::OnGameStop},
    {"ReportMgr"},
    {"WebGLGameEngineEvent", &WebGLGameEngineEvent::OnGameStop},
    {"ProfileWindow", &ProfileWindow::OnGameStop},
    {"NodeTemplateList", &Kestrel::NodeTemplateList::OnGameStop},
    {"WebGLLogs", &WebGLLogs::OnGameStop},
    {"MaterialPropertyBlocks", &MaterialPropertyBlocks::OnGameStop},
    {"RSceneEngine", &RSceneEngine::OnGameStop},
    {"WebGLDiskCache", &WebGLDiskCache::OnGameStop},
    {"PCWebViewFitter", &PCWebViewFitter::OnGameStop},
};

// The header's extern declarations give these constants external linkage; without that include
// they would be private to this file. Each span takes its length from its array, so a new row
// needs no count changed, and the arrays are static, so the spans stay valid for the whole run.
const std::span<const ServiceStep> platformStart = PlatformStart;
const std::span<const ServiceStep> start = Start;
const std::span<const ServiceStep> frame = Frame;
const std::span<const ServiceStep> passes = Passes;
const std::span<const ServiceStep> frameEnd = FrameEnd;
const std::span<const ServiceStep> stop = Stop;

}  // namespace ServiceOrder
