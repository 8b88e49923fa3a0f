/*
 * Keeps name, md5, size and asset count of each archive, and tells from where it is to be fetched.
 * ReadDataInBuffer rebuilds the archive table and drops the packs, so AddLzma has to be called
 * after it. TryGetInfo then prefers a valid pack and falls back to the archive's own record. Names
 * and md5s are ids in the string pool, which must be filled before either table is read. Both
 * readers also set the sizes of shared buffers from the largest entries they met.
 */
#include "delivery/WebGLAssetBundleManifest.h"

#include <algorithm>
#include <unordered_map>

#include "base/Format.h"
#include "core/SystemInfos.h"
#include "core/WebGLLogs.h"
#include "delivery/OpenPack.h"
#include "delivery/StringPool.h"
#include "delivery/WebGLSharedBuffers.h"
#include "engine/Log.h"

namespace QelEngine::WebGL {

namespace {

// 3 << 20 is 3145728 bytes. The test is "less than", so an archive of exactly that size is left
// out as well.
constexpr int32_t largeArchive = 3 << 20;  // rare ones of this size get buffers of their own

struct AssetBundleItem {
    int32_t md5StrId = 0, size = 0, assetCount = 0;
};

struct Tables {
    std::unordered_map<std::string, AssetBundleItem> abMd5Dic;
    // Growing an unordered_map doesn't move its keys, so these pointers hold until the map is
    // cleared; the two must be cleared together.
    std::vector<const std::string*> abNames;  // keys of that, in the table's order
    std::unordered_map<std::string, std::vector<std::string>> abDepDic;
    std::unordered_map<std::string, std::shared_ptr<WebGLLzmaBundles::LzmaItem>> abLzmaDic;
};

Tables tables;
// Stands outside Tables, so that Clear, which replaces those as a whole, doesn't touch it.
std::vector<WebGLAssetBundleManifest::LuaAssetBundleItem> luaAbList;

const AssetBundleItem* Find(const std::string& abName) {
    auto found = tables.abMd5Dic.find(abName);
    return found == tables.abMd5Dic.end() ? nullptr : &found->second;
}

void ReadDependencies(base::ByteReader& section, const std::string& abName, int32_t count) {
    std::vector<std::string> names;
    while (count-- > 0 && section.Ok()) names.emplace_back(section.Text16());
    // A list that breaks off is dropped whole; the caller sees the failed section and stops.
    if (!section.Ok()) return;
    engine::LogError(
        base::Format("[WebGLAssetBundleManifest] "
                     "ReadDataInBuffer，不要使用任何依赖！！，将导致加载性能和内存压力。 {0}, {1}",
                     abName, names.size()));
    tables.abDepDic[abName] = std::move(names);
}

}  // namespace

bool WebGLAssetBundleManifest::ReadDataInBuffer(base::ByteReader section) {
    const bool isDebug = SystemInfos::GetIsDebugMode();
    int32_t largest = 0;
    tables.abNames.clear();
    tables.abMd5Dic.clear();
    // The table of packs comes after this one and brings new entries.
    tables.abLzmaDic.clear();
    section.I32();  // the number of records
    while (section.Left() > 0) {
        const std::string& abName = StringPool::GetString(section.I32());
        // The braces fix the order of the three reads as md5, size and asset count.
        const AssetBundleItem item{section.I32(), section.I32(), section.I32()};
        if (abName.empty()) section.Fail();
        // The count stands in each record and is read even when it is 0; the names follow it
        // directly and must be consumed before the next record.
        if (const int32_t count = section.I32(); count > 0) ReadDependencies(section, abName, count);
        if (!section.Ok()) break;
        // Of two records with the same name the first stays, and only debug mode reports the
        // second. This also keeps each name in abNames once.
        const auto [added, isNew] = tables.abMd5Dic.emplace(abName, item);
        if (isNew)
            tables.abNames.push_back(&added->first);
        else if (isDebug)
            WebGLLogs::LogError(
                WebGLLogType::Error_One,
                base::Format("[WebGLAssetBundleManifest]重复的AssetBundle名字,请检查打包日志 : {0}, {1}",
                             abName, item.md5StrId));
        if (item.size < largeArchive) largest = std::max(largest, item.size);
    }
    WebGLSharedBuffers::SetBufferSize(BufferSizeType::AssetBundle, largest);
    return section.Ok();
}

bool WebGLAssetBundleManifest::ReadLuaDataInBuffer(base::ByteReader section) {
    int32_t largest = 0, largestDecompressed = 0;
    luaAbList.clear();
    // One record is five numbers of four bytes each, hence 20.
    luaAbList.reserve(section.Capacity(section.I32(), 20));
    while (section.Left() > 0) {
        const int32_t nameStrId = section.I32(), md5StrId = section.I32();
        const int32_t size = section.I32(), assetCount = section.I32(), decompressSize = section.I32();
        const std::string& name = StringPool::GetString(nameStrId);
        if (name.empty()) section.Fail();
        if (!section.Ok()) break;
        luaAbList.push_back({name, StringPool::GetString(md5StrId), size, assetCount, decompressSize});
        // The two maxima are kept apart, because the pack that is largest compressed need not be
        // the largest once it is unpacked.
        if (size < largestPack) largest = std::max(largest, size);
        if (decompressSize < largestPack) largestDecompressed = std::max(largestDecompressed, decompressSize);
    }
    WebGLSharedBuffers::SetBufferSize(BufferSizeType::CompressBr, largest);
    WebGLSharedBuffers::SetBufferSize(BufferSizeType::LuaDecompressBr, largestDecompressed);
    return section.Ok();
}

void WebGLAssetBundleManifest::Clear() { tables = {}; }

void WebGLAssetBundleManifest::AddLzma(const std::shared_ptr<WebGLLzmaBundles::LzmaItem>& lzmaItem) {
    // All archives of a pack share one LzmaItem. When its valid flag is cleared, TryGetInfo turns
    // to the own records of all of them at once, with no change to this table.
    for (const std::string& abName : lzmaItem->abNameList) tables.abLzmaDic.emplace(abName, lzmaItem);
}

std::vector<std::string> WebGLAssetBundleManifest::GetABNames() {
    std::vector<std::string> names;
    for (const std::string* name : tables.abNames) names.push_back(*name);
    return names;
}

bool WebGLAssetBundleManifest::IsExists(const std::string& abName) { return Find(abName) != nullptr; }

int32_t WebGLAssetBundleManifest::GetABAssetCount(const std::string& abName) {
    const AssetBundleItem* item = Find(abName);
    // 0 also stands for an unknown archive; IsExists tells the two apart.
    return item ? item->assetCount : 0;
}

int32_t WebGLAssetBundleManifest::TryGetABSize(const std::string& abName) {
    const AssetBundleItem* item = Find(abName);
    return item ? item->size : 0;
}

bool WebGLAssetBundleManifest::TryGetOwnInfo(const std::string& abName, std::string& md5, int32_t& size) {
    const AssetBundleItem* item = Find(abName);
    // The results are overwritten on a miss too, so the caller never keeps old values.
    md5 = item ? StringPool::GetString(item->md5StrId) : std::string();
    size = item ? item->size : 0;
    return item != nullptr;
}

bool WebGLAssetBundleManifest::TryGetInfo(const std::string& abName, std::string& md5, int32_t& size,
                                          std::string& lzmaName) {
    auto pack = tables.abLzmaDic.find(abName);
    // Md5 and size are those of the pack. For an archive of 100 bytes in a pack of 900 the size is
    // 900, and 100 once the pack is no longer valid.
    if (pack != tables.abLzmaDic.end() && pack->second->valid) {
        md5 = pack->second->md5;
        size = pack->second->size;
        lzmaName = pack->second->lzmaName;
        return true;
    }
    lzmaName.clear();
    return TryGetOwnInfo(abName, md5, size);
}

const std::vector<std::string>& WebGLAssetBundleManifest::GetABDepList(const std::string& abName) {
    // Static, because a reference is returned and has to outlive the call.
    static const std::vector<std::string> emptyDepList;
    auto found = tables.abDepDic.find(abName);
    return found == tables.abDepDic.end() ? emptyDepList : found->second;
}

const std::vector<WebGLAssetBundleManifest::LuaAssetBundleItem>& WebGLAssetBundleManifest::LuaAbList() {
    return luaAbList;
}

}  // namespace QelEngine::WebGL
