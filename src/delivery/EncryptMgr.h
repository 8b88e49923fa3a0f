// Packaged files that a channel's build ships scrambled.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "base/Typed.h"

namespace QelEngine::WebGL {

class EncryptMgr : public base::Typed {
    TYPED(EncryptMgr, base::Typed, "QelEngine.WebGL.EncryptMgr")

    static void InitEncryptKey();  // throws for a malformed key and keeps the previous one
    static std::vector<uint8_t> CalcEncryptKey(const std::string& key);  // "1,2,3"; throws
    static bool IsEncryptAsset();

    // Empty while packaged files are plain, or when there is no such file.
    static std::string ReadEncryptFile(const std::string& path);
    static std::string DecryptAgentAssets(const std::string& path);  // path of a plain copy

    static std::string GetAliasResPath(const std::string& path) { return path; }
};

}  // namespace QelEngine::WebGL
