/*
 * Writes a scene as eleven sections in a fixed order. While the sections are made, vectors go into
 * two pools and strings into the caller's table, and the records keep just their ids. The pools
 * make up the first section, which is therefore filled in last. Renderers, effects, cameras,
 * lights and reflection probes share one form: the fields of the node, then their own.
 */
#include "content/SceneData.h"

#include <map>

#include "content/Packs.h"

namespace content {

namespace {

// Equal vectors once.
template <size_t N>
class VectorPool {
public:
    // The size is taken before the insertion, so ids run from 0 in the order of first use. 0 and
    // -0 compare as equal, so vectors that differ only in that share an id, with the components of
    // the first.
    int64_t Id(const std::array<float, N>& vector) {
        const auto [place, isNew] = ids.try_emplace(vector, int64_t(ids.size()));
        if (isNew)
            for (float component : vector) table.F32(component);
        return place->second;
    }
    Bytes Write() const { return ByteWriter().I16(int64_t(ids.size())).Put(table.bytes).bytes; }

private:
    std::map<std::array<float, N>, int64_t> ids;
    ByteWriter table;
};

// Good for one scene: the pools and the count of unlinked nodes go on from where they are and
// aren't reset by Write.
class SceneWriter {
public:
    explicit SceneWriter(StringTable& s) : strings(s) {}

    Bytes Write(const Scene& scene) {
        // A braced list is evaluated from left to right, so vector ids are given out in the order
        // of the sections. Moving a section changes the ids as well as the layout.
        std::vector<Bytes> sections = {
            {},  // the vectors, once all are known
            WriteEnvironment(scene.environment),
            WriteCommon(scene),
            Records(scene.renderers, 31),
            Records(scene.effects, 24),
            Records(scene.cameras, 57),
            Records(scene.lights, 30),
            Records(scene.reflectionProbes, 35),
            WriteHeightFog(scene.heightFog),
            WriteEmpties(scene.empties),
            WriteLinks(scene.links),
        };
        // Has to stay behind the list above: a vector added after this would have an id but no
        // entry in the table.
        sections[0] = ByteWriter().Put(float3s.Write()).Put(float4s.Write()).bytes;
        return WriteSections(sections);
    }

private:
    Bytes WriteEnvironment(const Scene::Environment& e) {
        ByteWriter out;
        // The order here is the order in the file, which differs from the order of the struct's
        // members; below, the fog's end comes before its start.
        for (const Float4& color : {e.shadowColor, e.light, e.ground, e.equator, e.sky})
            out.I16(float4s.Id(color));
        out.U8(e.ambientMode).F32(e.fogDensity).I16(float4s.Id(e.fogColor)).U8(e.fogMode);
        return out.F32(e.fogEnd).F32(e.fogStart).U8(e.fog).F32(e.intensity).bytes;
    }
    Bytes WriteCommon(const Scene& scene) {
        ByteWriter out;
        out.I32(strings.Id(scene.name)).I16(float3s.Id(scene.shadowLightAngles));
        out.I32(strings.Id(scene.skyboxMesh)).I32(strings.Id(scene.skyboxTexture));
        // The id of the scale and offset takes four bytes here, while other vector ids take two.
        out.I32(strings.Id(scene.skyboxTextureSmall)).I32(float4s.Id(scene.skyboxScaleOffset));
        out.U8(int64_t(scene.lightmaps.size()));
        for (const Scene::Lightmap& map : scene.lightmaps)
            out.I32(strings.Id(map.texture)).I32(strings.Id(map.small));
        return out.bytes;
    }
    Bytes WriteHeightFog(const Scene::HeightFog& fog) {
        ByteWriter out;
        out.U8(fog.enabled).I16(float4s.Id(fog.color)).F32(fog.density).F32(fog.rate);
        out.F32(fog.heightStart).F32(fog.heightEnd).F32(fog.heightRate);
        return out.F32(fog.depthStart).F32(fog.depthEnd).F32(fog.depthRate).bytes;
    }
    Bytes WriteEmpties(const std::vector<SceneNode>& empties) {
        ByteWriter out;
        // Empties are nodes with nothing of their own, so no record size is written as it is for
        // the other lists.
        out.I16(int64_t(empties.size()));
        for (const SceneNode& node : empties) Put(out, node);
        return out.bytes;
    }
    Bytes WriteLinks(const std::vector<Scene::Link>& links) {
        ByteWriter out;
        out.I16(int64_t(links.size()));
        for (const Scene::Link& link : links) out.I32(strings.Id(link.name)).I16(link.link);
        return out.bytes;
    }

