/*
 * Judges packs by comparing their digest with the version text in their path, and keeps the
 * findings in the preferences. `Initialize` loads what is known about each kind's version texts,
 * so it has to run before the rest. `IncomingCopies` checks what the server sends and may settle
 * that meaning; `StoredFiles` uses it, together with the remembered digests, to notice copies on
 * the device that have changed. `Suspect` fetches a pack again and replaces the stored copy if the
 * two differ.
 */
#include "delivery/StoredFiles.h"

#include <algorithm>
#include <cctype>
#include <chrono>
#include <map>
#include <string_view>
#include <utility>

#include "base/Files.h"
#include "base/Format.h"
#include "core/MD5.h"
#include "core/RunNumber.h"
#include "delivery/Downloads.h"
#include "delivery/WebGLLoadCache.h"
#include "delivery/WebGLUpdateUrl.h"
#include "engine/Engine.h"
#include "engine/Preferences.h"

namespace QelEngine::WebGL {

// ---- version texts ------------------------------------------------------------------------------

namespace {

enum class Meaning { Unknown, NoDigest, Digest };  // of the version texts; only the last one is for good

struct Kind {
    std::string_view prefix, name;
    Meaning meaning = Meaning::Unknown;
};
// The order matters, as the first matching prefix wins: scripts must come before packs. The empty
// prefix at the end matches everything, so `KindOf` always finds an entry.
Kind kinds[] = {{"lzmas/lua_", "scripts"}, {"lzmas/", "packs"}, {"Assets/", "sounds"}, {"", "archives"}};

Kind& KindOf(const std::string& path) {
    return *std::ranges::find_if(kinds, [&](const Kind& kind) { return path.starts_with(kind.prefix); });
}

std::string FolderOf(const Kind& kind) { return base::Format("unproven/{0}/", kind.name); }
std::string MeaningKey(const Kind& kind) { return base::Format("StoredFiles_{0}_HaveDigests", kind.name); }

// `lzmas/ui_12.br` gives 8, the place of the underscore; a path without one gives its whole
// length.
size_t EndOfName(const std::string& path) { return std::min(path.rfind('_'), path.size()); }

// At once: the process may be killed any time.
void Remember(const std::string& key, const std::string& value) {
    engine::Current().preferences->SetString(key, value);
    engine::Current().preferences->Save();
}

// Empty where it can't be the file's digest.
std::string DigestIn(const std::string& path) {
    // Takes what lies between the last underscore and the next dot. Without an underscore the
    // start is clamped to the path's end, which leaves an empty version.
    std::string version = path.substr(std::min(EndOfName(path) + 1, path.size()));
    version.resize(std::min(version.find('.'), version.size()));
    // Packs for profiling carry the version of those that they stand for, the first ones that of the release.
    if (path.starts_with("lzmas/profile/") || version == WebGLUpdateUrl::GetAssetVersion()) return {};
    std::ranges::transform(version, version.begin(), [](unsigned char c) { return char(std::tolower(c)); });
    const bool isDigest =
        version.size() == 32 && version.find_first_not_of("0123456789abcdef") == version.npos;
    return isDigest ? version : std::string();
}

}  // namespace

void StoredFiles::Initialize() {
    const auto& preferences = *engine::Current().preferences;
    for (Kind& kind : kinds) {
        kind.meaning = preferences.HasKey(MeaningKey(kind)) ? Meaning::Digest : Meaning::Unknown;
        if (kind.meaning != Meaning::Digest) continue;
        std::error_code ignored;
        // Only for kinds whose texts are proven to be digests: before that, a file kept apart may
        // be perfectly good. The error code keeps a failed removal from throwing.
        std::filesystem::remove_all(engine::Current().folders.persistent / FolderOf(kind), ignored);
    }
}

// A name that leads upwards stays as it is, to be refused like all of them.
std::string StoredFiles::NameApart(const std::string& path) {
    // `lzmas/ui_12.br` becomes `unproven/packs/lzmas/ui_12.br`.
    return path.find("..") == path.npos ? FolderOf(KindOf(path)) + path : path;
}

bool StoredFiles::IsApart(const std::string& path) {
    return WebGLLoadCache::FindCopy(path).ends_with(NameApart(path));
}

// `version` reads the member `path`, not the emptied parameter; this relies on `path` being
// declared first.
IncomingCopies::IncomingCopies(std::string p) : path(std::move(p)), version(DigestIn(path)) {}

std::function<void(const engine::Bytes&)> IncomingCopies::Inspector() {
    // A new string for each request, shared with the function, so that a late call for an earlier
    // request can't overwrite the current digest. Until the first call there is none to read.
    digest = std::make_shared<std::string>();
    return [digest = digest](const engine::Bytes& bytes) {
        *digest = MD52::GetMD5({bytes.begin(), bytes.end()});
    };
}

bool IncomingCopies::IsWrong() const { return !version.empty() && *digest != version; }

bool IncomingCopies::IsDamaged() const { return IsWrong() && KindOf(path).meaning == Meaning::Digest; }

// A match proves the kind's texts to be digests. The first mismatch asks for another copy; if that
// has the same digest, the server really holds this content, so an unknown kind counts as having
// no digests until the process ends or a later copy matches.
bool IncomingCopies::IsSuspect() {
    Kind& kind = KindOf(path);
    if (version.empty() || (kind.meaning == Meaning::NoDigest && IsWrong())) return false;
    if (!IsWrong()) {
        // The exchange makes the preferences be written only when the meaning changes, not at each
        // match.
        if (std::exchange(kind.meaning, Meaning::Digest) != Meaning::Digest) Remember(MeaningKey(kind), "1");
        return false;
    }
    const std::string last = std::exchange(lastDigest, *digest);
    if (last == *digest && kind.meaning == Meaning::Unknown) kind.meaning = Meaning::NoDigest;
    if (!last.empty()) return false;
    engine::LogWarning(base::Format("[StoredFiles] {0} isn't what its version tells: fetched again", path));
    return true;
}

std::string IncomingCopies::StoredName() const { return IsWrong() ? StoredFiles::NameApart(path) : path; }

// ---- copies that have changed -------------------------------------------------------------------

// Holds the path and the digest of the copy that was written last.
static std::string DigestKey(const std::string& path) {
    // Leaves out the version, so a newer version of the file overwrites the record instead of
    // adding one.
    return "StoredFiles_Digest_" + path.substr(0, EndOfName(path));
}

void StoredFiles::OnPackStored(const std::string& path, const std::string& digest) {
    if (DigestIn(path) != digest) Remember(DigestKey(path), path + " " + digest);
}

bool StoredFiles::HasPackChanged(const std::string& path, const std::string& digest) {
    const std::string version = DigestIn(path);
    if (version == digest) return false;
    const std::string written = engine::Current().preferences->GetString(DigestKey(path));
    // A record of this very path decides alone. Without one, or with that of another version, a
    // mismatch counts as a change only if the kind's texts are known to be digests.
    if (written.starts_with(path + " ")) return written != path + " " + digest;
    return !version.empty() && KindOf(path).meaning == Meaning::Digest;
}

// ---- copies that fail ---------------------------------------------------------------------------

// Holds what was compared last and in which hour: the server may have been as wrong as the copy.
static std::string ComparedKey(const std::string& path) {
    return "StoredFiles_Compared_" + path.substr(0, EndOfName(path));
}
static std::string ComparedNow(const std::string& path) {
    const auto now = engine::Current().time.wallClock().time_since_epoch();
    // Counts by the hours of the clock: 10:59 and 11:01 are different ones.
    return base::Format("{0} {1}", path, std::chrono::floor<std::chrono::hours>(now).count());
}
static std::string LastCompared(const std::string& path) {
    return engine::Current().preferences->GetString(ComparedKey(path));
}

bool StoredFiles::IsCompared(const std::string& path) { return LastCompared(path).starts_with(path + " "); }

void StoredFiles::Suspect(const std::string& path, std::function<void()> wasDamaged) {
    static std::map<std::string, int32_t> runs;  // in which each was asked for last
    const std::string copy = WebGLLoadCache::FindCopy(path);
    const int32_t run = RunNumber::Current();
    if (copy.empty() || LastCompared(path) == ComparedNow(path)) return;
    // Lets one request per path through in each run: a new path is inserted, a known one passes
    // only if its stored run differs, and that is updated at once.
    if (auto [asked, isNew] = runs.try_emplace(path, run); !isNew && std::exchange(asked->second, run) == run)
        return;
    // Captures by value, since it may run long after `Suspect` has returned.
    auto compare = [=](const Downloads::PackCopy& fetched) {
        // A failed or wrong download proves nothing about the copy, so the hour isn't marked as
        // compared.
        if (run != RunNumber::Current() || !fetched.ok || fetched.isWrong) return;
        const auto bytes = fetched.buffer->Content();
        const auto old = base::ReadBytes(copy);
        const bool differs = !old || !std::ranges::equal(*old, bytes);
        // If the write fails, nothing is remembered, and a later run can compare again.
        if (differs && !WebGLLoadCache::Replace(path, bytes)) return;
        if (differs) OnPackStored(path, fetched.digest);
        Remember(ComparedKey(path), ComparedNow(path));
        if (differs) wasDamaged();
    };
    // Starts at the server, as a local file would only be compared with itself, and leaves the
    // storing to `compare`.
    Downloads::GetPack({.url = WebGLUpdateUrl::GetUpdateUrl() + "/" + path,
                        .first = Downloads::PackSource::Server,
                        .isStored = false},
                       compare);
}

}  // namespace QelEngine::WebGL
