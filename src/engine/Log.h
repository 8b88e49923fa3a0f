// The engine's log: levels, a filter, an off switch, and a hook for every error that was written.
#pragma once

#include <functional>
#include <string_view>

namespace engine {

enum class LogLevel { Info, Warning, Error, Exception };

class Log {
public:
    void Write(LogLevel level, std::string_view text);

    bool enabled = true;
    bool onlyErrors = false;                                // lets errors and exceptions through only
    std::function<void(LogLevel, std::string_view)> write;  // standard output unless set
};

void LogInfo(std::string_view text);
void LogWarning(std::string_view text);
void LogError(std::string_view text);
void LogException(std::string_view text);

// Runs one callback; an exception is logged and goes no further.
template <class F>
void Guarded(F&& callback) {
    try {
        callback();
    } catch (const std::exception& e) {
        LogException(e.what());
    }
}

// Runs callbacks that fell due, each guarded; they may ask for or cancel further ones.
template <class Callbacks>
void RunAll(Callbacks due) {
    for (auto& callback : due) Guarded([&] { callback(); });
}

}  // namespace engine
