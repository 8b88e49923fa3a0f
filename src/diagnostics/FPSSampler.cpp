/*
 * Adds up frames and their capped lengths over a sample period, then raises FPSEvent with the
 * rounded average.
 */
#include "diagnostics/FPSSampler.h"

#include <cmath>

#include "base/Numbers.h"
#include "engine/Engine.h"

void FPSSampler::Update() {
    float passed = std::min(engine::Current().time.unscaledDelta, thresholdDeltaTime);
    sampleTimeLeft -= passed;
    sampleAccumTime += passed;
    ++sampleFrameCount;
    // The time left starts at 0, so the first Update already reports.
    if (sampleTimeLeft > 0) return;
    int32_t rate = base::TruncToInt(std::nearbyint(float(sampleFrameCount) / sampleAccumTime));
    sampleAccumTime = 0;
    sampleFrameCount = 0;
    sampleTimeLeft = samplePeriod;
    FPSEvent.Raise(rate);
}
