/*
 * Pads a single digit with a zero: 7 gives "07".
 */
#include "core/ConstStringPool.h"

namespace QelEngine {

std::string ConstStringPool::GetTimeIntern(int32_t time) {
    return (time >= 0 && time < 10 ? "0" : "") + std::to_string(time);
}

}  // namespace QelEngine
