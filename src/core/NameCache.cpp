/*
 * Keeps object names in a fixed set of slots, filled in turn and found by instance id. A rename
 * through SetObjectName updates the slot too; one made elsewhere shows only after the slots have
 * run out.
 */
#include "core/NameCache.h"

const std::string& NameCache::GetObjectName(const engine::Ref<engine::Object>& object) {
    if (auto known = slotIndexDic.find(object.InstanceId()); known != slotIndexDic.end())
        return nameSlots[known->second];
    std::string& slot = nameSlots[curSlotIndex] = object->Name();  // throws before anything is noted
    slotIndexDic[object.InstanceId()] = curSlotIndex;
    if (++curSlotIndex == nameSlots.size()) {  // all used: every object is asked afresh
        slotIndexDic.clear();
        curSlotIndex = 0;
    }
    // The reference outlives the clearing above, as slots keep their texts, but a later reuse of
    // the slot changes what it reads.
    return slot;
}

void NameCache::SetObjectName(const engine::Ref<engine::Object>& object, const std::string& name) {
    object->SetName(name);
    if (auto known = slotIndexDic.find(object.InstanceId()); known != slotIndexDic.end())
        nameSlots[known->second] = name;
}

ObjectNameMgr& ObjectNameMgr::Instance() {
    static ObjectNameMgr instance;
    return instance;
}

ObjectNames& ObjectNames::Instance() {
    static ObjectNames instance;
    return instance;
}
