// Takes the client from an empty start to where the game's scripts can run; afterwards fetches in the
// background what the game will need next.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "root/LoadSteps.h"
#include "root/PreloadSteps.h"
#include "root/ScriptPacks.h"
#include "root/StartPacks.h"
#include "root/VersionQuery.h"

namespace QelEngine::WebGL {

class WebGLLoader {
public:
    using LoadStepType = LoadSteps::LoadStepType;
    using LoadResult = LoadSteps::LoadResult;
    using PreLoadStepType = PreloadSteps::PreLoadStepType;

    WebGLLoader() = default;
    WebGLLoader(const WebGLLoader&) = delete;  // its parts know each other

    void StartLoad(LoadParams params, LoadSteps::Progress progress, LoadSteps::Complete complete);
    void Update();
    void StopLoad();  // for good; forgets all content
    // When the scripts can't begin: the device's copies may be to blame.
    void ReplaceOldCopies(const std::function<void()>& wasDamaged) {
        startPacks.ReplaceOldCopies(wasDamaged);
    }

    const std::string& GetAssetVersion() const { return query.assetVersion; }
    std::string GetQueryContent() { return query.GetQueryContent(); }
    const std::shared_ptr<Json::Analysis::JsonObject>& GetQueryContentTab() const {
        return query.GetQueryContentTab();
    }

    PreloadParams& GetPreloadParams() { return preloadSteps.preloadParams; }
    void AddPreloadStep(PreLoadStepType step) { preloadSteps.AddPreloadStep(step); }
    void StopPreloadStep(PreLoadStepType step) { preloadSteps.StopPreloadStep(step); }
    void RegisterGameBaseLzmaLoadSuccCallback(const Callback& callback) {
        preloadSteps.RegisterGameBaseLzmaLoadSuccCallback(callback);
    }

    void LoadLuaLzmaBundles(const Callback_float& progress, const Callback_bool& complete, bool isXinshou) {
        if (isRunning) scriptPacks.LoadLuaLzmaBundles(progress, complete, isXinshou);
    }
    void DeCompressLuaLzmaBundles(const Callback_float& progress, const Callback_bool& complete,
                                  bool isXinshou) {
        if (isRunning) scriptPacks.DeCompressLuaLzmaBundles(progress, complete, isXinshou);
    }

    const std::string buildVersion = "V2";

private:
    void UpdateLoadStep();
    void OnAllSucc();

    bool isRunning = false;  // from StartLoad to StopLoad
    LoadParams loadParams;
    LoadSteps steps;
    VersionQuery query{loadParams, steps};
    ScriptPacks scriptPacks{loadParams};
    StartPacks startPacks{loadParams, steps, scriptPacks};
    PreloadSteps preloadSteps{scriptPacks};
};

}  // namespace QelEngine::WebGL
