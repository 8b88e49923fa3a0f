// What diagnostics cost a frame: the same work while the profiles' registry is closed, and with all of them
// collecting, at most 1.5 times that.
#pragma once

#include <benchmark/benchmark.h>

#include "InTurn.h"
#include "core/WebGLProfiles.h"
#include "diagnostics/profiles/Profiles.h"

// As after a tester has started every one of them.
class AllCollecting {
public:
    AllCollecting() {
        using namespace QelEngine::WebGL;
        diagnostics::ConnectProfiles();
        WebGLProfiles::OpenProfile();
        for (int kind = 0; kind < int(WebGLProfileType::MaxCount); ++kind)
            WebGLProfiles::GetProfile(WebGLProfileType(kind))->Start();
    }
    ~AllCollecting() { QelEngine::WebGL::WebGLProfiles::OnGameStop(); }
};

// `prepare` isn't timed.
template <class Frame, class Prepare = void (*)()>
void RunWithProfiles(
    benchmark::State& run, Frame frame, Prepare prepare = [] {}) {
    auto step = [&] {
        frame();
        QelEngine::WebGL::WebGLProfiles::Update();
    };
    InTurn times;
    for (auto _ : run) {
        prepare();
        times.RunFirst(step);
        const AllCollecting profiles;
        prepare();
        times.RunSecond(step);
    }
    const auto [closed, collecting] = times.Microseconds();
    run.counters["closed_us"] = closed;
    run.counters["collecting_us"] = collecting;
    run.counters["times_closed"] = collecting / closed;
}
