/*
 * Reads how long a sound is and how many channels it has with libsndfile, straight from bytes in
 * memory. ReadSound opens them through callbacks that share one Source with the reading position;
 * no samples are kept.
 */
#include "engine/AudioClip.h"

#include <sndfile.h>

#include <algorithm>
#include <cstring>
#include <memory>

#include "engine/FieldVisitor.h"

namespace engine {

namespace {

struct Source {
    std::span<const uint8_t> bytes;
    sf_count_t at = 0;
};

sf_count_t Size(void* user) { return sf_count_t(static_cast<Source*>(user)->bytes.size()); }
// Clamps the new position to the bytes, so Read never gets a negative count of bytes left.
sf_count_t Seek(sf_count_t offset, int whence, void* user) {
    auto& source = *static_cast<Source*>(user);
    const sf_count_t from = whence == SEEK_SET ? 0 : whence == SEEK_CUR ? source.at : Size(user);
    return source.at = std::clamp<sf_count_t>(from + offset, 0, Size(user));
}
sf_count_t Read(void* to, sf_count_t count, void* user) {
    auto& source = *static_cast<Source*>(user);
    count = std::clamp<sf_count_t>(count, 0, Size(user) - source.at);
    if (count) std::memcpy(to, source.bytes.data() + source.at, size_t(count));
    source.at += count;
    return count;
}
sf_count_t Tell(void* user) { return static_cast<Source*>(user)->at; }

// The extensible header has a type of its own in libsndfile but is still WAV.
bool IsWav(int format) {
    const int type = format & SF_FORMAT_TYPEMASK;
    return type == SF_FORMAT_WAV || type == SF_FORMAT_WAVEX;
}

}  // namespace

std::optional<SoundInfo> ReadSound(std::span<const uint8_t> bytes, SoundFormat format) {
    SF_VIRTUAL_IO io{Size, Seek, Read, nullptr, Tell};
    // Declared before the file, so it outlives sf_close.
    Source source{bytes};
    SF_INFO info{};
    const std::unique_ptr<SNDFILE, decltype(&sf_close)> file(sf_open_virtual(&io, SFM_READ, &info, &source),
                                                             &sf_close);
    if (!file || info.frames <= 0 || info.samplerate <= 0) return std::nullopt;
    if (format == SoundFormat::Wav && !IsWav(info.format)) return std::nullopt;
    // Divides as double: 66150 frames at 44100 Hz give 1.5 seconds.
    return SoundInfo{float(double(info.frames) / info.samplerate), info.channels};
}

void AudioClip::Fields(FieldVisitor& v) {
    v("length", length);
    v("channels", channels);
}

}  // namespace engine
