// Ranks of the components that drive others: each frame they run before all the rest, in this order.
#pragma once

namespace UpdateOrder {

inline constexpr int Gestures = -6, Scheduler = -5, SdkScheduler = -4, QELEngine = -3, EventSystem = -2, GameRoot = -1;

}  // namespace UpdateOrder
