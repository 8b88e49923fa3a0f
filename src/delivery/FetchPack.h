// Fetches a pack by its name until a sound copy has been read: a damaged copy goes, and an address that fails
// gives way to the other one.
#pragma once

#include <functional>
#include <limits>
#include <memory>
#include <string>

#include "core/LoadTypes.h"
#include "delivery/WebGLLoadUtility.h"
#include "delivery/WebGLSharedBuffers.h"

namespace QelEngine::WebGL {

// The addresses of the update server that have failed for whoever keeps this.
class FailedUpdateUrls {
public:
    // `patience`: for so many seconds without a network the addresses aren't to blame.
    explicit FailedUpdateUrls(double patience = 0) : offlinePatience(patience) {}
    // Goes over to the other address; false when that has failed, too, or there is none.
    // `isForAll`: the whole client does.
    bool SwitchFrom(const std::string& updateUrl, bool isForAll = true);
    bool HasNext(const std::string& updateUrl) const;  // the other one is there and hasn't failed

private:
    const double offlinePatience;
    bool updateUrl1Fail = false, updateUrl2Fail = false;
};

struct PackAnswer {
    bool ok = false;
    bool isDamaged = false;  // it came, but couldn't be read
    bool isRefused = false;  // the servers work, but none has got it
    std::string url;         // the last one asked
    int32_t length = 0;
};

struct PackRequest {
    std::string filePath;                    // name and version
    std::function<bool(BufferHandle)> read;  // false: the pack is damaged inside
    std::function<void(const PackAnswer&)> complete;
    std::shared_ptr<FailedUpdateUrls> failedUrls = std::make_shared<FailedUpdateUrls>();
    const char* startText = nullptr;  // logged with each address, if set
    int32_t tryCount = 8, timeout = 60;
    LoadPriority loadPriority = LoadPriority::Normal;
    bool useHostCache = true;
    // So many tries without an answer are enough, at all addresses together.
    int32_t silentCount = std::numeric_limits<int32_t>::max();
    bool isOptional = false;  // the client stays at an address that fails only this pack
    int32_t maxSize = 0;      // 0: what the table of packs tells
};

void FetchPack(const PackRequest& request);  // may answer inside the call; a restart forgets it

}  // namespace QelEngine::WebGL
