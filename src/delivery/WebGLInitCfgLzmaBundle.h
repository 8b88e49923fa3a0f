// The initial configuration: one pack with all tables, each handed to the class that owns it.
#pragma once

#include <cstdint>
#include <string>

#include "delivery/WebGLSharedBuffers.h"

namespace QelEngine::WebGL {

class WebGLInitCfgLzmaBundle {
public:
    enum class SerializeID : int32_t {
        StringPool,
        AssetBundleManifest,
        LuaAssetBundleManifest,
        LzmaInfo,
        Database,
        StealDownload,
        StealDownload1,
        LuaConfuse,
        AliasAtlas,
        StealLoad,
        StealLoad1,
        UILod,
        MaterialDatas,
        RSceneLogicDatas,
        Max
    };

    // False for a pack that can't be opened or whose tables are damaged; what could be read stays.
    static bool ReadLzma(const std::string& lzmaName, const std::string& md5, BufferHandle pack,
                         const std::string& filePath);
};

}  // namespace QelEngine::WebGL
