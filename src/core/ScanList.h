// A list that is looked through bit by bit: each scan goes on where the last one stopped.
#pragma once

#include <cstddef>
#include <cstdint>
#include <map>
#include <utility>

// What looking at one entry took, and whether the entry leaves the list.
struct Scanned {
    int32_t units = 1;
    bool leaves = false;
};

template <class T>
class ScanList {
public:
    void Add(T item) { items.emplace(++lastTicket, std::move(item)); }
    void Clear() { items.clear(); }
    size_t Size() const { return items.size(); }

    // Calls `visit(item)`, which answers `Scanned`, until more than `units` were used or the list ends; the
    // next scan starts anew then. The list may change meanwhile.
    template <class Visit>
    void Scan(int32_t units, Visit visit) {
        auto next = items.upper_bound(cursor);
        while (next != items.end() && units >= 0) {
            const uint64_t ticket = cursor = next->first;
            const Scanned scanned = visit(T(next->second));
            if (scanned.leaves) items.erase(ticket);
            units -= scanned.units;
            next = items.upper_bound(ticket);
        }
        if (next == items.end()) cursor = 0;
    }

private:
    std::map<uint64_t, T> items;
    uint64_t lastTicket = 0;
    uint64_t cursor = 0;  // seen last
};
