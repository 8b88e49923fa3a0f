// Components that wait for the next canvas pass, each once: a bit of their own tells that they do.
#pragma once

#include <utility>
#include <vector>

#include "engine/Log.h"
#include "engine/Object.h"

template <class T, int32_t bit>
class DirtySet {
public:
    void Add(T& item) {
        if (item.registerFlag & bit) return;
        item.registerFlag |= bit;
        if constexpr (requires { item.self; })
            items.push_back(&item);
        else  // an interface
            items.emplace_back(item.AsComponent().self, &item);
    }
    // What is added meanwhile waits for the next call.
    template <class Visit>
    void Take(Visit visit) {
        for (const engine::Ref<T>& item : std::exchange(items, {})) {
            if (!item) continue;
            item->registerFlag &= ~bit;
            engine::Guarded([&] { visit(*item); });
        }
    }

private:
    std::vector<engine::Ref<T>> items;
};
