// What the crash-reporting service is told. Linux has none, so it goes to the log.
#pragma once

#include <cstdint>
#include <string>

class CrashReport {
public:
    static void Configure(const std::string& channel, const std::string& appVersion, const std::string& user,
                          int64_t delay);
    static void Init(const std::string& appId);
    static void EnableExceptionHandler();
    static void SetUserId(const std::string& userId);
    static void SetSceneId(int32_t sceneId);
};
