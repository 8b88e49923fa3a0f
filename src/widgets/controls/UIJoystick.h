// The stick by which a finger moves the hero.
#pragma once

#include "engine/SceneObject.h"
#include "script/CallbackTypes.h"
#include "ui/canvas/Canvas.h"

class Gesture;

enum class JoystickMode : int32_t {
    Fixed,         // a touch must begin inside the stick
    Dynamic,       // the stick comes to where a touch begins
    LocalDynamic,  // the same within its region, else as if fixed
};

class UIJoystick final : public engine::Component {
    TYPED(UIJoystick, engine::Component, "UIJoystick")

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override;
    void Start() override;
    void Update() override;
    void LateUpdate() override;
    void OnDestroy() override;

    void AddDragBeginListener(const Callback_float_float& listener) { OnDragBegin += listener; }
    void AddDragUpdateListener(const Callback_float_float& listener) { OnDragUpdate += listener; }
    void AddDragEndListener(const Callback_float_float& listener) { OnDragEnd += listener; }
    void AddIsTouchedListener(const Callback_bool_int& listener) { OnIsTouched += listener; }
    void ResetJoystick();
    void SetDynamicRange(float range, float rangeY);

    Callback_float_float OnDragBegin, OnDragUpdate, OnDragEnd;  // get the thumb's place
    Callback_bool_int OnIsTouched;                              // and by which finger
    bool DontStopRaycast = false;

private:
    void OnTouchStart(int32_t finger, engine::Vector2 at);
    void OnTouchMove(int32_t finger, engine::Vector2 at);
    void OnTouchEnd(int32_t finger, engine::Vector2 at);
    void OnTouchCancel(int32_t finger, engine::Vector2 at);
    void OnGestureStart(const Gesture& gesture);
    void OnGestureMove(const Gesture& gesture);
    void OnGestureEnd(const Gesture& gesture);
    void OnGestureCancel(const Gesture& gesture);
    template <class Change>
    void Listen(Change change);

    bool IsListening() const;
    bool Place(engine::Vector2 at);  // false when the touch can't start the stick there
    bool IsOverUI(engine::Vector2 at) const;
    engine::Vector2 LetGo();  // returns where the thumb was
    void RememberHome();
    void GoHome();
    void Turn(engine::Vector2 towards);
    bool IsFading() const { return mode == JoystickMode::Dynamic && isAutoFade; }

    float radius = 80;                             // the thumb's way
    engine::Ref<engine::SceneObject> visibleRoot;  // the whole stick
    engine::Ref<engine::RectTransform> thumb, bg;
    JoystickMode mode = JoystickMode::Fixed;
    float eventInterval = 0.1f;  // seconds
    bool rotateBG = false;       // towards the thumb
    bool isAutoFade = false;     // seen only while it is touched
    float dynamicRange = 380, dynamicRangeY = 380, leftBorder = 0, downBorder = 0;  // the region, in pixels

    engine::Ref<Canvas> canvas;
    bool isTouched = false;
    double lastEventTime = 0;
    engine::Vector2 offset;
    engine::Vector3 localPos;  // where the stick rests, from its anchors
    int32_t fingerIndex = -1;
    int32_t touchCounter = 0;  // fingers down, as far as was heard
    float noFingerTimer = 0;   // since the gestures know of none any more
    double scene = 0;          // when the current one began
};
