/*
 * Numbers new objects, and destroys them at once or by way of the engine's condemned list.
 */
#include "engine/Object.h"

#include <stdexcept>

#include "engine/Engine.h"

namespace engine {

static int32_t lastId = 0;

// The count starts at 0 because `self` raises it to 1; ids start at 1, as 0 means no object.
Object::Object() : self(new Control{this, ++lastId, 0}) {}

void ThrowMissing() { throw std::runtime_error("the object doesn't exist or has been destroyed"); }

void Destroy(const Ref<Object>& object) {
    if (object) Current().condemned.push_back(object.Untyped());
}

void DestroyImmediate(const Ref<Object>& object) {
    if (object) Current().KillNow(*object);
}

}  // namespace engine
