#include "engine/SceneEnvironment.h"

#include "script/Binding.h"

void BindSceneEnvironment(script::ClassTree& tree) { tree.Class<engine::SceneEnvironment>(); }
