// Tells observers when their boxes come into the main camera's view or leave it, a few boxes a frame.
#pragma once

#include <memory>

#include "base/SlotList.h"
#include "render/Executers.h"

namespace QelEngine {

class IBoundsCullingObserver {
public:
    virtual ~IBoundsCullingObserver() = default;
    virtual int32_t OnCullingInvoke(bool active, int32_t param) = 0;  // only when it changed; answers a cost
    virtual bool IsActive() const = 0;                                // whether its boxes are looked at now
};

class CPUCullingUtility {
public:
    static bool TestPlanesAABB(const engine::FrustumPlanes& planes, engine::Vector3 center,
                               engine::Vector3 extent) {
        return engine::Intersects(planes, {center, extent});
    }
    // How large it is in the view; `fov` in degrees.
    static float CalcEvaluteSize(engine::Vector3 cameraPos, float fov, engine::Vector3 center,
                                 engine::Vector3 extents);
    static bool SizeTestInEvalute(engine::Vector3 cameraPos, float fov, engine::Vector3 center,
                                  engine::Vector3 extents, float minScreenSizePercent) {
        return CalcEvaluteSize(cameraPos, fov, center, extents) > minScreenSizePercent;
    }
};

class WebGLBoundsCullings final : public base::Typed, public IExecute {
    TYPED(WebGLBoundsCullings, base::Typed, "QelEngine.WebGLBoundsCullings")

    static WebGLBoundsCullings& Instance();

    void Initialize();
    void Dispose();  // registrations stay

    // Within `cullingNear` of the camera only the view counts, beyond it the size on the screen, too.
    int32_t AddCullingBounds(engine::Vector3 center, engine::Vector3 extents, float cullingNear,
                             float sizeCulling, IBoundsCullingObserver* cullingObserver,
                             int32_t observeParam);
    void UpdateCullingBounds(int32_t index, engine::Vector3 center, engine::Vector3 extents,
                             float cullingNear, float sizeCulling);
    void RemoveCullingBounds(int32_t index);

    void Execute(ProcessStep processStep, PipelineContext& context) override;

private:
    struct WebGLCullingInfo {
        engine::Vector3 center, extents;
        float cullingNear = 0, sizeCulling = 0;
        IBoundsCullingObserver* cullingObserver = nullptr;  // removes its boxes before it goes
        int32_t observeParam = 0;
        bool isActive = true;             // by the last test
        bool lastSyncActiveState = true;  // as last told

        void TrySyncToObserver();
    };
    WebGLBoundsCullings() { Initialize(); }
    void CullingInWeb(PipelineContext& context);

    bool isInitialized = false;
    base::SlotList<WebGLCullingInfo> cullingInfos;
    int32_t calcCullingIndex = 0;  // where the next frame goes on
};

}  // namespace QelEngine
