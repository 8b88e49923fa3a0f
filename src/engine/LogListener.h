// Hears every line that the log lets through, as long as it lives. Others may come and go meanwhile.
#pragma once

#include <memory>

#include "engine/Log.h"

namespace engine {

class LogListener {
public:
    using Callback = std::function<void(LogLevel, std::string_view)>;  // may log itself

    explicit LogListener(Callback callback);
    ~LogListener();
    LogListener(const LogListener&) = delete;

    static void Tell(LogLevel level, std::string_view text);  // by the log

private:
    const std::shared_ptr<const Callback> callback;  // outlives its listener while it runs
};

}  // namespace engine
