// Packaged files, which a channel's build may ship scrambled.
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

    // By the name in the package, whether it is scrambled or not.
    static std::string ReadPackagedText(const std::string& name);  // empty when it can't be read
    static std::string PlainPath(const std::string& name);  // empty for a scrambled file that is missing
};

}  // namespace QelEngine::WebGL
