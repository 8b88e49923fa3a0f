/*
 * Sets avatars on their animators and counts the uses of each avatar across all AvatarAttach
 * components. ApplyAvatars adds one use per list entry and ReleaseAvatars takes one away per
 * entry, so the two must be called in pairs. The avatar is destroyed when its count reaches zero.
 */
#include "assets/AvatarAttach.h"

#include <unordered_map>

#include "base/Format.h"
#include "core/WebGLLogs.h"
#include "engine/FieldVisitor.h"

namespace QelEngine::WebGL {

static std::unordered_map<engine::Ref<engine::Avatar>, int32_t> avatarRefCountDic;

void AvatarAttach::AvatarItem::Fields(engine::FieldVisitor& v) {
    v("animator", animator);
    v("avatar", avatar);
}
void AvatarAttach::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("avatars", avatars);
}

void AvatarAttach::ApplyAvatars() {
    for (const AvatarItem& item : avatars) {
        if (item.animator) item.animator->avatar = item.avatar;
        // Counted even when the animator is gone, because ReleaseAvatars does not look at
        // animators either.
        AvatarAttachs::OnGetAvatar(item.avatar);
    }
}
void AvatarAttach::ReleaseAvatars() {
    for (const AvatarItem& item : avatars) AvatarAttachs::ReleaseAvatar(item.avatar);
}

void AvatarAttachs::OnGetAvatar(const engine::Ref<engine::Avatar>& avatar) {
    if (avatar) ++avatarRefCountDic[avatar];
}

void AvatarAttachs::ReleaseAvatar(const engine::Ref<engine::Avatar>& avatar) {
    if (!avatar) return;
    const auto counted = avatarRefCountDic.find(avatar);
    if (counted == avatarRefCountDic.end())
        return WebGLLogs::LogError(
            WebGLLogType::Error_One,
            base::Format("[AvatarAttachs] ReleaseAvatar Error, BigBug!!!! avatar不存在0, {0}",
                         avatar->Name()));
    // An avatar listed in two entries has count 2: the first release leaves 1 and returns, the
    // second reaches 0 and destroys it.
    if (--counted->second > 0) return;
    avatarRefCountDic.erase(counted);
    engine::DestroyImmediate(avatar);
}

void AvatarAttachs::OnGameStop() { avatarRefCountDic.clear(); }

}  // namespace QelEngine::WebGL
