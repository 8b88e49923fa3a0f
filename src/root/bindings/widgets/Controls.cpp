/*
 * Binds the sprite switch, joystick, dropdown and mesh sprite controls for scripts.
 */
#include "script/Binding.h"
#include "widgets/controls/DropdownEx.h"
#include "widgets/controls/MeshSprite.h"
#include "widgets/controls/UIJoystick.h"
#include "widgets/controls/UISpriteSwitch.h"

void BindUISpriteSwitch(script::ClassTree& tree) {
    using S = User::UISpriteSwitch;
    // Two callables share the name Select, one without an index and one with it. The lambdas pick
    // the C++ overload by the way they call it, which a bare member pointer could not do without a
    // cast.
    tree.Class<S>().Fn<[](S& self) { self.Select(); }, [](S& self, int32_t index) { self.Select(index); }>(
        "Select");
}

void BindUIJoystick(script::ClassTree& tree) {
    using J = UIJoystick;
    tree.Class<J>()
        .Fn<&J::AddDragBeginListener>("AddDragBeginListener")
        .Fn<&J::AddDragUpdateListener>("AddDragUpdateListener")
        .Fn<&J::AddDragEndListener>("AddDragEndListener")
        .Fn<&J::AddIsTouchedListener>("AddIsTouchedListener")
        .Fn<&J::ResetJoystick>("ResetJoystick")
        .Fn<&J::SetDynamicRange>("SetDynamicRange")
        .Var<&J::OnDragEnd>("OnDragEnd");
}
void BindDropdownEx(script::ClassTree& tree) { tree.Class<DropdownEx>(); }
void BindMeshSprite(script::ClassTree& tree) {
    tree.Class<MeshSprite>().Property<&MeshSprite::Sprite, &MeshSprite::SetSprite>("sprite");
}
