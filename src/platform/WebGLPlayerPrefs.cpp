/*
 * Passes preferences on to the engine's store and counts the calls and the data moved. On Weixin
 * and web channels values are neither written nor read: setters drop them and getters give a
 * substitute. Counting doesn't depend on the channel, so dropped writes show in the statistics
 * too.
 */
#include "platform/WebGLPlayerPrefs.h"

#include "base/Format.h"
#include "engine/Engine.h"
#include "engine/Preferences.h"
#include "platform/WebGLChannelAgent.h"

// Dereferences the engine's pointer untested, so the engine must have its preferences before the
// first stored access.
static engine::Preferences& Store() { return *engine::Current().preferences; }
static bool IsStored() { return !WebGLChannelAgent::IsWeixin() && !WebGLChannelAgent::IsWeb(); }

// Both totals are unsigned, so they wrap to 0 without an error.
static void Count(size_t size) {
    ++WebGLPlayerPrefs::totalTimes;
    WebGLPlayerPrefs::totalSize += uint32_t(size);
}

void WebGLPlayerPrefs::SetInt(const std::string& key, int32_t value) {
    Count(4);
    if (IsStored()) Store().SetInt(key, value);
}
int32_t WebGLPlayerPrefs::GetInt(const std::string& key, int32_t defaultValue) {
    Count(4);
    // Weixin gets 0 whatever the default is; a web channel gets the default.
    if (WebGLChannelAgent::IsWeixin()) return 0;
    return IsStored() ? Store().GetInt(key, defaultValue) : defaultValue;
}

void WebGLPlayerPrefs::SetFloat(const std::string& key, float value) {
    Count(4);
    if (IsStored()) Store().SetFloat(key, value);
}
float WebGLPlayerPrefs::GetFloat(const std::string& key, float defaultValue) {
    Count(4);
    if (WebGLChannelAgent::IsWeixin()) return 0;
    return IsStored() ? Store().GetFloat(key, defaultValue) : defaultValue;
}

void WebGLPlayerPrefs::SetString(const std::string& key, const std::string& value) {
    // Strings count in UTF-16 units, not in bytes.
    Count(base::Utf16Length(value));
    if (IsStored()) Store().SetString(key, value);
}
std::string WebGLPlayerPrefs::GetString(const std::string& key, const std::string& defaultValue) {
    std::string value = IsStored()                   ? Store().GetString(key, defaultValue)
                        : WebGLChannelAgent::IsWeb() ? defaultValue
                                                     : "";
    // Counted after the lookup, because the size is that of the value returned, which may be the
    // default.
    Count(base::Utf16Length(value));
    return value;
}

bool WebGLPlayerPrefs::HasKey(const std::string& key) {
    Count(0);
    return !WebGLChannelAgent::IsWeb() && Store().HasKey(key);
}
void WebGLPlayerPrefs::DeleteKey(const std::string& key) {
    Count(0);
    if (IsStored()) Store().DeleteKey(key);
}
void WebGLPlayerPrefs::Save() {
    if (!WebGLChannelAgent::IsWeixin()) Store().Save();
}
