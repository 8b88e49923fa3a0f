// Archives of assets: an index over authored data, texts and pictures, opened from memory or a file.
#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Asset.h"
#include "engine/AsyncOperation.h"

namespace engine {

// How an archive holds an asset.
enum class ArchiveEntry : int32_t {
    Authored,  // the JSON form of an object tree or a data asset
    Text,
    Picture  // PNG or JPEG
};

class ArchiveRequest final : public AsyncOperation {
    TYPED(ArchiveRequest, AsyncOperation, "Engine.ArchiveRequest")

    Ref<Object> asset;  // null until it is done, and after a failure
};

class Archive final : public Asset {
    TYPED(Archive, Asset, "Engine.Archive")

    // Null, with an error in the log, for what is no archive. The bytes are copied.
    static Ref<Archive> Open(std::span<const uint8_t> bytes);
    static Ref<Archive> Open(const std::filesystem::path& file);

    // The same object as long as it lives, with or without holders. Null for a name that isn't there and for
    // an asset of another type.
    Ref<Object> Load(const std::string& asset, const base::TypeInfo& type);
    template <class T>
    Ref<T> Load(const std::string& asset) {
        return Cast<T>(Load(asset, T::Info));
    }
    // Done in a later frame; without an asset when the archive has gone by then.
    std::shared_ptr<ArchiveRequest> LoadAsync(const std::string& asset, const base::TypeInfo& type);

    std::vector<std::string> AssetNames() const;

    // Takes over the content of another copy, which ends. What was loaded stays.
    void Renew(Archive& copy);

    // Ends the archive at once. What was loaded goes with it or lives on by itself.
    void Unload(bool withLoadedObjects);

private:
    friend class Archives;
    struct Entry {
        ArchiveEntry kind;
        std::span<const uint8_t> content;
        Ref<Object> loaded;
        bool refers = false;   // to other assets
        uint32_t changes = 0;  // of the archives, as it was read or looked through
    };

    static Ref<Archive> Open(std::vector<uint8_t> content, const std::string& origin);
    void ReadIndex();
    Ref<Object> Read(const std::string& asset, Entry& entry);
    Ref<Object> Resolve(const std::string& archive, const std::string& asset);

    std::vector<uint8_t> bytes;
    std::map<std::string, Entry> entries;
};

// The archives that are open, and what is loaded from them in the background.
class Archives {
public:
    // The one opened last, of several with the same name.
    Ref<Archive> Find(const std::string& name) const;
    struct Place {
        std::string archive, asset;
    };
    std::optional<Place> PlaceOf(const Object& loaded) const;  // looks through all of them
    // Sets again what an asset refers to that has been unloaded since, unless its archive has gone.
    void Restore(const Place& place, const Object& loaded) const;
    void UnloadAll(bool withLoadedObjects);
    // An asset is there but couldn't be read. Called inside the load.
    std::function<void(const Archive&)> onDamaged;
    void Deliver();        // once a frame: the background loads asked for before
    uint32_t changes = 0;  // of what references lead to: archives opened, assets and templates unloaded

private:
    friend class Archive;
    struct Waiting {
        Ref<Archive> archive;
        std::string asset;
        const base::TypeInfo* type;
        std::shared_ptr<ArchiveRequest> request;
    };

    std::multimap<std::string, Ref<Archive>> open;
    std::vector<Waiting> waiting;
    int loading = 0;  // loads inside one another
};

}  // namespace engine
