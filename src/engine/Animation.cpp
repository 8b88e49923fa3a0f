#include "engine/Animation.h"

#include "engine/FieldVisitor.h"

namespace engine {

void AnimationClip::Fields(FieldVisitor& v) { v("length", length); }

void Animator::Fields(FieldVisitor& v) {
    Component::Fields(v);
    v("avatar", avatar);
}

void Animation::Fields(FieldVisitor& v) {
    Component::Fields(v);
    v("clip", clip);
}

Ref<AnimationClip> Animation::GetClip(const std::string& name) const {
    auto found = clips.find(name);
    return found == clips.end() ? nullptr : found->second;
}

bool Animation::Begin(const Ref<AnimationClip>& what) {
    if (!what) return false;
    playing = what;
    return true;
}

}  // namespace engine
