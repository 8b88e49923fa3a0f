#include "script/Binding.h"
#include "widgets/controls/UISpriteSwitch.h"

void BindUISpriteSwitch(script::ClassTree& tree) {
    using S = User::UISpriteSwitch;
    tree.Class<S>().Fn<[](S& self) { self.Select(); }, [](S& self, int32_t index) { self.Select(index); }>(
        "Select");
}
