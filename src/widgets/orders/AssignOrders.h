// Sorting orders for the renderers of one member of a group.
#pragma once

#include <vector>

#include "engine/Renderer.h"

struct OrderedRenderer {
    engine::Ref<engine::Renderer> renderer;
    int32_t order;  // among the others of the member
};

// Sorts them, and hands out `order` and those after it, below `maxOrder`; equal ones stay equal. `offset` is
// added to all. Returns how many orders it took beyond the first.
int32_t AssignOrders(std::vector<OrderedRenderer>& items, int32_t order, int32_t maxOrder,
                     int32_t offset = 0);
