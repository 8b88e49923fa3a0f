// Shows one of several sprites on the image beside it.
#pragma once

#include "ui/controls/Selectable.h"

namespace User {

struct SpriteItem {
    std::string bundleName, assetName;
    void Fields(engine::FieldVisitor& v);
};

class UISpriteSwitch final : public Selectable {
    TYPED(UISpriteSwitch, Selectable, "User.UISpriteSwitch")

    void Fields(engine::FieldVisitor& v) override;

    using Selectable::Select;
    void Select(int32_t index);  // 0: the one that the template shows, then the others

private:
    std::vector<SpriteItem> sprites;
};

}  // namespace User
