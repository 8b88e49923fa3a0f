/*
 * Passes questions of name and transform on to the owning object, and hands enabling and routines
 * to the running engine.
 */
#include "engine/Component.h"

#include "engine/Engine.h"
#include "engine/FieldVisitor.h"

namespace engine {

engine::Transform& Component::Transform() const { return owner->Transform(); }
const std::string& Component::Name() const { return owner->Name(); }
void Component::SetName(std::string name) { owner->SetName(std::move(name)); }
void Component::Fields(FieldVisitor& v) { v("enabled", enabled); }

void Component::SetEnabled(bool value) {
    if (enabled == value) return;
    enabled = value;
    // Before its Awake only the flag is stored; Engine::Wake calls Enable later, which reads it.
    if (life != Life::Alive || !awake) return;
    value ? Current().Enable(*this) : Current().Disable(*this);
}

RoutineHandle Component::StartRoutine(Routine routine) {
    // Only the object's activity is asked: a component that is merely disabled can still start a
    // routine.
    if (life != Life::Alive || !owner->IsActive()) {
        LogError("a routine can't start on the inactive object " + Name());
        return nullptr;
    }
    return Current().routines.Start(std::move(routine), this);
}
void Component::StopRoutine(const RoutineHandle& routine) { Current().routines.Stop(routine); }
void Component::StopAllRoutines() { Current().routines.StopAll(*this); }

}  // namespace engine
