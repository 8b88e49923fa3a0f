/*
 * Swings bones by Verlet integration: a particle keeps its current and previous world position,
 * and the difference is its speed. InitTrelvin finds the roots, records the local rest poses and
 * builds the chains. After that Update puts the rest pose back, and LateUpdate steps the
 * particles, ties each to its parent and turns the bones towards them. A weight of zero or a large
 * distance stops this, and ResetParticlesPosition must run before it resumes, or the particles
 * would fly in from where they were left.
 */
#include "actors/Trelvin.h"

#include <algorithm>
#include <array>

#include "engine/Camera.h"
#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "engine/Rotations.h"
#include "render/Cameras.h"

using engine::Quaternion;
using engine::Vector3;

// Names are compared letter for letter, so "bone_01" and "Bone_01" are different roots.
Trelvin::Trelvin()
    : manBoneRoots{"bone_01", "bone_06", "bone_11", "bone_16", "bone_23", "bone_28", "bone_33",
                   "bone_38", "bone_43", "bone_48", "bone_53", "bone_58", "bone_63", "bone_68"},
      womanBoneRoots{"Bone_01", "Bone_06", "Bone_11", "Bone_17", "Bone_24", "Bone_29",
                     "Bone_32", "Bone_35", "Bone_41", "Bone_46", "Bone_51", "Bone_56",
                     "Bone_61", "Bone_66", "Bone_71", "Bone_74", "Bone_77", "Bone_80"},
      manCJBoneRoots{"Bone107", "Bone091", "Bone095", "Bone099", "Bone071",
                     "Bone078", "Bone082", "Bone086", "Bone074", "Bone110"},
      womanCJBoneRoots{"Bone109", "Bone076", "Bone071", "Bone087", "Bone097", "Bone082", "Bone092"} {}

void Trelvin::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("CurRole", CurRole);
    v("manBoneRoots", manBoneRoots);
    v("womanBoneRoots", womanBoneRoots);
    v("manCJBoneRoots", manCJBoneRoots);
    v("womanCJBoneRoots", womanCJBoneRoots);
    v("m_UpdateRate", m_UpdateRate);
    v("m_Damping", m_Damping);
    v("m_DampingDistrib", m_DampingDistrib);
    v("m_Elasticity", m_Elasticity);
    v("m_ElasticityDistrib", m_ElasticityDistrib);
    v("m_Stiffness", m_Stiffness);
    v("m_StiffnessDistrib", m_StiffnessDistrib);
    v("m_Inert", m_Inert);
    v("m_InertDistrib", m_InertDistrib);
    v("m_Radius", m_Radius);
    v("m_RadiusDistrib", m_RadiusDistrib);
    v("Gravity", Gravity);
    v("Force", Force);
    v("m_EndLength", m_EndLength);
    v("m_EndOffset", m_EndOffset);
    v("Colliders", Colliders);
    v("Exclusions", Exclusions);
    v("m_FreezeAxis", m_FreezeAxis);
    v("isChuangJue", isChuangJue);
    v("m_DistantDisable", m_DistantDisable);
    v("m_ReferenceObject", m_ReferenceObject);
    v("m_DistanceToObject", m_DistanceToObject);
}

void Trelvin::Update() {
    // The turns of the last frame are multiplied onto the bones' local rotations. Without this
    // reset they would add up on each bone that the animation doesn't pose.
    if (IsSwinging()) InitTransforms();
}
void Trelvin::LateUpdate() {
    // Has to come first, as it sets the flag that IsSwinging reads.
    if (m_DistantDisable) CheckDistance();
    if (IsSwinging()) UpdateTrelvins(engine::Current().time.delta);
}
void Trelvin::OnDestroy() {
    // These sit on the thigh bones rather than on this object, so they have to be removed
    // separately.
    engine::Destroy(std::exchange(LThighTrelvinCollider, nullptr));
    engine::Destroy(std::exchange(RThighTrelvinCollider, nullptr));
    Colliders.clear();
}

