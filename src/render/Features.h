// The registry of features: pluggable pieces of rendering that run at fixed points of a camera's render.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "render/PipelineContext.h"

namespace QelEngine {

class IFeature : public IExecute {
public:
    using IExecute::Execute;
    virtual void Execute(PassEvent passEvent, PipelineContext& pipelineContext) = 0;
    // What it needs of the current camera's frame, asked before the frame is drawn.
    virtual AttributeFlag GetAttributeFlag(PipelineContext& pipelineContext) = 0;
};

// One more condition of a registration; asked once a frame.
class IFeatureTrigger {
public:
    virtual ~IFeatureTrigger() = default;
    virtual bool OnCheckTrigger(PipelineContext& pipelineContext) = 0;
};

// Draws the sky in place of the engine's.
class ISkybox {
public:
    virtual ~ISkybox() = default;
    virtual bool Draw(PipelineContext& pipelineContext) = 0;  // whether anything was drawn
};

// Something that components lend to the pipeline: an engine object, which may go at any time, or a shared
// one.
template <class I>
class Lent {
public:
    Lent() = default;
    Lent(std::nullptr_t) {}
    template <class T>
    Lent(const std::shared_ptr<T>& shared)
        : typed(shared.get()), type(shared ? &shared->Type() : nullptr), owner(shared) {}
    template <class T>
    Lent(const engine::Ref<T>& ref) : typed(ref.Get()), type(ref ? &ref->Type() : nullptr), object(ref) {}
    template <std::derived_from<engine::Object> T>
    Lent(T* self) : Lent(engine::Ref<T>(self)) {}

    I* Get() const { return object.InstanceId() != 0 && !object ? nullptr : typed; }
    I* operator->() const { return Get(); }
    explicit operator bool() const { return Get() != nullptr; }
    const base::TypeInfo& Type() const { return *type; }
    friend bool operator==(const Lent& a, const Lent& b) {
        return a.typed == b.typed && a.object.InstanceId() == b.object.InstanceId();
    }

private:
    I* typed = nullptr;
    const base::TypeInfo* type = nullptr;
    std::shared_ptr<const void> owner;
    engine::Ref<engine::Object> object;
};
using FeatureRef = Lent<IFeature>;

class Features final : public base::Typed, public IExecute {
    TYPED(Features, base::Typed, "QelEngine.Features")

    static Features& Instance();
    void Initialize();
    void Dispose() { isInitialized = false; }

    // For classes of cameras. Changes made while features run take effect after the frame.
    void AddFeature(const FeatureRef& feature, CameraTagFlag cameraTagFlag, PassEvent passEvent,
                    bool isExecuteInEditMode,
                    const std::shared_ptr<IFeatureTrigger>& featureTrigger = nullptr,
                    bool ignoreQualityCheck = false);
    // Switched by the setting of this name.
    void AddFeature(const FeatureRef& feature, CameraTagFlag cameraTagFlag, PassEvent passEvent,
                    const std::string& featureName, bool isExecuteInEditMode,
                    const std::shared_ptr<IFeatureTrigger>& featureTrigger = nullptr);
    // For one camera; what was added for the main camera stays with whichever is the main one.
    void AddFeature(const FeatureRef& feature, const engine::Ref<engine::Camera>& camera, PassEvent passEvent,
                    bool isExecuteInEditMode,
                    const std::shared_ptr<IFeatureTrigger>& featureTrigger = nullptr);
    void RemoveFeature(const FeatureRef& feature);  // from all pass events

    // The last one set is drawn, until it is withdrawn.
    void SetOverrideSkybox(const Lent<ISkybox>& skybox);
    void WithdrawOverrideSkybox(const Lent<ISkybox>& skybox);
    Lent<ISkybox> GetOVerrideSkybox() const;

    void Execute(ProcessStep processStep, PipelineContext& pipelineContext) override;
    void Execute(PassEvent passEvent, PipelineContext& pipelineContext);
    AttributeFlag GetAttributeFlag(PipelineContext& pipelineContext);

private:
    struct FeatureItem {
        engine::Ref<engine::Camera> camera;
        bool isMainCamera = false;
        bool isExecuteInEditMode = false;
        PassEvent passEvent{};
        FeatureRef feature;
        std::string featureName;
        CameraTagFlag cameraTagFlag{};
        std::shared_ptr<IFeatureTrigger> featureTrigger;
        bool ignoreQualityCheck = false;
        bool isTriggerAsked = false, isTriggered = false;  // in this frame

        bool IsTrigger(PipelineContext& context);
    };

    Features() { Initialize(); }
    void Add(FeatureItem item);
    void TryHandleWaitLinkList();
    static bool IsQualityOpen(const FeatureItem& item, PipelineContext& context);
    static bool IsVisitCamera(const FeatureItem& item, const PipelineContext& context);
    static bool IsOpen(FeatureItem& item, PipelineContext& context);

    bool isInitialized = false;
    bool isFeaturesExecuing = false;
    std::vector<Lent<ISkybox>> overrideSkyboxes;
    std::vector<FeatureItem> linkList;  // in the order of execution; unchanged while it is walked
    std::vector<FeatureItem> waitAddLinkList;
    std::vector<FeatureRef> waitDelLinkList;
    std::vector<const base::TypeInfo*> ranInPass;  // types that run once a pass event
};

}  // namespace QelEngine
