/*
 * Turns stored orders into consecutive sorting orders: 5, 5 and 9 with `order` 10 and `offset` 2
 * become 12, 12 and 13, and 1 is returned.
 */
#include "widgets/orders/AssignOrders.h"

#include <algorithm>

int32_t AssignOrders(std::vector<OrderedRenderer>& items, int32_t order, int32_t maxOrder, int32_t offset) {
    if (items.empty()) return 0;
    std::ranges::stable_sort(items, {}, &OrderedRenderer::order);
    const int32_t top = maxOrder - 1;
    int32_t current = std::min(order, top), known = items.front().order, further = 0;
    for (const OrderedRenderer& item : items) {
        if (!item.renderer) continue;
        if (item.order != known) {
            // At the cap, further ranks share the top order.
            current = std::min(current + 1, top);
            known = item.order;
            ++further;
        }
        item.renderer->sortingOrder = current + offset;
    }
    return further;
}
