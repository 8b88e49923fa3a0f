// Ray casts against the scene's colliders.
#pragma once

#include <limits>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "base/SlotList.h"
#include "engine/ColliderGrid.h"
#include "engine/Object.h"

namespace engine {

class Collider;
class Rigidbody;
class Transform;

struct RaycastHit {
    Ref<Collider> collider;
    float distance = 0;
    Vector3 normal, point;
    Ref<Rigidbody> rigidbody;
    Ref<engine::Transform> transform;
};

// Knows the enabled colliders, where and what they were when they were enabled, at the frame's beginning or
// at the last SyncTransforms. Bit n of a mask stands for layer n. A collider gives one hit, the nearest, and
// none to a ray that begins inside its box.
class Physics {
public:
    static constexpr int32_t AllLayers = -1;
    static constexpr float Endless = std::numeric_limits<float>::infinity();

    Physics();
    ~Physics();

    void SyncTransforms();

    std::optional<RaycastHit> Raycast(Vector3 origin, Vector3 direction, float maxDistance = Endless,
                                      int32_t layerMask = AllLayers) const;
    // All of them, those first that were enabled first; the second form gives as many as fit, and their
    // count.
    std::vector<RaycastHit> RaycastAll(Vector3 origin, Vector3 direction, float maxDistance = Endless,
                                       int32_t layerMask = AllLayers) const;
    size_t Raycast(Vector3 origin, Vector3 direction, std::span<RaycastHit> hits, float maxDistance = Endless,
                   int32_t layerMask = AllLayers) const;

private:
    friend class Collider;
    struct Body;
    struct Near;

    int32_t Add(Collider& collider);  // the number by which it is removed
    void Remove(int32_t body);
    void Sync(int32_t number, Body& body);
    void FindNear(const Ray& ray, double end) const;
    template <class Take>
    void Cast(Vector3 origin, Vector3 direction, float maxDistance, int32_t layerMask, Take take) const;

    base::SlotList<Body> bodies;
    ColliderGrid grid;
    uint64_t added = 0;
    mutable std::vector<int32_t> passed;  // these two serve one cast at a time
    mutable std::vector<Near> found;
};

}  // namespace engine
