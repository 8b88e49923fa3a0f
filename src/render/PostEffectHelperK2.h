// The scripts' switchboard of a camera's post-processing: on, off, bloom, another profile.
#pragma once

#include "engine/Tween.h"
#include "engine/Volume.h"
#include "render/PostProcessing.h"

class PostEffectHelperK2 final : public engine::Component {
    TYPED(PostEffectHelperK2, engine::Component, "PostEffectHelperK2")

    void Fields(engine::FieldVisitor& v) override;
    void Start() override { SetUp(); }

    void StartDistortion(float /*startStrength*/, float /*endStrength*/, float /*time*/) {}
    void OpenDepthOfField(bool /*active*/, float /*start*/, float /*end*/, float /*radius*/) { SetUp(); }
    void SetDepthOfFieldActice(bool /*active*/) { SetUp(); }
    void OpenSSAO(bool /*active*/) { SetUp(); }
    void OpenBloom(bool active);
    void EnablePostEffect(bool enable);
    void FadeChangeProfile(int32_t index, float duration);  // 0: the profile that the volume began with

    std::vector<engine::Ref<engine::VolumeProfile>> volumeProfiles;

private:
    void SetUp();

    engine::Ref<engine::Volume> volume;
    engine::Ref<engine::VolumeProfile> default_Profile;
    std::shared_ptr<engine::Tween> fade;
};
