// The six steps of a start, one after the other, each needing what the one before produced: where they stand
// and who hears of it.
#pragma once

#include <array>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "delivery/FetchPack.h"

class LuaBundleLoader;
namespace Json::Analysis {
class JsonArray;
}

namespace QelEngine::WebGL {

class LoadSteps {
public:
    enum class LoadStepType : int32_t {
        QueryUrl,
        ApkUpdate,
        VersionTxt,
        InitCfgLzma,
        InitResLzma,
        LoginLuaLzma,
        Max
    };
    // Also of what is fetched later.
    enum class State : int32_t {
        None,
        WaitLoad,
        Loading,
        LoadSucc,
        LoadFail,
        LoadCancel,
        WaitDecompress,
        DecompressEnd
    };
    struct LoadResult {
        bool isSucc = false;
        bool isLoading = false;
        std::string failedReason;
    };
    using Progress = std::function<void(LoadStepType, float)>;
    using Complete = std::function<void(const LoadResult&)>;

    // Seconds without a network that don't end a start: a phone may be changing from one to another.
    static constexpr double OfflinePatience = 20;

    void Start(Progress progress, Complete complete);
    void Stop();  // nobody hears of it any more
    bool IsLoading() const { return loadResult.isLoading; }
    LoadStepType TakeWaiting();  // the step to be started now, at most one a frame; `Max`: none

    void OnLoadStepStart(LoadStepType step);
    void OnLoadStepSuccess(LoadStepType step);
    void OnLoadFail(LoadStepType step, const std::string& failedReason);  // ends the load

    std::shared_ptr<FailedUpdateUrls> failedUrls;  // each address may fail once a start

private:
    State& StateOf(LoadStepType step) { return loadStepDic[size_t(step)]; }
    void End(LoadResult result);

    std::array<State, size_t(LoadStepType::Max)> loadStepDic{};
    float nextLoadTime = 0;
    LoadResult loadResult;
    Progress loadProgressCallback;
    Complete loadCompeteCallback;
};

// What a load is told by the root component.
struct LoadParams {
    std::vector<std::string> queryUrls;  // tried in this order
    std::string auditQueryUrl;           // in place of these, when there is one
    std::string auditQueryKey;           // its answer is scrambled with
    std::string overrideUpdateUrl;       // goes before the query's; ends with "/"
    bool isLoadAssetBundle = false;      // else the steps succeed without fetching
    bool isUseWebGL2 = false;
    bool isOpenProfile = false;  // script packs made for profiling
    bool useDxt = false;
    bool isMobileWeb = false;
    std::shared_ptr<LuaBundleLoader> luaBundleLoader;
    std::function<void(const std::shared_ptr<Json::Analysis::JsonArray>&)> saveFallbackUrlCallback;
    std::function<void(const std::string&)> setDataCDNFunc;
};

}  // namespace QelEngine::WebGL
