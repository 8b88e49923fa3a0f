// Which copies of the update server's files are to be trusted, and what may take the place of one that the
// device has. What was found out outlives the process.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/Http.h"

namespace QelEngine::WebGL {

// Files are named by their path on the update server, which ends in their version text. For each kind of
// file, these texts count as digests once one has matched. What doesn't match them is kept apart, and the
// next start leaves it out.
class StoredFiles {
public:
    static void Initialize();  // before anything is read from the device

    // Where the device keeps what doesn't match its version text.
    static std::string NameApart(const std::string& path);
    static bool IsApart(const std::string& path);  // the copy in use is such a one

    // For a pack that could be read but whose content is no use: its copy is compared with the server's, once
    // an hour, and gives way if that differs. `wasDamaged` is told so.
    static void Suspect(const std::string& path, std::function<void()> wasDamaged);
    // The stored copy has been compared, so that it goes before a packaged one.
    static bool IsCompared(const std::string& path);

    // For a pack that was written to the device: its digest is remembered unless the path tells it.
    static void OnPackStored(const std::string& path, const std::string& digest);
    // The device's copy, which has this digest, isn't what was written.
    static bool HasPackChanged(const std::string& path, const std::string& digest);
};

// The copies of one file as they come from the server.
class IncomingCopies {
public:
    explicit IncomingCopies(std::string path);

    // For the request of the next one, or of the device's copy: the network's thread computes its digest.
    std::function<void(const engine::Bytes&)> Inspector();
    // It may have been damaged on its way, so another one is worth fetching. Never true for two in a row.
    bool IsSuspect();
    bool IsWrong() const;            // it isn't what its version text tells
    bool IsDamaged() const;          // and for this kind of file that text is known to be its digest
    std::string StoredName() const;  // to keep it under
    const std::string& Digest() const { return *digest; }

private:
    std::string path, version;
    std::string lastDigest;  // of the suspect one
    std::shared_ptr<std::string> digest;
};

}  // namespace QelEngine::WebGL
