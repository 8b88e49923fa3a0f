#include "engine/ReflectionProbe.h"

#include "engine/Texture.h"
#include "script/Binding.h"

void BindReflectionProbe(script::ClassTree& tree) {
    using Probe = engine::ReflectionProbe;
    tree.Class<Probe>().Var<&Probe::customBakedTexture>("customBakedTexture");
}
