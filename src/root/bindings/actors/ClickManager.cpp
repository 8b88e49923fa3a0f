/*
 * Exposes ground clicks and clickable objects to scripts. Scripts get the manager through
 * Instance, which has a getter only, and pair ListenClickGround with UnlistenClickGround; single
 * objects take their own listener through ClickableObject.
 */
#include "actors/ClickManager.h"

#include "actors/ClickableObject.h"
#include "script/Binding.h"

void BindClickManager(script::ClassTree& tree) {
    tree.Class<ClickManager>()
        .Fn<&ClickManager::ListenClickGround>("ListenClickGround")
        .Fn<&ClickManager::UnlistenClickGround>("UnlistenClickGround")
        .Get<&ClickManager::Instance>("Instance")
        .Callback<ClickGroundDelegate>("ClickGroundDelegate");
}

void BindClickableObject(script::ClassTree& tree) {
    tree.Class<ClickableObject>()
        .Fn<&ClickableObject::SetClickListener>("SetClickListener")
        .Fn<&ClickableObject::SetClickable>("SetClickable");
}
