// What profiles keep about things that come and go.
#pragma once

#include <cstddef>
#include <cstdint>
#include <deque>
#include <unordered_map>
#include <utility>

namespace QelEngine::WebGL {

// Walked in the order in which the keys came. References to its values stay good.
template <class Key, class Value>
class OrderedMap {
public:
    Value* Find(const Key& key) {
        auto found = places.find(key);
        return found == places.end() ? nullptr : &items[found->second].second;
    }
    Value& operator[](const Key& key) {
        auto [at, isNew] = places.try_emplace(key, items.size());
        if (isNew) items.emplace_back(key, Value{});
        return items[at->second].second;
    }
    void Clear() {
        items.clear();
        places.clear();
    }
    size_t Size() const { return items.size(); }
    auto begin() { return items.begin(); }
    auto end() { return items.end(); }

private:
    std::deque<std::pair<Key, Value>> items;
    std::unordered_map<Key, size_t> places;
};

// For how long something was there.
struct Stay {
    void Begin(float now) { since = now; }
    void End(float now) {
        total = Total(now);
        since = -1;
    }
    void Drop() { since = -1; }  // what began counts for nothing
    void Restart(float now) {    // from a total of 0
        total = 0;
        if (IsOpen()) since = now;
    }
    bool IsOpen() const { return since >= 0; }
    float Total(float now) const { return total + (IsOpen() ? now - since : 0); }

    float since = -1, total = 0;
};

// Of an archive or asset that is loaded and unloaded again and again.
struct LoadRecord {
    void Load(float now) {
        ++loadCount;
        stay.Begin(now);
    }
    float MeanStay(float now) const { return stay.Total(now) / float(loadCount); }

    int32_t loadCount = 0, useCount = 0;
    Stay stay;
};

// For how long at least one of several was there.
struct ActiveTimer {
    void Begin(float now) {
        if (count++ == 0) since = now;
    }
    void End(float now) {
        if (count > 0 && --count == 0) total += now - since;
    }

    int32_t count = 0;  // that are there now
    float since = 0, total = 0;
};

}  // namespace QelEngine::WebGL
