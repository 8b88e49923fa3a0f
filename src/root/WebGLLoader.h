// Takes the client from an empty start to where the game's scripts can run, step by step; afterwards fetches
// in the background what the game will need next.
#pragma once

#include <array>
#include <functional>
#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "delivery/WebGLLuaLzmaBundles.h"
#include "script/CallbackTypes.h"

class LuaBundleLoader;
namespace Json::Analysis {
class JsonArray;
class JsonObject;
}  // namespace Json::Analysis

namespace QelEngine::WebGL {

class WebGLLoader {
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
    enum class PreLoadStepType : int32_t {
        LoginBaseLzma,
        LoginCgAB,
        XinshouLuaLzma,
        GameLuaLzma,
        GamebaseLzma,
        GamebaseXinshouLzma,
        FontDefaultTTF,
        GameAttachLzma,
        GameAttachXinshouLzma,
        SmallGameLzma,
        MainUIAliasSpriteAtlas,
        XinshouSceneLzma,
        GameSceneAB,
        Xinshou0Lzma,
        Xinshou1Lzma,
        StealXinshou,
        Max
    };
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

    struct LoadParams {
        std::vector<std::string> queryUrls;  // tried in this order
        std::string auditQueryUrl;           // in place of these, when there is one
        std::string auditQueryKey;           // its answer is scrambled with
        std::string overrideUpdateUrl;       // goes before the query's; ends with "/"
        bool isLoadAssetBundle = false;      // else the steps succeed without fetching
        bool isUseWebGL2 = false;
        bool isOpenProfile = false;  // script packs made for profiling
    };
    struct LoadResult {
        bool isSucc = false;
        bool isLoading = false;
        std::string failedReason;
    };
    struct PreloadParams {
        std::string gameSceneBundleName;
        std::vector<std::string> loginCgs;  // cut-scenes still to load
    };
    // One script pack on its way into the script file reader.
    struct LuaAssetBundleItem {
        std::string abName, md5;
        BufferHandle sharedBuffer;  // from its download until it is read
        std::shared_ptr<WebGLLuaLzmaBundles::LuaLzmaBundle> lzmaBundle;
        State state = State::WaitLoad;

        void Dispose(DestroyType destroyType);
    };
    using Progress = std::function<void(LoadStepType, float)>;
    using Complete = std::function<void(const LoadResult&)>;

    static inline const std::string loginLuaLzmaName = "lzmas/lua_login_brotli";
    static inline const std::string gameCfgLuaLzmaName = "lzmas/lua_gamecfg_brotli";
    static inline const std::string gameLuaLzmaName = "lzmas/lua_game_brotli";
    static inline const std::string miscLuaLzmaName = "lzmas/lua_misc_brotli";
    static inline const std::string xinshouLuaLzmaName = "lzmas/lua_xinshou_brotli";

    void StartLoad(LoadParams params, Progress progress, Complete complete);
    void Update();
    void StopLoad();  // for good; forgets all content

    std::string GetQueryContent();  // once; empty from then on
    // Null until the query has answered.
    const std::shared_ptr<Json::Analysis::JsonObject>& GetQueryContentTab() const { return queryContentTab; }

    // ---- in the background, one at a time in the order of their numbers ----
    void AddPreloadStep(PreLoadStepType step);  // each runs once a start
    void StopPreloadStep(PreLoadStepType step);
    void RegisterGameBaseLzmaLoadSuccCallback(
        const Callback& callback);  // once, when the game's base is here

    // ---- the game's script packs: the one for new players, or all ----
    void LoadLuaLzmaBundles(const Callback_float& loadLuaProgress, const Callback_bool& loadLuaComplete,
                            bool isXinshou);
    // After these are here: hands them to the script file reader, one a call of Update.
    void DeCompressLuaLzmaBundles(const Callback_float& deCompressProgress,
                                  const Callback_bool& deCompressComplete, bool isXinshou);

    bool useDxt = false;
    bool isMobileWeb = false;
    std::shared_ptr<LuaBundleLoader> luaBundleLoader;
    std::function<void(const std::shared_ptr<Json::Analysis::JsonArray>&)> saveFallbackUrlCallback;
    std::function<void(const std::string&)> setDataCDNFunc;
    std::string buildVersion = "V2";
    std::string assetVersion;
    PreloadParams preloadParams;

private:
    struct PackStep;
    using Item = std::shared_ptr<LuaAssetBundleItem>;

