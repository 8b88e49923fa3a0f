/*
 * Turns one finger's touch into a thumb position and tells listeners about it. Touches come from
 * the web page or from the gestures, whichever the platform uses, and both lead to the same four
 * handlers. A start places the stick and claims the finger, moves set the offset, and Update
 * repeats that offset to listeners at intervals until an end, a cancel or a reset lets go.
 * Listeners can reset or destroy the stick while they run, so its state is cleared before they
 * hear of a release and checked again after they hear of a start.
 */
#include "widgets/controls/UIJoystick.h"

#include <cmath>
#include <numbers>

#include "engine/Bind.h"
#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "platform/WebGLTouch.h"
#include "ui/canvas/RectTransformUtility.h"
#include "ui/events/EventSystem.h"
#include "ui/events/Gestures.h"

using engine::Vector2;

// How long a held stick may go without any finger known to the gestures before Update resets it,
// in case the end of the touch was never heard.
static constexpr float LostFingerSeconds = 3;

void UIJoystick::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("radius", radius);
    v("visibleRoot", visibleRoot);
    v("thumb", thumb);
    v("bg", bg);
    v("mode", mode);
    v("eventInterval", eventInterval);
    v("rotateBG", rotateBG);
    v("isAutoFade", isAutoFade);
    v("dynamicRange", dynamicRange);
    v("dynamicRangeY", dynamicRangeY);
    v("leftBorder", leftBorder);
    v("downBorder", downBorder);
}

// ---- its life -----------------------------------------------------------------------------------

void UIJoystick::OnGestureStart(const Gesture& g) { OnTouchStart(g.fingerIndex, g.position); }
void UIJoystick::OnGestureMove(const Gesture& g) { OnTouchMove(g.fingerIndex, g.position); }
void UIJoystick::OnGestureEnd(const Gesture& g) { OnTouchEnd(g.fingerIndex, g.position); }
void UIJoystick::OnGestureCancel(const Gesture& g) { OnTouchCancel(g.fingerIndex, g.position); }

// Adds or removes what listens to the touches of this platform.
template <class Change>
void UIJoystick::Listen(Change change) {
    // Awake and OnDestroy both come through here, so each listener added has its match when
    // removed. A new event belongs in both branches.
    if (WebGLTouch::IsUseWebGLTouch()) {
        change(WebGLTouch::On_TouchStart, engine::Bind<&UIJoystick::OnTouchStart>(this));
        change(WebGLTouch::On_TouchDown, engine::Bind<&UIJoystick::OnTouchMove>(this));
        change(WebGLTouch::On_TouchUp, engine::Bind<&UIJoystick::OnTouchEnd>(this));
        change(WebGLTouch::On_TouchCancel, engine::Bind<&UIJoystick::OnTouchCancel>(this));
        return;
    }
    change(Gestures::On_TouchStart, engine::Bind<&UIJoystick::OnGestureStart>(this));
    change(Gestures::On_TouchDown, engine::Bind<&UIJoystick::OnGestureMove>(this));
    change(Gestures::On_TouchUp, engine::Bind<&UIJoystick::OnGestureEnd>(this));
    change(Gestures::On_TouchCancel, engine::Bind<&UIJoystick::OnGestureCancel>(this));
}

static engine::Ref<engine::RectTransform> Child(const engine::SceneObject& object, const char* name) {
    const auto child = object.FindChild(name);
    return child ? child->Transform().AsRect() : nullptr;
}
void UIJoystick::Awake() {
    canvas = Owner().GetInParents<Canvas>(true);
    if (!thumb) thumb = Child(Owner(), "thumb");
    if (!bg) bg = Child(Owner(), "bg");
    RememberHome();
    if (visibleRoot && IsFading()) visibleRoot->SetActive(false);
    scene = engine::Current().time.sceneStart;
    Listen([](auto& event, const auto& listener) { event += listener; });
}
void UIJoystick::Start() {
    // Home is taken again here, but not during a touch: the stick may then stand under the finger,
    // and that place would become its home.
    if (!isTouched) RememberHome();
}
void UIJoystick::OnDestroy() {
    Listen([](auto& event, const auto& listener) { event -= listener; });
}

