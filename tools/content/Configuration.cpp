/*
 * Lays out the client's tables as the sections of one payload. Each function turns one list into
 * bytes, and most swap texts for ids of the shared string table while they do so.
 * Configuration::Write runs them in the order of the sections and writes the string table last,
 * though it stands first in the payload. Numbers that don't fit their place throw from the
 * ByteWriter, which ends the whole write.
 */
#include "content/Configuration.h"

#include <algorithm>

#include "content/Packs.h"

namespace content {

namespace {

Bytes WriteArchiveTable(const std::vector<Archive>& archives, StringTable& strings) {
    ByteWriter table;
    table.I32(int64_t(archives.size()));
    for (const Archive& archive : archives) {
        table.I32(strings.Id(archive.name)).I32(strings.Id(archive.md5)).I32(archive.size);
        table.I32(archive.assetCount).I32(int64_t(archive.dependencies.size()));
        // Dependencies stand here as texts, not as ids like the archive's own name.
        for (const std::string& name : archive.dependencies) table.Text16(name);
    }
    return table.bytes;
}

Bytes WriteScriptPackTable(const std::vector<ScriptPack>& packs, StringTable& strings) {
    ByteWriter table;
    table.I32(int64_t(packs.size()));
    for (const ScriptPack& pack : packs)
        table.I32(strings.Id(pack.name))
            .I32(strings.Id(pack.md5))
            .I32(pack.size)
            .I32(pack.scriptCount)
            .I32(pack.decompressedSize);
    return table.bytes;
}

// Needs no string table, since its names and sums are written in place.
Bytes WritePackTable(const std::vector<ResourcePack>& packs) {
    ByteWriter table;
    table.I32(int64_t(packs.size()));
    for (const ResourcePack& pack : packs) {
        table.Text16(pack.name).Text16(pack.md5).I32(pack.size).I32(int64_t(pack.archives.size()));
        for (const std::string& name : pack.archives) table.Text16(name);
    }
    return table.bytes;
}

Bytes WriteAssetTable(const std::vector<AssetPlace>& assets, StringTable& strings) {
    ByteWriter table;
    table.I32(int64_t(assets.size()));
    for (const AssetPlace& place : assets)
        table.I32(strings.Id(place.guid)).I32(strings.Id(place.archive)).I32(strings.Id(place.asset));
    return table.bytes;
}

void WriteRecord(ByteWriter& table, const AheadArchive& entry, StringTable& strings) {
    table.I32(strings.Id(entry.archive)).I32(entry.level);
}
void WriteRecord(ByteWriter& table, const AheadAsset& entry, StringTable& strings) {
    // The level takes two bytes here but four in the record of an archive, so a level above 32767
    // throws only for assets.
    table.I32(strings.Id(entry.archive)).I32(strings.Id(entry.asset));
    table.I16(entry.level).I16(int64_t(entry.kind)).I16(entry.profession).I16(entry.sex);
}

// Clients walk these lists by rising level.
template <class T>
Bytes WriteAhead(const Ahead<T>& lists, StringTable& strings) {
    ByteWriter table;
    // Both counts come before the first record, so a reader can tell where the second list starts:
    // 3 and 1 mean three records, then one.
    table.I32(int64_t(lists.all.size())).I32(int64_t(lists.lowMemory.size()));
    // Works on copies, so sorting leaves the caller's lists in their own order.
    for (std::vector<T> list : {lists.all, lists.lowMemory}) {
        // Stable, so entries of one level keep their given order: levels 5, 1, 5 become 1, 5, 5
        // with the first 5 still ahead of the other.
        std::ranges::stable_sort(list, {}, &T::level);
        for (const T& entry : list) WriteRecord(table, entry, strings);
    }
    return table.bytes;
}

Bytes WriteScriptNames(const Configuration::Names& names, const Configuration::Names& profiling) {
    constexpr std::string_view separator = "----openprofile----";
    ByteWriter table;
    for (const auto& [ours, theirs] : names) table.Text16(ours).Text16(theirs);
    // No count is written, so this pair alone parts the two lists. It has two texts like the other
    // entries, which lets a reader go on in pairs.
    table.Text16(separator).Text16(separator);
    for (const auto& [ours, theirs] : profiling) table.Text16(ours).Text16(theirs);
    return table.bytes;
}

Bytes WriteAliasAtlases(const std::vector<AliasAtlas>& atlases, StringTable& strings) {
    ByteWriter table;
    for (const AliasAtlas& atlas : atlases) {
        table.I32(strings.Id(atlas.name)).I32(strings.Id(atlas.archive)).I32(int64_t(atlas.sprites.size()));
        for (const AliasAtlas::Sprite& sprite : atlas.sprites)
            table.I32(strings.Id(sprite.archive + "/" + sprite.name)).I32(strings.Id(sprite.copy));
    }
    return table.bytes;
}

// Equal neighbours as one run.
Bytes WriteRuns(const Bytes& cells) {
    // The runs get a buffer of their own because their count, which goes first, is known only at
    // the end. Cells 1, 1, 0 give the count 2, then length 2 with cell 1 and length 1 with cell 0.
    // No cells give just the count 0.
    ByteWriter runs;
    int64_t count = 0;
    for (auto at = cells.begin(); at != cells.end(); ++count) {
        auto end = std::find_if(at, cells.end(), [&](uint8_t cell) { return cell != *at; });
        runs.I32(end - at).U8(*at);
        at = end;
    }
    return ByteWriter().I32(count).Put(runs.bytes).bytes;
}

}  // namespace

Bytes WriteGrids(const std::vector<SceneGrid>& grids) {
    // The bytes of one scene's record below: 4 + 4 + 2 + 2 + 4 + 2. It must change along with the
    // fields.
    constexpr int recordSize = 18;
    ByteWriter scenes, masks;
    scenes.I16(int64_t(grids.size())).U16(recordSize);
    masks.I32(int64_t(grids.size()));
    for (size_t i = 0; i < grids.size(); ++i) {
        const SceneGrid& grid = grids[i];
        // The width is widened first, so the product is taken in 64 bits and can't overflow.
        if (int64_t(grid.cells.size()) != int64_t(grid.width) * grid.height)
            throw std::invalid_argument("a scene's grid doesn't have its width and height");
        scenes.I32(grid.sceneId)
            .I32(0)
            .I16(grid.width)
            .I16(grid.height)
            .I32(grid.WalkableCells())
            .I16(int64_t(i));
        // Put in the same order as the records, so the index that ends a scene's record is the
        // place of its mask.
        masks.Put(WriteRuns(grid.cells));
    }
    return WriteSections({scenes.bytes, masks.bytes});
}

Bytes Configuration::Write() {
    std::vector<Bytes> sections = {
        {},  // the names, once all are known
        WriteArchiveTable(archives, strings),
        WriteScriptPackTable(scriptPacks, strings),
        WritePackTable(packs),
        WriteAssetTable(assets, strings),
        WriteAhead(aheadArchives[0], strings),
        WriteAhead(aheadArchives[1], strings),
        WriteScriptNames(scriptNames, profilingScriptNames),
        WriteAliasAtlases(aliasAtlases, strings),
        WriteAhead(aheadAssets[0], strings),
        WriteAhead(aheadAssets[1], strings),
        WritePackTable(uiLodPacks),
        materials.Write(),
        WriteGrids(grids),
    };
    // Any Id call above may still add a text, so the table is written after them all. The empty
    // first section only held its place, which keeps the others at their positions.
    sections[0] = strings.Write();
    return WriteSections(sections);
}

}  // namespace content
