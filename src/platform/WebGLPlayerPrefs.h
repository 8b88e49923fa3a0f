// The client's stored preferences. Page and mini-game hosts keep none.
#pragma once

#include <cstdint>
#include <string>

#include "base/Typed.h"

class WebGLPlayerPrefs final : public base::Typed {
    TYPED(WebGLPlayerPrefs, base::Typed, "WebGLPlayerPrefs")

    static void SetInt(const std::string& key, int32_t value);
    static int32_t GetInt(const std::string& key, int32_t defaultValue);
    static void SetFloat(const std::string& key, float value);
    static float GetFloat(const std::string& key, float defaultValue);
    static void SetString(const std::string& key, const std::string& value);
    static std::string GetString(const std::string& key, const std::string& defaultValue);
    static bool HasKey(const std::string& key);
    static void DeleteKey(const std::string& key);
    static void Save();

    // Calls and the data they moved, for the statistics overlay; both may wrap.
    static inline uint32_t totalTimes = 0, totalSize = 0;
};
