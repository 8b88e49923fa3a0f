// Work that is done ahead of its time while nobody looks: a little in one frame, then a pause.
#pragma once

#include <deque>
#include <string_view>
#include <utility>

#include "base/Format.h"
#include "core/QELTime.h"
#include "core/WebGLLoginLog.h"
#include "engine/Engine.h"

namespace QelEngine::WebGL {

template <class T>
class WarmupQueue {
public:
    // `kind` of the work, for the log; `frameTime`: real seconds after which a frame has had enough.
    WarmupQueue(std::string_view k, float time) : kind(k), frameTime(time) {}

    void Start(float delay, float pause) {
        if (isWarmuping || waitList.empty()) return;
        WebGLLoginLog::LogStep(base::Format("[{0}Warmup] StartWarmup", kind));
        isWarmuping = true;
        nextWarmupTime = QELTime::GetFrameTime() + delay;
        interval = pause;
    }
    void Stop() {
        if (std::exchange(isWarmuping, false))
            WebGLLoginLog::LogStep(base::Format("[{0}Warmup] StopWarmup", kind));
    }
    template <class Warmup>
    void Update(Warmup warmup) {
        if (!isWarmuping || waitList.empty() || QELTime::GetFrameTime() < nextWarmupTime) return;
        const engine::Time& time = engine::Current().time;
        const float start = time.Realtime();
        do {
            warmup(waitList.front());
            waitList.pop_front();
        } while (!waitList.empty() && time.Realtime() - start < frameTime);
        if (waitList.empty()) WebGLLoginLog::LogStep(base::Format("[{0}Warmup] 所有{0}烘焙完成", kind));
        nextWarmupTime = QELTime::GetFrameTime() + interval;
    }

    std::deque<T> waitList;

private:
    std::string_view kind;
    float frameTime;
    bool isWarmuping = false;  // also after the last
    float nextWarmupTime = 0, interval = 0;
};

}  // namespace QelEngine::WebGL