void Trelvin::SetWeight(float w) {
    if (w == m_Weight) return;
    if (w == 0)
        InitTransforms();
    else if (m_Weight == 0)
        ResetParticlesPosition();
    m_Weight = w;
}

// ---- setting up ---------------------------------------------------------------------------------

void Trelvin::InitTrelvin(int32_t roleType, float updateRate, float damping, float elasticity,
                          float stiffness, float inert, float radius, float gravityX, float gravityY,
                          float gravityZ, float forceX, float forceY, float forceZ) {
    CurRole = RoleType(roleType);
    m_UpdateRate = updateRate;
    m_Damping = damping;
    m_Elasticity = elasticity;
    m_Stiffness = stiffness;
    m_Inert = inert;
    m_Radius = radius;
    Gravity = {gravityX, gravityY, gravityZ};
    Force = {forceX, forceY, forceZ};

    InitTransforms();  // what is taken for the rest pose below must not swing already
    const bool isMan = CurRole == RoleType::Man;
    m_BoneRoots.clear();
    if (isChuangJue)
        InitBoneRoots(isMan ? manCJBoneRoots : womanCJBoneRoots);
    else
        InitBoneRoots(isMan ? manBoneRoots : womanBoneRoots);
    const std::string spine = "SceneObject/Bip001/Bip001 Pelvis/Bip001 Spine/";
    LThighTrelvinCollider = InitBoneCollider((spine + "Bip001 L Thigh").c_str());
    RThighTrelvinCollider = InitBoneCollider((spine + "Bip001 R Thigh").c_str());
    SetupParticles();
}

void Trelvin::InitBoneRoots(const std::vector<std::string>& rootNames) {
    const auto skeleton = Owner().FindChild("SceneObject/Bip001");
    if (!skeleton) return;
    // The roots are kept in the order of the walk, not of the names, and the walk ends once as
    // many bones as names are found.
    for (const auto& bone : skeleton->GetInChildren<engine::Transform>()) {
        if (std::ranges::count(rootNames, bone->Name())) m_BoneRoots.push_back(bone);
        if (m_BoneRoots.size() == rootNames.size()) return;
    }
}

// Keeps skirts outside the legs.
engine::Ref<TrelvinCollider> Trelvin::InitBoneCollider(const char* path) {
    const auto thigh = Owner().FindChild(path);
    if (!thigh) return nullptr;
    // A repeated InitTrelvin finds the same collider again, and the check below keeps it from
    // being listed twice.
    const auto collider = thigh->GetOrAdd<TrelvinCollider>();
    collider->m_Center = {-0.42f, -0.03f, 0.05f};
    collider->m_Height = 0.88f;
    collider->m_Radius = CurRole == RoleType::Man ? 0.18f : 0.15f;
    if (!std::ranges::count(Colliders, collider)) Colliders.push_back(collider);
    return collider;
}

void Trelvin::SetupParticles() {
    m_ParticleDir.clear();
    if (m_BoneRoots.empty()) return;
    m_LocalGravity = m_BoneRoots[0]->InverseTransformDirection(Gravity);
    m_ObjectScale = Transform().WorldScale().x;
    m_ObjectPrevPosition = Transform().Position();
    m_ObjectMove = {};
    m_BoneTotalLength = 0;
    for (const auto& root : m_BoneRoots) {
        // Of two roots with one name the first one swings.
        if (std::ranges::count(m_ParticleDir, root->Name(), &Chain::root)) continue;
        m_ParticleDir.push_back({root->Name(), {}});
        AppendParticles(root, -1, 0, m_ParticleDir.back().particles);
    }
    // Waits until all chains are built, because a particle's place on the curves is relative to
    // the longest of them. If that is 0.8 long, a chain of 0.4 ends at 0.5 on the curve.
    for (Chain& chain : m_ParticleDir)
        for (Particle& particle : chain.particles) Distribute(particle);
}

