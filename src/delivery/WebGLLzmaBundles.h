// Resource packs: dozens of asset archives in one download, read into the archive cache.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "base/ByteReader.h"
#include "delivery/WebGLSharedBuffers.h"

namespace QelEngine::WebGL {

class WebGLLzmaBundles {
public:
    struct LzmaItem {
        std::string lzmaName, md5;
        int32_t size = 0;
        std::vector<std::string> abNameList;
        bool valid = false;  // worth fetching: not read yet
    };

    static inline const std::string initResLzma = "lzmas/initres_brotli";
    static inline const std::string loginBaseresLzma = "lzmas/login_baseres_brotli";
    static inline const std::string gameBaseres_lzma = "lzmas/game_baseres_brotli";
    static inline const std::string gameBaseResXinshou_lzma = "lzmas/game_baseres_xinshou_brotli";
    static inline const std::string gameAttachres_lzma = "lzmas/game_attachres_brotli";
    static inline const std::string gameAttachresXinshou_lzma = "lzmas/game_attachres_xinshou_brotli";
    static inline const std::string xinshouscene_lzma = "lzmas/xinshouscene_brotli";
    static inline const std::string xinshou0_lzma = "lzmas/xinshou0_brotli";
    static inline const std::string xinshou1_lzma = "lzmas/xinshou1_brotli";

    static void Initialize();
    static void Update();
    static void OnGameStop();  // reads under way end without their callbacks

    static bool ReadLzmaInfoInBuffer(base::ByteReader section);
    static bool ReadUILodLzmaInfoInBuffer(base::ByteReader section);

    // Loads every archive of a downloaded pack that isn't cached yet. False for a bad pack.
    static bool ReadLzmaAndLoadAB(const std::string& lzmaName, const std::string& md5, BufferHandle pack,
                                  const std::string& filePath);
    // The same, a few archives a frame; then `readCompleteCallback`, which never runs for a bad pack.
    static bool AsyncReadLzmaAndLoadAB(const std::string& lzmaName, const std::string& md5, BufferHandle pack,
                                       const std::string& filePath,
                                       std::function<void()> readCompleteCallback);

    static std::string GetLzmaMd5(const std::string& lzmaName);  // empty for an unknown pack
    static int32_t GetLzmaSize(const std::string& lzmaName);     // 0 for an unknown pack
    static std::string GetFirstABName(const std::string& lzmaName);
    static const std::vector<std::string>* GetAllABName(
        const std::string& lzmaName);  // null for an unknown pack
    static bool IsValid(const std::string& lzmaName);
    static void InvalidLzmaItem(const std::string& lzmaName);
};

}  // namespace QelEngine::WebGL
