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
        items.push_back(&item);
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
    bool IsEmpty() const { return items.empty(); }
    void Clear() {
        Take([](T&) {});
    }

private:
    std::vector<engine::Ref<T>> items;
};
