// Flies an object to a point and to a height above the ground, speeding up and slowing down, and lands it.
#pragma once

#include "engine/SceneObject.h"
#include "script/CallbackTypes.h"

class FlyMove final : public engine::Component {
    TYPED(FlyMove, engine::Component, "FlyMove")

    enum State : int32_t {
        Stopped,
        Moving,
        Arrived,
        ChangingHeight,
        AtHeight,
        Landed
    };  // as listeners hear it

    void Fields(engine::FieldVisitor& v) override;
    void Update() override;

    void SetStateChangeCallBack(const Callback_int& callback) { moveCallback = callback; }
    void MoveTo(float x, float z, float speed);
    // On in this direction; a speed that isn't above 0 is a braking force instead.
    void AdjustMoveMent(float fx, float fz, float speed);
    void MoveY(float y, float speedy, float acceleration);  // above the ground; down when y isn't above 0
    void StopMove();
    void Land();
    void Reset();

    float AccelerationY = 1, AccelerationXZ = 0;
    float MaxSpeedY = 4;       // nothing reads it
    float MaxFallingSecs = 5;  // without ground below; then the air will do
    engine::Vector2 Speed;     // x: across, in units a second; y: up, in units a frame
    engine::Vector3 Target;
    float RayDistance = 999;  // of the search for ground
    bool MovingXZ = false, MovingY = false;

private:
    void MoveAcross();
    void MoveUpOrDown();
    void Rise(float height);
    void Fall(float height);
    void SetHeight(float height);

    Callback_int moveCallback;
    float targetDis = 0;  // the whole climb
    float fallingTime = 0;
};
