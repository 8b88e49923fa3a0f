// Finds the archive and name of an asset by the string id of its GUID.
#pragma once

#include <cstdint>
#include <string>

#include "base/ByteReader.h"

namespace QelEngine::WebGL {

class WebGLDatabase {
public:
    static bool ReadDataInBuffer(base::ByteReader section);
    static bool GuidToPath(int32_t guidStrId, std::string& abName, std::string& assetName);
};

}  // namespace QelEngine::WebGL
