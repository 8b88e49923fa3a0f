// Archives in the cache: how often each one came and was used, and how long it stayed.
#pragma once

#include "diagnostics/profiles/Records.h"
#include "diagnostics/profiles/ReportingProfile.h"

namespace QelEngine::WebGL {

class WebGLABProfile final : public TableProfile {
public:
    static constexpr WebGLProfileType Kind = WebGLProfileType::WebGLABProfile;
    WebGLABProfile() : TableProfile(Kind, "ab.csv", "Res-AssetBundle") {}
    static void ReceiveHooks();

    void OnCacheAssetBundle(std::string_view bundleName, int32_t size);
    void OnUseBundle(std::string_view bundleName);
    void OnUnloadAssetBundle(std::string_view bundleName);

private:
    struct ABItem : LoadRecord {
        int32_t size = 0;  // in bytes, when it first came
    };
    std::string WriteTable() override;

    OrderedMap<std::string, ABItem> abDic;
};

}  // namespace QelEngine::WebGL