// Walks depth first. If A has the children B and C, and B has D, the list is A, B, D, C with the
// parents -1, 0, 1, 0, loose ends aside. Later loops rely on a parent standing before its
// children.
void Trelvin::AppendParticles(const engine::Ref<engine::Transform>& bone, int32_t parentIndex,
                              float boneLength, std::vector<Particle>& list) {
    Particle particle;
    particle.m_Transform = bone;
    particle.m_ParentIndex = parentIndex;
    if (bone) {
        particle.m_Position = bone->Position();
        particle.m_InitLocalPosition = bone->Place();
        particle.m_InitLocalRotation = bone->LocalRotation();
    } else {
        // An end is appended only from a real bone, so the parent index and its transform are
        // valid here.
        const engine::Transform& last = *list[size_t(parentIndex)].m_Transform;
        particle.m_EndOffset = EndOffsetOf(last);
        particle.m_Position = last.TransformPoint(particle.m_EndOffset);
    }
    particle.m_PrevPosition = particle.m_Position;
    if (parentIndex >= 0) {
        boneLength += (list[size_t(parentIndex)].m_Transform->Position() - particle.m_Position).Length();
        particle.m_BoneLength = boneLength;
        m_BoneTotalLength = std::max(m_BoneTotalLength, boneLength);
    }
    // Children refer to their parent by index, since the list may move in memory as it grows.
    const int32_t index = int32_t(list.size());
    list.push_back(particle);
    if (!bone) return;

    const auto& children = bone->Owner().Children();
    for (const engine::SceneObject* child : children) {
        const engine::Ref<engine::Transform> next = &child->Transform();
        // Leaving out a bone leaves out everything below it.
        if (!std::ranges::count(Exclusions, next)) AppendParticles(next, index, boneLength, list);
    }
    const bool hasEnd = m_EndLength > 0 || !engine::AreNear(m_EndOffset, {});
    // A bone whose children are all excluded gets no loose end, as it still has children.
    if (children.empty() && hasEnd) AppendParticles(nullptr, index, boneLength, list);
}

// A positive m_EndLength goes before m_EndOffset. It mirrors the parent's position through the
// bone and scales the result: with the parent at x = 1 and the bone at x = 3 the mirrored point is
// x = 5, and a length of 0.5 puts the end at x = 4. Without a parent the end lies along the bone's
// own x axis.
Vector3 Trelvin::EndOffsetOf(const engine::Transform& lastBone) const {
    const Vector3 place = lastBone.Position();
    if (m_EndLength <= 0)
        return lastBone.InverseTransformPoint(Transform().TransformDirection(m_EndOffset) + place);
    const engine::Transform* above = lastBone.Parent();
    if (!above) return {m_EndLength, 0, 0};
    return lastBone.InverseTransformPoint(place * 2 - above->Position()) * m_EndLength;
}

void Trelvin::Distribute(Particle& particle) const {
    const float part = m_BoneTotalLength > 0 ? particle.m_BoneLength / m_BoneTotalLength : 0;
    // An empty curve leaves the value as it is. The shares are limited to 0 to 1 afterwards, so
    // 0.5 on a curve value of 3 becomes 1, not 1.5.
    const auto scaled = [&](float value, const engine::AnimationCurve& curve) {
        return m_BoneTotalLength > 0 && !curve.keys.empty() ? value * curve.Evaluate(part) : value;
    };
    const auto portion = [](float value) { return std::clamp(value, 0.0f, 1.0f); };
    particle.m_Damping = portion(scaled(m_Damping, m_DampingDistrib));
    particle.m_Elasticity = portion(scaled(m_Elasticity, m_ElasticityDistrib));
    particle.m_Stiffness = portion(scaled(m_Stiffness, m_StiffnessDistrib));
    particle.m_Inert = portion(scaled(m_Inert, m_InertDistrib));
    particle.m_Radius = std::max(scaled(m_Radius, m_RadiusDistrib), 0.0f);
}

// ---- every frame --------------------------------------------------------------------------------