    // What the script packs go through one after the other.
    struct Stage {
        int32_t index = 0;    // the next pack that hasn't
        int32_t target = -1;  // the last one asked for
        Callback_float progress;
        Callback_bool complete;

        bool IsActive() const { return index <= target; }
        void TellProgress();  // and the end, when it is reached
        void End(bool ok);
    };

    // ---- main steps ----
    void UpdateLoadStep();
    State& StateOf(LoadStepType step) { return loadStepDic[size_t(step)]; }
    void OnLoadStepStart(LoadStepType step);
    void OnLoadStepSuccess(LoadStepType step);
    void OnAllSucc();
    void OnLoadFail(LoadStepType step, const std::string& failedReason);
    // After the last attempt at one update URL: goes over to the other, or tells that both have failed.
    bool SwitchFailedUpdateUrl(const std::string& updateUrl);
    void LoadPack(const PackStep& step);
    bool ReadInitCfg(BufferHandle pack, const std::string& filePath);
    bool ReadInitRes(BufferHandle pack, const std::string& filePath);
    bool ReadLoginLua(BufferHandle pack, const std::string& filePath);
    bool TryLoadAssets();

    // ---- the query, and the version it leads to ----
    void RequestQueryUrl();
    void OnQueryRequestCallback(const std::string& queryUrl, bool isSucc, const std::string& content);
    std::string DecodeQueryContent(const std::string& content) const;
    bool CheckQueryDataIsValid(std::string& invalidReason);
    std::string QueryText(std::initializer_list<std::string_view> path) const;  // empty when it is missing
    int32_t CheckPkgVertion() const;  // 0: no update; 1: handed over; -1: refused
    void InitUpdateUrls(const std::string& queryUrl);
    std::string UpdateUrlFormat(std::string updateUrl) const;
    void ChooseVersion(const std::string& queryUrl);
    void LoadVersionTxt();
    void OnVersionTxt(const std::string& url, const std::string& text);
    bool UseVersion(const std::string& alternative);  // false when it is none

    // ---- preload steps ----
    void UpdatePreloadStep();
    State& StateOf(PreLoadStepType step) { return preloadStepDic[size_t(step)]; }
    void RunPreloadStep(PreLoadStepType step);
    void OnCompletePreloadStep(PreLoadStepType step);
    bool IsGameBaseLoaded();
    void LoadLzmaAndLoadAB(const std::string& lzmaName, PreLoadStepType step);
    void PreloadArchive(const std::string& bundleName, PreLoadStepType step);
    void LoadMainUIAtlas();
    void LoadLoginCGAB();

    // ---- script packs ----
    bool BuildLuaBundleItems();
    std::string ProfileName(const std::string& lzmaName) const;
    bool BeginStage(Stage& stage, const Callback_float& progress, const Callback_bool& complete,
                    bool isXinshou);
    void TryUpdateLoadLuaLzmaBundle();
    void OnLuaLzmaBundleLoadComplete(const Item& item, const std::string& updateUrl, bool ok,
                                     BufferHandle buffer);
    int32_t FirstMissingPack() const;
    void TryDecompressLoadLuaLzmaBundle();
    void RequireAllLuaFiles(const LuaAssetBundleItem& item);

    LoadParams loadParams;
    Progress loadProgressCallback;
    Complete loadCompeteCallback;
    LoadResult loadResult;
    bool isRunning = false;  // from StartLoad to StopLoad
    std::array<State, size_t(LoadStepType::Max)> loadStepDic{};
    float nextLoadTime = 0;
    bool updateUrl1Fail = false, updateUrl2Fail = false;  // each may fail once a start

    int32_t curQueryUrlIndex = -1;  // -1: the audit URL
    std::string queryContent;
    std::shared_ptr<Json::Analysis::JsonObject> queryContentTab;

    std::array<State, size_t(PreLoadStepType::Max)> preloadStepDic{};
    float nextPreloadTime = 0;
    Callback gameBaseLzmaLoadSuccCallback;

    Item logingLuaAbItem;
    std::vector<Item> luaBundleItemList;  // in the order they are fetched; the first is for new players
    Stage loadLua, deCompressLua;
};

}  // namespace QelEngine::WebGL
