/*
 * Reads a scene from JSON into the scene's data, the grid of its map and the assets for its
 * meshes. Sources name things by text, and the reader turns these names into numbers: meshes into
 * ids by their place in the source, materials by the given map, links in the order they are met.
 * Meshes and things have to be read before the renderers and the map, which refer to them. Unknown
 * members and names end the reading with an exception.
 */
#include "content/SceneSource.h"

#include <nlohmann/json.hpp>
#include <set>
#include <stdexcept>

#include "base/Format.h"

namespace content {

using nlohmann::json;

// The members that sources can set, under the names they have here.
#define MEMBERS(Type, ...) NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(Type, __VA_ARGS__)
// Defines the conversions from and to JSON; a member missing in the source keeps the struct's
// default. A new member has to be listed here as well, or Read refuses it as unknown. The node
// isn't listed for the types that have one, because its members stand beside theirs in the source.
MEMBERS(SceneNode, tag, layer, position, scale, rotation, link, parent)
MEMBERS(Scene::Renderer, distance, meshSize, mesh, material, lightmap, lightmapScaleOffset, reflectionProbes,
        lightProbes, renderingLayers, collider)
MEMBERS(Scene::Effect, distance, archive, asset)
MEMBERS(Scene::Camera, enabled, orthographic, orthographicSize, clearFlags, color, cullingMask, fieldOfView,
        near, far, depth, minimap, minimapWidth, minimapHeight, minimapAngle)
MEMBERS(Scene::Light, type, color, intensity, cullingMask, renderingLayers)
MEMBERS(Scene::ReflectionProbe, cubemap, importance, intensity, blendDistance, size, center)
MEMBERS(Scene::Lightmap, texture, small)
MEMBERS(Scene::Environment, shadowColor, light, ground, equator, sky, ambientMode, intensity, fog, fogColor,
        fogMode, fogDensity, fogStart, fogEnd)
MEMBERS(Scene::HeightFog, enabled, color, density, rate, heightStart, heightEnd, heightRate, depthStart,
        depthEnd, depthRate)
#undef MEMBERS

namespace {

// Nobody would find out why a misspelt member does nothing.
void CheckMembers(const json& data, const std::set<std::string>& known) {
    for (const auto& [name, value] : data.items())
        if (!known.contains(name)) throw std::invalid_argument("unknown member \"" + name + "\"");
}

// The result refers into the map, so the map has to outlive it.
template <class Map>
const typename Map::mapped_type& Named(const Map& map, const std::string& name) {
    const auto found = map.find(name);
    if (found == map.end()) throw std::invalid_argument("there is no \"" + name + "\"");
    return found->second;
}

// Reads one object and refuses members that its type doesn't have. The known names come from
// turning the value back into JSON, which writes all listed members, even those that the source
// left out. For a lightmap given with "texture" alone they are still "texture" and "small".
template <class T>
T Read(const json& data) {
    T value = data.get<T>();
    json members = value;
    // Renderers, effects and the like hold a node: it is read from the same object, and its names
    // are added to the known ones.
    if constexpr (requires { value.node; }) {
        value.node = data.get<SceneNode>();
        members.update(json(value.node));
    }
    std::set<std::string> known;
    for (const auto& [name, member] : members.items()) known.insert(name);
    CheckMembers(data, known);
    return value;
}

// Reads what hangs together by names: meshes, materials, links and the kinds of things.
class SceneReader {
public:
    SceneReader(SceneSource& s, const MaterialIds& m) : out(s), materials(m) {}

    // The id, meshes, map and sky are required, and at() throws without them; the rest may be
    // missing.
    void Read(const json& source) {
        static const std::set<std::string> known{
            "id",      "map",       "meshes",      "things",    "renderers",
            "effects", "cameras",   "lights",      "empties",   "reflectionProbes",
            "sky",     "lightmaps", "environment", "heightFog", "shadowLightAngles"};
        CheckMembers(source, known);
        Scene& scene = out.scene;
        AddMeshes(source.at("meshes"));
        things = source.value("things", json::object());
        for (const json& item : source.value("renderers", json::array())) AddRenderer(item);
        out.grid.sceneId = source.at("id");
        // Adds renderers, too, behind those listed in the source.
        AddMap(source.at("map"));
        ReadList(source, "effects", scene.effects);
        ReadList(source, "cameras", scene.cameras);
        ReadList(source, "lights", scene.lights);
        ReadList(source, "reflectionProbes", scene.reflectionProbes);
        ReadList(source, "empties", scene.empties);
        // Comes after all the lists that can bring new names, since a link met later would be
        // missing. The map is sorted, so the links go out by name, not by number.
        for (const auto& [name, id] : links) scene.links.push_back({name, id});

        ReadList(source, "lightmaps", scene.lightmaps);
        ReadSky(source.at("sky"));
        scene.environment = content::Read<Scene::Environment>(source.value("environment", json::object()));
        scene.heightFog = content::Read<Scene::HeightFog>(source.value("heightFog", json::object()));
        scene.shadowLightAngles = source.value("shadowLightAngles", Float3{});
    }

private:
    struct MeshPlace {
        int size, id;
    };

