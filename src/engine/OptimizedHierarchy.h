// Takes the bones of an animated object out of the scene, all but those that others need, and puts them back.
#pragma once

#include <string>
#include <vector>

#include "engine/SceneObject.h"

namespace engine {

// Bones are the objects below the root that have nothing but a transform. Those at the exposed paths, and
// what hangs on a bone, stay in the scene right below the root, and go where their bone goes.
class OptimizedHierarchy {
public:
    OptimizedHierarchy(SceneObject& root, const std::vector<std::string>& exposedPaths);
    ~OptimizedHierarchy();
    OptimizedHierarchy(const OptimizedHierarchy&) = delete;

    SceneObject& Bones() { return *bones; }  // all of them, where no scene has them, to be moved
    void Follow();                           // the bones have moved
    void Restore();                          // with new transforms; the last call

private:
    struct Kept {
        Ref<SceneObject> object;
        Ref<SceneObject> bone;  // stands for it among the bones
        bool isAttached;        // no bone itself
        Vector3 position, scale;
        Quaternion rotation;
    };
    void Take(SceneObject& from, SceneObject& to, const std::string& path,
              const std::vector<std::string>& exposedPaths, std::vector<Ref<SceneObject>>& needless);
    void GiveBack(SceneObject& from, SceneObject& to);
    bool IsHere(const Kept& kept) const { return kept.object && kept.object->Parent() == root.Get(); }

    Ref<SceneObject> root, bones;
    std::vector<Kept> kept;
};

}  // namespace engine
