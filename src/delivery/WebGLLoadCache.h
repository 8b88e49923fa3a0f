// Downloaded files kept on the device, and the copies that the app package ships.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>

#include "core/LoadTypes.h"
#include "engine/Archive.h"
#include "engine/Http.h"

namespace QelEngine::WebGL {

class WebGLLoadCache {
public:
    using WriteComplete = std::function<void(const engine::Ref<engine::Archive>&, LoadResult)>;

    static void Initialize();
    static void Update();  // writes what waits, a few files at a time
    static void Clear();   // what waits is dropped and never answered; the cache stays in use
    static bool IsUseCache();

    // The archive, when the device has it; null otherwise. What turns out to be broken isn't tried again.
    static engine::Ref<engine::Archive> TryReadCache(const std::string& bundleName, const std::string& md5,
                                                     const std::string& extension, bool isLua, int32_t size);
    // Takes what was downloaded, writes it, at once or in a later frame, and answers with the archive, also
    // when there is no room for the file. `loadPriority` is read when the file is written, as it may rise
    // meanwhile.
    static void TryWriteCache(const std::string& bundleName, const std::string& md5,
                              const std::string& extension, bool isLua, int32_t size,
                              std::shared_ptr<const engine::Bytes> content, WriteComplete writeComplete,
                              bool isSync, std::shared_ptr<const LoadPriority> loadPriority,
                              bool isApart = false);  // it doesn't match its version text

    // By their path on the update server. A stored file is never replaced. True: it was written.
    static void TryCacheTextToFile(const std::string& relativePath, const std::string& text);
    static bool TryCacheBytesToFile(const std::string& relativePath, std::span<const uint8_t> bytes);
    static std::string TryGetCacheFilePath(const std::string& relativePath);  // empty without such a file
    static std::string FindCopy(const std::string& relativePath);  // packaged or stored: the one in use
    // For a pack that proved broken: the packaged copy is left out for this run, or else the stored one goes,
    // so that the next attempt finds another.
    static void RemoveCacheFile(const std::string& relativePath);
    // For one that is here and better than the device's. False when it can't be written: the old one stays.
    static bool Replace(const std::string& relativePath, std::span<const uint8_t> content);

    static bool IsInStreamingAssets(const std::string& path);
    static std::string GetStreamingAssetPath(const std::string& relativePath);  // empty without a copy
    static std::string PathToLocalUrl(const std::string& localPath);
};

}  // namespace QelEngine::WebGL
