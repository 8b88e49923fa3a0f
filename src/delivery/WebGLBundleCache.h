// All loaded asset archives, by name and with counted references; the last one given back unloads its
// archive.
#pragma once

#include <cstdint>
#include <string>
#include <unordered_set>

#include "engine/Archive.h"

namespace QelEngine::WebGL {

class WebGLBundleCache {
public:
    static constexpr base::TypeInfo Info{"QelEngine.WebGL.WebGLBundleCache", &base::Typed::Info};

    struct Totals {
        int32_t totalAbCount = 0;
        int64_t totalABMemSize = 0;  // these in bytes
        int64_t totalDelayUnloadAbMemSize = 0;
        int64_t totalABSizeInMemPolicy = 0;  // of the archives that stay until a restart
    };

    static void Initialize();
    static void OnGameStop();
    static void Update();

    // The base resources tell which archives stay loaded until a restart; the second call is for those that
    // are here already.
    static void SetDontDestroy(std::unordered_set<std::string> names);
    static void OnBaseResInitialize();
    static bool IsBundleDontDestory(const std::string& bundleName);

    // `packFile` is the pack it came in, as the local cache names it; empty for one that came alone.
    static void CacheAssetBundle(const std::string& bundleName,
                                 const engine::Ref<engine::Archive>& assetBundle, int32_t size,
                                 const std::string& packFile = {});
    struct Origin {
        std::string bundleName, packFile;
    };
    static Origin OriginOf(const engine::Archive& assetBundle);  // empty for one that isn't cached
    static bool IsExistsBundle(const std::string& bundleName);
    static engine::Ref<engine::Archive> PeekAssetBundle(const std::string& bundleName);
    static engine::Ref<engine::Archive> GetAssetBundle(const std::string& bundleName);  // takes a reference

    static void ReleaseAssetBundle(const std::string& bundleName);
    static void TryDecAssetBundleRef(const std::string& bundleName);  // never unloads
    // Unloads the archive when the caller's reference is the only one; objects loaded from it live on.
    static bool TryAssetBundleUnloadFalse(const std::string& bundleName);
    // Gives the caller's reference back in `cacheTime` seconds. With the flag that unloads the archive only
    // if nobody else has taken one.
    static void DelayReleaseAssetBundle(const std::string& bundleName, float cacheTime,
                                        bool isOnlyTryUnloadTrue);

    static const Totals& GetTotals();
};

}  // namespace QelEngine::WebGL
