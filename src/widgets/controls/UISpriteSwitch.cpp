#include "widgets/controls/UISpriteSwitch.h"

#include "engine/FieldVisitor.h"
#include "engine/SceneObject.h"

namespace User {

void SpriteItem::Fields(engine::FieldVisitor& v) {
    v("bundleName", bundleName);
    v("assetName", assetName);
}
void UISpriteSwitch::Fields(engine::FieldVisitor& v) {
    Selectable::Fields(v);
    v("sprites", sprites);
}

void UISpriteSwitch::Awake() {
    imageAttach = Get<QelEngine::WebGL::ImageAttach>();
    if (!imageAttach) return;
    const auto names = imageAttach->AuthoredNames();
    main_Sprite = {names.bundleName, names.assetName};
}

void UISpriteSwitch::Select(int32_t index) {
    if (!imageAttach || index < 0 || size_t(index) > sprites.size()) return;
    const SpriteItem& item = index == 0 ? main_Sprite : sprites[size_t(index) - 1];
    imageAttach->LoadSprite(item.bundleName, item.assetName, {});
}

}  // namespace User
