// Fetches what a scene needs before it can be shown: its description and the archives of its small assets.
#pragma once

#include <functional>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "base/Typed.h"
#include "delivery/WebGLSharedBuffers.h"
#include "scene/RSceneData.h"

namespace QelEngine::WebGL {

// One a scene, for all who wait for it; made by the scene engine.
class RSceneDownloader : public base::Typed, public std::enable_shared_from_this<RSceneDownloader> {
    TYPED(RSceneDownloader, base::Typed, "QelEngine.WebGL.RSceneDownloader")

public:
    enum class LoadState : int32_t { None, Loading, LoadFail, LoadSucc };

    // Answers at once when all is here. After a failure the next request tries anew. A restart forgets it.
    void DownloadScene(const std::string& name, std::function<void(bool)> complete);
    // The same for who holds up the game meanwhile: answers false after a minute without a byte from any
    // server.
    void DownloadSceneInTime(const std::string& name, std::function<void(bool)> complete);
    bool IsDownloaded() const { return loadState == LoadState::LoadFail || loadState == LoadState::LoadSucc; }

private:
    void DownloadSceneData();
    bool ReadSceneData(BufferHandle pack);
    void FetchSceneBaseResAbs();
    void GetTextureAbList();
    void AddArchiveOf(int32_t guidStrId);
    void DownloadBaseResAb();
    void OnDownloadComplete(bool success);

    LoadState loadState = LoadState::None;
    std::string sceneName;
    RSceneDatas::Data sceneData;
    std::set<std::string> abNameSet;  // of the archives; they stay loaded until a restart
    size_t waitingCount = 0;          // of these, still on their way
    std::vector<std::function<void(bool)>> completes;
};

}  // namespace QelEngine::WebGL