void UIJoystick::Update() {
    const engine::Time& time = engine::Current().time;
    // A different start time means that another scene has begun while this object lived on, so a
    // touch held from the last one is dropped.
    if (std::exchange(scene, time.sceneStart) != time.sceneStart) {
        EventSystem::ClearAllUseRaycastStopOptimizeInSwipe();
        ResetJoystick();
    }
    if (!isTouched) return;
    // The interval runs on scaled time and counts from the touch's start: with 0.1 and a start at
    // 10.0, the first update comes at 10.1 or later. Moves in between only change the offset.
    if (time.scaled >= lastEventTime + double(eventInterval)) {
        lastEventTime = time.scaled;
        OnDragUpdate(offset.x, offset.y);
    }
    if (!Gestures::Current() || Gestures::Current()->touchCount != 0) return;
    noFingerTimer += time.delta;
    if (noFingerTimer <= LostFingerSeconds) return;
    noFingerTimer = 0;
    ResetJoystick();
}

void UIJoystick::LateUpdate() {
    if (isTouched) return;
    // Letting go clears the offset but leaves the thumb where it was; it is centred here, and
    // written only if it is off centre.
    if (thumb && thumb->Place() != engine::Vector3()) thumb->SetPlace({});
    if (rotateBG && bg && bg->LocalRotation() != engine::Quaternion()) bg->SetLocalRotation({});
}

// ---- its end ------------------------------------------------------------------------------------

Vector2 UIJoystick::LetGo() {
    // All is cleared before OnIsTouched runs, so a listener that calls ResetJoystick finds nothing
    // held and returns. The old offset is handed back because OnDragEnd still needs it.
    isTouched = false;
    fingerIndex = -1;
    const Vector2 last = std::exchange(offset, {});
    OnIsTouched(false, -1);
    return last;
}
void UIJoystick::RememberHome() {
    const engine::RectTransform* stick = visibleRoot ? visibleRoot->Transform().AsRect() : nullptr;
    if (stick) localPos = stick->AnchoredPlace();
}
void UIJoystick::GoHome() {
    if (!visibleRoot) return;
    if (IsFading()) visibleRoot->SetActive(false);
    engine::RectTransform* stick = visibleRoot->Transform().AsRect();
    if (stick && mode != JoystickMode::Fixed) stick->SetAnchoredPlace(localPos);
}
// Listeners hear OnIsTouched(false, -1) from a reset, but no OnDragEnd.
void UIJoystick::ResetJoystick() {
    if (!isTouched) return;
    LetGo();
    GoHome();
}
void UIJoystick::SetDynamicRange(float range, float rangeY) {
    dynamicRange = range;
    dynamicRangeY = rangeY;
}

// ---- touches ------------------------------------------------------------------------------------

// The gestures leave out what comes down on the UI by themselves; a page's touches don't.
bool UIJoystick::IsOverUI(Vector2 at) const {
    if (!WebGLTouch::IsUseWebGLTouch()) return false;
    const auto module = EventSystem::InputModule();
    return module && module->IsRaycastHitAny(at);
}

bool UIJoystick::Place(Vector2 at) {
    engine::RectTransform* stick = visibleRoot->Transform().AsRect();
    if (!stick) return false;
    const auto camera = RectTransformUtility::CameraOf(canvas);
    // The ranges are screen positions, not sizes: a leftBorder of 100 with a dynamicRange of 380
    // makes a region 280 pixels wide. The lower bounds are left out and the upper ones belong to
    // it, so x 380 is inside and x 100 isn't.
    const bool isInRegion =
        leftBorder < at.x && at.x <= dynamicRange && downBorder < at.y && at.y <= dynamicRangeY;
    if (mode == JoystickMode::Fixed || (mode == JoystickMode::LocalDynamic && !isInRegion))
        return PixelRay(at, camera).Hits(*stick);
    const engine::Transform* outer = stick->Parent();
    if (!outer || !outer->AsRect()) return false;
    const auto place = RectTransformUtility::ScreenPointToLocalPoint(*outer->AsRect(), at, camera);
    if (place) stick->SetPlace({place->x, place->y, 0});
    return place.has_value();
}

