// Measures the frame rate over a long period and tells the scripts.
#pragma once

#include "engine/Component.h"
#include "script/CallbackTypes.h"

class FPSSampler final : public engine::Component {
    TYPED(FPSSampler, engine::Component, "FPSSampler")

    void Update() override;

    float samplePeriod = 60;          // seconds
    float thresholdDeltaTime = 0.1f;  // a longer frame counts as this
    base::Event<Callback_int> FPSEvent;

private:
    float sampleTimeLeft = 0;
    float sampleAccumTime = 0;
    int32_t sampleFrameCount = 0;
};
