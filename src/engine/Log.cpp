/*
 * Filters each line by the log's switches, passes it to the write hook or to standard output, and
 * then tells the listeners. The free functions send their text to the current engine's log.
 */
#include "engine/Log.h"

#include <fmt/format.h>

#include <cstdio>

#include "engine/Engine.h"
#include "engine/LogListener.h"

namespace engine {

void Log::Write(LogLevel level, std::string_view text) {
    // Relies on the order of LogLevel: Error and Exception both pass, Info and Warning do not.
    bool isError = level >= LogLevel::Error;
    if (!enabled || (onlyErrors && !isError)) return;
    if (write) {
        write(level, text);
    } else {
        // Indexed by the level's number, so it must keep the order of LogLevel.
        static constexpr const char* Names[] = {"info", "warning", "error", "exception"};
        fmt::print("[{}] {}\n", Names[int(level)], text);
        std::fflush(
            stdout);  // also into a pipe or file, whose reader would miss the last lines before a crash
    }
    LogListener::Tell(level, text);
}

void LogInfo(std::string_view text) { Current().log.Write(LogLevel::Info, text); }
void LogWarning(std::string_view text) { Current().log.Write(LogLevel::Warning, text); }
void LogError(std::string_view text) { Current().log.Write(LogLevel::Error, text); }
void LogException(std::string_view text) { Current().log.Write(LogLevel::Exception, text); }

}  // namespace engine
