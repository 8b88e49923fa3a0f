/*
 * Loads one of the authored sprites into the ImageAttach beside the switch, or the template's own
 * sprite again for index 0.
 */
#include "widgets/controls/UISpriteSwitch.h"

#include "assets/ImageAttach.h"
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

void UISpriteSwitch::Select(int32_t index) {
    const auto image = Get<QelEngine::WebGL::ImageAttach>();
    // Index 0 comes before the list, so size() itself is still accepted: with three sprites, 3
    // shows sprites[2].
    if (!image || index < 0 || size_t(index) > sprites.size()) return;
    if (index == 0) {
        const auto main = image->AuthoredNames();
        return image->LoadSprite(main.bundleName, main.assetName, {});
    }
    const SpriteItem& item = sprites[size_t(index) - 1];
    image->LoadSprite(item.bundleName, item.assetName, {});
}

}  // namespace User
