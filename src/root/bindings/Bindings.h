// What each class shows to the scripts: one function a class, called while its module is open.
#pragma once

#include "base/Typed.h"
#include "engine/Object.h"

namespace engine {
// Declarations are enough here: the two classes appear only in the signature of GetComponent at
// the end, which keeps their headers out of each file that includes this one.
class Component;
class SceneObject;
}  // namespace engine
namespace script {
// Passed only by reference below, so the full class is needed just where a binding is written or a
// tree is made.
class ClassTree;
}

// ---- the engine and its UI package --------------------------------------------------------------

void BindAnimation(script::ClassTree& tree);
// These functions stand in the global namespace, even for classes that live in another one. A
// definition placed inside a namespace would be a different function, and calls through this
// header would then fail to link.
void BindAnimationClip(script::ClassTree& tree);
void BindAnimationPlayableAsset(script::ClassTree& tree);
void BindAnimator(script::ClassTree& tree);
void BindAnimatorOverrideController(script::ClassTree& tree);
void BindApplication(script::ClassTree& tree);
void BindArchive(script::ClassTree& tree);
void BindArchiveRequest(script::ClassTree& tree);
void BindAsset(script::ClassTree& tree);
void BindAsyncOperation(script::ClassTree& tree);
void BindAudioClip(script::ClassTree& tree);
void BindAudioMixerGroup(script::ClassTree& tree);
// The client's part below has BindAudioSourceItem and BindAudioSourcePool, which are separate
// functions; calling one doesn't call the others.
void BindAudioSource(script::ClassTree& tree);
void BindAvatar(script::ClassTree& tree);
void BindBaseInput(script::ClassTree& tree);
void BindBaseInputModule(script::ClassTree& tree);
void BindBoxCollider(script::ClassTree& tree);
void BindBoxCollider2D(script::ClassTree& tree);
void BindButton(script::ClassTree& tree);
void BindCamera(script::ClassTree& tree);
void BindSkybox(script::ClassTree& tree);
void BindLight(script::ClassTree& tree);
void BindProjector(script::ClassTree& tree);
void BindComputeShader(script::ClassTree& tree);
void BindCanvas(script::ClassTree& tree);
void BindCanvasGroup(script::ClassTree& tree);
void BindCanvasScaler(script::ClassTree& tree);
void BindCollider(script::ClassTree& tree);
// Declarations run nothing, so their order here says nothing about the order of the calls. Whoever
// calls them decides that, and moving a line in this list changes no behaviour.
void BindComponent(script::ClassTree& tree);
void BindDataAsset(script::ClassTree& tree);
void BindEventSystem(script::ClassTree& tree);
void BindFont(script::ClassTree& tree);
void BindGraphic(script::ClassTree& tree);
void BindShadow(script::ClassTree& tree);
void BindOutline(script::ClassTree& tree);
void BindImage(script::ClassTree& tree);
void BindInputField(script::ClassTree& tree);
void BindLog(script::ClassTree& tree);
void BindMaterial(script::ClassTree& tree);
void BindMesh(script::ClassTree& tree);
void BindMeshCollider(script::ClassTree& tree);
void BindMeshFilter(script::ClassTree& tree);
void BindMeshRenderer(script::ClassTree& tree);
// Each binding returns nothing, so a caller can't learn of a failure from a result. What a binding
// achieves has to show in the tree it was given.
void BindObject(script::ClassTree& tree);
void BindParticleRenderer(script::ClassTree& tree);
void BindParticleSystem(script::ClassTree& tree);
void BindPhysics(script::ClassTree& tree);
void BindPlayableDirector(script::ClassTree& tree);
void BindPointerEventData(script::ClassTree& tree);
void BindPreferences(script::ClassTree& tree);
void BindRawImage(script::ClassTree& tree);
void BindRectTransform(script::ClassTree& tree);
void BindReflectionProbe(script::ClassTree& tree);
void BindRenderPipelineAsset(script::ClassTree& tree);
// BindRenderTextures in the client's part differs by one letter and has the same signature, so the
// compiler accepts either in place of the other.
void BindRenderTexture(script::ClassTree& tree);
void BindRenderer(script::ClassTree& tree);
// The same care is needed with BindSceneObjects, which differs only in its last letter.
void BindSceneObject(script::ClassTree& tree);
void BindScreen(script::ClassTree& tree);
void BindShader(script::ClassTree& tree);
void BindShaderVariantCollection(script::ClassTree& tree);
void BindSkeletonAtlas(script::ClassTree& tree);
void BindSkeletonData(script::ClassTree& tree);
void BindSkinnedMeshRenderer(script::ClassTree& tree);
void BindSlider(script::ClassTree& tree);
void BindSprite(script::ClassTree& tree);
void BindSpriteAtlas(script::ClassTree& tree);
void BindSpriteRenderer(script::ClassTree& tree);
void BindSystemInfo(script::ClassTree& tree);
void BindText(script::ClassTree& tree);
void BindTextAsset(script::ClassTree& tree);
void BindTexture(script::ClassTree& tree);
void BindTime(script::ClassTree& tree);
void BindTransform(script::ClassTree& tree);
void BindTween(script::ClassTree& tree);
void BindUIData(script::ClassTree& tree);
void BindVolume(script::ClassTree& tree);
// A new class needs three things: a declaration here, a definition with the same signature, and a
// call while its module is open. The declaration alone shows nothing to the scripts.
void BindVolumeProfile(script::ClassTree& tree);

