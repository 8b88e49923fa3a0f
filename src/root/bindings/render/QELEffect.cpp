#include "render/QELEffect.h"

#include "engine/SceneObject.h"

#include "root/bindings/Bindings.h"
#include "script/Binding.h"

void BindQELEffect(script::ClassTree& tree) {
    tree.Class<QelEngine::QELEffect>().Fn<&QelEngine::QELEffect::Owner>("GetSceneObject");
}
