/*
 * Maps client objects to slots and removes released ones a few at a time. Renew stamps a slot with
 * a new serial, by which DelayRemoveObject recognises outdated releases. Current ones are linked
 * into a chain of slot numbers inside delayLuaGCObjects, which Collect works off from the head.
 */
#include "script/ObjectTranslator.h"

#include <algorithm>

constexpr size_t InitialObjects = 16384;
constexpr int ReleasesPerStep = 20;
constexpr int StepsForAll = 50;  // or the backlog of busy scripts would only grow

ObjectTranslator::ObjectTranslator() : delayLuaGCObjects(InitialObjects) {
    // Occupies slot 0, which stands for "not held" in Find and for the end of the chain.
    slots.Add({});
    slotOf.reserve(InitialObjects);
}

// Engine objects by instance id, which is never reused; shared ones by address, since the slot keeps them.
uint64_t ObjectTranslator::KeyOf(const ScriptObject& object) {
    // Engine keys are odd, id 5 giving 11, while aligned addresses are even, so the two kinds
    // can't collide.
    return object.shared ? reinterpret_cast<uintptr_t>(object.shared.get())
                         : uint64_t(object.engineObject.Id()) << 1 | 1;
}

int ObjectTranslator::Find(const ScriptObject& object) const {
    auto found = slotOf.find(KeyOf(object));
    return found == slotOf.end() ? 0 : found->second;
}

int ObjectTranslator::Add(const ScriptObject& object) {
    auto [entry, isNew] = slotOf.try_emplace(KeyOf(object), 0);
    if (isNew) entry->second = slots.Add({object, 0});
    return entry->second;
}

uint32_t ObjectTranslator::Renew(int slot) {
    // The link stays in the chain; StepDelayed then passes it without removing anything.
    if (size_t(slot) < delayLuaGCObjects.size()) delayLuaGCObjects[slot].needGC = false;
    return slots.Get(slot)->serial = ++lastSerial;
}

void ObjectTranslator::RemoveObject(int slot) {
    if (const Slot* held = slots.Get(slot)) {
        // Comes first, as the key is computed from the object in the slot.
        slotOf.erase(KeyOf(held->object));
        slots.Remove(slot);
    }
}

void ObjectTranslator::TryDestroy(const ScriptObject& object) {
    if (int slot = Find(object)) {
        // Otherwise a later step would remove whatever object has taken the slot by then.
        if (size_t(slot) < delayLuaGCObjects.size()) delayLuaGCObjects[slot].needGC = false;
        RemoveObject(slot);
    }
}

void ObjectTranslator::DelayRemoveObject(int slot, uint32_t serial) {
    const Slot* held = slots.Get(slot);
    if (!held || held->serial != serial) return;
    if (isDelayGCEnable)
        AddToDelayGCList(slot);
    else
        RemoveObject(slot);
}

void ObjectTranslator::AddToDelayGCList(int slot) {
    if (size_t(slot) >= delayLuaGCObjects.size()) delayLuaGCObjects.resize(size_t(slots.Size()) * 2);
    DelayLuaGCNode& node = delayLuaGCObjects[slot];
    // The tail has no next link although it is in the chain, hence the separate test. A slot
    // already linked is only flagged again.
    if (slot != currentLuaGCMarkIndex && node.nextIndex <= 0) {
        delayLuaGCObjects[currentLuaGCMarkIndex].nextIndex = slot;
        currentLuaGCMarkIndex = slot;
        ++waiting;
    }
    node.needGC = true;
}

// Handles the chain's head; false at its end.
bool ObjectTranslator::StepDelayed() {
    int head = currentLuaGCIndex;
    if (std::exchange(delayLuaGCObjects[head].needGC, false)) RemoveObject(head);
    // Read after the removal, so that a link appended during it is seen. The last link stays as
    // head, already handled, for later ones to attach to.
    int next = delayLuaGCObjects[head].nextIndex;
    if (next == 0) return false;
    delayLuaGCObjects[head].nextIndex = 0;
    currentLuaGCIndex = next;
    --waiting;
    return true;
}

void ObjectTranslator::Collect() {
    if (!isDelayGCEnable) return;
    // With 5000 links waiting, one call handles 100; up to 1000, it handles at most 20.
    for (int left = std::max(ReleasesPerStep, waiting / StepsForAll); left > 0 && StepDelayed(); --left) {
    }
}

void ObjectTranslator::SetDelayGCEnable(bool value) {
    if (value == isDelayGCEnable) return;  // a chain under way stays whole
    // Collect does nothing once the delay is off, so the chain is emptied here.
    if (!value)
        while (StepDelayed()) {
        }
    currentLuaGCIndex = currentLuaGCMarkIndex = 0;
    isDelayGCEnable = value;
}
