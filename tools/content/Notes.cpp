/*
 * Makes an uncompressed WAV file in memory: the header, then 8-bit samples for one note after the
 * other, with the same sample for each channel.
 */
#include "content/Notes.h"

#include <cmath>
#include <numbers>

namespace content {

static constexpr int SampleRate = 8000;

// 8 bits a sample; the note dies away, so that the next one is heard to begin.
static uint8_t Sample(float frequency, float time, float length) {
    const float loudness = 100 * (1 - time / length);
    // 128 is silence in 8-bit WAV. The loudness starts at 100, so samples stay between 28 and 228,
    // and a frequency of 0 gives a steady 128.
    return uint8_t(128 + loudness * std::sin(2 * std::numbers::pi_v<float> * frequency * time));
}

Bytes WriteNotes(const std::vector<float>& frequencies, float secondsEach, int channels) {
    const int perNote = int(secondsEach * SampleRate);
    const int64_t size = int64_t(frequencies.size()) * perNote * channels;
    ByteWriter file;
    // The RIFF size leaves out its own first 8 bytes: of the 44 bytes of header, 36 are counted.
    file.Text("RIFF").I32(36 + size).Text("WAVEfmt ").I32(16).I16(1).I16(channels).I32(SampleRate);
    file.I32(SampleRate * channels).I16(channels).I16(8).Text("data").I32(size);
    for (float frequency : frequencies)
        for (int i = 0; i < perNote; ++i)
            for (int channel = 0; channel < channels; ++channel)
                file.U8(Sample(frequency, float(i) / SampleRate, secondsEach));
    return file.bytes;
}

}  // namespace content