    // The size is given by hand and has to match what the two Put calls write. A node takes 15
    // bytes: 4 for the tag, 1 for the layer and 2 for each of five ids. A renderer adds 16, which
    // makes the 31 passed above. Whoever adds a field to a Put has to raise the number in Write,
    // too.
    template <class T>
    Bytes Records(const std::vector<T>& records, int64_t size) {
        ByteWriter out;
        out.I16(int64_t(records.size())).U16(size);
        for (const T& record : records) {
            Put(out, record.node);
            Put(out, record);
        }
        return out.bytes;
    }
    // Nodes with the links 0, 3 and 0 are written with -1, 3 and -2. The count runs on through all
    // the lists of the scene, and negative ids can't meet the links, which start at 1.
    void Put(ByteWriter& out, const SceneNode& node) {
        out.I32(strings.Id(node.tag))
            .U8(node.layer)
            .I16(float3s.Id(node.position))
            .I16(float4s.Id(node.rotation));
        // Clients know nodes by their ids, so one without a link has its own, too.
        out.I16(float3s.Id(node.scale)).I16(node.link ? node.link : --unlinked).I16(node.parent);
    }
    void Put(ByteWriter& out, const Scene::Renderer& r) {
        out.U8(r.distance).U8(r.meshSize).I16(r.mesh).I16(r.material).U8(r.lightmap);
        out.I16(float4s.Id(r.lightmapScaleOffset)).U8(r.reflectionProbes).U8(r.lightProbes);
        // The cast keeps the bits: a mask with all 32 set becomes -1, which is the same four
        // bytes.
        out.I32(int32_t(r.renderingLayers)).U8(r.collider);
    }
    void Put(ByteWriter& out, const Scene::Effect& e) {
        out.U8(e.distance).I32(strings.Id(e.archive)).I32(strings.Id(e.asset));
    }
    void Put(ByteWriter& out, const Scene::Camera& c) {
        out.U8(c.enabled)
            .U8(c.orthographic)
            .F32(c.orthographicSize)
            .U8(c.clearFlags)
            .I16(float4s.Id(c.color));
        out.I32(c.cullingMask).F32(c.fieldOfView).F32(c.near).F32(c.far).F32(c.depth);
        out.U8(c.minimap).I32(c.minimapWidth).I32(c.minimapHeight).F32(c.minimapAngle);
    }
    void Put(ByteWriter& out, const Scene::Light& l) {
        out.U8(l.type).I16(float4s.Id(l.color)).F32(l.intensity).I32(l.cullingMask).I32(l.renderingLayers);
    }
    void Put(ByteWriter& out, const Scene::ReflectionProbe& p) {
        out.I32(strings.Id(p.cubemap)).I32(p.importance).F32(p.intensity).F32(p.blendDistance);
        out.I16(float3s.Id(p.size)).I16(float3s.Id(p.center));
    }

    StringTable& strings;
    int unlinked = 0;  // the last id given to one without a link; negative
    VectorPool<3> float3s;
    VectorPool<4> float4s;
};

}  // namespace

// A new writer for each scene, so vector ids start at 0 and unlinked nodes at -1 again; only the
// string table is shared between scenes.
Bytes WriteScene(const Scene& scene, StringTable& strings) { return SceneWriter(strings).Write(scene); }

}  // namespace content
