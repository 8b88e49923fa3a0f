// Puts avatars into a template's animators while it is loaded; an avatar goes with the last template that
// uses it.
#pragma once

#include <vector>

#include "engine/Animator.h"

namespace QelEngine::WebGL {

class AvatarAttach final : public engine::Component {
    TYPED(AvatarAttach, engine::Component, "QelEngine.WebGL.AvatarAttach")

    struct AvatarItem {
        engine::Ref<engine::Animator> animator;
        engine::Ref<engine::Avatar> avatar;
        void Fields(engine::FieldVisitor& v);
    };

    void Fields(engine::FieldVisitor& v) override;
    // Once each, for who loads the template.
    void ApplyAvatars();
    void ReleaseAvatars();

    std::vector<AvatarItem> avatars;
};

class AvatarAttachs {
public:
    static void OnGetAvatar(const engine::Ref<engine::Avatar>& avatar);
    static void ReleaseAvatar(const engine::Ref<engine::Avatar>& avatar);
    static void OnGameStop();
};

}  // namespace QelEngine::WebGL
