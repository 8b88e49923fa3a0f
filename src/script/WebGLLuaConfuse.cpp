/*
 * Translates member names through two tables that are filled from one section of data.
 * ReadDataInBuffer replaces both tables, and TryGetNewName looks in the one that isOpenProfile
 * selects.
 */
#include "script/WebGLLuaConfuse.h"

namespace QelEngine::WebGL {

std::unordered_map<std::string, std::string> WebGLLuaConfuse::oldNewDic;
std::unordered_map<std::string, std::string> WebGLLuaConfuse::oldNewInProfileDic;
bool WebGLLuaConfuse::isReadLuaInAssetBundle = true;
bool WebGLLuaConfuse::isOpenProfile = false;

void WebGLLuaConfuse::Clear() {
    oldNewDic.clear();
    oldNewInProfileDic.clear();
}

bool WebGLLuaConfuse::ReadDataInBuffer(base::ByteReader section) {
    Clear();
    auto* names = &oldNewDic;
    while (section.Left() > 0) {
        const std::string_view oldName = section.Text16(), newName = section.Text16();
        // A pair cut short is dropped, while the pairs before it stay in the tables and the result
        // is false.
        if (!section.Ok()) break;
        // The flag pair itself is not stored; the pairs after it go to the second table.
        if (oldName == openProfileConfuseSplitFlag && newName == openProfileConfuseSplitFlag)
            names = &oldNewInProfileDic;
        else if (!oldName.empty())
            names->emplace(oldName, newName);
    }
    return section.Ok();
}

std::string WebGLLuaConfuse::TryGetNewName(const std::string& oldName) {
    if (!isReadLuaInAssetBundle) return oldName;
    const auto& names = isOpenProfile ? oldNewInProfileDic : oldNewDic;
    auto found = names.find(oldName);
    return found == names.end() ? oldName : found->second;
}

}  // namespace QelEngine::WebGL
