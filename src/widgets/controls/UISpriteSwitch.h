// Shows one of several sprites on the image beside it.
#pragma once

#include "assets/ImageAttach.h"
#include "ui/controls/Selectable.h"

namespace User {

struct SpriteItem {
    std::string bundleName, assetName;
    void Fields(engine::FieldVisitor& v);
};

class UISpriteSwitch final : public Selectable {
    TYPED(UISpriteSwitch, Selectable, "User.UISpriteSwitch")

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override;

    using Selectable::Select;
    void Select(int32_t index);  // 0: the one that the template shows, then the others

private:
    engine::Ref<QelEngine::WebGL::ImageAttach> imageAttach;
    SpriteItem main_Sprite;
    std::vector<SpriteItem> sprites;
};

}  // namespace User
