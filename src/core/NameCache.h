// Names of engine objects, asked once an object until the slots have been used up.
#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "engine/Object.h"

class NameCache {
public:
    explicit NameCache(size_t slots) : nameSlots(slots) {}

    const std::string& GetObjectName(const engine::Ref<engine::Object>& object);
    void SetObjectName(const engine::Ref<engine::Object>& object, const std::string& name);

private:
    std::unordered_map<int32_t, size_t> slotIndexDic;  // by instance id
    std::vector<std::string> nameSlots;
    size_t curSlotIndex = 0;
};

// The names that scripts read.
class ObjectNameMgr : public NameCache {
public:
    ObjectNameMgr() : NameCache(8192) {}
    static ObjectNameMgr& Instance();
};

// The names that drawing and culling read.
class ObjectNames : public NameCache {
public:
    ObjectNames() : NameCache(1024) {}
    static ObjectNames& Instance();
};
