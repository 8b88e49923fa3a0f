#include "engine/AuthoredData.h"
#include "engine/Engine.h"
#include "script/Binding.h"

using engine::Object;

// Unlike "==", it takes a destroyed object for nil.
static bool Equals(Object* a, Object* b) { return a == b; }

static void DontDestroyOnLoad(const engine::Ref<engine::SceneObject>& root) {
    engine::Current().KeepOnSceneLoad(root);
}

void BindObject(script::ClassTree& tree) {
    tree.Class<Object>()
        .Fn<&engine::Destroy>("Destroy")
        .Fn<&engine::DestroyImmediate>("DestroyImmediate")
        .Fn<script::Opt<&engine::Instantiate, script::none>>("Instantiate")
        .Fn<&DontDestroyOnLoad>("DontDestroyOnLoad")
        .Fn<&Equals>("Equals")
        .Fn<&Object::InstanceId>("GetInstanceID");
}
