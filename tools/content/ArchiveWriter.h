// Writes the archives that the engine loads assets from.
#pragma once

#include <set>
#include <string>
#include <string_view>

#include "content/ByteWriter.h"

namespace content {

class ArchiveWriter {
public:
    explicit ArchiveWriter(std::string_view name) { index.Text16(name); }

    // An object tree or a data asset in its JSON form; a text; a PNG or JPEG picture. Throws for a name that
    // is there already.
    ArchiveWriter& AddAuthored(const std::string& asset, std::string_view json) {
        return Add(asset, 0, json);
    }
    ArchiveWriter& AddText(const std::string& asset, std::string_view text) { return Add(asset, 1, text); }
    ArchiveWriter& AddPicture(const std::string& asset, std::string_view picture) {
        return Add(asset, 2, picture);
    }

    Bytes Write() const;

private:
    ArchiveWriter& Add(const std::string& asset, int kind, std::string_view content);

    ByteWriter index, data;
    std::set<std::string> names;
};

}  // namespace content
