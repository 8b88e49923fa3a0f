// The initial configuration: one pack with all tables, each handed to the class that owns it.
#pragma once

#include <cstdint>
#include <string>

#include "base/ByteReader.h"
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

    // Reads the table of a class that stands above the downloads; root/ fills them in. A section without a
    // reader is passed over.
    using SectionReader = bool (*)(base::ByteReader section);
    static void SetReader(SerializeID section, SectionReader reader);
    static inline const std::string packName = "lzmas/initcfg_brotli";
    static std::string FilePath();  // of this start's

    // False for a pack that can't be opened or whose tables are damaged; what could be read stays.
    static bool ReadLzma(const std::string& lzmaName, const std::string& md5, BufferHandle pack,
                         const std::string& filePath);
};

}  // namespace QelEngine::WebGL