void Trelvin::InitTransforms() {
    for (Chain& chain : m_ParticleDir)
        for (Particle& particle : chain.particles) {
            // Skips loose ends and also bones that have been destroyed.
            if (!particle.m_Transform) continue;
            particle.m_Transform->SetPlace(particle.m_InitLocalPosition);
            particle.m_Transform->SetLocalRotation(particle.m_InitLocalRotation);
        }
}

void Trelvin::ResetParticlesPosition() {
    // A lost bone would be taken for a loose end below, and a root has no parent to fall back on.
    if (HasLostBone()) return;
    for (Chain& chain : m_ParticleDir)
        for (Particle& particle : chain.particles) {
            const Particle& held =
                particle.m_Transform ? particle : chain.particles[size_t(particle.m_ParentIndex)];
            // A bone's own offset is zero, which gives its position; an end is placed from the
            // last bone. Equal positions mean no speed.
            particle.m_Position = held.m_Transform->TransformPoint(particle.m_EndOffset);
            particle.m_PrevPosition = particle.m_Position;
        }
    // Otherwise the way travelled while resting would count as one sudden move.
    m_ObjectPrevPosition = Transform().Position();
}

void Trelvin::CheckDistance() {
    engine::Ref<engine::Transform> reference = m_ReferenceObject;
    if (!reference)
        if (const auto camera = QelEngine::Cameras::mainCamera()) reference = &camera->Transform();
    if (!reference) return;
    const Vector3 way = reference->Position() - Transform().Position();
    // Compares squares: with 20 the limit is 400, and exactly 20 still counts as near.
    const bool isFar = Dot(way, way) > m_DistanceToObject * m_DistanceToObject;
    if (isFar == m_DistantDisabled) return;
    if (!isFar) ResetParticlesPosition();
    m_DistantDisabled = isFar;
}

// As happens when a skeleton is built anew.
bool Trelvin::HasLostBone() const {
    // A reference to a destroyed bone tests as null but keeps its id, whereas a loose end has no
    // id at all.
    const auto isLost = [](const engine::Ref<engine::Transform>& bone) {
        return bone.InstanceId() != 0 && !bone;
    };
    for (const Chain& chain : m_ParticleDir)
        if (std::ranges::any_of(chain.particles, isLost, &Particle::m_Transform)) return true;
    return false;
}

void Trelvin::UpdateTrelvins(float seconds) {
    if (m_BoneRoots.empty()) return;
    if (HasLostBone()) {
        // Puts the bones that are left into their rest pose while their particles are still known.
        // With the lists empty nothing swings until the next InitTrelvin.
        InitTransforms();
        m_BoneRoots.clear();
        m_ParticleDir.clear();
        return;
    }
    const Vector3 position = Transform().Position();
    // A mirrored object has a negative scale, which would reverse the forces and make the radii
    // negative.
    m_ObjectScale = std::fabs(Transform().WorldScale().x);
    m_ObjectMove = position - std::exchange(m_ObjectPrevPosition, position);
    const int32_t steps = StepsIn(seconds);
    for (int32_t i = 0; i < steps; ++i) {
        UpdateParticles1();
        UpdateParticles2();
        // The first step uses up the whole move; further steps in the same frame must not carry
        // the particles again.
        m_ObjectMove = {};
    }
    if (steps == 0) SkipUpdateParticles();
    ApplyParticlesToTransforms();
}

// Turns frame time into whole steps and keeps the rest. At a rate of 60 a frame of 0.04 s gives
// two steps and leaves about 0.0067 s; a frame of 0.1 s gives three and leaves nothing. Short
// frames may give none.
int32_t Trelvin::StepsIn(float seconds) {
    constexpr int32_t Most = 3;         // time beyond them is dropped
    constexpr float Tolerance = 1e-6f;  // or sums of frames would miss a step
    if (m_UpdateRate <= 0) return 1;
    const float step = 1 / m_UpdateRate;
    m_Time += seconds;
    int32_t count = 0;
    while (m_Time + Tolerance >= step) {
        m_Time -= step;
        if (++count < Most) continue;
        m_Time = 0;
        break;
    }
    return count;
}

