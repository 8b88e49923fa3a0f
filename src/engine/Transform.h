// Place of a scene object relative to its parent; RectTransform adds the rectangle of the UI.
#pragma once

#include <array>

#include "engine/Component.h"
#include "engine/Matrix.h"

namespace engine {

class Renderer;
class RectTransform;

class Transform : public Component {
    TYPED(Transform, Component, "Engine.Transform")

    void Fields(FieldVisitor& v) override;

    engine::Transform* Parent() const;
    Vector3 Position() const;  // in the world
    void SetPosition(Vector3 world);
    Quaternion Rotation() const;
    void SetRotation(Quaternion world);
    Vector3 WorldScale() const;
    void SetWorldScale(Vector3 world);
    Vector3 TransformPoint(Vector3 local) const;
    Vector3 InverseTransformPoint(Vector3 world) const;
    Vector3 InverseTransformVector(Vector3 world) const;  // of a difference: places play no part
    Vector3 TransformDirection(Vector3 local) const { return Rotation() * local; }
    Vector3 InverseTransformDirection(Vector3 world) const { return Rotation().Inverse() * world; }
    Vector3 Right() const { return Rotation() * Vector3{1, 0, 0}; }
    Vector3 Up() const { return Rotation() * Vector3{0, 1, 0}; }
    Vector3 Forward() const { return Rotation() * Vector3{0, 0, 1}; }
    void SetForward(Vector3 direction);  // and upright; a direction without length changes nothing
    void LookAt(Vector3 point) { SetForward(point - Position()); }
    void Rotate(Vector3 degrees);  // around its own axes

    // Where the origin stands in the parent's space.
    virtual Vector3 Place() const { return localPosition; }
    virtual void SetPlace(Vector3 place);
    Quaternion LocalRotation() const { return localRotation; }
    void SetLocalRotation(Quaternion rotation);
    Vector3 LocalScale() const { return localScale; }
    void SetLocalScale(Vector3 scale);

    const Matrix4x4& LocalToWorld() const;
    Matrix4x4 WorldToLocal() const { return LocalToWorld().Inverse(); }

    void Moved();  // it, or what it hangs on, has another place in the world

    Renderer* watcher = nullptr;                    // told when the place changes
    bool IsWorldKept() const { return worldKept; }  // since it last moved, somebody asked for LocalToWorld
    virtual RectTransform* AsRect() { return nullptr; }
    const RectTransform* AsRect() const { return const_cast<engine::Transform*>(this)->AsRect(); }

protected:
    Vector3 localPosition;

private:
    Quaternion localRotation;
    Vector3 localScale{1, 1, 1};
    mutable Matrix4x4 world;
    mutable bool worldKept = false;  // then those of all above are, too
};

// Its place and size follow the rectangle that it hangs in; both are kept until something moves.
class RectTransform final : public Transform {
    TYPED(RectTransform, engine::Transform, "Engine.RectTransform")

    void Fields(FieldVisitor& v) override;
    RectTransform* AsRect() override { return this; }

    Vector3 Place() const override;  // from the anchors; only the depth is authored as a position
    void SetPlace(Vector3 place) override;

    const engine::Rect& Rect() const;  // around the pivot
    // Bottom left, top left, top right, bottom right.
    std::array<Vector3, 4> WorldCorners() const;

    Vector2 AnchorMin() const { return anchorMin; }
    void SetAnchorMin(Vector2 value) { Resize(anchorMin, value); }
    Vector2 AnchorMax() const { return anchorMax; }
    void SetAnchorMax(Vector2 value) { Resize(anchorMax, value); }
    Vector2 Pivot() const { return pivot; }
    void SetPivot(Vector2 value) { Resize(pivot, value); }
    Vector2 SizeDelta() const { return sizeDelta; }
    void SetSizeDelta(Vector2 value) { Resize(sizeDelta, value); }
    Vector2 AnchoredPosition() const { return anchoredPosition; }
    void SetAnchoredPosition(Vector2 value);
    // The same with the depth: a place to come back to, whatever becomes of the rectangle that it hangs in.
    Vector3 AnchoredPlace() const { return {anchoredPosition.x, anchoredPosition.y, localPosition.z}; }
    void SetAnchoredPlace(Vector3 place);
    // From the anchors to the lower left and the upper right corner.
    Vector2 OffsetMin() const { return anchoredPosition - Scale(sizeDelta, pivot); }
    void SetOffsetMin(Vector2 value);
    Vector2 OffsetMax() const { return anchoredPosition + Scale(sizeDelta, Vector2{1, 1} - pivot); }
    void SetOffsetMax(Vector2 value);
    void SetSize(Vector2 size);  // whatever the anchors are

    void Resized();  // it, or the rectangle that it hangs in, has another size

private:
    friend class Engine;

    void Resize(Vector2& part, Vector2 value);
    const RectTransform* Outer() const;  // the rectangle that it hangs in
    Vector2 AnchorPoint() const;

    Vector2 anchorMin{0.5f, 0.5f}, anchorMax{0.5f, 0.5f}, pivot{0.5f, 0.5f};
    Vector2 anchoredPosition, sizeDelta{100, 100};
    mutable engine::Rect rect;
    mutable bool rectKept = false;  // then that of the outer one is, too
    engine::Rect toldRect;          // what its components know
};

}  // namespace engine
