// Mirrors put on single objects: one inside the pipeline, one by cameras of its own.
#pragma once

#include <memory>
#include <unordered_map>

#include "engine/Component.h"
#include "render/RenderObjects.h"

namespace QelEngine {

// Draws what the camera sees once more, mirrored at an object's plane, into "_ReflectTexture".
class MirrorReflection final : public RenderObjects {
    TYPED(MirrorReflection, RenderObjects, "QelEngine.MirrorReflection")

    explicit MirrorReflection(RtDimensionSize size) : rtSise(size) { rtHandle.Init("_ReflectTexture"); }

    void SetPlane(const engine::Ref<engine::Transform>& plane, int32_t layers) {
        transform = plane;
        cullingMask = layers;
    }
    void Execute(PassEvent passEvent, PipelineContext& context) override;
    using RenderObjects::Execute;

private:
    RenderTargetHandle rtHandle;
    engine::Ref<engine::Transform> transform;
    RtDimensionSize rtSise;
};

class ReflectionCom final : public engine::Component {
    TYPED(ReflectionCom, engine::Component, "QelEngine.ReflectionCom")

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
    void OnDisable() override;

    int32_t m_reflectionLayers = -1;
    bool isUIReflection = false;
    RtDimensionSize rtSise = RtDimensionSize::Percent50;

private:
    std::shared_ptr<MirrorReflection> reflection;
};

// Renders a hidden camera for each camera that is about to draw the object.
class PlaneReflection final : public engine::Component {
    TYPED(PlaneReflection, engine::Component, "QelEngine.PlaneReflection")

    void Fields(engine::FieldVisitor& v) override;
    void OnWillRenderObject() override;
    void OnDisable() override;

    engine::Ref<engine::Material> reflectionMaterial;  // none: the object's own
    int32_t m_ReflectLayers = -1;
    float clipPlaneOffset = 0.07f;
    float renderTextureScale = 0.5f;
    engine::Ref<engine::Material> skyboxMaterial;

private:
    engine::Ref<engine::Camera> CreateMirrorObjects(const engine::Ref<engine::Camera>& currentCamera);
    void UpdateCamearaParams(const engine::Camera& from, engine::Camera& to);
    void TryCreateTexture(const engine::Camera& camera);
    void Render(const engine::Ref<engine::Camera>& camera);

    engine::Ref<engine::RenderTexture> reflectionRT;
    bool isReflectionCameraRendering = false;
    std::unordered_map<engine::Ref<engine::Camera>, engine::Ref<engine::Camera>> m_ReflectionCameras;
};

}  // namespace QelEngine