// ---- the client ---------------------------------------------------------------------------------

void BindApkAssets(script::ClassTree& tree);
void BindAssetID(script::ClassTree& tree);
void BindAssetLoadPools(script::ClassTree& tree);
void BindAudioItem(script::ClassTree& tree);
void BindAudioSourceItem(script::ClassTree& tree);
void BindAudioSourcePool(script::ClassTree& tree);
// BindWebGLChannelAgent further down is a function of its own, so a change to one doesn't reach
// the other.
void BindChannelAgent(script::ClassTree& tree);
void BindChannelUserInfo(script::ClassTree& tree);
void BindClientRect(script::ClassTree& tree);
void BindClipItem(script::ClassTree& tree);
void BindDeviceInfo(script::ClassTree& tree);
void BindDeviceTool(script::ClassTree& tree);
void BindEmbedWebView(script::ClassTree& tree);
void BindEncryptMgr(script::ClassTree& tree);
void BindFPSSampler(script::ClassTree& tree);
void BindGameLayers(script::ClassTree& tree);
void BindGameRoot(script::ClassTree& tree);
void BindGridFindWay(script::ClassTree& tree);
void BindImageAttach(script::ClassTree& tree);
void BindListenTrigger(script::ClassTree& tree);
void BindLuaCall(script::ClassTree& tree);
void BindLuaUInt64(script::ClassTree& tree);
void BindMD5(script::ClassTree& tree);
// One digit apart from the line above and equal in signature, so a mix-up compiles and leaves one
// of the two unbound.
void BindMD52(script::ClassTree& tree);
void BindMainCameraCullUI(script::ClassTree& tree);
void BindMinimapCamera(script::ClassTree& tree);
void BindOptimizeShaderKeywordAsset(script::ClassTree& tree);
void BindPostEffectHelperK2(script::ClassTree& tree);
void BindQELEffect(script::ClassTree& tree);
void BindRenderTextures(script::ClassTree& tree);
void BindShadowProjector(script::ClassTree& tree);
void BindQualityConfig(script::ClassTree& tree);
void BindRSceneEngine(script::ClassTree& tree);
void BindSceneLoads(script::ClassTree& tree);
void BindRawImageAttach(script::ClassTree& tree);
void BindReportMgr(script::ClassTree& tree);
void BindSceneObjects(script::ClassTree& tree);
void BindScheduler(script::ClassTree& tree);
void BindSignalHandle(script::ClassTree& tree);
void BindStringPool(script::ClassTree& tree);
void BindStringUtil(script::ClassTree& tree);
void BindTweenBridge(script::ClassTree& tree);
void BindUINameTable(script::ClassTree& tree);
void BindUtilClient(script::ClassTree& tree);
void BindVellSDKManagerHandler(script::ClassTree& tree);
void BindWXKeyboardInput(script::ClassTree& tree);
void BindWXRewardedVideo(script::ClassTree& tree);
// No declaration here stands under a platform condition, so each is visible in every build. A
// build without some definition still links as long as nothing in it uses that function.
void BindWebGLBundleCache(script::ClassTree& tree);
void BindWebGLByteGameAudio(script::ClassTree& tree);
void BindWebGLChannelAgent(script::ClassTree& tree);
void BindWebGLDevice(script::ClassTree& tree);
void BindWebGLGameEngineEvent(script::ClassTree& tree);
void BindWebGLHWQuickAudio(script::ClassTree& tree);
void BindWebGLJSUtility(script::ClassTree& tree);
void BindWebGLLoadUtility(script::ClassTree& tree);
void BindWebGLMemory(script::ClassTree& tree);
void BindWebGLPlatSetting(script::ClassTree& tree);
void BindWebGLPlayerPrefs(script::ClassTree& tree);
void BindWebGLWXAudio(script::ClassTree& tree);
void BindWebGLWXAudioSetting(script::ClassTree& tree);
void BindWebGLWebAudio(script::ClassTree& tree);
// Not the same as BindEmbedWebView above. As with the rest, the tree is a non-const reference: the
// caller keeps it, must have one to give, and sees the changes made to it.
void BindWebView(script::ClassTree& tree);

// Shared by scene objects and components.
engine::Ref<engine::Component> GetComponent(const engine::SceneObject& object, const base::TypeInfo* type);
