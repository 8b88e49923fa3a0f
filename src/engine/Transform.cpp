/*
 * Converts places, rotations and scales between local space and the world by walking up the
 * parents, and works out UI rectangles from their anchors. The world matrix and the rectangle are
 * computed when asked for and then kept. LocalToWorld and Rect pull what they need from above;
 * Moved and Resized carry the news of a change downwards. A setter that changes a value has to end
 * in Moved, after Resized if the size depends on it. Place and SetPlace are virtual, so the shared
 * code also serves rectangles.
 */
#include "engine/Transform.h"

#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "engine/Renderer.h"
#include "engine/Rotations.h"

namespace engine {

void Transform::Fields(FieldVisitor& v) {
    Component::Fields(v);
    v("position", localPosition);
    v("rotation", localRotation);
    v("scale", localScale);
}

engine::Transform* Transform::Parent() const {
    SceneObject* above = Owner().Parent();
    return above ? &above->Transform() : nullptr;
}

Vector3 Transform::TransformPoint(Vector3 local) const {
    // Scale, then rotate, then shift; the inverse undoes this backwards. With scale 2 and place 1
    // on an unrotated axis, 3 becomes 7.
    Vector3 point = Place() + localRotation * Scale(localScale, local);
    const engine::Transform* above = Parent();
    return above ? above->TransformPoint(point) : point;
}
static Vector3 Unscale(Vector3 v, Vector3 scale) {
    // An axis scaled to 0 can't be undone; it gives 0 instead of infinity.
    auto part = [](float whole, float by) { return by == 0 ? 0 : whole / by; };
    return {part(v.x, scale.x), part(v.y, scale.y), part(v.z, scale.z)};
}
Vector3 Transform::InverseTransformPoint(Vector3 world) const {
    // The outermost parent is undone first, so the point is in the parent's space before this
    // transform's own steps.
    if (const engine::Transform* above = Parent()) world = above->InverseTransformPoint(world);
    return Unscale(localRotation.Inverse() * (world - Place()), localScale);
}
Vector3 Transform::InverseTransformVector(Vector3 world) const {
    if (const engine::Transform* above = Parent()) world = above->InverseTransformVector(world);
    return Unscale(localRotation.Inverse() * world, localScale);
}

Vector3 Transform::Position() const { return TransformPoint({}); }
void Transform::SetPosition(Vector3 world) {
    const engine::Transform* above = Parent();
    SetPlace(above ? above->InverseTransformPoint(world) : world);
}
Quaternion Transform::Rotation() const {
    const engine::Transform* above = Parent();
    return above ? above->Rotation() * localRotation : localRotation;
}
void Transform::SetRotation(Quaternion world) {
    const engine::Transform* above = Parent();
    // Rotation() puts the parent's on the left, so its inverse has to stand on the left too.
    SetLocalRotation(above ? above->Rotation().Inverse() * world : world);
}
void Transform::SetForward(Vector3 direction) {
    if (Normalized(direction) != Vector3{}) SetRotation(LookRotation(direction));
}
// Multiplied on the right, the turn happens in the object's own axes; on the left it would use the
// parent's.
void Transform::Rotate(Vector3 degrees) { SetLocalRotation(Unit(localRotation * Euler(degrees))); }
Vector3 Transform::WorldScale() const {
    const engine::Transform* above = Parent();
    // Axis by axis; the rotations in between are left out.
    return above ? Scale(above->WorldScale(), localScale) : localScale;
}
void Transform::SetWorldScale(Vector3 world) {
    const engine::Transform* above = Parent();
    SetLocalScale(above ? Unscale(world, above->WorldScale()) : world);
}

void Transform::SetPlace(Vector3 place) {
    localPosition = place;
    Moved();
}
void Transform::SetLocalRotation(Quaternion rotation) {
    localRotation = rotation;
    Moved();
}
void Transform::SetLocalScale(Vector3 scale) {
    if (localScale == scale) return;
    localScale = scale;
    Moved();
}

// A kept matrix stands only on kept ones: where none is kept, nothing below has to be told.
void Transform::Moved() {
    // The watcher, too, hears only of the first move after LocalToWorld was asked for.
    if (!std::exchange(worldKept, false)) return;
    if (watcher) watcher->Moved();
    for (SceneObject* child : Owner().Children()) child->Transform().Moved();
}

const Matrix4x4& Transform::LocalToWorld() const {
    if (worldKept) return world;
    world = Matrix4x4::Place(Place(), localRotation, localScale);
    const engine::Transform* above = Parent();
    // Asking the parent also leaves all those above kept, which the early return in Moved relies
    // on.
    if (above) world = above->LocalToWorld() * world;
    worldKept = true;
    return world;
}

void RectTransform::Fields(FieldVisitor& v) {
    engine::Transform::Fields(v);
    v("anchorMin", anchorMin);
    v("anchorMax", anchorMax);
    v("pivot", pivot);
    v("anchoredPosition", anchoredPosition);
    v("sizeDelta", sizeDelta);
}

const RectTransform* RectTransform::Outer() const {
    const engine::Transform* above = Parent();
    return above ? above->AsRect() : nullptr;
}

// The anchors' point that the pivot is placed against, in the parent's space.
Vector2 RectTransform::AnchorPoint() const {
    const RectTransform* outer = Outer();
    if (!outer) return {};
    const engine::Rect& in = outer->Rect();
    // The pivot picks the point between the two anchors. In a parent from -100 to 100 with anchors
    // 0 and 1, pivot 0.5 gives 0 and pivot 0.25 gives -50.
    return {in.x + in.width * (anchorMin.x + (anchorMax.x - anchorMin.x) * pivot.x),
            in.y + in.height * (anchorMin.y + (anchorMax.y - anchorMin.y) * pivot.y)};
}
Vector3 RectTransform::Place() const {
    Vector2 at = AnchorPoint() + anchoredPosition;
    return {at.x, at.y, localPosition.z};
}
void RectTransform::SetPlace(Vector3 place) {
    localPosition.z = place.z;
    // Place adds the anchor point again, so it is taken off here.
    anchoredPosition = Vector2{place.x, place.y} - AnchorPoint();
    Moved();
}

const Rect& RectTransform::Rect() const {
    if (rectKept) return rect;
    Vector2 size = sizeDelta;
    if (const RectTransform* outer = Outer()) {
        const engine::Rect& in = outer->Rect();
        // Anchors that lie apart stretch with the parent: 200 wide, anchors 0 and 1 and a
        // sizeDelta of -20 give 180. Anchors that coincide leave sizeDelta as the size.
        size = size + Scale({in.width, in.height}, anchorMax - anchorMin);
    }
    // The pivot is the origin, so a width of 180 with pivot 0.5 starts at -90.
    rect = {-pivot.x * size.x, -pivot.y * size.y, size.x, size.y};
    rectKept = true;
    return rect;
}

std::array<Vector3, 4> RectTransform::WorldCorners() const {
    const engine::Rect& r = Rect();
    const Matrix4x4& toWorld = LocalToWorld();
    return {toWorld.Point({r.x, r.y, 0}), toWorld.Point({r.x, r.y + r.height, 0}),
            toWorld.Point({r.x + r.width, r.y + r.height, 0}), toWorld.Point({r.x + r.width, r.y, 0})};
}

void RectTransform::SetAnchoredPosition(Vector2 value) {
    if (anchoredPosition == value) return;
    anchoredPosition = value;
    Moved();
}
void RectTransform::SetAnchoredPlace(Vector3 place) {
    localPosition.z = place.z;
    anchoredPosition = {place.x, place.y};
    Moved();
}
void RectTransform::SetOffsetMin(Vector2 value) {
    // Taken before either setter runs, as both change what OffsetMin returns. With pivot 0.5, a
    // step of 10 moves the position by 5 and shrinks the size by 10, so the upper right corner
    // stays put.
    Vector2 by = value - OffsetMin();
    SetAnchoredPosition(anchoredPosition + Scale(by, Vector2{1, 1} - pivot));
    SetSizeDelta(sizeDelta - by);
}
void RectTransform::SetOffsetMax(Vector2 value) {
    Vector2 by = value - OffsetMax();
    SetAnchoredPosition(anchoredPosition + Scale(by, pivot));
    SetSizeDelta(sizeDelta + by);
}
void RectTransform::SetSize(Vector2 size) {
    const RectTransform* outer = Outer();
    Vector2 in = outer ? Vector2{outer->Rect().width, outer->Rect().height} : Vector2{};
    // Takes off the parent's share that Rect adds: for 150 in a parent 200 wide with anchors 0 and
    // 1, sizeDelta becomes -50.
    SetSizeDelta(size - Scale(in, anchorMax - anchorMin));
}
void RectTransform::Resize(Vector2& part, Vector2 value) {
    if (part == value) return;
    part = value;
    // Both are needed: Resized drops the kept rectangles, Moved the kept matrices, since the
    // anchor point hangs on these values too.
    Resized();
    Moved();
}

// As with places: a kept rectangle hangs in kept ones only.
void RectTransform::Resized() {
    if (!std::exchange(rectKept, false)) return;
    Current().RectStale(*this);
    // A child without a rectangle ends the walk: rectangles below it have no Outer, so their size
    // doesn't depend on this one.
    for (SceneObject* child : Owner().Children())
        if (RectTransform* inner = child->Transform().AsRect()) inner->Resized();
}

}  // namespace engine
