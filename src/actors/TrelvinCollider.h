// A ball or capsule on a bone that hair and cloth stay out of, or inside.
#pragma once

#include "engine/Component.h"
#include "engine/Math.h"

class TrelvinCollider final : public engine::Component {
    TYPED(TrelvinCollider, engine::Component, "TrelvinCollider")

    enum class Direction : int32_t { X, Y, Z };
    enum class Bound : int32_t { Outside, Inside };

    // What it takes up in the world; a ball has no way between its ends.
    struct Volume {
        engine::Vector3 from, to;
        float radius;
        Bound bound;

        void Collide(engine::Vector3& particlePosition, float particleRadius) const;
    };

    void Fields(engine::FieldVisitor& v) override;
    Volume InWorld() const;
    // Moves a ball, whose centre and radius are the world's, to where the volume allows it.
    void Collide(engine::Vector3& particlePosition, float particleRadius) const {
        InWorld().Collide(particlePosition, particleRadius);
    }

    engine::Vector3 m_Center;
    float m_Radius = 0.5f, m_Height = 0;  // local; the height includes both caps, a low one makes a ball
    Direction m_Direction = Direction::X;
    Bound m_Bound = Bound::Outside;
};
