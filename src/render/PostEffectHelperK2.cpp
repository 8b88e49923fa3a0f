/*
 * Gives scripts switches for the Volume and the bloom of the camera on the same object. The three
 * switches below call SetUp first, so they also work before Start has run.
 */
#include "render/PostEffectHelperK2.h"

#include "engine/Engine.h"

void PostEffectHelperK2::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("volumeProfiles", volumeProfiles);
}

void PostEffectHelperK2::SetUp() {
    if (volume) return;
    volume = Get<engine::Volume>();
    // Remembered before FadeChangeProfile can replace the profile, so that index 0 finds its way
    // back.
    if (volume) default_Profile = volume->profile;
}

void PostEffectHelperK2::OpenBloom(bool active) {
    SetUp();
    if (auto bloom = QelEngine::PostProcessing::GetProfileComponent<QelEngine::Bloom>(Get<engine::Camera>()))
        bloom->active = active;
}

void PostEffectHelperK2::EnablePostEffect(bool enable) {
    SetUp();
    if (volume) volume->SetEnabled(enable);
}

void PostEffectHelperK2::FadeChangeProfile(int32_t index, float duration) {
    SetUp();
    // The list counts from 1: with two profiles, 1 and 2 pick from it, 0 or less picks the
    // default, and 3 is ignored.
    if (!volume || index > int32_t(volumeProfiles.size())) return;
    volume->profile = index <= 0 ? default_Profile : volumeProfiles[size_t(index - 1)];
    if (!(duration > 0)) return;  // a fade under way still reaches its end
    // Two fades at once would both write the weight.
    if (fade) fade->Kill();
    volume->weight = 0;
    // The tween may outlast the volume, so it tests its own reference before each write.
    fade = engine::Current().tweens.To(0, 1, duration, [target = volume](float weight) {
        if (target) target->weight = weight;
    });
}