void Trelvin::UpdateParticles1() {
    const Vector3 down = engine::Normalized(Gravity);
    const Vector3 turned = m_BoneRoots[0]->TransformDirection(m_LocalGravity);
    // Takes away the gravity that the pose already shows. With the first root turned as at setup
    // all of it goes, at 60 degrees from there half, and from 90 degrees on nothing.
    const Vector3 inRestPose = down * std::max(Dot(turned, down), 0.0f);
    // This is a distance for each step, not multiplied by the step's time, so another update rate
    // changes how strongly it pulls.
    const Vector3 force = (Gravity - inRestPose + Force) * m_ObjectScale;
    for (Chain& chain : m_ParticleDir)
        for (Particle& p : chain.particles) {
            if (p.m_ParentIndex < 0) {
                p.m_PrevPosition = std::exchange(p.m_Position, p.m_Transform->Position());
                continue;
            }
            const Vector3 speed = p.m_Position - p.m_PrevPosition, carried = m_ObjectMove * p.m_Inert;
            // The previous position is carried too, so this move doesn't turn into speed. With an
            // inert of 1 a particle goes along fully, with 0 it lags behind.
            p.m_PrevPosition = p.m_Position + carried;
            p.m_Position = p.m_Position + speed * (1 - p.m_Damping) + force + carried;
        }
}

// What ties a particle to its parent.
namespace {
struct Tie {
    // Lower weights stiffen the tie: a stiffness of 0.2 becomes 0.6 at a weight of 0.5, and 1 at
    // zero. The rest place combines the parent's simulated position with the offset in its bone's
    // current pose.
    Tie(const Trelvin::Particle& p, const Trelvin::Particle& parent, float weight)
        : stiffness(1 + (p.m_Stiffness - 1) * std::clamp(weight, 0.0f, 1.0f)) {
        const engine::Matrix4x4& space = parent.m_Transform->LocalToWorld();
        const Vector3 offset = space.Direction(p.m_Transform ? p.m_Transform->Place() : p.m_EndOffset);
        restLength = offset.Length();
        restPlace = parent.m_Position + offset;
    }

    void LimitShape(Vector3& place) const {
        if (stiffness <= 0) return;
        const Vector3 way = restPlace - place;
        // The stiffer, the closer to the rest place: with a rest length of 0.2 and a stiffness of
        // 0.75 at most 0.1 is allowed. A particle 0.3 away is moved two thirds of the way back.
        const float length = way.Length(), most = restLength * (1 - stiffness) * 2;
        if (length > most) place = place + way * ((length - most) / length);
    }
    void KeepLength(Vector3& place, Vector3 parent) const {
        const Vector3 way = parent - place;
        const float length = way.Length();
        // Pulls in or pushes out along the line to the parent. At zero length there is no
        // direction, so the place stays.
        if (length > 0) place = place + way * ((length - restLength) / length);
    }

    float stiffness, restLength;
    Vector3 restPlace;
};
}  // namespace

void Trelvin::UpdateParticles2() {
    volumes.clear();
    for (const auto& collider : Colliders)
        if (collider && collider->IsEnabled()) volumes.push_back(collider->InWorld());
    for (Chain& chain : m_ParticleDir)
        for (size_t i = 1; i < chain.particles.size(); ++i) {
            Particle& p = chain.particles[i];
            const Particle& parent = chain.particles[size_t(p.m_ParentIndex)];
            const Tie tie(p, parent, m_Weight);
            p.m_Position = p.m_Position + (tie.restPlace - p.m_Position) * p.m_Elasticity;
            tie.LimitShape(p.m_Position);
            for (const auto& volume : volumes) volume.Collide(p.m_Position, p.m_Radius * m_ObjectScale);
            Freeze(p, parent);
            // Comes last because the steps before it change the distance to the parent. Bones keep
            // their length, even where this moves a particle back towards a collider.
            tie.KeepLength(p.m_Position, parent.m_Position);
        }
}

