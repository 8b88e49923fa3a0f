/*
 * Plays a click effect where the user presses on the UI. Update takes a touch that has just begun,
 * or else a mouse press, and asks for the next effect in turn; the finished object is placed in a
 * callback. At most one effect is kept: a new press releases the one before, and otherwise the
 * animator's exit event or this component's end does.
 */
#include "widgets/controls/UIMouseClick.h"

#include "actors/AnimatorEvents.h"
#include "assets/SceneObjects.h"
#include "base/Format.h"
#include "engine/Bind.h"
#include "engine/Engine.h"
#include "engine/Input.h"
#include "platform/WebGLTouch.h"
#include "ui/canvas/RectTransformUtility.h"
#include "ui/events/EventSystem.h"

using QelEngine::WebGL::LoadPriority;
using QelEngine::WebGL::SceneObjects;

void UIMouseClick::Start() {
    canvas = Get<Canvas>();
    // Names count from 1 while indices count from 0, so index 0 holds clickeffect1 plus the
    // template extension.
    for (size_t i = 0; i < effectNames.size(); ++i)
        effectNames[i] = base::Format("clickeffect{0}{1}", i + 1, SceneObjects::templateExtension);
}
void UIMouseClick::OnDestroy() { Release(); }

void UIMouseClick::Update() {
    const engine::Input& input = *engine::Current().input;
    std::optional<engine::Touch> first;
    if (WebGLTouch::IsUseWebGLTouch()) {
        if (WebGLTouch::GetTouchCount() > 0) first = WebGLTouch::touchInputOverride->GetTouch(0);
    } else if (!input.touches.empty()) {
        first = input.touches.front();
    }
    const bool isTouch = first && first->phase == engine::TouchPhase::Began;
    if (!isTouch && !input.mouse.pressed) return;
    // The position is kept in a member because the effect is placed only when its creation calls
    // back.
    tap = isTouch ? first->position : input.mouse.position;
    if (EventSystem::IsPointerOverSceneObject(isTouch ? first->fingerId : -1)) ShowClickEffect();
}

void UIMouseClick::Release() {
    // Both fields are emptied before their old values are given up, so a second Release finds
    // nothing to do.
    if (exit) std::exchange(exit, nullptr)->Dispose();
    if (effectId) SceneObjects::Release(std::exchange(effectId, 0));
}

void UIMouseClick::ShowClickEffect() {
    Release();
    const std::string& name = effectNames[index];
    index = (index + 1) % effectNames.size();
    effectId = SceneObjects::Create("misc/clickeffect", name, true,
                                    engine::Bind<&UIMouseClick::OnCreateEffectComplete>(this),
                                    LoadPriority::Normal, &Transform());
}
void UIMouseClick::OnCreateEffectComplete(int32_t id, const engine::Ref<engine::SceneObject>& effect) {
    if (!effect) return;
    effect->Transform().SetLocalScale({1, 1, 1});
    if (const engine::RectTransform* area = canvas ? canvas->Transform().AsRect() : nullptr)
        if (const auto at = RectTransformUtility::ScreenPointToLocalPoint(
                *area, tap, RectTransformUtility::CameraOf(canvas)))
            effect->Transform().SetPlace({at->x, at->y, 0});
    const auto animator = effect->Get<engine::Animator>();
    if (!animator) return;
    exit = Kestrel::AnimatorExtensions::ListenEvent(
        *animator, "exit", [self = engine::Ref<UIMouseClick>(this), id](const auto&, const auto&) {
            if (self && self->effectId == id) self->Release();
        });
}
