/*
 * Gathers the files of one version by their served paths and lists most of them in the
 * configuration. Names end in the MD5 of the content, so changed content gets a new name; the few
 * packs that are asked for first end in the version instead. Archives have to be added before the
 * packs that contain them. Files() packs the configuration itself, so it has to come after the
 * additions it should show.
 */
#include "content/Release.h"

#include "base/Files.h"
#include "core/MD5.h"

namespace content {

namespace {

// Asked for before any table is known, so they go by the version.
constexpr std::string_view configurationPack = "lzmas/initcfg_brotli";
constexpr std::string_view firstArchives = "lzmas/initres_brotli";
constexpr std::string_view firstScripts = "lzmas/lua_login_brotli";

}  // namespace

Release::Release(std::string v) : version(std::move(v)) {
    if (version.empty() || version.find_first_of("_|/") != std::string::npos)
        throw std::invalid_argument("a version is a text without \"_\", \"|\" and \"/\"");
}

void Release::AddArchive(const std::string& name, Bytes file, const std::vector<Asset>& assets) {
    if (archives.contains(name)) throw std::invalid_argument("the archive " + name + " is there twice");
    std::string md5 = MD52::GetMD5({file.begin(), file.end()});
    configuration.archives.push_back({name, md5, int64_t(file.size()), int64_t(assets.size()), {}});
    for (const Asset& asset : assets) configuration.assets.push_back({asset.guid, name, asset.name});
    // One copy is served on its own, the other is kept under its plain name for AddPack. The move
    // comes last, since the entries above still read the file.
    files[name + "_" + md5] = file;
    archives[name] = std::move(file);
}

// The members are copied into the pack in the order given. The pack of first archives is served
// without an entry in the configuration.
void Release::AddPack(const std::string& name, const std::vector<std::string>& members) {
    std::vector<NamedFile> content;
    for (const std::string& member : members) {
        auto archive = archives.find(member);
        if (archive == archives.end()) throw std::invalid_argument("no archive " + member);
        content.push_back({member, archive->second});
    }
    Bytes pack = WritePack(WriteArchives(content));
    if (name == firstArchives)
        files[name + "_" + version] = std::move(pack);
    else
        ListPack(name, std::move(pack), members);
}

void Release::AddScene(const Scene& scene) {
    // Writing the scene adds its strings to the configuration's table, whose ids the pack then
    // uses.
    ListPack("lzmas/" + scene.name, WritePack(WriteScene(scene, configuration.strings), Storage::Raw), {});
}

void Release::ListPack(const std::string& name, Bytes pack, const std::vector<std::string>& members) {
    // The MD5 is of the finished pack, head included, not of its payload.
    const std::string md5 = MD52::GetMD5({pack.begin(), pack.end()});
    configuration.packs.push_back({name, md5, int64_t(pack.size()), members});
    files[name + "_" + md5] = std::move(pack);
}

// Makes no entry in the configuration: the caller has to put the MD5 there. "a/b" with ".ogg" is
// served as "Assets/a/b_", the MD5, then ".ogg".
std::string Release::AddSound(const std::string& path, const std::string& extension, Bytes file) {
    const std::string md5 = MD52::GetMD5({file.begin(), file.end()});
    files["Assets/" + path + "_" + md5 + extension] = std::move(file);
    return md5;
}

void Release::AddScripts(const std::string& name, const std::vector<NamedFile>& scripts) {
    Bytes payload = WriteScripts(scripts), pack = WritePack(payload);
    // The login scripts are listed like other script packs, but with the version where the others
    // have their MD5, so that entry and file name agree.
    std::string md5 = name == firstScripts ? version : MD52::GetMD5({pack.begin(), pack.end()});
    configuration.scriptPacks.push_back(
        {name, md5, int64_t(pack.size()), int64_t(scripts.size()), int64_t(payload.size())});
    files[name + "_" + md5] = std::move(pack);
}

std::map<std::string, Bytes> Release::Files() {
    // Works on a copy, so more can be added and this be called again.
    std::map<std::string, Bytes> all = files;
    all[std::string(configurationPack) + "_" + version] = WritePack(configuration.Write());
    all["version.txt"] = ByteWriter().Text(version + "_").bytes;
    return all;
}

void Release::WriteTo(const std::filesystem::path& folder) {
    for (const auto& [name, bytes] : Files()) base::WriteFile(folder / name, bytes);
}

}  // namespace content
