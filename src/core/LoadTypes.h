// The vocabulary of everything that loads: how urgent, by whom, with what outcome, and on what device.
#pragma once

#include <cstddef>
#include <cstdint>

namespace QelEngine::WebGL {

enum class MemoryCapacity : int32_t { Big, Normal, Low };  // class of the device

// A higher value is more urgent.
enum class LoadPriority : int32_t {
    StealLow,
    Steal,
    AttachEffect,
    SceneLow,
    Low,
    SceneActorLow,
    SceneActorNormal,
    Normal,
    ActorAnimationClip,
    SceneActorHigh,
    UISprite,
    UIRawImage,
    High,
    RenderSync,
    UIRenderSync,
    Sync,
    LogicSync,
    WxSync
};
constexpr size_t MaxPriorityCount = 18;

// Priorities that share a limit.
enum class LimitCountGroup : int32_t { Steal, Low, Middle, High, Sync, Max };

enum class LoadResult : int32_t {
    Succ,
    NotExists,      // in no manifest
    ErrorFile,      // bytes came, but the file is wrong
    BadError,       // the transfer failed
    ExceptionFile,  // the bytes are right, but give no archive
    Cancel,         // everybody withdrew before the transfer started
    Silent          // no server says anything
};

// Flags: an archive under way remembers all who wait for it.
enum class LoadRequester : int32_t {
    Unknown = 1,
    SpritePool = 2,
    SpriteAtlasPool = 4,
    TexturePool = 8,
    MaterialPool = 16,
    MeshPool = 32,
    AvatarPool = 64,
    AnimationPool = 128,
    SkeletonPool = 256,
    TemplatePool = 512,
    Scene = 1024,
    Steal = 2048,
    SceneMeshLoader = 4096,
    SceneMeshHighLoader = 8192,
    Dependence = 16384,
    SceneMeshPools = 32768,
    AssetCheckProfile = 65536
};

}  // namespace QelEngine::WebGL
