// Names that the downloaded scripts use for the client's members instead of the client's own.
#pragma once

#include <string>
#include <unordered_map>

#include "base/ByteReader.h"

namespace QelEngine::WebGL {

class WebGLLuaConfuse {
public:
    static constexpr std::string_view openProfileConfuseSplitFlag = "----openprofile----";

    static bool ReadDataInBuffer(base::ByteReader section);
    static void Clear();
    static std::string TryGetNewName(const std::string& oldName);

    static std::unordered_map<std::string, std::string> oldNewDic;
    static std::unordered_map<std::string, std::string> oldNewInProfileDic;
    static bool isReadLuaInAssetBundle;  // the scripts come from packs, built against the new names
    static bool isOpenProfile;
};

}  // namespace QelEngine::WebGL
