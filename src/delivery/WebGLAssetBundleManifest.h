// What is known of each asset archive and script pack before it is fetched.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "base/ByteReader.h"
#include "delivery/WebGLLzmaBundles.h"

namespace QelEngine::WebGL {

class WebGLAssetBundleManifest {
public:
    struct LuaAssetBundleItem {
        std::string name, md5;
        int32_t size = 0, assetCount = 0, decompressSize = 0;
    };

    static bool ReadDataInBuffer(base::ByteReader section);
    static bool ReadLuaDataInBuffer(base::ByteReader section);
    static void Clear();  // the archives; the script packs stay

    // The first pack that lists an archive carries it.
    static void AddLzma(const std::shared_ptr<WebGLLzmaBundles::LzmaItem>& lzmaItem);

    static std::vector<std::string> GetABNames();  // in the table's order
    static bool IsExists(const std::string& abName);
    static int32_t GetABAssetCount(const std::string& abName);
    static int32_t TryGetABSize(const std::string& abName);
    // Where to fetch an archive from: its pack while that is valid, else (with an empty pack name) itself.
    static bool TryGetInfo(const std::string& abName, std::string& md5, int32_t& size, std::string& lzmaName);
    static bool TryGetOwnInfo(const std::string& abName, std::string& md5, int32_t& size);
    static const std::vector<std::string>& GetABDepList(const std::string& abName);
    static const std::vector<LuaAssetBundleItem>& LuaAbList();
};

}  // namespace QelEngine::WebGL
