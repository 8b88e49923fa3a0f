// The scenes that the player was in: how often and how long, and how fast they were drawn.
#pragma once

#include "diagnostics/profiles/Records.h"
#include "diagnostics/profiles/ReportingProfile.h"
#include "diagnostics/profiles/Timeline.h"

namespace QelEngine::WebGL {

class WebGLSceneProfile final : public TableProfile {
public:
    static constexpr WebGLProfileType Kind = WebGLProfileType::WebGLSceneProfile;
    WebGLSceneProfile() : TableProfile(Kind, "scene.csv", "Scene") {}
    static void ReceiveHooks();

    void Update() override;
    void OnLoadSceneBegin(std::string_view sceneName);
    void OnLoadSceneEnd(std::string_view sceneName);
    // Draw calls and triangles a frame of what belongs to the scene.
    void RecordGLRenderInfo(int32_t dc, int32_t triangle);

private:
    struct Figure {
        void Add(int32_t value);  // nothing below 1
        int32_t Average() const { return count == 0 ? 0 : int32_t(sum / count); }

        int64_t sum = 0, count = 0;
        int32_t max = 0;
    };
    struct SceneItem {  // the one being loaded, or visited
        std::string name;
        bool isLoading = true;
        float enterTime = 0;
        FrameRing frames;
        Figure dc, triangle;
    };
    struct RecordItem {  // the best of all visits, but for the first two
        int32_t enterCount = 0;
        float playTotalTime = 0;
        float avgFps = 0, lowFps = 0;
        int32_t avgDC = 0, maxDC = 0, avgTriangle = 0, maxTriangle = 0;
    };
    bool IsVisiting() const { return IsOpen() && sceneItem && !sceneItem->isLoading; }
    void TryRecordScene();
    std::string WriteTable() override;

    std::unique_ptr<SceneItem> sceneItem;
    OrderedMap<std::string, RecordItem> recordDic;
};

}  // namespace QelEngine::WebGL
