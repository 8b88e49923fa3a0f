// Keeps script handles off tweens that have been recycled.
#pragma once

#include "base/Typed.h"

class TweenBridge : public base::Typed {
    TYPED(TweenBridge, base::Typed, "TweenBridge")

    static void Initialize();
    static void DisableRecycle();
};
