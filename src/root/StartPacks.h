// The last steps of a start: the three packs that the login needs, each fetched and read in turn.
#pragma once

#include <string>

#include "delivery/WebGLSharedBuffers.h"
#include "root/LoadSteps.h"

namespace QelEngine::WebGL {

class ScriptPacks;

class StartPacks {
public:
    StartPacks(const LoadParams& params, LoadSteps& loadSteps, ScriptPacks& packs)
        : loadParams(params), steps(loadSteps), scriptPacks(packs) {}

    void Load(LoadSteps::LoadStepType step);  // those that are no packs are passed over

private:
    struct PackStep;

    bool ReadInitCfg(BufferHandle pack, const std::string& filePath);
    bool ReadInitRes(BufferHandle pack, const std::string& filePath);
    bool ReadLoginLua(BufferHandle pack, const std::string& filePath);

    const LoadParams& loadParams;
    LoadSteps& steps;
    ScriptPacks& scriptPacks;
};

}  // namespace QelEngine::WebGL
