// How often, where and when a file is asked for again that couldn't be had. Whoever fetches files keeps one
// of these for each.
#pragma once

#include <cstdint>
#include <limits>
#include <string>

#include "engine/Http.h"

namespace QelEngine::WebGL {

class FileTries {
public:
    struct Rule {
        int32_t count = 8;
        // Seconds from the begin of a try to that of the next; twice as many after each, up to the longest.
        float pause = 0.25f, longestPause = 0.25f;
        bool isPausedWhenMissing = false;  // also after a 404, which comes at once
        bool useBackup = false;            // each pause comes after both addresses of the update server
        float patience = std::numeric_limits<float>::infinity();  // seconds of pauses in all
    };
    enum class Failure {
        Server,   // it can't be reached, or can't answer
        Missing,  // it has no such file
        Content   // it has another one
    };
    static Failure FailureOf(const engine::HttpResponse& response);

    explicit FileTries(const Rule& r) : rule(r), pause(r.pause) {}

    // Begins a try. With `useBackup`, this is the update URL to ask at.
    const std::string& Begin();
    double BegunAt() const { return begin; }  // on the engine's clock
    bool Fail(Failure failure);               // false: that was the last one
    // The whole client goes over to the address that had the file when the server of the other one has
    // failed.
    void Succeed() const;
    void BeginAnew();  // for the next request; a pause goes on

    bool IsDue() const;  // no pause is left
    int32_t Failed() const { return failed; }
    bool IsRefused() const;  // every address has answered, and none had the file

private:
    Rule rule;
    int32_t failed = 0, refusals = 0;  // those in a row
    std::string updateUrl, faultyUrl;
    bool isOthersTurn = false;
    double begin = 0, next = 0;
    float pause, paused = 0;
};

}  // namespace QelEngine::WebGL
