/*
 * Passes on the object that owns the entering collider, not the collider.
 */
#include "script/ListenTrigger.h"

#include "engine/Collider2D.h"

void ListenTrigger::OnTriggerEnter2D(const engine::Ref<engine::Collider2D>& other) {
    triggerenter(engine::Ref<engine::SceneObject>(&other->Owner()));
}
