// What the client tells its profiles, a struct for each profile that listens.
//
// Callers just call a hook, whether anybody profiles or not: `DownloadHooks::OnDownloadComplete(name, size)`.
// That costs one test while the profile doesn't collect. Who has to build a text first asks before:
// `if (MemoryHooks::AddMemoryLog) …`. The profiles set the receivers.
#pragma once

#include <array>
#include <cstdint>
#include <string_view>

#include "core/LoadTypes.h"

namespace engine {
template <class T>
class Ref;
class Camera;
class Object;
class SceneObject;
class Transform;
}  // namespace engine

namespace QelEngine {
class QELEffect;
}

namespace QelEngine::WebGL {

class IActorRender;

enum class WebGLProfileType : int32_t {
    WebGLLuaProfile,
    WebGLFpsProfile,
    WebGLErrorLogProfile,
    WebGLCpuProfile,
    WebGLGLRenderInfoProfile,
    WebGLMemoryProfile,
    WebGLDownloadProfile,
    WebGLLoadProfile,
    WebGLAssetProfile,
    WebGLGoProfile,
    WebGLABProfile,
    WebGLLoginProfile,
    WebGLPowerProfile,
    WebGLParticleSystemProfile,
    WebGLSkinProfile,
    WebGLEffectProfile,
    WebGLSceneProfile,
    WebGLUIProfile,
    WebGLFrameDebugProfile,
    WebGLVerifyProfiles,
    WebGLSocketProfiles,
    WebGLShaderProfiles,
    MaxCount
};

enum class FPSModuleType : int32_t { Lua, MaxCount };

// Which profiles collect now: set by their Start and Stop, cleared when the registry drops them.
inline std::array<bool, size_t(WebGLProfileType::MaxCount)> collectingProfiles{};

template <WebGLProfileType Kind, class... A>
class ProfileHook {
public:
    using Receiver = void (*)(A...);

    explicit operator bool() const { return collectingProfiles[size_t(Kind)] && receiver; }
    void operator()(A... args) const {
        if (*this) [[unlikely]]
            receiver(args...);
    }

    Receiver receiver = nullptr;
};

// For what may come while the profile doesn't collect: the answer to its Stop.
template <class... A>
class AnytimeHook {
public:
    void operator()(A... args) const {
        if (receiver) receiver(args...);
    }

