#include "engine/PlayableDirector.h"

#include "engine/FieldVisitor.h"

namespace engine {

void AnimationPlayableAsset::Fields(FieldVisitor& v) { v("clip", clip); }

void PlayableDirector::Fields(FieldVisitor& v) {
    Component::Fields(v);
    v("playOnAwake", playOnAwake);
}

void PlayableDirector::OnEnable() {
    if (playOnAwake) Play();
}

}  // namespace engine
