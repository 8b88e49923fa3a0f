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

// The point of the capsule's axis that is nearest; a ball's axis has no length.
static Vector3 Nearest(Vector3 from, Vector3 to, Vector3 position) {
    const Vector3 axis = to - from;
    const float along = Dot(position - from, axis), whole = Dot(axis, axis);
    if (along <= 0) return from;
    return along >= whole ? to : from + axis * (along / whole);
}

void TrelvinCollider::Collide(Vector3& particlePosition, float particleRadius) const {
    const engine::Matrix4x4& world = Transform().LocalToWorld();
    const float reach = std::max(m_Height * 0.5f - m_Radius, 0.0f);
    const Vector3 half{m_Direction == Direction::X ? reach : 0, m_Direction == Direction::Y ? reach : 0,
                       m_Direction == Direction::Z ? reach : 0};
    const Vector3 center =
        Nearest(world.Point(m_Center - half), world.Point(m_Center + half), particlePosition);
    const float radius = m_Radius * std::fabs(Transform().WorldScale().x) + particleRadius;
    const Vector3 offset = particlePosition - center;
    const float squared = Dot(offset, offset);
    const bool isWrong =
        m_Bound == Bound::Outside ? squared > 0 && squared < radius * radius : squared > radius * radius;
    if (isWrong) particlePosition = center + offset * (radius / std::sqrt(squared));
}
