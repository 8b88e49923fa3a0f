// Sounds of plain notes, for content and tests that have no recorded ones.
#pragma once

#include <vector>

#include "content/ByteWriter.h"

namespace content {

// A WAV file: one note after the other by their frequencies, each as long; 0 is a rest.
Bytes WriteNotes(const std::vector<float>& frequencies, float secondsEach, int channels = 1);

}  // namespace content
