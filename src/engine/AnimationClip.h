// What an animation plays: keys that move objects, and events that call their components.
#pragma once

#include <string>
#include <vector>

#include "engine/Asset.h"
#include "engine/Component.h"
#include "engine/Math.h"

namespace engine {

// Calls a method of the components beside the one that plays the clip.
struct AnimationEvent {
    float time = 0;  // seconds
    std::string method;
    int32_t argument = 0;
    void Fields(FieldVisitor& v);
};

template <class V>
struct TransformKey {
    float time = 0;
    V value;
    void Fields(FieldVisitor& v);
};
// The way of one object in its parent's space.
struct TransformKeys {
    std::string path;  // below the one that plays, "" for itself
    std::vector<TransformKey<Vector3>> positions, scales;
    std::vector<TransformKey<Quaternion>> rotations;
    void Fields(FieldVisitor& v);
};

class AnimationClip final : public Asset {
    TYPED(AnimationClip, Asset, "Engine.AnimationClip")

    void Fields(FieldVisitor& v) override;

    // Moments count the clip's lengths: 1.5 is the middle of the second round. One that doesn't loop ends
    // at 1.
    double After(double moment, double seconds) const;
    float SecondsAt(double moment) const;  // within the clip
    // Adds the events from one moment until just before the other, each once, in their order.
    void CollectEvents(double from, double until, std::vector<AnimationEvent>& due) const;

    float length = 1;  // seconds
    bool loop = false;
    std::vector<AnimationEvent> events;
    std::vector<TransformKeys> transforms;
};

// The events reach all components beside `player`, as long as it is enabled.
void SendEvents(Component& player, const std::vector<AnimationEvent>& due);

// Finds what a clip's keys move below an object, and moves it.
class ClipTargets {
public:
    struct Offset {  // of the object itself
        Vector3 position;
        Quaternion rotation;
        bool operator==(const Offset&) const = default;
    };

    // Paths lead from `bones`, mostly the object itself. With a weight of 1 all goes where the keys say, with
    // less only part of the way.
    void Move(SceneObject& object, SceneObject& bones, const AnimationClip& clip, float seconds, float weight,
              const Offset& offset = {});

    // True when it had to look anew.
    bool Find(SceneObject& object, SceneObject& bones, const AnimationClip& clip);
    const std::vector<Ref<Transform>>& Found() const {
        return transforms;
    }  // one for each of the clip's keys

private:
    int32_t bonesId = 0, clipId = 0;  // whose transforms these are
    std::vector<Ref<Transform>> transforms;
};

}  // namespace engine
