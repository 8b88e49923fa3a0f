// Base of the features that a pipeline asset lists.
#pragma once

#include "render/Features.h"

namespace QelEngine {

class BaseScriptableRender : public engine::DataAsset, public IFeature {
    TYPED(BaseScriptableRender, engine::DataAsset, "QelEngine.BaseScriptableRender")

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override { isDirty = true; }
    void OnDisable() override { Stop(); }

    void Startup();  // registers it, after taking it out
    virtual void Stop();

    void Execute(PassEvent, PipelineContext&) override {}
    void Execute(ProcessStep, PipelineContext&) override {}
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return attributeFlag; }

    CameraTagFlag cameraTagFlag = CameraTagFlag::MainCamera;
    PassEvent passEvent = PassEvent::AfterRenderingOpaques;
    bool isExecuteInEditMode = false;
    AttributeFlag attributeFlag{};
    bool isDirty = true;
};

}  // namespace QelEngine
