/*
 * Fills a Release from a source folder: materials first, then scenes, script packs, packs of
 * archives, and last the archives that travel alone. The materials yield a map from name to
 * number, in which scenes and authored assets look up the materials they name, so it has to be
 * built before both. The scenes yield a Lua table that goes into the scripts of xinshou, so they
 * are read before the scripts. GUIDs get their numbers from the string table in the release's
 * configuration, which all archives share. Bad input ends the run with an exception.
 */
#include "content/SourceFolder.h"

#include <algorithm>
#include <cctype>
#include <nlohmann/json.hpp>
#include <optional>
#include <set>

#include "base/Files.h"
#include "base/Format.h"
#include "content/ArchiveWriter.h"
#include "content/Notes.h"
#include "content/SceneSource.h"

namespace content {

namespace fs = std::filesystem;

using nlohmann::json;

namespace {

std::string Read(const fs::path& file) {
    std::optional<std::string> content = base::ReadFile(file);
    if (!content) throw std::runtime_error("can't read " + file.string());
    return *content;
}

// Sorted, so that equal folders give equal releases. None when there is no such folder.
std::set<fs::path> FilesIn(const fs::path& folder) {
    std::set<fs::path> files;
    // A directory iterator throws for a missing folder, so this check is what makes folders
    // optional.
    if (fs::exists(folder))
        for (const auto& entry : fs::recursive_directory_iterator(folder))
            if (entry.is_regular_file()) files.insert(entry.path());
    return files;
}

// Folder and case are both lost: a/Main.lua and b/main.lua both become "main", which AddScripts
// refuses within one pack.
std::string ScriptName(const fs::path& file) {
    std::string name = file.stem().string();
    // The parameter is an unsigned char because tolower is undefined for negative values, which a
    // plain char may hold for bytes beyond ASCII.
    std::ranges::transform(name, name.begin(), [](unsigned char c) { return std::tolower(c); });
    return name;
}

// With those given already.
void AddScripts(Release& release, const std::string& pack, const fs::path& folder,
                std::vector<NamedFile> scripts) {
    std::set<std::string> names;
    // Scripts handed in count as taken, so a cfg_scenes.lua in the folder of xinshou is refused as
    // soon as there are scenes.
    for (const NamedFile& script : scripts) names.insert(script.name);
    for (const fs::path& file : FilesIn(folder)) {
        if (file.extension() != ".lua") continue;
        const std::string text = Read(file), name = ScriptName(file);
        if (!names.insert(name).second)
            throw std::runtime_error(file.string() + ": its pack has another script of this name");
        scripts.push_back({name, {text.begin(), text.end()}});
    }
    release.AddScripts("lzmas/lua_" + pack + "_brotli", scripts);
}

json ReadJson(const fs::path& file) {
    // With false as the last argument the parser returns a discarded value instead of throwing, so
    // that the error can name the file.
    json content = json::parse(Read(file), nullptr, false);
    if (content.is_discarded()) throw std::runtime_error(file.string() + " is no valid JSON");
    return content;
}

MaterialTexture ReadTexture(const std::string& property, const json& data) {
    // A plain string is the texture's GUID without a small one. The object form needs both
    // members, as at() throws for a missing one.
    if (data.is_string()) return {property, data, ""};
    return {property, data.at("texture"), data.at("small")};
}

// What materials of the shader get back when they change hands: numbers, and vectors of four.
void AddShader(Materials& materials, const json& data) {
    if (data.is_string()) return materials.AddShader(data, {});
    std::vector<MaterialProperty> defaults;
    // An array becomes a Vector default and anything else a Float: {"_Color": [1, 1, 1, 1],
    // "_Cutoff": 0.5} gives one of each.
    for (const auto& [property, value] : data.at("defaults").items())
        if (value.is_array())
            defaults.push_back({property, MaterialProperty::Type::Vector, value});
        else
            defaults.push_back({property, MaterialProperty::Type::Float, {value}});
    materials.AddShader(data.at("name"), defaults);
}

MaterialIds AddMaterials(Materials& materials, const fs::path& file) {
    MaterialIds ids;
    // Without the file the map stays empty, and any material named later is an error.
    if (!fs::exists(file)) return ids;
    const json list = ReadJson(file);
    try {
        // Shaders go in before the materials, which refer to them by name.
        for (const auto& shader : list.at("shaders")) AddShader(materials, shader);
        // The json type keeps the members of an object sorted by key, so materials are added by
        // name and not in the order of the file.
        for (const auto& [name, data] : list.at("materials").items()) {
            Material material{.shader = data.at("shader"), .keywords = {}, .properties = {}, .textures = {}};
            for (const auto& [property, guid] : data.at("textures").items())
                material.textures.push_back(ReadTexture(property, guid));
            ids[name] = materials.Add(material, name);
        }
    } catch (const std::exception& e) {
        throw std::runtime_error(file.string() + ": " + e.what());
    }
    return ids;
}

// Numbers that only the tables know.
void FillIds(json& data, StringTable& strings, const MaterialIds& materials) {
    // Only an object with exactly one member can stand for a number. {"guid": "ui/door.png"} is
    // replaced as a whole by the number of that string, while {"guid": "ui/door.png", "x": 1}
    // stays an object and is searched member by member.
    const std::string kind = data.is_object() && data.size() == 1 ? data.begin().key() : "";
    // Id numbers a string that it hasn't met yet, so a GUID can be used before its asset is read.
    // A material has no such leeway: at() throws out_of_range, which AddAsset turns into a message
    // with the file's path.
    if (kind == "guid" && data[kind].is_string())
        data = strings.Id(data[kind].get<std::string>());
    else if (kind == "materialName" && data[kind].is_string())
        data = materials.at(data[kind]);
    else if (data.is_structured())
        for (json& member : data) FillIds(member, strings, materials);
}

// Makes the files of sounds that are given as notes.
void PlayNotes(json& data, Release& release) {
    if (!data.is_object() || !data.contains("audioList")) return;
    for (json& sound : data["audioList"]) {
        if (!sound.contains("notes")) continue;
        // A copy, since the member is erased below.
        const std::vector<float> notes = sound["notes"];
        const float noteLength = sound.at("noteLength");
        Bytes file = WriteNotes(notes, noteLength);
        // The size has to be taken before the bytes are moved into the release.
        sound["size"] = file.size();
        // Four notes of 0.5 seconds each give a length of 2.
        sound["length"] = float(notes.size()) * noteLength;
        sound["ext"] = ".wav";
        sound["md5"] = release.AddSound(sound.at("path"), ".wav", std::move(file));
        sound.erase("notes");
        sound.erase("noteLength");
    }
}

std::string AddAsset(ArchiveWriter& archive, const fs::path& file, Release& release,
                     const MaterialIds& materials) {
    const std::string type = file.extension().string();
    // door.json gives the asset "door", whereas door.png keeps its full name. Extensions are
    // compared exactly, so door.PNG goes in as a text.
    const std::string name = type == ".json" ? file.stem().string() : file.filename().string();
    if (type == ".json") {
        json data = ReadJson(file);
        try {
            FillIds(data, release.configuration.strings, materials);
        } catch (const std::out_of_range&) {
            throw std::runtime_error(file.string() + " names an unknown material");
        }
        // Has to come before the dump, so that the archive gets the finished size, length and md5
        // in place of the notes.
        PlayNotes(data, release);
        archive.AddAuthored(name, data.dump());
    } else if (type == ".png" || type == ".jpg") {
        archive.AddPicture(name, Read(file));
    } else {
        archive.AddText(name, Read(file));
    }
    return name;
}

// Every folder with files in it is an archive. Gives their names.
std::vector<std::string> AddArchives(Release& release, const fs::path& folder, const MaterialIds& materials) {
    std::map<std::string, std::vector<fs::path>> archives;
    // The key is the file's folder relative to the given one: in packs/misc, the file
    // ui/icons/a.png belongs to the archive "ui/icons" and b/c.txt to "b". An archive takes only
    // the files directly in its folder; a subfolder makes another one.
    for (const fs::path& file : FilesIn(folder))
        archives[file.parent_path().lexically_relative(folder).generic_string()].push_back(file);
    std::vector<std::string> names;
    for (const auto& [name, files] : archives) {
        ArchiveWriter archive(name);
        std::vector<Release::Asset> assets;
        for (const fs::path& file : files) {
            const std::string asset = AddAsset(archive, file, release, materials);
            // The second string is the GUID by which other data refers to the asset, such as
            // "ui/icons/a.png".
            assets.push_back({asset, name + "/" + asset});
        }
        release.AddArchive(name, archive.Write(), assets);
        names.push_back(name);
    }
    return names;
}

void AddMeshes(Release& release, const std::vector<SceneSource::Mesh>& meshes) {
    // Groups the meshes of one scene, so that each archive is written once with all its members.
    // The pointers lead into the caller's vector, which stays unchanged meanwhile.
    std::map<std::string, std::vector<const SceneSource::Mesh*>> archives;
    for (const SceneSource::Mesh& mesh : meshes) archives[mesh.archive].push_back(&mesh);
    for (const auto& [name, members] : archives) {
        ArchiveWriter archive(name);
        std::vector<Release::Asset> assets;
        for (const SceneSource::Mesh* mesh : members) {
            archive.AddAuthored(mesh->asset, mesh->json);
            assets.push_back({mesh->asset, name + "/" + mesh->asset});
        }
        release.AddArchive(name, archive.Write(), assets);
    }
}

// Gives the script that tells the others what there is; none without scenes.
std::vector<NamedFile> AddScenes(Release& release, const fs::path& folder, const MaterialIds& materials) {
    const std::set<fs::path> files = FilesIn(folder);
    // An empty result leaves xinshou without a cfg_scenes script.
    if (files.empty()) return {};
    std::string table = "cfg_scenes = {\n";
    for (const fs::path& file : files) {
        const std::string name = file.stem().string();
        try {
            SceneSource source(name, ReadJson(file), materials);
            AddMeshes(release, source.meshes);
            release.AddScene(source.scene);
            const SceneGrid& grid = source.grid;
            // Doubled braces come out as single ones, so each line is a Lua table with the scene's
            // number as its key.
            table += base::Format(
                "    [{0}] = {{ name = \"{1}\", width = {2}, height = {3}, walkable = {4}, cellSize = {5} "
                "},\n",
                grid.sceneId, name, grid.width, grid.height, grid.WalkableCells(), source.cellSize);
            // The grid is moved out last, because the reference used for the table line refers to
            // the same object.
            release.configuration.grids.push_back(std::move(source.grid));
        } catch (const std::exception& e) {
            throw std::runtime_error(file.string() + ": " + e.what());
        }
    }
    table += "}\n";
    return {{"cfg_scenes", {table.begin(), table.end()}}};
}

}  // namespace

void AddFolder(Release& release, const fs::path& source) {
    if (!fs::is_directory(source)) throw std::runtime_error("there is no folder " + source.string());
    const MaterialIds materials = AddMaterials(release.configuration.materials, source / "materials.json");
    const std::vector<NamedFile> sceneTable = AddScenes(release, source / "scenes", materials);
    for (const std::string pack : {"login", "xinshou", "misc", "gamecfg", "game"})
        AddScripts(release, pack, source / "scripts" / pack,
                   pack == "xinshou" ? sceneTable : std::vector<NamedFile>());
    // Listing a missing folder would throw. The set puts the packs in order of their paths, as a
    // directory iterator promises none.
    if (fs::exists(source / "packs"))
        for (const auto& pack : std::set<fs::path>(fs::directory_iterator(source / "packs"), {}))
            release.AddPack("lzmas/" + pack.filename().string() + "_brotli",
                            AddArchives(release, pack, materials));
    // The names go unused here, since no pack lists these archives.
    AddArchives(release, source / "archives", materials);
}

}  // namespace content
