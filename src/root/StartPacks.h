// The last steps of a start: the three packs that the login needs, each fetched and read in turn.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "delivery/WebGLSharedBuffers.h"
#include "root/LoadSteps.h"

namespace QelEngine::WebGL {

class ScriptPacks;

class StartPacks {
public:
    StartPacks(const LoadParams& params, LoadSteps& loadSteps, ScriptPacks& packs)
        : loadParams(params), steps(loadSteps), scriptPacks(packs) {}

    void Load(LoadSteps::LoadStepType step);  // those that are no packs are passed over
    // After a start that came to nothing: replaces the copies that the device had, and tells of each that
    // proves damaged.
    void ReplaceOldCopies(const std::function<void()>& wasDamaged);

private:
    struct PackStep;

    bool ReadInitCfg(BufferHandle pack, const std::string& filePath);
    bool ReadInitRes(BufferHandle pack, const std::string& filePath);
    bool ReadLoginLua(BufferHandle pack, const std::string& filePath);

    const LoadParams& loadParams;
    LoadSteps& steps;
    ScriptPacks& scriptPacks;
    std::vector<std::string> oldCopies;  // the packs that were on the device before this start
};

}  // namespace QelEngine::WebGL
