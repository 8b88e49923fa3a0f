// Draws what lies in a projector's light a second time, with the projector's material.
#pragma once

#include <array>

#include "engine/Projector.h"
#include "render/Features.h"

namespace QelEngine {

class ProjectionBase : public base::Typed, public IFeature {
    TYPED(ProjectionBase, base::Typed, "QelEngine.ProjectionBase")

    void Execute(ProcessStep, PipelineContext&) override {}
    void Execute(PassEvent passEvent, PipelineContext& context) override;
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::None; }

    bool isDraw = true;
    bool isTransparent = false;  // what receives the picture

protected:
    void UpdateFrustum(bool orthographic);  // in the projector's own space
    engine::Matrix4x4 ProjectorPlace() const;
    engine::CullingParameters GetCullingParameters(const PipelineContext& context);
    virtual void RenderInCullingResults(PipelineContext& context, const engine::CullingHandle& results) = 0;
    void DrawReceivers(PipelineContext& context, const engine::CullingHandle& results,
                       const engine::FilteringSettings& filtering);
    engine::QueueRange Receivers() const {
        return isTransparent ? engine::QueueRange::Transparent() : engine::QueueRange::Opaque();
    }

    engine::Ref<engine::Projector> projector;

private:
    std::array<engine::Vector3, 8> verticesVS;
};

class Projection : public ProjectionBase {
    TYPED(Projection, ProjectionBase, "QelEngine.Projection")

    void SetProjector(const engine::Ref<engine::Projector>& value);
    void SetIsDraw(bool value) { isDraw = value; }
    void SetIsInTransparent(bool value) { isTransparent = value; }

protected:
    void RenderInCullingResults(PipelineContext& context, const engine::CullingHandle& results) override;

private:
    engine::Matrix4x4 projectionMatrix;  // to the texture's space
};

// Without the matrix, and for orthographic projectors alone.
class ProjectorEx final : public ProjectionBase {
    TYPED(ProjectorEx, ProjectionBase, "QelEngine.ProjectorEx")

    explicit ProjectorEx(const engine::Ref<engine::Projector>& value) {
        projector = value;
        UpdateFrustum(true);
    }
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::Intermediate; }

protected:
    void RenderInCullingResults(PipelineContext& context, const engine::CullingHandle& results) override;
};

// A picture that changes at a fixed rate, thrown by the projector beside it.
class ProjectorStartup final : public engine::Component {
    TYPED(ProjectorStartup, engine::Component, "QelEngine.ProjectorStartup")

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;
    void NextFrame();

    float fps = 0;
    std::vector<engine::Ref<engine::Texture>> frames;
    float waterLevel = 0;

private:
    std::shared_ptr<ProjectorEx> projectorEx;
    engine::Ref<engine::Projector> projector;
    size_t frameIndex = 0;
    double passed = 0;  // since the last picture
};

}  // namespace QelEngine
