/*
 * Maps the string id of an asset's GUID to the ids of its archive and asset names. Loading
 * replaces the whole table. Only ids are stored, and GuidToPath turns them into text at lookup, so
 * StringPool must hold its strings by then.
 */
#include "delivery/WebGLDatabase.h"

#include <unordered_map>
#include <unordered_set>

#include "base/Format.h"
#include "delivery/StringPool.h"
#include "engine/Log.h"

namespace QelEngine::WebGL {

namespace {

struct AssetItem {
    int32_t bundleNameId = 0, assetNameId = 0;
};

std::unordered_map<int32_t, AssetItem> assetDic;  // by the string id of the GUID
std::unordered_set<int32_t> errorGuidCache;       // reported once a process

}  // namespace

bool WebGLDatabase::ReadDataInBuffer(base::ByteReader section) {
    assetDic = {};
    // Twelve bytes are three four-byte ids. The count only sizes the table; the loop runs until
    // the section is used up.
    assetDic.reserve(section.Capacity(section.I32(), 12));
    while (section.Left() > 0) {
        const int32_t guidStrId = section.I32();
        const AssetItem item{section.I32(), section.I32()};
        // A record cut short is dropped, while those before it stay.
        if (!section.Ok()) break;
        assetDic.emplace(guidStrId, item);
    }
    return section.Ok();
}

bool WebGLDatabase::GuidToPath(int32_t guidStrId, std::string& abName, std::string& assetName) {
    auto found = assetDic.find(guidStrId);
    if (found == assetDic.end()) {
        abName.clear();
        assetName.clear();
        if (errorGuidCache.insert(guidStrId).second)
            engine::LogError(
                base::Format("[WebGLAssetDatabase] GuidToPath 失败，database找不到对应的guid, {0}, {1}",
                             guidStrId, StringPool::GetString(guidStrId)));
        return false;
    }
    abName = StringPool::GetString(found->second.bundleNameId);
    assetName = StringPool::GetString(found->second.assetNameId);
    return true;
}

}  // namespace QelEngine::WebGL