// A frame without a step: everything goes along with the character.
void Trelvin::SkipUpdateParticles() {
    for (Chain& chain : m_ParticleDir)
        for (Particle& p : chain.particles) {
            if (p.m_ParentIndex < 0) {
                p.m_PrevPosition = std::exchange(p.m_Position, p.m_Transform->Position());
                continue;
            }
            // Moving both positions by the same amount keeps the speed for the next step.
            p.m_PrevPosition = p.m_PrevPosition + m_ObjectMove;
            p.m_Position = p.m_Position + m_ObjectMove;
            const Particle& parent = chain.particles[size_t(p.m_ParentIndex)];
            const Tie tie(p, parent, m_Weight);
            tie.LimitShape(p.m_Position);
            tie.KeepLength(p.m_Position, parent.m_Position);
        }
}

void Trelvin::Freeze(Particle& particle, const Particle& parent) const {
    if (m_FreezeAxis == FreezeAxis::None) return;
    const engine::Transform& bone = *parent.m_Transform;
    const Vector3 normal = m_FreezeAxis == FreezeAxis::X   ? bone.Right()
                           : m_FreezeAxis == FreezeAxis::Y ? bone.Up()
                                                           : bone.Forward();
    // Drops the part along the axis: with the parent at the origin and X frozen, (3, 4, 0) becomes
    // (0, 4, 0). KeepLength then restores the length from 4 to 5.
    particle.m_Position = particle.m_Position - normal * Dot(particle.m_Position - parent.m_Position, normal);
}

// The axes along which the object, or else its parent, is mirrored; zero for the others.
static std::array<Vector3, 3> MirrorsOf(const engine::Transform& object) {
    const engine::Transform* parent = object.Parent();
    const Vector3 own = object.LocalScale(), above = parent ? parent->LocalScale() : Vector3{1, 1, 1};
    const auto axis = [&](float ownScale, float aboveScale, Vector3 local) {
        // The object's own mirroring hides that of its parent on the same axis, and ancestors
        // further up aren't looked at.
        if (ownScale < 0) return object.TransformDirection(local);
        return aboveScale < 0 ? parent->TransformDirection(local) : Vector3{};
    };
    return {axis(own.x, above.x, {1, 0, 0}), axis(own.y, above.y, {0, 1, 0}),
            axis(own.z, above.z, {0, 0, 1})};
}

void Trelvin::ApplyParticlesToTransforms() {
    const std::array<Vector3, 3> mirrors = MirrorsOf(Transform());
    for (Chain& chain : m_ParticleDir) {
        // World rotations are carried down the chain from here, each built from its parent's.
        chain.particles[0].rotation = chain.particles[0].m_Transform->Rotation();
        for (size_t i = 1; i < chain.particles.size(); ++i) {
            Particle& p = chain.particles[i];
            Particle& parent = chain.particles[size_t(p.m_ParentIndex)];
            engine::Transform& bone = *parent.m_Transform;
            // One turn can't aim at several children, so a bone that forks keeps its rotation and
            // its children are only moved. Excluded children count too.
            if (bone.Owner().Children().size() <= 1) {
                Vector3 way = p.m_Position - parent.m_Position;
                // Reflects the direction along each mirrored axis; a zero axis changes nothing.
                for (const Vector3 axis : mirrors) way = way - axis * (2 * Dot(way, axis));
                // The turn leads from the child's resting direction to the simulated one, both in
                // the parent's space, so it can be multiplied onto the local rotation.
                const Quaternion turn = engine::FromTo(p.m_Transform ? p.m_Transform->Place() : p.m_EndOffset,
                                                       parent.rotation.Inverse() * way);
                bone.SetLocalRotation(bone.LocalRotation() * turn);
                parent.rotation = parent.rotation * turn;
            }
            if (!p.m_Transform) continue;
            // Has to follow the parent's turn, which moves the child along with it.
            p.m_Transform->SetPosition(p.m_Position);
            p.rotation = parent.rotation * p.m_Transform->LocalRotation();
        }
    }
}
