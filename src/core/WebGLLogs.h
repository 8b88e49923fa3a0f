// Limits repeated errors, and stops the log when it is flooded frame by frame.
#pragma once

#include <cstdint>
#include <string>

namespace QelEngine::WebGL {

enum class WebGLLogType : int32_t { Error, Error_One, Error_More };

class WebGLLogs {
public:
    static inline bool isUseLuaLogLimit = true;  // kept for the scripts; nothing here asks for it

    // Error_One is written once a tag, Error_More ten times; without a tag the text is its own.
    static void LogError(WebGLLogType logType, const std::string& log, const std::string& tag = {});
    // To be told of every error and exception that the engine logs.
    static void OnEngineErrorMessageReceived();
    static void SetIsUseLuaLogLimit(bool value) { isUseLuaLogLimit = value; }
    static void OnGameStop();
};

}  // namespace QelEngine::WebGL
