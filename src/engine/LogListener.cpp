/*
 * Keeps one list of callbacks for the whole process; a listener joins it when constructed and
 * leaves it when destroyed.
 */
#include "engine/LogListener.h"

#include <algorithm>
#include <vector>

namespace engine {

static std::vector<std::weak_ptr<const LogListener::Callback>> listeners;

LogListener::LogListener(Callback c) : callback(std::make_shared<const Callback>(std::move(c))) {
    listeners.push_back(callback);
}

LogListener::~LogListener() {
    std::erase_if(listeners, [&](const auto& known) { return known.lock() == callback; });
}

void LogListener::Tell(LogLevel level, std::string_view text) {
    if (listeners.empty()) return;
    // Walks a copy, since a callback may add or remove listeners; those destroyed meanwhile fail
    // to lock and are skipped.
    for (const auto& known : std::vector(listeners))
        if (const auto alive = known.lock()) (*alive)(level, text);
}

}  // namespace engine
