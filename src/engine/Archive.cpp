/*
 * Opens bundles of named assets from memory or disk, and makes the assets when they are first
 * asked for. Opening reads only the index; Load then makes an object from an entry's bytes and
 * keeps it there for later calls. References inside authored data lead back into Load, of this
 * archive or another open one. The open archives, the depth of nested loads and a count of changes
 * are shared through the engine's Archives, and the count tells Load when an asset's references
 * must be looked up again. Requests made with LoadAsync wait there until Deliver.
 */
#include "engine/Archive.h"

#include <nlohmann/json.hpp>
#include <stdexcept>
#include <utility>

#include "base/ByteReader.h"
#include "base/Files.h"
#include "base/Format.h"
#include "engine/AuthoredData.h"
#include "engine/Engine.h"
#include "engine/Texture.h"

namespace engine {

using nlohmann::json;

static constexpr std::string_view Mark = "ARCH";
static constexpr int32_t Version = 1;
static constexpr int MaxNesting = 256;    // of objects and lists in authored data
static constexpr int MaxReferences = 32;  // one asset's load leading to the next

// ---- opening and ending -------------------------------------------------------------------------

static Ref<Archive> Admit(std::unique_ptr<Archive> archive) {
    archive->keep = true;
    Archive* admitted = archive.release();
    Adopt(admitted);
    return admitted;
}

// The index is read before the archive is admitted, so a broken one is just freed with its pointer
// and never appears among the open ones. Several of the same name may be open at once. Raising the
// count makes assets loaded earlier look for their references again, which may lie in the new
// archive.
Ref<Archive> Archive::Open(std::vector<uint8_t> content, const std::string& origin) {
    auto archive = std::make_unique<Archive>();
    archive->bytes = std::move(content);
    try {
        archive->ReadIndex();
    } catch (const std::exception& e) {
        LogError(base::Format("[Archive] can't open {0}: {1}", origin, e.what()));
        return nullptr;
    }
    Ref<Archive> opened = Admit(std::move(archive));
    Current().archives->open.emplace(opened->Name(), opened);
    ++Current().archives->changes;
    return opened;
}

Ref<Archive> Archive::Open(std::span<const uint8_t> bytes) {
    return Open(std::vector(bytes.begin(), bytes.end()), "an archive in memory");
}

Ref<Archive> Archive::Open(const std::filesystem::path& file) {
    if (auto content = base::ReadBytes(file)) return Open(std::move(*content), file.string());
    LogError(base::Format("[Archive] can't read {0}", file.string()));
    return nullptr;
}

void Archive::ReadIndex() {
    base::ByteReader reader(bytes);
    if (reader.Text(Mark.size()) != Mark) throw std::runtime_error("it is no archive");
    if (int32_t version = reader.I32(); version != Version)
        throw std::runtime_error("its version is " + std::to_string(version));
    int32_t indexSize = reader.I32();
    // The mark, version and index size take 4 bytes each, so the index starts at 12. With 100
    // bytes in all and an index of 30, the data starts at 42 and has 58. The sums are made in 64
    // bits, so a huge size in a damaged file can't overflow them.
    size_t start = reader.Position();
    base::ByteReader index = reader.Part(int64_t(start), indexSize);
    base::ByteReader data =
        reader.Part(int64_t(start) + indexSize, int64_t(bytes.size() - start) - indexSize);
    SetName(std::string(index.Text16()));
    while (index.Left() > 0) {
        std::string asset(index.Text16());
        auto kind = ArchiveEntry(index.U8());
        int32_t offset = index.I32(), size = index.I32();
        base::ByteReader content = data.Part(offset, size);
        // Offsets count from the start of the data, not of the file. Each entry is checked before
        // it is stored, so a damaged index ends the opening instead of a later load.
        if (!index.Ok() || !content.Ok() || kind > ArchiveEntry::Picture)
            throw std::runtime_error("its index is broken");
        if (!entries.try_emplace(asset, Entry{kind, content.Take(size), nullptr}).second)
            throw std::runtime_error("it holds " + asset + " twice");
    }
    if (!index.Ok() || !data.Ok()) throw std::runtime_error("its index is broken");
}

// Takes over the content of a newly opened copy, while assets loaded before stay the same objects,
// matched by name.
void Archive::Renew(Archive& copy) {
    for (auto& [name, entry] : copy.entries)
        if (auto old = entries.find(name); old != entries.end()) {
            entry.loaded = old->second.loaded;
            entry.refers = old->second.refers;
        }
    // Bytes and entries change hands together, so that each index stays with the bytes it was read
    // from. The copy then leaves with the old ones, and without destroying loaded objects, since
    // this archive may still hold them.
    bytes.swap(copy.bytes);
    entries.swap(copy.entries);
    copy.Unload(false);
}

// The index stays until the frame's end: a load that leads here still reads it.
void Archive::Unload(bool withLoadedObjects) {
    // Others may share the name, so only the entry that is this very archive goes. Erasing ends
    // the validity of the iterator, hence the break.
    auto [first, last] = Current().archives->open.equal_range(Name());
    for (auto at = first; at != last; ++at)
        if (at->second.Get() == this) {
            Current().archives->open.erase(at);
            break;
        }
    // The objects are taken out of the entries first, so a load still under way finds none here,
    // and they can be destroyed after the archive.
    std::vector<Ref<Object>> loaded;
    for (auto& [name, entry] : entries) loaded.push_back(std::exchange(entry.loaded, nullptr));
    DestroyImmediate(this);
    if (withLoadedObjects)
        for (const auto& object : loaded) DestroyImmediate(object);
}

// ---- assets -------------------------------------------------------------------------------------

static json ParseAuthored(std::span<const uint8_t> content) {
    // Throwing from the callback stops the parser as soon as the depth passes the limit, rather
    // than after the whole document is built. Load catches it.
    return json::parse(content.begin(), content.end(), [](int depth, json::parse_event_t, const json&) {
        if (depth > MaxNesting) throw std::runtime_error("it is nested too deeply");
        return true;
    });
}

Ref<Object> Archive::Resolve(const std::string& archive, const std::string& asset) {
    if (archive.empty()) return ResolvePackaged(archive, asset);
    // Its own name means this archive, even if a later one of the same name is open or this one
    // has already left the list.
    Ref<Archive> from = archive == Name() ? Ref<Archive>(this) : Current().archives->Find(archive);
    return from ? from->Load(asset, Object::Info) : nullptr;
}

Ref<Object> Archive::Read(const std::string& asset, Entry& entry) {
    if (entry.kind == ArchiveEntry::Text) {
        auto text = CreateAsset<TextAsset>(asset);
        text->text.assign(entry.content.begin(), entry.content.end());
        return text;
    }
    if (entry.kind == ArchiveEntry::Picture) {
        auto texture = CreateAsset<Texture>(asset);
        if (texture->LoadImage(entry.content)) return texture;
        // The texture already exists as an asset, so it has to be destroyed before the failure is
        // reported.
        DestroyImmediate(texture);
        throw std::runtime_error("the picture can't be decoded");
    }
    json data = ParseAuthored(entry.content);
    auto resolve = [&](const std::string& archive, const std::string& other) {
        // Noted on the first reference, found or not, so that Load knows which entries are worth
        // parsing again.
        entry.refers = true;
        return Resolve(archive, other);
    };
    // Authored data without a type is a tree of objects, not a single asset.
    if (!data.contains("type")) return ReadTree(data, resolve, true);
    Ref<Asset> read = ReadAsset(data, resolve);
    if (read && read->Name().empty()) read->SetName(asset);
    return read;
}

// Failures end here: they are logged, and the caller gets null or, if only the references failed,
// the object loaded before. Either way the entry's count stays old or its object missing, so the
// next call tries again.
Ref<Object> Archive::Load(const std::string& asset, const base::TypeInfo& type) {
    auto found = entries.find(asset);
    if (found == entries.end()) return nullptr;
    Entry& entry = found->second;
    Archives& archives = *Current().archives;
    ++archives.loading;
    // Taken before reading, since reading may itself open an archive; the entry then counts as
    // outdated and is restored next time.
    const uint32_t changes = archives.changes;
    try {
        // An entry gets its object only after its references are read, so two assets that name
        // each other would go on forever. The 33rd nested load throws and catches this itself, and
        // the load around it gets null for that reference.
        if (archives.loading > MaxReferences)
            throw std::runtime_error("references lead in a circle or too far");
        if (!entry.loaded) {
            Ref<Object> read = Read(asset, entry);
            if (life == Life::Alive)
                entry.loaded = read;
            else
                DestroyImmediate(read);  // loading it ended the archive
        } else if (entry.refers && entry.changes != changes) {
            // What it refers to may have been unloaded by itself since, or can be had again.
            RestoreReferences(*entry.loaded, ParseAuthored(entry.content),
                              std::bind_front(&Archive::Resolve, this));
        }
        entry.changes = changes;
    } catch (const std::exception& e) {
        LogError(base::Format("[Archive] can't load {0} from {1}: {2}", asset, Name(), e.what()));
        if (archives.onDamaged) archives.onDamaged(*this);
    }
    --archives.loading;
    // An object of another type gives null but stays loaded for those who ask for the right one.
    return entry.loaded && entry.loaded->Type().Is(type) ? entry.loaded : nullptr;
}

std::shared_ptr<ArchiveRequest> Archive::LoadAsync(const std::string& asset, const base::TypeInfo& type) {
    auto request = std::make_shared<ArchiveRequest>();
    // Only the address of the type is kept, so it must last until delivery.
    Current().archives->waiting.push_back({this, asset, &type, request});
    return request;
}

std::vector<std::string> Archive::AssetNames() const {
    std::vector<std::string> names;
    for (const auto& [name, entry] : entries) names.push_back(name);
    return names;
}

// ---- all of them --------------------------------------------------------------------------------

Ref<Archive> Archives::Find(const std::string& name) const {
    auto [first, last] = open.equal_range(name);
    // Equal names keep the order of their opening, so the last one is the newest.
    return first == last ? nullptr : std::prev(last)->second;
}

std::optional<Archives::Place> Archives::PlaceOf(const Object& loaded) const {
    for (const auto& [name, archive] : open)
        for (const auto& [asset, entry] : archive->entries)
            if (entry.loaded.Get() == &loaded) return Place{name, asset};
    return std::nullopt;
}

void Archives::Restore(const Place& place, const Object& loaded) const {
    const auto archive = Find(place.archive);
    if (!archive) return;
    const auto found = archive->entries.find(place.asset);
    // Load is called for its restoring of references alone. If the place now holds another object,
    // nothing happens.
    if (found != archive->entries.end() && found->second.loaded.Get() == &loaded)
        archive->Load(place.asset, Object::Info);
}

void Archives::UnloadAll(bool withLoadedObjects) {
    // Goes through a copy, because each Unload erases from the list.
    for (const auto& [name, archive] : std::multimap(open))
        if (archive) archive->Unload(withLoadedObjects);
}

void Archives::Deliver() {
    // The list is taken away first, so requests made while these complete wait for the next
    // delivery. If the archive is gone, the request still completes, without an asset being set
    // here.
    for (Waiting& next : std::exchange(waiting, {})) {
        if (next.archive) next.request->asset = next.archive->Load(next.asset, *next.type);
        next.request->Complete();
    }
}

}  // namespace engine