    void (*receiver)(A...) = nullptr;
};

struct CpuHooks {
    template <class... A>
    using Hook = ProfileHook<WebGLProfileType::WebGLCpuProfile, A...>;
    static inline Hook<std::string_view> Begin;
    static inline Hook<> End;
};

struct FpsHooks {
    template <class... A>
    using Hook = ProfileHook<WebGLProfileType::WebGLFpsProfile, A...>;
    static inline Hook<FPSModuleType> BeginModuleCall, EndModuleCall;
};

struct ErrorLogHooks {
    static inline ProfileHook<WebGLProfileType::WebGLErrorLogProfile, std::string_view> ConsoleErrorLog;
};

struct GLRenderInfoHooks {
    static inline ProfileHook<WebGLProfileType::WebGLGLRenderInfoProfile, std::string_view> RecordInfo;
};

struct MemoryHooks {
    static inline ProfileHook<WebGLProfileType::WebGLMemoryProfile, std::string_view> AddMemoryLog;
};

struct DownloadHooks {
    template <class... A>
    using Hook = ProfileHook<WebGLProfileType::WebGLDownloadProfile, A...>;
    // `name`: of an archive, else the address; the same at the end, which comes after the last retry.
    static inline Hook<std::string_view /*name*/, int32_t /*waitFrameInQueue*/, LoadPriority> OnDownloadStart;
    static inline Hook<std::string_view /*name*/, int32_t /*byteSize*/> OnDownloadComplete;
    static inline Hook<std::string_view /*lzmaName*/, std::string_view /*name*/, int32_t /*byteSize*/>
        OnUnCompressLzma;
};

struct LoadHooks {
    template <class... A>
    using Hook = ProfileHook<WebGLProfileType::WebGLLoadProfile, std::string_view /*bundleName*/,
                             std::string_view /*assetName*/, A...>;
    static inline Hook<LoadPriority, bool /*isAsync*/> OnLoadStart;
    static inline Hook<int32_t /*waitDownloadFrame*/, int32_t /*waitLoadFrame*/> OnLoadComplete;
    static inline Hook<LoadPriority> ChangeLoadPriority;
};

struct AssetHooks {
    template <class... A>
    using Hook = ProfileHook<WebGLProfileType::WebGLAssetProfile, std::string_view /*bundleName*/,
                             std::string_view /*assetName*/, A...>;
    static inline Hook<const engine::Ref<engine::Object>&, int32_t /*mem*/> OnLoadAsset;
    static inline Hook<> OnUseAsset, OnUnloadAsset;
};

struct GoHooks {
    static inline ProfileHook<WebGLProfileType::WebGLGoProfile, std::string_view /*bundleName*/,
                              std::string_view /*assetName*/, const engine::Ref<engine::SceneObject>&,
                              LoadPriority>
        OnCreateSceneObject;
};

struct ABHooks {
    template <class... A>
    using Hook = ProfileHook<WebGLProfileType::WebGLABProfile, std::string_view /*bundleName*/, A...>;
    static inline Hook<int32_t /*size*/> OnCacheAssetBundle;
    static inline Hook<> OnUseBundle, OnUnloadAssetBundle;
};

template <WebGLProfileType Kind>
struct EffectHooksOf {
    static inline ProfileHook<Kind, const engine::Ref<QELEffect>&> OnEffectEnable, OnEffectDisable,
        OnEffectDestroy;
};
struct ParticleSystemHooks : EffectHooksOf<WebGLProfileType::WebGLParticleSystemProfile> {};
struct EffectHooks : EffectHooksOf<WebGLProfileType::WebGLEffectProfile> {};
struct SkinHooks : EffectHooksOf<WebGLProfileType::WebGLSkinProfile> {
    static inline ProfileHook<WebGLProfileType::WebGLSkinProfile, const engine::Ref<IActorRender>&>
        OnActorRenderEnable, OnActorRenderDisable, OnActorRenderDestroy;
};

struct SceneHooks {
    static inline ProfileHook<WebGLProfileType::WebGLSceneProfile, std::string_view /*sceneName*/>
        OnLoadSceneBegin, OnLoadSceneEnd;
    // Averages of a frame, of what scene shaders draw.
    static inline ProfileHook<WebGLProfileType::WebGLSceneProfile, int32_t /*dc*/, int32_t /*triangle*/>
        RecordGLRenderInfo;
};

struct UIHooks {
    static inline ProfileHook<WebGLProfileType::WebGLUIProfile, int32_t /*dc*/> RecordGLRenderInfo;
};

struct FrameDebugHooks {
    template <class... A>
    using Hook = ProfileHook<WebGLProfileType::WebGLFrameDebugProfile, A...>;
    static inline Hook<> OnPipelineMonitorRenderBegin, OnPipelineMonitorRenderEnd;
    static inline Hook<const engine::Ref<engine::Camera>&> OnCameraRenderBegin;
    static inline AnytimeHook<std::string_view> SetFrameDebugGLCmdNames, OnCaptureFrameDebugCmdData;
};

// On the main thread only; the connection's other threads post them there.
struct SocketHooks {
    template <class... A>
    using Hook = ProfileHook<WebGLProfileType::WebGLSocketProfiles, A...>;
    static inline Hook<uint16_t /*msgCode*/, int32_t /*byteSize*/> OnSendMsg, OnReceiveMsg;
    static inline Hook<std::string_view /*address*/> OnReqConnect, OnSocketConnect;
    static inline Hook<std::string_view /*address*/, std::string_view /*reason*/> OnReqCloseSocket,
        OnSocketError;
    static inline Hook<std::string_view /*address*/, std::string_view /*statusCode*/,
                       std::string_view /*reason*/>
        OnSocketClose;
};

}  // namespace QelEngine::WebGL
