/*
 * Moves a test actor through a scene by keys, taps and a camera that follows it. SetPlayer gathers
 * what the actor needs, points the camera at it and subscribes to the gestures; after that Update
 * and the gesture handlers turn input into targets for MoveTo. A null moveable means that there is
 * no actor to move, and keys and taps are then ignored. Flying heights change through short tweens
 * that end in UpdateFlyHeight.
 */
#include "diagnostics/tools/SceneDriver.h"

#include <cmath>
#include <numbers>

#include "actors/ActorRender.h"
#include "actors/Ground.h"
#include "base/Format.h"
#include "core/GameLayers.h"
#include "diagnostics/RootAccess.h"
#include "diagnostics/tools/EditorResourceMgr.h"
#include "engine/AuthoredData.h"
#include "engine/Bind.h"
#include "engine/Engine.h"
#include "engine/Graphics.h"
#include "engine/Input.h"
#include "engine/Resources.h"
#include "scene/SceneOptimizeMgr.h"
#include "ui/events/Gestures.h"

using engine::Vector2;
using engine::Vector3;

// ---- setting it up ------------------------------------------------------------------------------

void SceneDriver::Awake() {
    if (diagnostics::root.Exists()) return engine::Destroy(&Owner());
    InitActor();
    QelEngine::WebGL::SceneOptimizeMgr::SetCenterPoint(&player->Transform());
}

void SceneDriver::InitActor() {
    actorAsset = {"actors/cg_prefab", "1201_preview"};
    SetPlayer(
        engine::Instantiate(EditorResourceMgr::LoadSceneObject(actorAsset.bundleName, actorAsset.assetName)));
}

void SceneDriver::SetPlayer(const engine::Ref<engine::SceneObject>& actor) {
    player = actor;
    animator = nullptr;
    moveable = nullptr;
    if (!player) return;
    if (const auto render = player->Get<ActorRender>()) render->SetIsCastShadow(true);
    animator = player->Get<engine::Animator>();
    moveable = player->GetOrAdd<MoveableObject>();
    moveable->SetPosition(Transform().Position());
    curFlyHeight = GroundHeight({});
    if (animator) {
        // MoveTo sets status to 1, and this sets it back to 0 when the moveable calls. The
        // callback holds its own reference and tests it, as the animator may be gone by then.
        moveable->SetMoveCallback([animator = animator](int32_t) {
            if (animator) animator->SetInteger("status", 0);
        });
        animator->SetController(
            engine::Current().resources->Load<engine::RuntimeAnimatorController>(GetAnimatorOCPath("", "")));
    }
    FollowWithCamera();

    Gestures::CheckInstance();
    OnDestroy();  // the gestures of an earlier actor
    Gestures::On_Swipe += engine::Bind<&SceneDriver::OnSwipe>(this);
    Gestures::On_Pinch += engine::Bind<&SceneDriver::OnPinch>(this);
    Gestures::On_SimpleTap += engine::Bind<&SceneDriver::OnSimpleTap>(this);
}

// SetPlayer calls this too, before it subscribes, so it may only undo subscriptions: any other
// teardown here would also run at a change of actor. Both places must name the same handlers.
void SceneDriver::OnDestroy() {
    Gestures::On_Swipe -= engine::Bind<&SceneDriver::OnSwipe>(this);
    Gestures::On_Pinch -= engine::Bind<&SceneDriver::OnPinch>(this);
    Gestures::On_SimpleTap -= engine::Bind<&SceneDriver::OnSimpleTap>(this);
}

void SceneDriver::FollowWithCamera() {
    const auto camera = engine::Camera::Main();
    // The follow script is looked for upward from the camera's object. Without one, swipes and
    // pinches do nothing.
    cameraFollow = camera ? camera->Owner().GetInParents<CameraFollow>() : nullptr;
    if (!cameraFollow) return;
    cameraFollow->SetTarget(&player->Transform());
    cameraFollow->SyncImmediate();
    cameraFollow->SetDistance(16);
    cameraFollow->OriginAngle = {25, 0};
    cameraFollow->AllowRotation = cameraFollow->AllowYRotation = true;
    cameraFollow->AllowXRotation = cameraFollow->AllowZoom = false;
}

// ---- moving it ----------------------------------------------------------------------------------

void SceneDriver::Update() {
    static constexpr struct {
        char key;
        float x, y;
    } ways[] = {{'w', 0, 1}, {'s', 0, -1}, {'a', -1, 0}, {'d', 1, 0}};
    // Each held key is a push of its own: w and d together make two calls, not one diagonal.
    for (const auto& way : ways)
        if (moveable && engine::Current().input->IsHeld(way.key)) OnJoystickUpdate(way.x, way.y);
}

float SceneDriver::GroundHeight(Vector3 at) const { return moveable->Height(GameLayers::Walkable(), at); }

void SceneDriver::MoveTo(Vector3 target) {
    moveable->MoveTo(target, moveSpeed);
    if (animator) animator->SetInteger("status", 1);
}

