/*
 * Gives the drop-down an open or closed state: making the list sets it, destroying the list clears
 * it, and each change of it tells the listeners and switches two sets of scene objects in opposite
 * ways.
 */
#include "widgets/controls/DropdownEx.h"

#include "engine/FieldVisitor.h"

using engine::Ref;
using engine::SceneObject;

void DropdownEx::Fields(engine::FieldVisitor& v) {
    Dropdown::Fields(v);
    v("activeSceneObject", activeSceneObject);
    v("inactiveSceneObject", inactiveSceneObject);
}

void DropdownEx::SetListShowStatus(bool value) {
    if (listShowStatus == value) return;
    OnShowStatusChange(value);
    // Copies are walked, since what SetActive sets off might change the lists themselves.
    for (const auto& object : std::vector(activeSceneObject))
        if (object) object->SetActive(value);
    for (const auto& object : std::vector(inactiveSceneObject))
        if (object) object->SetActive(!value);
    listShowStatus = value;
}

Ref<SceneObject> DropdownEx::CreateDropdownList(const Ref<SceneObject>& original) {
    auto made = Dropdown::CreateDropdownList(original);
    SetListShowStatus(true);
    return made;
}
void DropdownEx::DestroyDropdownList(const Ref<SceneObject>& shown) {
    SetListShowStatus(false);
    Dropdown::DestroyDropdownList(shown);
}
