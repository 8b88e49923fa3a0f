#include "engine/Collider.h"

#include "root/bindings/Bindings.h"
#include "script/Binding.h"

void BindCollider(script::ClassTree& tree) { tree.Class<engine::Collider>(); }

void BindBoxCollider(script::ClassTree& tree) {
    tree.Class<engine::BoxCollider>()
        .Var<&engine::BoxCollider::center>("center")
        .Var<&engine::BoxCollider::size>("size");
}