void SceneDriver::OnJoystickUpdate(float x, float y) {
    if (!moveable || isFlyUp || isFlyDown) return;
    const Vector2 way = ActuallyMoveDir(x, y);
    // A camera that looks down has a shorter direction along the ground: at 25 degrees about 0.91.
    // Without normalizing, the target would lie about 7.25 ahead instead of 8.
    const Vector3 direction = engine::Normalized({way.x, 0, way.y});
    const Vector3 target = player->Transform().Position() + direction * 8;
    moveable->RotateTo(target, turnSpeed);
    // Without a finite ground height at the target the actor turns but gets no order to walk.
    if (std::isfinite(GroundHeight(target))) MoveTo(target);
}

Vector2 SceneDriver::ActuallyMoveDir(float x, float y) {
    const auto camera = engine::Camera::Main();
    if (!camera) return {};
    Vector3 ahead = camera->Transform().Forward();
    ahead.y = 0;
    // x comes first, so that straight ahead is 0 degrees: (0, 1) gives 0, (1, 0) gives 90, (-1, 0)
    // gives -90 and (0, -1) gives 180. The camera's flattened direction is then turned by that
    // angle.
    const float yaw = std::atan2(x, y) * 180 / std::numbers::pi_v<float>;
    const Vector3 way = engine::Euler({0, yaw, 0}) * ahead;
    return {way.x, way.z};
}

void SceneDriver::OnSwipe(const PackageObject& gesture) {
    const Vector2 way = dynamic_cast<const Gesture&>(*gesture).swipeVector;
    if (cameraFollow) cameraFollow->Swipe(way.x, way.y);
}
void SceneDriver::OnPinch(const PackageObject& gesture) {
    if (cameraFollow) cameraFollow->Pinch(dynamic_cast<const Gesture&>(*gesture).deltaPinch);
}

void SceneDriver::OnSimpleTap(const PackageObject& gesture) {
    const auto camera = engine::Camera::Main();
    if (!moveable || !camera || isFly || isFlyUp || isFlyDown) return;
    const Vector2 at = dynamic_cast<const Gesture&>(*gesture).position;
    // The ray runs from the near to the far plane through the tapped point. Only the walkable
    // layer is asked for, so a tap goes through whatever else stands before the ground.
    const Vector3 from = camera->ScreenToWorldPoint({at.x, at.y, camera->nearClipPlane});
    const Vector3 to = camera->ScreenToWorldPoint({at.x, at.y, camera->farClipPlane});
    const auto hits = engine::Current().physics.RaycastAll(from, to - from, engine::Physics::Endless,
                                                           actors::LayerMask({GameLayers::Walkable()}));
    if (hits.empty()) return;
    moveable->RotateTo(hits.front().point, turnSpeed);
    MoveTo(hits.front().point);
}

// ---- flying -------------------------------------------------------------------------------------

void SceneDriver::DrawFly() {
    engine::Gui& gui = engine::Current().graphics->gui;
    const engine::Device& device = engine::Current().device;
    constexpr float Size = 100, Row = Size / 4;
    const float top = float(device.screenHeight) - Size;
    const auto row = [](int number) { return engine::Rect{0, Row * float(number), Size, Row}; };
    {
        const engine::Gui::Area panel(gui, {0, top, Size, Size});
        gui.Box({0, 0, Size, Size});
        gui.Label(row(0), "飞行切换：");
        if (gui.Button(row(1), "关闭此面板")) Owner().SetActive(false);
        gui.Button(row(2), "飞行");
        gui.Button(row(3), "降落");
    }
    if (!isFly || isFlyUp || !moveable) return;
    const engine::Gui::Area panel(gui, {float(device.screenWidth) - Size, top, Size, Size});
    gui.Box({0, 0, Size, Size});
    gui.Label(row(0), "飞行高度：");
    // The button comes before the test, since an immediate-mode button is drawn by the call
    // itself: the other way round it would vanish at the limit.
    if (gui.Button(row(1), "上升") && curFlyHeight + 1 < maxFlyHeight) ChangeFlyHeight(2);
    if (gui.Button(row(2), "下降") && curFlyHeight - 1 > GroundHeight({}) + minFlyOffset) ChangeFlyHeight(-2);
}

void SceneDriver::ChangeFlyHeight(float by) {
    // The tween can outlast the driver, so it holds a reference and tests it at each step. From 10
    // with a step of 2, the heights run up to 12.
    engine::Current().tweens.To(curFlyHeight, curFlyHeight + by, 0.2f,
                                [self = engine::Ref<SceneDriver>(this), by](float value) {
                                    if (!self) return;
                                    if (by > 0) engine::LogError(base::Format("====={0}", value));
                                    self->UpdateFlyHeight(value);
                                });
}

void SceneDriver::UpdateFlyHeight(float value) {
    curFlyHeight = value;
    if (moveable) moveable->flyHeight = curFlyHeight;
}

void SceneDriver::RemoveWing() {
    // wing is emptied as it is destroyed, so a second call finds nothing to destroy.
    if (wing) engine::Destroy(std::exchange(wing, nullptr));
    if (animator) animator->SetLayerWeight(1, 0);
}
