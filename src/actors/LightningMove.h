// Runs an object from one point to another along a random zigzag.
#pragma once

#include "engine/Routine.h"
#include "engine/SceneObject.h"
#include "script/CallbackTypes.h"

// Its parent goes along on the straight line.
class LightningMove final : public engine::Component {
    TYPED(LightningMove, engine::Component, "LightningMove")

    void Fields(engine::FieldVisitor& v) override;

    void StartMove(engine::Vector3 startPoint, engine::Vector3 endPoint, const Callback& callBack);
    void StopMove() { StopAllRoutines(); }

    float Width = 10, WidthOffset = 3;    // to the side, less up to this much
    float PointDistance = 5, Offset = 2;  // between the corners, give or take half of this
    float Speed = 5;
    bool Pause = false;  // then it only takes a frame's step every half second

private:
    engine::Routine Zigzag(engine::Vector3 startPoint, engine::Vector3 endPoint, Callback callBack);
    void Step(engine::Vector3 startPoint, engine::Vector3 direction, engine::Vector3 corner);
};
