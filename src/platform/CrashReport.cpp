/*
 * Writes each call meant for a crash-reporting service to the log as one line, and keeps no state
 * between calls.
 */
#include "platform/CrashReport.h"

#include "base/Format.h"
#include "engine/Log.h"

using base::Format;
using engine::LogInfo;

void CrashReport::Configure(const std::string& channel, const std::string& appVersion,
                            const std::string& user, int64_t delay) {
    LogInfo(Format("[CrashReport] channel={0}, version={1}, user={2}, delay={3}", channel, appVersion, user,
                   delay));
}
// The id is the application's key.
void CrashReport::Init(const std::string&) { LogInfo("[CrashReport] initialised"); }
// No handler is installed; exceptions take the same way as before this call.
void CrashReport::EnableExceptionHandler() { LogInfo("[CrashReport] exception handler on"); }
void CrashReport::SetUserId(const std::string& userId) { LogInfo(Format("[CrashReport] user {0}", userId)); }
void CrashReport::SetSceneId(int32_t sceneId) { LogInfo(Format("[CrashReport] scene {0}", sceneId)); }
