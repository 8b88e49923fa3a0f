// A sound as far as the client can tell: how long it is. Nothing plays it, so its samples aren't kept.
#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "engine/Asset.h"

namespace engine {

struct SoundInfo {
    float length = 0;  // seconds
    int32_t channels = 0;
};
enum class SoundFormat { Any, Wav };

// From a whole file; nothing when it can't be decoded. For any thread.
std::optional<SoundInfo> ReadSound(std::span<const uint8_t> bytes, SoundFormat format = SoundFormat::Any);

class AudioClip final : public Asset {
    TYPED(AudioClip, Asset, "Engine.AudioClip")

    void Fields(FieldVisitor& v) override;

    float length = 0;  // seconds
    int32_t channels = 1;
};

// Where several sources go through on their way out.
class AudioMixerGroup final : public Asset {
    TYPED(AudioMixerGroup, Asset, "Engine.AudioMixerGroup")
};

}  // namespace engine
