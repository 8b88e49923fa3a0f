/*
 * Makes UI canvases invisible while the main camera is off or hiding is forced. Each component
 * enters a shared set in Awake and leaves it in OnDestroy; the global switch walks that set, and
 * Update turns the flags into the group's alpha.
 */
#include "render/MainCameraCullUI.h"

#include <unordered_set>
#include <utility>
#include <vector>

#include "engine/SceneObject.h"
#include "render/Cameras.h"
#include "ui/UIStartup.h"
#include "ui/canvas/Canvas.h"
#include "ui/canvas/CanvasGroup.h"

namespace QelEngine::WebGL {

static std::unordered_set<engine::Ref<MainCameraCullUI>> cullUISet;

void MainCameraCullUI::Awake() { cullUISet.insert(this); }
void MainCameraCullUI::OnDestroy() { cullUISet.erase(this); }

void MainCameraCullUI::Update() {
    const bool culling = !Cameras::IsMainCameraEnable();
    // Alpha is written only after a change, so a group's own alpha stays untouched until the first
    // one.
    if (std::exchange(isCulling, culling) != culling) isDirty = true;
    if (!std::exchange(isDirty, false)) return;
    if (auto group = Owner().Get<CanvasGroup>()) group->SetAlpha(isCulling || forceRenderingOff ? 0 : 1);
}

void MainCameraCullUI::SetAllForceRenderingOff(bool value) {
    if (std::exchange(forceRenderingOff, value) != value) isDirty = true;
}

static void OnCreateOverrideCanvasCallback(const engine::Ref<Canvas>& canvas) {
    // A canvas reported twice gets no second component. The group is ensured first because Update
    // looks for it.
    if (!canvas || canvas->Get<MainCameraCullUI>()) return;
    canvas->Owner().GetOrAdd<CanvasGroup>();
    canvas->Owner().AddComponent<MainCameraCullUI>();
}

void MainCamerCullUIs::Initialize() {
    UIStartup::SetCreateOverrideCanvasCallback(&OnCreateOverrideCanvasCallback);
}
void MainCamerCullUIs::OnGameStop() { UIStartup::SetCreateOverrideCanvasCallback(nullptr); }

void MainCamerCullUIs::SetAllForceRenderingOff(bool forceRenderingOff) {
    for (const auto& cullUI : cullUISet)
        if (cullUI) cullUI->SetAllForceRenderingOff(forceRenderingOff);
}

}  // namespace QelEngine::WebGL
