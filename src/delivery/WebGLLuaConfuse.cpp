/*
 * Maps a script's old name to its new one through one of two tables, chosen by `isOpenProfile`;
 * the name comes back unchanged when it isn't listed or `isReadLuaInAssetBundle` is off.
 */
#include "delivery/WebGLLuaConfuse.h"

namespace QelEngine::WebGL {

std::unordered_map<std::string, std::string> WebGLLuaConfuse::oldNewDic;
std::unordered_map<std::string, std::string> WebGLLuaConfuse::oldNewInProfileDic;
bool WebGLLuaConfuse::isReadLuaInAssetBundle = true;
bool WebGLLuaConfuse::isOpenProfile = false;

std::string WebGLLuaConfuse::TryGetNewName(const std::string& oldName) {
    if (!isReadLuaInAssetBundle) return oldName;
    const auto& names = isOpenProfile ? oldNewInProfileDic : oldNewDic;
    auto found = names.find(oldName);
    return found == names.end() ? oldName : found->second;
}

}  // namespace QelEngine::WebGL
