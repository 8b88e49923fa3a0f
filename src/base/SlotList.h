// Registrations by number: slots that are freed are handed out again, the last freed first.
#pragma once

#include <cstdint>
#include <optional>
#include <utility>
#include <vector>

namespace base {

template <class T>
class SlotList {
public:
    int32_t Add(T value) {
        int32_t slot = NextFree();
        if (slot == Size())
            slots.emplace_back(std::move(value));
        else {
            slots[slot] = std::move(value);
            freed.pop_back();
        }
        return slot;
    }
    // False for a number that holds nothing.
    bool Remove(int32_t slot) {
        if (!Get(slot)) return false;
        [[maybe_unused]] auto old =
            std::exchange(slots[slot], std::nullopt);  // its destructor may come back here
        freed.push_back(slot);
        return true;
    }
    // Null for a number that holds nothing; valid until the next Add.
    T* Get(int32_t slot) { return slot >= 0 && slot < Size() && slots[slot] ? &*slots[slot] : nullptr; }
    const T* Get(int32_t slot) const { return const_cast<SlotList*>(this)->Get(slot); }

    int32_t NextFree() const { return freed.empty() ? Size() : freed.back(); }
    int32_t Size() const {
        return int32_t(slots.size());
    }  // with the freed ones: the end for a walk by number
    void Clear() { *this = {}; }

private:
    std::vector<std::optional<T>> slots;
    std::vector<int32_t> freed;
};

}  // namespace base
