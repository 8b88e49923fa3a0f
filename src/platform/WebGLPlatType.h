// The platforms a build can be made for.
#pragma once

#include <array>
#include <cstdint>
#include <string_view>

enum class WebGLPlatType : int32_t {
    Web,
    Weixin,
    Android,  // Android, IOS and Windows are the app builds
    IOS,
    Windows,
    Editor,
    HwQuick,
    ByteGame,
    OPPO,
    VIVO,
    XIAOMI,
    MGC,
    Alipay
};

inline constexpr std::array<std::string_view, 13> WebGLPlatTypeNames{
    "Web",      "Weixin", "Android", "IOS",    "Windows", "Editor", "HwQuick",
    "ByteGame", "OPPO",   "VIVO",    "XIAOMI", "MGC",     "Alipay"};
