// What is fetched in the background while the player logs in: one step at a time, in the order of their
// numbers. None of it can fail the game.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "root/LoadSteps.h"
#include "script/CallbackTypes.h"

namespace QelEngine::WebGL {

class ScriptPacks;

struct PreloadParams {
    std::string gameSceneBundleName;
    std::vector<std::string> loginCgs;  // cut-scenes still to load
};

class PreloadSteps {
public:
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

    explicit PreloadSteps(ScriptPacks& packs) : scriptPacks(packs) {}

    void Start();
    void Update();
    void Stop();
    void AddPreloadStep(PreLoadStepType step);  // each runs once a start
    void StopPreloadStep(PreLoadStepType step);
    // Told once, when the game's base is here.
    void RegisterGameBaseLzmaLoadSuccCallback(const Callback& callback);

    PreloadParams preloadParams;

private:
    using State = LoadSteps::State;

    State& StateOf(PreLoadStepType step) { return preloadStepDic[size_t(step)]; }
    void RunPreloadStep(PreLoadStepType step);
    void OnCompletePreloadStep(PreLoadStepType step);
    bool IsGameBaseLoaded();
    void LoadLzmaAndLoadAB(const std::string& lzmaName, PreLoadStepType step);
    void PreloadArchive(const std::string& bundleName, PreLoadStepType step);
    void LoadMainUIAtlas();
    void LoadLoginCGAB();

    ScriptPacks& scriptPacks;
    bool isRunning = false;
    std::array<State, size_t(PreLoadStepType::Max)> preloadStepDic{};
    float nextPreloadTime = 0;
    Callback gameBaseLzmaLoadSuccCallback;
};

}  // namespace QelEngine::WebGL