// The stick may be the object itself: one that has only faded away still waits for a finger.
bool UIJoystick::IsListening() const {
    if (!IsFading() || visibleRoot != &Owner() || Owner().IsActiveSelf()) return IsActiveAndEnabled();
    return IsEnabled() && (!Owner().Parent() || Owner().Parent()->IsActive());
}
// Listeners may reset or destroy it at each step.
void UIJoystick::OnTouchStart(int32_t finger, Vector2 at) {
    // Each start counts, even one refused below, since each end counts down. An end without a
    // start can bring the count to -1; the next start then makes it 1, not 0.
    touchCounter = std::max(touchCounter, 0) + 1;
    if (!IsListening() || !thumb || !visibleRoot || IsOverUI(at)) return;
    if (isTouched && fingerIndex != finger) return;
    if (isAutoFade) visibleRoot->SetActive(true);
    // The holding finger starting again means that its end was missed, so the old drag is ended
    // before a new one begins. Other fingers were turned away above.
    if (isTouched) {
        const Vector2 last = std::exchange(offset, {});
        OnDragEnd(last.x, last.y);
        if (life != engine::Life::Alive) return;
    }
    if (!IsListening() || !visibleRoot || !Place(at)) return ResetJoystick();
    isTouched = true;
    noFingerTimer = 0;
    fingerIndex = finger;
    OnIsTouched(true, finger);
    // The listener may have let go, begun anew with another finger or destroyed the stick;
    // OnDragBegin would then belong to no touch of this call.
    if (!isTouched || fingerIndex != finger || life != engine::Life::Alive) return;
    lastEventTime = engine::Current().time.scaled;
    OnDragBegin(offset.x, offset.y);
}

void UIJoystick::OnTouchMove(int32_t finger, Vector2 at) {
    if (!isTouched || finger != fingerIndex || !thumb) return;
    const engine::Transform* outer = thumb->Parent();
    if (!outer || !outer->AsRect()) return;
    const auto place = RectTransformUtility::ScreenPointToLocalPoint(*outer->AsRect(), at,
                                                                     RectTransformUtility::CameraOf(canvas));
    if (!place) return;
    const float distance = std::hypot(place->x, place->y);
    // Beyond the radius the direction is kept and the length cut: with radius 80, a finger at
    // (120, 160) is 200 away, so the factor 0.4 gives (48, 64), which is 80 long.
    offset = distance > radius ? *place * (radius / distance) : *place;
    thumb->SetPlace({offset.x, offset.y, 0});
    if (rotateBG) Turn(offset);
}
void UIJoystick::Turn(Vector2 towards) {
    if (!bg) return;
    // A quaternion takes half the angle. The added quarter turn makes straight down the unrotated
    // state: (0, -1) gives -90 + 90 = 0 degrees, and (0, 1) gives 180.
    const float half = (std::atan2(towards.y, towards.x) + std::numbers::pi_v<float> / 2) / 2;
    bg->SetLocalRotation({0, 0, std::sin(half), std::cos(half)});
}

void UIJoystick::OnTouchEnd(int32_t finger, Vector2) {
    --touchCounter;
    // Another finger's end is ignored while fingers remain, but once the count is down to nought
    // the drag ends whichever finger was named.
    if (!isTouched || (finger != fingerIndex && touchCounter > 0)) return;
    const Vector2 last = LetGo();
    GoHome();
    OnDragEnd(last.x, last.y);
}

void UIJoystick::OnTouchCancel(int32_t, Vector2) {
    // A cancel counts for all fingers, whichever it names, so the count starts afresh.
    touchCounter = 0;
    LetGo();
    if (visibleRoot && IsFading()) visibleRoot->SetActive(true);
}
