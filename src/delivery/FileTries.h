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
        // So many tries without an answer are enough, whatever other addresses say in between.
        int32_t silentCount = std::numeric_limits<int32_t>::max();
        bool hasNext = false;  // whoever asks has another address left: one silent try is enough
        float patience = std::numeric_limits<float>::infinity();  // seconds of pauses in all
    };
    enum class Failure {
        Silent,   // it takes the request and says nothing
        Server,   // it can't be reached, or can't answer
        Missing,  // it has no such file
        Content   // it has another one
    };
    static Failure FailureOf(const engine::HttpResponse& response);

    explicit FileTries(const Rule& r) : rule(r), pause(r.pause) {}

    // Begins a try. With `useBackup`, this is the update URL to ask at.
    const std::string& Begin();
    double BegunAt() const { return begin; }  // on the engine's clock
    bool HasNext() const;                     // another address is still to be asked after this one
    // For the request: a silent server gives way to the next address early. The last one keeps its full time,
    // for it may be slow but sound.
    int32_t SilenceSeconds() const;
    bool Fail(Failure failure);  // false: that was the last one
    // The whole client goes over to the address that had the file when the server of the other one has
    // failed.
    void Succeed() const;
    void BeginAnew();  // for the next request; a pause goes on

    bool IsDue() const;  // no pause is left
    int32_t Failed() const { return failed; }
    bool IsOver() const;     // the last try has failed
    bool IsRefused() const;  // every address has answered, and none had the file
    bool IsSilent() const;   // given up because no address answers

private:
    Rule rule;
    int32_t failed = 0, silences = 0;
    int32_t refusals = 0;  // in a row
    std::string updateUrl, faultyUrl;
    bool isOthersTurn = false;
    double begin = 0, next = 0;
    float pause, paused = 0;
};

}  // namespace QelEngine::WebGL
