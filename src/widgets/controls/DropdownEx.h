// A drop-down that tells when its list opens and closes, and shows other things meanwhile.
#pragma once

#include "ui/controls/Dropdown.h"

class DropdownEx final : public Dropdown {
    TYPED(DropdownEx, Dropdown, "DropdownEx")

    void Fields(engine::FieldVisitor& v) override;

    bool ListShowStatus() const { return listShowStatus; }
    void SetListShowStatus(bool value);
    void AddListChangeListener(const Callback_bool& listener) { OnShowStatusChange += listener; }
    void RemoveListChangeListener(const Callback_bool& listener) { OnShowStatusChange -= listener; }

protected:
    engine::Ref<engine::SceneObject> CreateDropdownList(
        const engine::Ref<engine::SceneObject>& original) override;
    void DestroyDropdownList(const engine::Ref<engine::SceneObject>& shown) override;

private:
    std::vector<engine::Ref<engine::SceneObject>> activeSceneObject, inactiveSceneObject;  // while it is open
    Callback_bool OnShowStatusChange;
    bool listShowStatus = false;
};
