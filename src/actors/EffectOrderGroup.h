// Sort orders of effects in the world, by group. Effects ask for theirs; the order they have stays.
#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "engine/SceneObject.h"

class EffectOrderGroup {
public:
    static void RefreshRenderOrder(const engine::Ref<engine::SceneObject>& /*effectObj*/) {}
    static void OnGameStop() {
        curOrder = 0;
        groupOrder.clear();
    }

private:
    static inline int32_t curOrder = 0;  // the next to hand out
    static inline std::map<std::string, int32_t> groupOrder;
};
