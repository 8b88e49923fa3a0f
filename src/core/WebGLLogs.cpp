/*
 * Thins out repeated errors by counting them per tag, and watches for errors that come in frame
 * after frame. The counts and the streak of frames share one `State`, which OnGameStop resets.
 */
#include "core/WebGLLogs.h"

#include <unordered_map>

#include "core/QELTime.h"
#include "engine/Engine.h"

namespace QelEngine::WebGL {

namespace {

constexpr int maxReceiveEngineErrorMessageCountInContinue = 100;
constexpr int maxErrorMoreCount = 10;

struct State {
    std::unordered_map<std::string, int> logCountsDic;  // by tag
    int lastReceiveEngineErrorMessageFrame = 0;
    int receiveEngineErrorMessageCountInContinue = 0;
};
State state;

}  // namespace

void WebGLLogs::LogError(WebGLLogType logType, const std::string& log, const std::string& tag) {
    if (logType != WebGLLogType::Error) {
        // Both limited kinds share the count of a tag, so an Error_More after one Error_One of the
        // same tag begins at 2.
        const int count = ++state.logCountsDic[tag.empty() ? log : tag];
        if (count > (logType == WebGLLogType::Error_One ? 1 : maxErrorMoreCount)) return;
    }
    engine::LogError(log);
}

void WebGLLogs::OnEngineErrorMessageReceived() {
    const int frame = QELTime::frameCount;
    const int passed = frame - state.lastReceiveEngineErrorMessageFrame;
    // A frame counts once, however many errors it logs, and a frame without one restarts the
    // streak. 100 frames in a row pass; the 101st switches the log off.
    if (passed == 0) return;
    if (passed > 1) state.receiveEngineErrorMessageCountInContinue = 0;
    state.lastReceiveEngineErrorMessageFrame = frame;
    if (++state.receiveEngineErrorMessageCountInContinue <= maxReceiveEngineErrorMessageCountInContinue)
        return;
    // Written while the log is still enabled. Should the engine report it back at once, `passed`
    // is 0, as the frame is already stored.
    engine::LogError(
        "[WebGLLogs] 正在每帧狂刷日志或报错，为了防止崩溃和卡顿，将停止日志输出,  BigBug！！！！");
    engine::Current().log.enabled = false;
}

void WebGLLogs::OnGameStop() {
    auto old = std::exchange(state, {});
    isUseLuaLogLimit = true;
}

}  // namespace QelEngine::WebGL
