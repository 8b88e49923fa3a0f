// What the client's host does for the downloads and reports: its own file cache, uploads.
#pragma once

#include <cstdint>
#include <string>

#include "engine/Object.h"
#include "script/CallbackTypes.h"

namespace engine {
class Archive;
}

namespace QelEngine::WebGL {

struct SharedBuffer;

// A host without a file cache leaves the cache's operations as they are: nothing is there.
class IWebGLLoad {
public:
    virtual ~IWebGLLoad() = default;

    virtual bool IsExistABInWxCache(const std::string& /*abName*/, const std::string& /*md5*/) {
        return false;
    }
    virtual bool IsExistLzmaDecompressInWxCache(const std::string& /*path*/, int32_t& fileSize) {
        fileSize = 0;
        return false;
    }
    virtual engine::Ref<engine::Archive> TryLoadABInWxCache(const std::string& /*abName*/,
                                                            const std::string& /*md5*/,
                                                            const std::string& /*extension*/, bool /*isLua*/,
                                                            int32_t /*size*/) {
        return nullptr;
    }
    // These two fill the buffer and answer how many bytes.
    virtual int32_t TryLoadBytesInWxCache(const std::string& /*path*/, SharedBuffer& /*buffer*/) { return 0; }
    virtual int32_t TryLoadLzmaDecompressInWxCache(const std::string& /*path*/, SharedBuffer& /*buffer*/) {
        return 0;
    }
    virtual void WriteDecompressLzmaBytesInWxCache(const std::string& /*abName*/, const std::string& /*md5*/,
                                                   const SharedBuffer& /*buffer*/) {}

    virtual void UploadFile(const std::string& fileName, const std::string& content,
                            const std::string& mimeType, const Callback_bool_string& callback) = 0;
    virtual std::string GetReportTitle() = 0;
};

}  // namespace QelEngine::WebGL
