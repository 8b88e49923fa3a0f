// The readers of downloaded bytes, each as one function that any bytes may be given to.
#pragma once

#include <cstdint>
#include <map>
#include <span>
#include <string_view>

#include "content/ByteWriter.h"

namespace fuzz {

using Bytes = std::span<const uint8_t>;

struct Reader {
    void (*read)(Bytes);
    content::Bytes (*sample)();  // a sound one to begin with
};

extern const std::map<std::string_view, Reader> readers;

}  // namespace fuzz
