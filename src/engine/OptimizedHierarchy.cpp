/*
 * Copies the tree below a root into separate bones, then strips the live tree down to the objects
 * that must stay. The constructor fills `kept` with pairs of live object and bone; Follow carries
 * the movement of the bones over to those objects, and Restore walks the bones to rebuild the
 * tree. The root's own transform isn't copied, so poses read from the bones serve as local poses
 * right below the live root.
 */
#include "engine/OptimizedHierarchy.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "engine/AuthoredData.h"

namespace engine {

static void CopyPlace(const SceneObject& from, SceneObject& to) {
    to.Transform().SetPlace(from.Transform().Place());
    to.Transform().SetLocalRotation(from.Transform().LocalRotation());
    to.Transform().SetLocalScale(from.Transform().LocalScale());
}

static Ref<SceneObject> Copy(const SceneObject& original, SceneObject& parent) {
    const Ref<SceneObject> copy = SceneObject::Create(original.Name(), &parent);
    copy->layer = original.layer;
    copy->tag = original.tag;
    copy->SetActive(original.IsActiveSelf());
    CopyPlace(original, *copy);
    return copy;
}

OptimizedHierarchy::OptimizedHierarchy(SceneObject& r, const std::vector<std::string>& exposedPaths)
    : root(&r), bones(ReadTree({{"name", r.Name()}}, ResolvePackaged, true)) {
    std::vector<Ref<SceneObject>> needless;
    // Take only collects, since moving or destroying objects during the walk would change the
    // child lists it runs through. The kept objects then leave their parents before the needless
    // ones are destroyed.
    Take(r, *bones, "", exposedPaths, needless);
    for (const Kept& one : kept) one.object->SetParent(root);
    for (const auto& bone : needless) DestroyImmediate(bone);
}

OptimizedHierarchy::~OptimizedHierarchy() { DestroyImmediate(bones); }

void OptimizedHierarchy::Take(SceneObject& from, SceneObject& to, const std::string& path,
                              const std::vector<std::string>& exposedPaths,
                              std::vector<Ref<SceneObject>>& needless) {
    for (SceneObject* child : from.Children()) {
        // Paths start below the root and are matched whole: a Hand under Hips is looked up as
        // "Hips/Hand".
        const std::string childPath = path + child->Name();
        const Ref<SceneObject> bone = Copy(*child, to);
        // The transform counts as one component, so two or more mean that something else sits on
        // the object.
        const bool isAttached = child->Components().size() > 1;
        if (isAttached || std::ranges::find(exposedPaths, childPath) != exposedPaths.end()) {
            const Transform& place = bone->Transform();
            kept.push_back({child, bone, isAttached, place.Position(), place.WorldScale(), place.Rotation()});
        } else {
            needless.push_back(child);
        }
        // Whatever hangs below an attached object stays with it untouched. Below an exposed bone
        // the walk goes on, as its children may be needless.
        if (!isAttached) Take(*child, *bone, childPath + "/", exposedPaths, needless);
    }
}

// What its bone doesn't move is left to others.
void OptimizedHierarchy::Follow() {
    for (Kept& one : kept) {
        const Transform& bone = one.bone->Transform();
        const Vector3 position = bone.Position(), scale = bone.WorldScale();
        const Quaternion rotation = bone.Rotation();
        if (position == one.position && scale == one.scale && rotation == one.rotation) continue;
        // Noted even when the object isn't below the root now, so one that comes back stays where
        // it is until its bone moves again.
        one.position = position;
        one.scale = scale;
        one.rotation = rotation;
        if (!IsHere(one)) continue;
        one.object->Transform().SetPlace(position);
        one.object->Transform().SetLocalRotation(rotation);
        one.object->Transform().SetLocalScale(scale);
    }
}

void OptimizedHierarchy::Restore() { GiveBack(*bones, *root); }

void OptimizedHierarchy::GiveBack(SceneObject& from, SceneObject& to) {
    for (SceneObject* bone : from.Children()) {
        // Bones without an entry were destroyed and are made anew; an exposed one returns as the
        // same object if it is still below the root, and is otherwise replaced by a copy.
        const auto found =
            std::ranges::find_if(kept, [&](const Kept& one) { return one.bone.Get() == bone; });
        const bool isHere = found != kept.end() && IsHere(*found);
        if (found != kept.end() && found->isAttached) {
            // Right below the root an attached object already has its parent, and keeps whatever
            // place it has now.
            if (!isHere || &to == root.Get()) continue;  // gone meanwhile, or in its place already
            found->object->SetParent(&to, false);
            CopyPlace(*bone, *found->object);
            continue;
        }
        Ref<SceneObject> live;
        if (isHere) {
            live = found->object;
            live->SetParent(&to, false);
            CopyPlace(*bone, *live);
        } else {
            live = Copy(*bone, to);
        }
        GiveBack(*bone, *live);
    }
}

}  // namespace engine
