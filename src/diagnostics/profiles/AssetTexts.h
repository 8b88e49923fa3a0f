// How reports write about assets.
#pragma once

#include <string_view>

#include "core/LoadTypes.h"
#include "engine/Mesh.h"
#include "engine/Texture.h"

namespace QelEngine::WebGL {

constexpr std::string_view NameOf(LoadPriority value) {
    // Looked up by the enum's number, so the order must match LoadPriority's. Two swapped names
    // would still compile and mislabel the reports.
    constexpr std::string_view Names[] = {"StealLow",
                                          "Steal",
                                          "AttachEffect",
                                          "SceneLow",
                                          "Low",
                                          "SceneActorLow",
                                          "SceneActorNormal",
                                          "Normal",
                                          "ActorAnimationClip",
                                          "SceneActorHigh",
                                          "UISprite",
                                          "UIRawImage",
                                          "High",
                                          "RenderSync",
                                          "UIRenderSync",
                                          "Sync",
                                          "LogicSync",
                                          "WxSync"};
    // Stops the build when the number of priorities changes and the names don't.
    static_assert(std::size(Names) == MaxPriorityCount);
    // The cast turns a negative value into a huge one, so this one comparison covers both ends of
    // the range.
    return size_t(value) < std::size(Names) ? Names[size_t(value)] : "-";
}

constexpr std::string_view NameOf(engine::TextureFormat value) {
    constexpr std::string_view Names[] = {"RGBA32",   "ARGB32",   "RGB24",      "ASTC_4x4",  "ASTC_5x5",
                                          "ASTC_6x6", "ASTC_8x8", "ASTC_10x10", "ASTC_12x12"};
    // Takes ASTC_12x12 for the last format: one added behind it passes this check and is written
    // as a dash.
    static_assert(std::size(Names) == size_t(engine::TextureFormat::ASTC_12x12) + 1);
    return size_t(value) < std::size(Names) ? Names[size_t(value)] : "-";
}

// Of its first part.
inline int32_t TriangleCount(const engine::Mesh& mesh) {
    // Three indices make a triangle, so 36 of them give 12; a mesh without any parts gives 0.
    return mesh.indexCounts.empty() ? 0 : mesh.indexCounts.front() / 3;
}

}  // namespace QelEngine::WebGL
