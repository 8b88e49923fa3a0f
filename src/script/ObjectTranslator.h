// The client objects that one script state holds, by slot, and their release spread over frames.
#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "base/SlotList.h"
#include "script/ScriptValue.h"

class ObjectTranslator {
public:
    ObjectTranslator();

    // Slot of an object, taken on first sight. `serial` names the script value that now stands for it.
    int Add(const ScriptObject& object);
    int Find(const ScriptObject& object) const;  // 0: the scripts don't hold it
    uint32_t Renew(int slot);                    // a new script value: a release still waiting is off

    // Null when removed, destroyed, or held by a newer script value.
    base::Typed* At(int slot, uint32_t serial) const {
        const Slot* s = slots.Get(slot);
        return s && s->serial == serial ? s->object.Get() : nullptr;
    }
    const ScriptObject& ObjectAt(int slot) const { return slots.Get(slot)->object; }

    void DelayRemoveObject(int slot, uint32_t serial);  // the collector let go of the script value
    void RemoveObject(int slot);
    void TryDestroy(const ScriptObject& object);  // what scripts still hold reads as destroyed
    void SetDelayGCEnable(bool value);
    void Collect();
    size_t Count() const { return slotOf.size(); }

private:
    struct Slot {
        ScriptObject object;
        uint32_t serial = 0;
    };
    struct DelayLuaGCNode {
        bool needGC = false;  // released by the scripts, still to be removed
        int nextIndex = 0;
    };

    static uint64_t KeyOf(const ScriptObject& object);
    void AddToDelayGCList(int slot);
    bool StepDelayed();

    base::SlotList<Slot> slots;  // 0 is never handed out
    std::unordered_map<uint64_t, int> slotOf;
    std::vector<DelayLuaGCNode> delayLuaGCObjects;
    int currentLuaGCIndex = 0;      // head of the chain of pending releases
    int currentLuaGCMarkIndex = 0;  // its tail
    int waiting = 0;                // links of the chain
    bool isDelayGCEnable = true;
    uint32_t lastSerial = 0;
};
