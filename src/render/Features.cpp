/*
 * Keeps the registered features and runs them at pipeline steps and at pass events. A feature runs
 * for a camera when the item matches that camera, its quality setting is open and its trigger
 * agrees. While a walk is on, additions and removals are held in waiting lists, so the list being
 * walked keeps its entries; they are merged in at MonitorRenderEnd, when the trigger answers are
 * forgotten as well. Override skies are kept apart, as a stack of borrowed references.
 */
#include "render/Features.h"

#include <algorithm>

#include "engine/Log.h"
#include "render/Cameras.h"
#include "render/FeaturesSettings.h"

namespace QelEngine {

namespace {

// Up while the registry walks its list, whatever ends the walk.
class Walk {
public:
    explicit Walk(bool& f) : flag(f) { flag = true; }
    ~Walk() { flag = false; }

private:
    bool& flag;
};

}  // namespace

Features& Features::Instance() {
    static Features instance;
    return instance;
}

void Features::Initialize() {
    if (std::exchange(isInitialized, true)) return;
    isFeaturesExecuing = false;
    // The old entries live until the function returns, so a destructor that calls back finds the
    // lists already empty.
    auto old = std::exchange(linkList, {});  // their ends may ask for the registry
    waitAddLinkList.clear();
    waitDelLinkList.clear();
}

// ---- the sky ------------------------------------------------------------------------------------

void Features::SetOverrideSkybox(const Lent<ISkybox>& skybox) {
    std::erase_if(overrideSkyboxes, [](const Lent<ISkybox>& known) { return !known; });
    // Setting a known sky again does not move it up: after A, B, A the top is still B.
    if (std::ranges::find(overrideSkyboxes, skybox) == overrideSkyboxes.end())
        overrideSkyboxes.push_back(skybox);
}

void Features::WithdrawOverrideSkybox(const Lent<ISkybox>& skybox) { std::erase(overrideSkyboxes, skybox); }

Lent<ISkybox> Features::GetOVerrideSkybox() const {
    // Searches from the newest back and passes over skies that have died, so an older living one
    // takes over without waiting for a cleanup.
    const auto last = std::find_if(overrideSkyboxes.rbegin(), overrideSkyboxes.rend(),
                                   [](const Lent<ISkybox>& skybox) { return bool(skybox); });
    return last == overrideSkyboxes.rend() ? nullptr : *last;
}

// ---- registering --------------------------------------------------------------------------------

void Features::AddFeature(const FeatureRef& feature, CameraTagFlag cameraTagFlag, PassEvent passEvent,
                          bool isExecuteInEditMode, const std::shared_ptr<IFeatureTrigger>& featureTrigger,
                          bool ignoreQualityCheck) {
    Add({.isExecuteInEditMode = isExecuteInEditMode,
         .passEvent = passEvent,
         .feature = feature,
         .cameraTagFlag = cameraTagFlag,
         .featureTrigger = featureTrigger,
         .ignoreQualityCheck = ignoreQualityCheck});
}

void Features::AddFeature(const FeatureRef& feature, CameraTagFlag cameraTagFlag, PassEvent passEvent,
                          const std::string& featureName, bool isExecuteInEditMode,
                          const std::shared_ptr<IFeatureTrigger>& featureTrigger) {
    Add({.isExecuteInEditMode = isExecuteInEditMode,
         .passEvent = passEvent,
         .feature = feature,
         .featureName = featureName,
         .cameraTagFlag = cameraTagFlag,
         .featureTrigger = featureTrigger});
}

void Features::AddFeature(const FeatureRef& feature, const engine::Ref<engine::Camera>& camera,
                          PassEvent passEvent, bool isExecuteInEditMode,
                          const std::shared_ptr<IFeatureTrigger>& featureTrigger) {
    if (!camera)
        return engine::LogError("[Features] camera 不存在，考虑改用带CameraTagFlag 参数的AddFeature接口");
    Add({.camera = camera,
         .isMainCamera = camera == Cameras::mainCamera(),
         .isExecuteInEditMode = isExecuteInEditMode,
         .passEvent = passEvent,
         .feature = feature,
         .featureTrigger = featureTrigger});
}

void Features::Add(FeatureItem item) {
    if (!item.feature) return engine::LogError("[Features] AddFeature，feauter is null");
    // One feature may be registered for several pass events, but only once for each. Waiting items
    // are checked too, so a double addition within one walk is caught.
    auto same = [&](const FeatureItem& known) {
        return known.passEvent == item.passEvent && known.feature == item.feature;
    };
    if (std::any_of(linkList.begin(), linkList.end(), same) ||
        std::any_of(waitAddLinkList.begin(), waitAddLinkList.end(), same))
        return engine::LogError("[Features] AddFeature，不允许重复添加Feature到同个pass中");
    (isFeaturesExecuing ? waitAddLinkList : linkList).push_back(std::move(item));
}

void Features::RemoveFeature(const FeatureRef& feature) {
    // Matches by feature alone, so one call removes it from all its pass events.
    auto ofFeature = [&](const FeatureItem& item) { return item.feature == feature; };
    if (isFeaturesExecuing) {
        std::erase_if(waitAddLinkList, ofFeature);
        // The entry itself stays in the list, and can still run, until the waiting lists are
        // handled.
        waitDelLinkList.push_back(feature);
    } else {
        std::erase_if(linkList, ofFeature);
    }
}

// Additions first, so that what was added and removed in one walk ends removed.
void Features::TryHandleWaitLinkList() {
    for (FeatureItem& item : std::exchange(waitAddLinkList, {})) linkList.push_back(std::move(item));
    // Needs the walking flag to be down; otherwise RemoveFeature would only put the feature back
    // on the waiting list.
    for (const FeatureRef& feature : std::exchange(waitDelLinkList, {})) RemoveFeature(feature);
    std::erase_if(linkList, [](const FeatureItem& item) { return !item.feature; });
}

// ---- conditions ---------------------------------------------------------------------------------

bool Features::FeatureItem::IsTrigger(PipelineContext& context) {
    if (!featureTrigger) return true;
    // The trigger is asked at most once between two resets. If three cameras reach this item in a
    // frame, the first one's context decides and the other two reuse the answer.
    if (!std::exchange(isTriggerAsked, true)) isTriggered = featureTrigger->OnCheckTrigger(context);
    return isTriggered;
}

bool Features::IsQualityOpen(const FeatureItem& item, PipelineContext& context) {
    // The name takes precedence over the feature's type, and a missing settings object counts as
    // closed.
    if (item.ignoreQualityCheck) return true;
    if (!item.featureName.empty())
        return context.featuresSetting && context.featuresSetting->IsQualityEnable(item.featureName);
    return context.qelFeaturesSettings && context.qelFeaturesSettings->IsQualityEnable(item.feature.Type());
}

bool Features::IsVisitCamera(const FeatureItem& item, const PipelineContext& context) {
    // The first test keeps an item without a camera from matching a context without one. Any
    // single match is enough.
    if (item.camera && item.camera == context.camera) return true;
    if (item.isMainCamera && context.isMainCamera) return true;
    if (item.isExecuteInEditMode && context.isEditModeCamera) return true;
    return Has(item.cameraTagFlag, FlagOf(context.cameraTag));
}

bool Features::IsOpen(FeatureItem& item, PipelineContext& context) {
    // The trigger comes last: its answer is remembered, so a camera the feature does not visit
    // must not be the one to decide it.
    return item.feature && IsVisitCamera(item, context) && IsQualityOpen(item, context) &&
           item.IsTrigger(context);
}

// ---- running ------------------------------------------------------------------------------------

void Features::Execute(ProcessStep processStep, PipelineContext& context) {
    const bool ofCamera = processStep == ProcessStep::CameraRenderBegin ||
                          processStep == ProcessStep::CamerRender ||
                          processStep == ProcessStep::CamerRenderEnd;
    {
        Walk walk(isFeaturesExecuing);
        for (size_t i = 0; i < linkList.size(); ++i) {
            const FeatureRef feature = linkList[i].feature;  // a restart in the call empties the list
            if (!feature) continue;
            // Steps outside a camera's render have no camera to match, so only the quality setting
            // is checked and triggers are not asked.
            if (!(ofCamera ? IsOpen(linkList[i], context) : IsQualityOpen(linkList[i], context))) continue;
            feature->Execute(processStep, context);
        }
    }
    if (processStep != ProcessStep::MonitorRenderEnd) return;
    // The block above has ended the walk, so the trigger answers can be reset and the waiting
    // changes applied directly.
    for (FeatureItem& item : linkList) item.isTriggerAsked = false;
    TryHandleWaitLinkList();
}

void Features::Execute(PassEvent passEvent, PipelineContext& context) {
    Walk walk(isFeaturesExecuing);
    ranInPass.clear();
    for (size_t i = 0; i < linkList.size(); ++i) {
        if (linkList[i].passEvent != passEvent || !IsOpen(linkList[i], context)) continue;
        const FeatureRef feature = linkList[i].feature;
        // If two open features of one type both report this flag, the first in the list runs and
        // the second is skipped. The record is cleared for each pass event, so the type can run
        // again in the next.
        if (Has(feature->GetAttributeFlag(context), AttributeFlag::SingleInPassEvent)) {
            const base::TypeInfo* type = &feature.Type();
            if (std::find(ranInPass.begin(), ranInPass.end(), type) != ranInPass.end()) continue;
            ranInPass.push_back(type);
        }
        feature->Execute(passEvent, context);
    }
}

AttributeFlag Features::GetAttributeFlag(PipelineContext& context) {
    AttributeFlag needs{};
    for (FeatureItem& item : linkList)
        if (IsOpen(item, context)) needs |= item.feature->GetAttributeFlag(context);
    return needs;
}

}  // namespace QelEngine
