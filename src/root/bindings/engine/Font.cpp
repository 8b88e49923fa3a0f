#include "engine/Font.h"

#include "script/Binding.h"

void BindFont(script::ClassTree& tree) {
    tree.Class<engine::Font>().Var<&engine::Font::material>("material");
}
