/*
 * Stores downloaded archives, packs and texts on the device and finds them again, there or among
 * the files shipped in the package. Archives go through TryWriteCache, which writes at once or
 * queues them for Update, and report through their callback; packs and texts are written directly.
 * The set of packaged paths, filled by Initialize, decides which shipped files may be used, and
 * entries leave it when a file proves broken or is replaced.
 */
#include "delivery/WebGLLoadCache.h"

#include <algorithm>
#include <deque>
#include <filesystem>
#include <optional>
#include <set>
#include <sstream>
#include <utility>

#include "base/Files.h"
#include "base/Format.h"
#include "base/Paths.h"
#include "delivery/EncryptMgr.h"
#include "delivery/StoredFiles.h"
#include "engine/Engine.h"

namespace QelEngine::WebGL {

using engine::Archive;
using engine::Ref;

static constexpr int32_t MaxWritingCount = 10;      // files a frame
// Checked before each file, so the last one may go over: of several 2 MiB files, two are written
// in a frame.
static constexpr int32_t MaxWritingSize = 3 << 20;  // bytes after which a frame writes no more
static constexpr const char* PackageFolder = "AssetBundle/";

namespace {

struct WriteCacheItem {
    std::filesystem::path path;
    std::shared_ptr<const engine::Bytes> content;
    WebGLLoadCache::WriteComplete writeComplete;
    int32_t size;
    // Shared, so that a change of priority made while the item waits still counts when it is
    // written.
    std::shared_ptr<const LoadPriority> loadPriority;
};

struct State {
    std::deque<WriteCacheItem> waitCacheQueue;
    std::set<std::string> streamingAssetsSet;  // what the package ships, by path
    bool isWriteErrorLogged = false;           // until the next file that can be written
};

State state;
// These outlive a restart.
bool isUseCache = false;
std::set<std::string> leftOut;  // packaged files that proved broken
// Rises to each new record, so a size is warned about only when it exceeds all before it.
size_t largestFile = 8 << 20;

std::string CacheName(const std::string& bundleName, const std::string& md5, const std::string& extension,
                      bool isLua) {
    // For a Lua archive "ui" with hash "ab12" and extension ".x" this gives
    // "LuaAssetBundle/ui_ab12.x".
    return (isLua ? "LuaAssetBundle/" : "") + base::Format("{0}_{1}{2}", bundleName, md5, extension);
}

std::optional<std::filesystem::path> CachePath(const std::string& relativePath) {
    return base::ResolveInside(engine::Current().folders.persistent, relativePath);
}

// Where the device keeps a file of the update server; empty without one.
std::filesystem::path FindStored(const std::string& relativePath) {
    std::error_code ignored;
    // A file may lie under its plain name or the one NameApart gives; the plain one is tried
    // first.
    for (const std::string& name : {relativePath, StoredFiles::NameApart(relativePath)})
        if (auto path = CachePath(name); path && std::filesystem::is_regular_file(*path, ignored))
            return *path;
    return {};
}

// Expects a path that starts with PackageFolder, since that many characters are cut off unchecked.
bool IsReplaced(const std::string& packagedFile) {
    const std::string relativePath = packagedFile.substr(std::string_view(PackageFolder).size());
    return StoredFiles::IsCompared(relativePath) && !FindStored(relativePath).empty();
}

void ReadStreamingAssets() {
    std::istringstream list(EncryptMgr::ReadPackagedText("file_list.txt"));
    for (std::string line; std::getline(list, line);)
        if (!line.empty() && !leftOut.contains(line) &&
            !(line.starts_with(PackageFolder) && IsReplaced(line)))
            state.streamingAssetsSet.insert(line);
}

void Remove(const std::filesystem::path& path) {
    std::error_code ignored;
    std::filesystem::remove(path, ignored);
}

// ---- writing archives ---------------------------------------------------------------------------

void Store(const std::filesystem::path& path, std::span<const uint8_t> content) {
    if (std::filesystem::exists(path))
        engine::LogError("[WebGLLoadCache] WriteCache BigBugg!!! Write File Repeat " + path.string());
    if (content.size() > largestFile) {
        largestFile = content.size();
        engine::LogWarning(base::Format("[WebGLLOadCache] WriteCache, file over big!!!! {0}  {1}",
                                        path.string(), content.size()));
    }
    base::WriteFile(path, content);
}

bool TryStore(const WriteCacheItem& item) {
    try {
        Store(item.path, *item.content);
        state.isWriteErrorLogged = false;
        return true;
    } catch (const std::exception& e) {
        // Logs the first failure of a row only; a successful write arms the message again.
        if (!std::exchange(state.isWriteErrorLogged, true))
            engine::LogError(base::Format("[WebGLLoadCache] WriteCache 失败, {0}", e.what()));
        return false;
    }
}

void WriteCache(const WriteCacheItem& item) {
    const bool isStored = TryStore(item);
    // At this priority the file only had to reach the disk, so success comes without an archive.
    if (isStored && *item.loadPriority == LoadPriority::StealLow)
        return item.writeComplete(nullptr, LoadResult::Succ);
    // When the write failed the archive is opened from memory, so a full disk does not stop the
    // caller from getting it.
    Ref<Archive> archive = isStored ? Archive::Open(item.path) : Archive::Open(*item.content);
    // What can't be opened must not stay, or later reads would find it again.
    if (!archive) Remove(item.path);
    item.writeComplete(archive, archive ? LoadResult::Succ : LoadResult::ExceptionFile);
}

}  // namespace

void WebGLLoadCache::TryWriteCache(const std::string& bundleName, const std::string& md5,
                                   const std::string& extension, bool isLua, int32_t size,
                                   std::shared_ptr<const engine::Bytes> content, WriteComplete writeComplete,
                                   bool isSync, std::shared_ptr<const LoadPriority> loadPriority,
                                   bool isApart) {
    const std::string name = CacheName(bundleName, md5, extension, isLua);
    auto path = CachePath(isApart ? StoredFiles::NameApart(name) : name);
    // Taken before the content is moved into the item.
    const size_t received = content->size();
    // The sign is tested first because a negative size would turn into a huge unsigned one. A
    // refusal calls the callback at once, even for a queued write.
    if (!path || size < 0 || received != size_t(size)) {
        engine::LogError(base::Format("[WebGLLoadCache] TryWriteCache 失败, 大小不一致, {0} {1} {2} {3}",
                                      bundleName, md5, received, size));
        return writeComplete(nullptr, LoadResult::ErrorFile);
    }
    WriteCacheItem item{*path, std::move(content), std::move(writeComplete), size, std::move(loadPriority)};
    if (isSync)
        WriteCache(item);
    else
        state.waitCacheQueue.push_back(std::move(item));
}

void WebGLLoadCache::Update() {
    int32_t written = 0;
    for (int32_t count = 0; count < MaxWritingCount && written < MaxWritingSize; ++count) {
        if (state.waitCacheQueue.empty()) return;
        WriteCacheItem item = std::move(state.waitCacheQueue.front());
        // Taken off the queue before the write, so the callback may queue more and a failing item
        // is not tried again.
        state.waitCacheQueue.pop_front();
        written += item.size;
        engine::Guarded([&] { WriteCache(item); });
    }
}

// ---- reading archives ---------------------------------------------------------------------------

Ref<Archive> WebGLLoadCache::TryReadCache(const std::string& bundleName, const std::string& md5,
                                          const std::string& extension, bool isLua, int32_t size) {
    std::string name = CacheName(bundleName, md5, extension, isLua);
    if (const auto path = FindStored(name); !path.empty()) {
        std::error_code missing;
        // A failed file_size returns the largest value, which a size of -1 would equal after the
        // cast; hence the test for negatives. A stored file of the wrong size ends the search
        // without a look at the package.
        if (size < 0 || std::filesystem::file_size(path, missing) != uintmax_t(size)) return nullptr;
        Ref<Archive> archive = Archive::Open(path);
        if (!archive) Remove(path);
        return archive;
    }
    std::string packaged = GetStreamingAssetPath(name);
    if (packaged.empty()) return nullptr;
    Ref<Archive> archive = Archive::Open(std::filesystem::path(packaged));
    // Later lookups then no longer find it in the package.
    if (!archive) state.streamingAssetsSet.erase(PackageFolder + name);
    return archive;
}

// ---- packs and texts ----------------------------------------------------------------------------

static bool CacheToFile(const std::string& relativePath, std::span<const uint8_t> content,
                        const char* beforeError) {
    auto path = isUseCache ? CachePath(relativePath) : std::nullopt;
    if (!path) return false;
    try {
        // An existing file is never overwritten here, and false is returned as for a failure;
        // Replace is the one that overwrites.
        if (std::filesystem::exists(*path)) return false;
        base::WriteFile(*path, content);
        return true;
    } catch (const std::exception& e) {
        engine::LogError("数据写入本地失败,path:" + path->string() + beforeError + e.what());
        return false;
    }
}

void WebGLLoadCache::TryCacheTextToFile(const std::string& relativePath, const std::string& text) {
    CacheToFile(relativePath, {reinterpret_cast<const uint8_t*>(text.data()), text.size()}, "   error:");
}
bool WebGLLoadCache::TryCacheBytesToFile(const std::string& relativePath, std::span<const uint8_t> bytes) {
    return CacheToFile(relativePath, bytes, " error:");
}

std::string WebGLLoadCache::TryGetCacheFilePath(const std::string& relativePath) {
    return FindStored(relativePath).string();
}
std::string WebGLLoadCache::FindCopy(const std::string& relativePath) {
    // The package comes first here, while TryReadCache prefers the device.
    const std::string packaged = GetStreamingAssetPath(relativePath);
    return packaged.empty() ? TryGetCacheFilePath(relativePath) : packaged;
}

// Remembers the path even if it wasn't listed; the result tells whether it was.
static bool LeaveOutPackaged(const std::string& relativePath) {
    leftOut.insert(PackageFolder + relativePath);
    return state.streamingAssetsSet.erase(PackageFolder + relativePath) > 0;
}
void WebGLLoadCache::RemoveCacheFile(const std::string& relativePath) {
    // A listed packaged file is only hidden, and the device copy stays. A second call finds
    // nothing listed and removes that copy.
    if (LeaveOutPackaged(relativePath)) return;
    if (const auto path = FindStored(relativePath); !path.empty()) Remove(path);
}
bool WebGLLoadCache::Replace(const std::string& relativePath, std::span<const uint8_t> content) {
    const auto path = CachePath(relativePath);
    try {
        if (!path) return false;
        base::WriteFile(*path, content);
    } catch (const std::exception& e) {
        engine::LogError("数据写入本地失败,path:" + path->string() + " error:" + e.what());
        return false;
    }
    // Only after the write has succeeded, so a failure leaves the packaged file in use.
    LeaveOutPackaged(relativePath);
    return true;
}

// ---- the package --------------------------------------------------------------------------------

bool WebGLLoadCache::IsInStreamingAssets(const std::string& path) {
    return isUseCache && state.streamingAssetsSet.contains(path);
}

std::string WebGLLoadCache::GetStreamingAssetPath(const std::string& relativePath) {
    const std::string name = PackageFolder + relativePath;
    return IsInStreamingAssets(name) ? EncryptMgr::PlainPath(name) : "";
}

std::string WebGLLoadCache::PathToLocalUrl(const std::string& localPath) {
    return localPath.find("file://") == localPath.npos ? "jar:file://" + localPath : localPath;
}

// ---- life ---------------------------------------------------------------------------------------

void WebGLLoadCache::Initialize() {
    isUseCache = true;
    // Must precede ReadStreamingAssets, which asks StoredFiles whether a packaged file has been
    // replaced.
    StoredFiles::Initialize();
    ReadStreamingAssets();
}

// Queued writes are dropped without calling their callbacks. The old state is destroyed only after
// the fresh one is in place, so destructors that reach back here find an empty queue.
void WebGLLoadCache::Clear() { State old = std::exchange(state, {}); }

bool WebGLLoadCache::IsUseCache() { return isUseCache; }

}  // namespace QelEngine::WebGL