    void AddMeshes(const json& archives) {
        static const std::map<std::string, int> sizes{{"base", 0}, {"own", 1}, {"high", 2}};
        // Needs the scene's name, which the constructor therefore sets before it starts the
        // reader.
        const std::string folder =
            base::Format("scenes/map/{0}/scenemeshs/", base::ReplaceAll(out.scene.name, "_main"));
        for (const auto& [archive, meshes] : archives.items()) {
            const int size = Named(sizes, archive);
            for (const auto& [name, data] : meshes.items()) {
                // Ids run on through all archives. The JSON library keeps members sorted by name,
                // so the order in the source has no effect: with "a" and "b" in "base" and "c" in
                // "own", the ids are 0, 1 and 2, and the key of "c" is "1_2".
                const MeshPlace place{size, int(meshPlaces.size())};
                if (!meshPlaces.try_emplace(name, place).second)
                    throw std::invalid_argument("the mesh \"" + name + "\" is there twice");
                json mesh = data;
                mesh["type"] = "Engine.Mesh";
                const std::string key = base::Format("{0}_{1}", place.size, place.id);
                // Meshes of "own" get an archive each, named by their key; those of the others
                // share the archive of their group.
                out.meshes.push_back(
                    {folder + (archive == "own" ? key : archive), key + ".asset", mesh.dump()});
            }
        }
    }

    void AddRenderer(const json& item) {
        json data = item;
        if (item.contains("thing")) {
            // The thing is the pattern and the item's own members win. They replace whole values:
            // a position in the item takes the place of all three numbers. "thing" has to go,
            // since Read would refuse it.
            data = things.at(item["thing"]);
            data.update(item);
            data.erase("thing");
        }
        const MeshPlace mesh = Named(meshPlaces, data.at("mesh"));
        // The names have to become numbers before Read, because the struct holds integers. The
        // size comes from the mesh's archive, so a "meshSize" in the source is overwritten.
        data["mesh"] = mesh.id;
        data["meshSize"] = mesh.size;
        data["material"] = Named(materials, data.at("material"));
        out.scene.renderers.push_back(content::Read<Scene::Renderer>(WithLinkIds(data)));
    }

    // One letter a cell, the first row at z = 0; a letter may also stand for a thing in the cell's middle.
    void AddMap(const json& map) {
        CheckMembers(map, {"cellSize", "letters", "rows"});
        const float size = out.cellSize = map.value("cellSize", 1.0f);
        const std::vector<std::string> rows = map.at("rows");
        out.grid.height = int32_t(rows.size());
        // A map without rows ends here with an exception, as at() finds no first row.
        out.grid.width = int32_t(rows.at(0).size());
        for (size_t y = 0; y < rows.size(); ++y) {
            if (rows[y].size() != rows[0].size()) throw std::invalid_argument("the map has an uneven row");
            for (size_t x = 0; x < rows[y].size(); ++x) {
                const json& letter = map.at("letters").at(std::string(1, rows[y][x]));
                CheckMembers(letter, {"cell", "thing"});
                // Cells are stored row by row, so the one at x, y has the index y * width + x.
                // Letters that aren't described make at() throw.
                out.grid.cells.push_back(letter.at("cell"));
                if (!letter.contains("thing")) continue;
                // The half leads to the middle of the cell: with a cell size of 2, the letter at x
                // = 3, y = 1 puts its thing at (7, 0, 3).
                AddRenderer({{"thing", letter["thing"]},
                             {"position", {(float(x) + 0.5f) * size, 0, (float(y) + 0.5f) * size}}});
            }
        }
    }

    void ReadSky(const json& sky) {
        CheckMembers(sky, {"mesh", "texture", "small", "scaleOffset"});
        out.scene.skyboxMesh = sky.at("mesh");
        out.scene.skyboxTexture = sky.at("texture");
        out.scene.skyboxTextureSmall = sky.at("small");
        // Without a value in the source, the default from the struct is kept.
        out.scene.skyboxScaleOffset = sky.value("scaleOffset", out.scene.skyboxScaleOffset);
    }

    template <class T>
    void ReadList(const json& source, const char* name, std::vector<T>& list) {
        // A list that is missing counts as empty.
        for (const json& item : source.value(name, json::array()))
            list.push_back(content::Read<T>(WithLinkIds(item)));
    }

    // Things are linked by names.
    json WithLinkIds(json item) {
        // Both members share one set of numbers, so a parent may be named before the node that
        // carries that link is read. The first name gets 1 and a repeated one its earlier number;
        // 0 stays free for none.
        for (const char* member : {"link", "parent"})
            if (item.contains(member))
                item[member] = links.try_emplace(item[member], int(links.size()) + 1).first->second;
        return item;
    }

    // Both references are used only while the constructor of SceneSource runs, as the reader
    // doesn't live longer.
    SceneSource& out;
    const MaterialIds& materials;
    json things;
    std::map<std::string, MeshPlace> meshPlaces;
    std::map<std::string, int> links;
};

}  // namespace

SceneSource::SceneSource(const std::string& name, const json& source, const MaterialIds& materials) {
    scene.name = name;
    SceneReader(*this, materials).Read(source);
}

}  // namespace content
