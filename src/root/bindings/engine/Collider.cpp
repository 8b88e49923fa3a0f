#include "engine/Collider.h"

#include "engine/Collider2D.h"
#include "engine/MeshCollider.h"
#include "engine/PolygonCollider2D.h"
#include "script/Binding.h"

using namespace engine;

void BindCollider(script::ClassTree& tree) { tree.Class<Collider>(); }
void BindBoxCollider(script::ClassTree& tree) {
    tree.Class<BoxCollider>().Var<&BoxCollider::center>("center").Var<&BoxCollider::size>("size");
}
void BindMeshCollider(script::ClassTree& tree) {
    tree.Class<MeshCollider>().Var<&MeshCollider::sharedMesh>("sharedMesh");
}
void BindBoxCollider2D(script::ClassTree& tree) {
    tree.Class<Collider2D>().Var<&Collider2D::offset>("offset").Var<&Collider2D::size>("size");
}
void BindPolygonCollider2D(script::ClassTree& tree) { tree.Class<engine::PolygonCollider2D>(); }
