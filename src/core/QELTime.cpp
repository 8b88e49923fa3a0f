#include "core/QELTime.h"

#include <ctime>

#include "base/Format.h"
#include "core/ConstStringPool.h"
#include "engine/Engine.h"

namespace QelEngine {

// Asks `read` at most once a frame.
template <class T, class Read>
static const T& OncePerFrame(Read read) {
    static T value{};
    static int inFrame = 0;
    if (inFrame != QELTime::frameCount) {
        inFrame = QELTime::frameCount;
        value = read();
    }
    return value;
}

static LocalTime ReadLocalTime() {
    using namespace std::chrono;
    const auto now = floor<milliseconds>(engine::Current().time.wallClock());
    const time_t seconds = system_clock::to_time_t(now);
    std::tm local{};
    localtime_r(&seconds, &local);
    return LocalTime(now.time_since_epoch() + std::chrono::seconds(local.tm_gmtoff));
}

float QELTime::GetFrameTime() {
    return OncePerFrame<float>([] { return engine::Current().time.Realtime(); });
}

LocalTime QELTime::GetFrameDateTimeNow() { return OncePerFrame<LocalTime>(ReadLocalTime); }

const std::string& QELTime::GetLogerTimeStr() {
    return OncePerFrame<std::string>([] {
        const LocalTime now = GetFrameDateTimeNow();
        const std::chrono::hh_mm_ss clock(now - std::chrono::floor<std::chrono::days>(now));
        auto text = [](auto part) { return ConstStringPool::GetTimeIntern(int32_t(part.count())); };
        return base::Format("【{0}:{1}:{2}.{3}-{4}】", text(clock.hours()), text(clock.minutes()),
                            text(clock.seconds()), text(clock.subseconds()), frameCount % 999);
    });
}

}  // namespace QelEngine
