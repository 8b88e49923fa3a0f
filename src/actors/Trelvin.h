// Lets a character's hair and cloth swing: moves chains of bones as damped springs after the animation has
// posed them, and gives them their rest pose back before the next.
#pragma once

#include <string>
#include <vector>

#include "actors/TrelvinCollider.h"
#include "engine/AnimationCurve.h"
#include "engine/SceneObject.h"

class Trelvin final : public engine::Component {
    TYPED(Trelvin, engine::Component, "Trelvin")

    enum class RoleType : int32_t { Man, Woman };
    enum class FreezeAxis : int32_t { None, X, Y, Z };

    // A bone, or the loose end behind the last one.
    struct Particle {
        engine::Ref<engine::Transform> m_Transform;  // null for an end
        int32_t m_ParentIndex = -1;                  // parents come first
        float m_Damping = 0, m_Elasticity = 0, m_Stiffness = 0, m_Inert = 0, m_Radius = 0;
        float m_BoneLength = 0;  // of the way from the root
        engine::Vector3 m_Position, m_PrevPosition;
        engine::Vector3 m_EndOffset;  // an end's place in the last bone's space
        engine::Vector3 m_InitLocalPosition;
        engine::Quaternion m_InitLocalRotation;
        engine::Quaternion rotation;  // in the world, as the bone was turned last
    };
    struct Chain {
        std::string root;  // the first bone's name
        std::vector<Particle> particles;
    };

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override { ResetParticlesPosition(); }
    void Update() override;
    void LateUpdate() override;
    void OnDisable() override { InitTransforms(); }
    void OnDestroy() override;

    // Finds the chains by the names of their roots. Until then nothing swings.
    void InitTrelvin(int32_t roleType, float updateRate, float damping, float elasticity, float stiffness,
                     float inert, float radius, float gravityX, float gravityY, float gravityZ, float forceX,
                     float forceY, float forceZ);
    // How much of the swinging is seen, from 0 to 1.
    void SetWeight(float w);
    float GetWeight() const { return m_Weight; }
    const std::vector<Chain>& Chains() const { return m_ParticleDir; }

    RoleType CurRole = RoleType::Man;
    std::vector<std::string> manBoneRoots, womanBoneRoots, manCJBoneRoots, womanCJBoneRoots;
    bool isChuangJue = false;  // shown where characters are created, with bones of other names

    // These reach the particles with the next InitTrelvin. Each curve scales its value along the chain.
    float m_UpdateRate = 60;  // steps a second; 0: one a frame
    float m_Damping = 0, m_Elasticity = 0, m_Stiffness = 0, m_Inert = 0, m_Radius = 0;
    engine::AnimationCurve m_DampingDistrib, m_ElasticityDistrib, m_StiffnessDistrib, m_InertDistrib,
        m_RadiusDistrib;
    float m_EndLength = 0;        // of the loose end, relative to the last bone
    engine::Vector3 m_EndOffset;  // or its place behind the last bone, along this object's axes
    std::vector<engine::Ref<engine::Transform>> Exclusions;

    engine::Vector3 Gravity, Force;  // the rest pose has the gravity in it already
    std::vector<engine::Ref<TrelvinCollider>> Colliders;
    FreezeAxis m_FreezeAxis = FreezeAxis::None;  // of each parent bone: no swinging along it

    bool m_DistantDisable = false;  // rests when further away than that from the object, or the main camera
    engine::Ref<engine::Transform> m_ReferenceObject;
    float m_DistanceToObject = 20;

    Trelvin();

private:
    bool IsSwinging() const { return m_Weight > 0 && !(m_DistantDisable && m_DistantDisabled); }
    void InitBoneRoots(const std::vector<std::string>& rootNames);
    engine::Ref<TrelvinCollider> InitBoneCollider(const char* path);
    void SetupParticles();
    void AppendParticles(const engine::Ref<engine::Transform>& bone, int32_t parentIndex, float boneLength,
                         std::vector<Particle>& list);
    engine::Vector3 EndOffsetOf(const engine::Transform& lastBone) const;
    void Distribute(Particle& particle) const;

    void InitTransforms();
    void ResetParticlesPosition();
    void CheckDistance();
    bool HasLostBone() const;
    void UpdateTrelvins(float seconds);
    int32_t StepsIn(float seconds);
    void UpdateParticles1();
    void UpdateParticles2();
    void SkipUpdateParticles();
    void Freeze(Particle& particle, const Particle& parent) const;
    void ApplyParticlesToTransforms();

    std::vector<engine::Ref<engine::Transform>> m_BoneRoots;  // the first one turns the gravity
    std::vector<Chain> m_ParticleDir;
    std::vector<TrelvinCollider::Volume> volumes;  // of the colliders, in the current step
    engine::Ref<TrelvinCollider> LThighTrelvinCollider, RThighTrelvinCollider;
    engine::Vector3 m_LocalGravity;  // in the first root's space
    engine::Vector3 m_ObjectMove, m_ObjectPrevPosition;
    float m_ObjectScale = 1, m_BoneTotalLength = 0;
    float m_Time = 0;  // not yet stepped
    float m_Weight = 1;
    bool m_DistantDisabled = false;
};
