// Limits how many sounds of several audio items play at once, and what becomes of one too many.
#pragma once

#include <memory>
#include <vector>

#include "audio/IAudioController.h"
#include "engine/Asset.h"

namespace Kestrel {

class AudioGroup final : public engine::DataAsset {
    TYPED(AudioGroup, engine::DataAsset, "Kestrel.AudioGroup")

    enum class EliminationMode : int32_t {
        SkipCurrent,     // it doesn't play
        StopByLeftTime,  // the one that would end first gives way
    };

    void Fields(engine::FieldVisitor& v) override;

    bool IsPlayable() const;
    bool CheckPlayableAndTryToEliminate();
    void AddPlaying(const std::shared_ptr<IAudioController>& ctrl);
    void StopPlaying(const IAudioController& ctrl);

    EliminationMode eliminationMode = EliminationMode::SkipCurrent;
    float interval = 0;    // seconds between two plays, at least
    int32_t maxCount = 0;  // 0: no limit

private:
    std::vector<std::shared_ptr<IAudioController>> playgings;  // while one may have to give way
    float lastTime = 0;
    int32_t playingCount = 0;
};

}  // namespace Kestrel
