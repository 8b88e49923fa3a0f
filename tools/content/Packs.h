// The packs of the update server, and the container that most tables travel in.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "content/ByteWriter.h"

namespace content {

enum class Storage { Raw, Brotli };

// The head that every pack starts with, then the payload.
Bytes WritePack(std::span<const uint8_t> payload, Storage storage = Storage::Brotli);

Bytes WriteSections(const std::vector<Bytes>& sections);

struct NamedFile {
    std::string name;
    Bytes bytes;
};

// Payloads: asset archives by their names, and scripts by their file names in lower case, without folder and
// extension.
Bytes WriteArchives(const std::vector<NamedFile>& archives);
Bytes WriteScripts(const std::vector<NamedFile>& scripts);

}  // namespace content
