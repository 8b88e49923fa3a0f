// Ranks of the components that drive others: each frame they run before all the rest, in this order.
// Lists come after them, so that they see in the same frame how far they were scrolled.
#pragma once

namespace UpdateOrder {

inline constexpr int Gestures = -6, Scheduler = -5, SdkScheduler = -4, QELEngine = -3, EventSystem = -2,
                     GameRoot = -1, Lists = 1;

// What follows others looks where they are last of all.
inline constexpr int Followers = 10;

}  // namespace UpdateOrder
