// What to fetch for the role levels ahead of the player, one entry after the other: one of two lists, chosen
// by the scripts.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "base/ByteReader.h"
#include "core/QELTime.h"
#include "core/WebGLGameEngineEvent.h"
#include "delivery/WebGLMemory.h"

namespace QelEngine::WebGL {

// `Item` has a `level`, in rising order, the `recordSize` of its record, and `Read` for one.
template <class Item>
class AheadList {
public:
    enum class LoadState { None, WaitLoad, Loading, Loaded };

    // The section holds a list for all devices, and one for those with little memory.
    bool Read(base::ByteReader section, size_t settingId) {
        const int32_t all = section.I32(), lowMemory = section.I32();
        const bool isLow = WebGLMemory::memoryCapacity == MemoryCapacity::Low;
        if (isLow) section.Skip(int64_t(all) * Item::recordSize);
        int32_t left = isLow ? lowMemory : all;
        std::vector<Item> items;
        items.reserve(section.Capacity(left, Item::recordSize));
        for (; left > 0 && section.Ok(); --left)
            if (Item item = Item::Read(section); section.Ok()) items.push_back(item);
        lists[settingId] = std::move(items);
        return section.Ok();
    }
    void Use(int32_t settingId) {
        if (settingId >= 0 && settingId < int32_t(lists.size())) useSettingId = size_t(settingId);
    }

    // From the role's level on; false when the list ends below it.
    bool Start() {
        const auto& items = lists[useSettingId];
        const int32_t roleLevel = WebGLGameEngineEvent::roleLevel;
        if (items.empty() || items.back().level < roleLevel) return false;
        auto first = std::ranges::find_if(items, [&](const Item& item) { return item.level >= roleLevel; });
        index = int32_t(first - items.begin());
        target = index - 1;
        state = LoadState::WaitLoad;
        CalcTarget();
        return true;
    }
    void OnRoleLevelChange() {
        if (state == LoadState::WaitLoad || state == LoadState::Loading) CalcTarget();
    }

    bool IsDue() const { return state == LoadState::WaitLoad && QELTime::GetFrameTime() >= nextTime; }
    std::optional<Item> Take() {  // nothing while the role's level is too low for the next one
        if (index > target || Left().empty()) return std::nullopt;
        return lists[useSettingId][size_t(index++)];
    }
    std::span<const Item> Left() const { return All().subspan(std::min(size_t(index), All().size())); }
    std::span<const Item> All() const { return lists[useSettingId]; }

    // After the last entry the list is done with.
    void Complete(float pause) {
        if (state != LoadState::Loading) return;
        if (!Left().empty()) {
            state = LoadState::WaitLoad;
            nextTime = QELTime::GetFrameTime() + pause;
        } else {
            lists[useSettingId].clear();
            state = LoadState::Loaded;
        }
    }

    // Seconds that what was fetched is kept for.
    static float KeepTime() {
        static constexpr float byCapacity[] = {480, 180, 60};
        return byCapacity[size_t(WebGLMemory::memoryCapacity)];
    }

    LoadState state = LoadState::None;
    int32_t index = 0;   // the next one to fetch
    int32_t target = 0;  // the last one the role's level allows

private:
    void CalcTarget() {
        const int32_t roleLevel = WebGLGameEngineEvent::roleLevel;
        const bool isShort = WebGLMemory::memoryCapacity == MemoryCapacity::Low && roleLevel >= 50;
        const int64_t limit = int64_t(roleLevel) + (isShort ? 1 : 4);
        const auto& items = lists[useSettingId];
        for (size_t i = size_t(index); i < items.size() && items[i].level <= limit; ++i) target = int32_t(i);
    }

    std::array<std::vector<Item>, 2> lists;
    size_t useSettingId = 0;
    float nextTime = 0;
};

}  // namespace QelEngine::WebGL
