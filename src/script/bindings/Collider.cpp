/*
 * Registers the collider classes for scripts; the base has no members here, and the box adds its
 * center and size.
 */
#include "engine/Collider.h"

#include "script/Binding.h"
#include "script/bindings/Bindings.h"

void BindCollider(script::ClassTree& tree) { tree.Class<engine::Collider>(); }

void BindBoxCollider(script::ClassTree& tree) {
    tree.Class<engine::BoxCollider>()
        .Var<&engine::BoxCollider::center>("center")
        .Var<&engine::BoxCollider::size>("size");
}
