/*
 * Pushes particles out of a ball or capsule, or back into it. InWorld turns the local centre,
 * height and direction into two world points and a radius; Volume::Collide then works from the
 * nearest point between those ends.
 */
#include "actors/TrelvinCollider.h"

#include <algorithm>

#include "engine/FieldVisitor.h"
#include "engine/SceneObject.h"

using engine::Vector3;

void TrelvinCollider::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("m_Center", m_Center);
    v("m_Radius", m_Radius);
    v("m_Height", m_Height);
    v("m_Direction", m_Direction);
    v("m_Bound", m_Bound);
}

TrelvinCollider::Volume TrelvinCollider::InWorld() const {
    const engine::Matrix4x4& world = Transform().LocalToWorld();
    // The caps take one radius off each end: height 2 and radius 0.5 leave 0.5 either way, while
    // height 0.6 gives -0.2, which becomes 0 and makes a ball.
    const float reach = std::max(m_Height * 0.5f - m_Radius, 0.0f);
    const Vector3 half{m_Direction == Direction::X ? reach : 0, m_Direction == Direction::Y ? reach : 0,
                       m_Direction == Direction::Z ? reach : 0};
    return {world.Point(m_Center - half), world.Point(m_Center + half),
            m_Radius * std::fabs(Transform().WorldScale().x), m_Bound};
}

static Vector3 NearestBetween(Vector3 from, Vector3 to, Vector3 position) {
    const Vector3 axis = to - from;
    const float along = Dot(position - from, axis), whole = Dot(axis, axis);
    // Also catches a ball, whose axis is zero, before the division by `whole`.
    if (along <= 0) return from;
    return along >= whole ? to : from + axis * (along / whole);
}

void TrelvinCollider::Volume::Collide(Vector3& particlePosition, float particleRadius) const {
    const Vector3 center = NearestBetween(from, to, particlePosition);
    const float reach = radius + particleRadius;
    const Vector3 offset = particlePosition - center;
    const float squared = Dot(offset, offset);
    const bool isWrong =
        bound == Bound::Outside ? squared > 0 && squared < reach * reach : squared > reach * reach;
    // `squared` is above 0 in both cases, so the division holds.
    if (isWrong) particlePosition = center + offset * (reach / std::sqrt(squared));
}
