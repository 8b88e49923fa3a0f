// Waiting records, one queue a priority. Any record may be added, moved or removed while a queue is walked.
#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <utility>

#include "core/LoadTypes.h"

// Where a record waits; every record has one as its member `place`.
struct PriorityPlace {
    QelEngine::WebGL::LoadPriority priority{};
    uint64_t ticket = 0;  // ascending over all queues
};

template <class T>
class PriorityLists {
    using LoadPriority = QelEngine::WebGL::LoadPriority;

public:
    // To the tail; a record that waits here already moves there.
    void Add(std::shared_ptr<T> record, LoadPriority priority) {
        Remove(*record);
        record->place = {priority, ++lastTicket};
        Queue(priority).emplace(lastTicket, std::move(record));
    }
    bool Remove(const T& record) { return Queue(record.place.priority).erase(record.place.ticket) > 0; }
    bool Contains(const T& record) const {
        return Queue(record.place.priority).contains(record.place.ticket);
    }

    bool Empty(LoadPriority priority) const { return Queue(priority).empty(); }
    size_t Size() const {
        size_t size = 0;
        for (const Records& queue : queues) size += queue.size();
        return size;
    }
    void Clear() { queues = {}; }

    // From head to tail, what joins meanwhile included, until `visit` answers false.
    template <class F>
    void Walk(LoadPriority priority, F visit) {
        auto& queue = Queue(priority);
        for (auto next = queue.begin(); next != queue.end();) {
            uint64_t ticket = next->first;
            if (!visit(std::shared_ptr<T>(next->second))) return;
            next = queue.upper_bound(ticket);
        }
    }

private:
    using Records = std::map<uint64_t, std::shared_ptr<T>>;

    Records& Queue(LoadPriority priority) { return queues[size_t(priority)]; }
    const Records& Queue(LoadPriority priority) const { return queues[size_t(priority)]; }

    static inline uint64_t lastTicket = 0;
    std::array<Records, QelEngine::WebGL::MaxPriorityCount> queues;
};
