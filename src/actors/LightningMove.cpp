/*
 * Runs a routine that picks corners left and right of the straight line in turn, steps towards
 * each once a frame, and ends at the end point with the callback. Step also keeps the parent level
 * with the object on the straight line.
 */
#include "actors/LightningMove.h"

#include "base/Numbers.h"
#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "engine/Rotations.h"

using engine::Vector3;

void LightningMove::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("Width", Width);
    v("WidthOffset", WidthOffset);
    v("Speed", Speed);
    v("PointDistance", PointDistance);
    v("Offset", Offset);
    v("Pause", Pause);
}

void LightningMove::StartMove(Vector3 startPoint, Vector3 endPoint, const Callback& callBack) {
    StartRoutine(Zigzag(startPoint, endPoint, callBack));
}

static float Random() { return std::uniform_real_distribution<float>(0, 1)(engine::Current().random); }

engine::Routine LightningMove::Zigzag(Vector3 startPoint, Vector3 endPoint, Callback callBack) {
    Pause = false;
    Transform().SetPosition(startPoint);
    Transform().LookAt(endPoint);
    const Vector3 way = endPoint - startPoint, direction = engine::Normalized(way);
    // Saved now, because the turns of the parent and towards each corner change the object's own
    // directions.
    const Vector3 forward = Transform().Forward(), right = Transform().Right();
    // A way of 22 with points 5 apart gives 4: three random corners, then the end point. At 0 the
    // loop is skipped, and the object goes straight to the end.
    int32_t corners = PointDistance > 0 ? base::TruncToInt(way.Length() / PointDistance) : 0;
    float distance = 0;
    bool side = Random() > 0.5f;
    if (engine::Transform* parent = Transform().Parent()) parent->LookAt(endPoint);

    Vector3 corner = startPoint;
    for (bool isAtCorner = true; !isAtCorner || corners > 0;) {
        if (Pause) co_await engine::Seconds{0.5f};
        if (isAtCorner) {
            corner = endPoint;
            if (--corners > 0) {
                // With the defaults, a corner lies 7 to 10 units to the side and 4 to 6 further
                // along than the last.
                const float lateral = (side ? 1.0f : -1.0f) * (Width - Random() * WidthOffset);
                distance += PointDistance + (Random() - 0.5f) * Offset;
                corner = startPoint + forward * distance + right * lateral;
                side = !side;
            }
            Transform().LookAt(corner);
            isAtCorner = false;
            continue;
        }
        Step(startPoint, direction, corner);
        isAtCorner = (corner - Transform().Position()).Length() <= 0.5f;
        co_await engine::NextFrame{};
    }
    // A corner counts as reached within 0.5 units, so the last bit is closed here.
    Transform().SetPosition(endPoint);
    callBack();
}

void LightningMove::Step(Vector3 startPoint, Vector3 direction, Vector3 corner) {
    const Vector3 next =
        engine::MoveTowards(Transform().Position(), corner, Speed * engine::Current().time.delta);
    // The parent goes first, since moving it carries the object along; the object's world position
    // is then set over that.
    if (engine::Transform* parent = Transform().Parent())
        parent->SetPosition(startPoint + direction * Dot(next - startPoint, direction));
    Transform().SetPosition(next);
}
