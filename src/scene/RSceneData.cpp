/*
 * Decodes a scene's binary description into pools and record lists, and keeps the decoded scenes
 * by name. CreateSceneData looks in that store first, then has ReadDataInBuffer split the
 * container into sections, which SceneReader decodes in order. The vector pools come first,
 * because later records name their vectors by index and the indices are checked on reading. A read
 * that fails rejects the whole description, whereas a size that differs from the expected one is
 * just logged.
 */
#include "scene/RSceneData.h"

#include <array>
#include <unordered_map>

#include "base/Format.h"
#include "delivery/StringPool.h"
#include "engine/Log.h"

namespace QelEngine::WebGL {

namespace {

using base::ByteReader;

// Reads the records; a vector outside its pool damages the one that names it.
class SceneReader {
public:
    explicit SceneReader(RSceneData& d) : data(d) {}

    // `section` goes on to the container's end: a wrong size is only reported.
    bool Section(size_t id, int64_t sectionOffset, size_t sectionSize, ByteReader section) {
        // The position in this table is the section's id in the container, so entries cannot be
        // reordered, and their number must equal sectionCount.
        static constexpr std::array sections{&SceneReader::VectorPool, &SceneReader::EnvironmentData,
                                             &SceneReader::CommonData, &SceneReader::Renderers,
                                             &SceneReader::Effects,    &SceneReader::Cameras,
                                             &SceneReader::Lights,     &SceneReader::ReflectionProbes,
                                             &SceneReader::HeightFog,  &SceneReader::Emptys,
                                             &SceneReader::Links};
        offset = sectionOffset;
        size = int64_t(sectionSize);
        (this->*sections[id])(section);
        return section.Ok();
    }
    static constexpr int32_t sectionCount = 11;

private:
    int16_t Float3(ByteReader& r) { return Vector(r, data.float3Pool.size()); }
    int16_t Float4(ByteReader& r) { return Vector(r, data.float4Pool.size()); }
    // The id is returned even when it is bad; the failed reader is what rejects the record. With
    // an empty pool no id passes, so a record can't leave a vector out by using -1.
    static int16_t Vector(ByteReader& r, size_t poolSize) {
        const int16_t id = r.I16();
        if (id < 0 || size_t(id) >= poolSize) r.Fail();
        return id;
    }
    // Any byte other than 1 reads as false, 2 and 255 included.
    static bool Flag(ByteReader& r) { return r.U8() == 1; }
    static CullingDisType Distance(ByteReader& r) { return CullingDisType(r.U8()); }
    // A negative count fails the reader, and the loops that use it then run zero times.
    static int16_t Count(ByteReader& r) {
        const int16_t count = r.I16();
        if (count < 0) r.Fail();
        return count;
    }

    template <class... Values>
    void CheckSize(std::string_view name, int64_t expected, const Values&... counts) const {
        // A mismatch leaves the reader untouched, so decoding goes on. The fold below lists the
        // counts in order, putting the label before the first and a comma before the others.
        if (expected == size) return;
        std::string list;
        ((list += base::Format("{0}{1}", list.empty() ? ", 个数：" : ", ", counts)), ...);
        engine::LogError(
            base::Format("[RSceneData] {0}，反序列化失败! {1}, {2}{3}", name, offset, size, list));
    }

    // Records of one length, which may hold more than this client reads.
    template <class T, class Read>
    void Records(ByteReader& section, std::vector<T>& records, int32_t usedLength, std::string_view name,
                 Read read) {
        // A section starts with four bytes: the count and the distance between record starts.
        const int16_t count = Count(section);
        const uint16_t stride = section.U16();
        // A stride shorter than the used part would make records overlap. With a single record the
        // stride is not needed, so its value doesn't matter.
        if (count > 1 && stride < usedLength) section.Fail();
        records.reserve(section.Capacity(count, size_t(usedLength)));
        for (int32_t i = 0; i < count && section.Ok(); ++i) {
            // Each record gets its own reader, limited to the used bytes, so extra fields at its
            // end are skipped. With a stride of 40 and 31 used bytes, the third record starts at 4
            // + 2 * 40 = 84.
            ByteReader record = section.Part(4 + int64_t(i) * stride, usedLength);
            records.push_back(read(record));
            // The record's reader is separate, so its failure has to be carried over to end the
            // loop and reject the section.
            if (!record.Ok()) section.Fail();
        }
        // The last record counts with its used bytes alone: three records of stride 40 with 31
        // used give 4 + 80 + 31 = 115.
        CheckSize(name, count > 0 ? 4 + int64_t(count - 1) * stride + usedLength : 4, count);
    }

    // The members of an initialiser are read in their order.
    RSceneData::TransformItem Transform(ByteReader& r) {
        // Takes 15 bytes: 4 + 1 + 2 + 2 + 2 + 2 + 2. The lengths given for the record types below
        // include them, so a change here must be made there too.
        return {r.I32(), r.U8(), Float3(r), Float4(r), Float3(r), r.I16(), r.I16()};
    }

    void VectorPool(ByteReader& r) {
        const int16_t float3s = Count(r);
        data.float3Pool.reserve(r.Capacity(float3s, 12));
        for (int32_t i = 0; i < float3s && r.Ok(); ++i)
            data.float3Pool.push_back({r.F32(), r.F32(), r.F32()});
        const int16_t float4s = Count(r);
        data.float4Pool.reserve(r.Capacity(float4s, 16));
        for (int32_t i = 0; i < float4s && r.Ok(); ++i)
            data.float4Pool.push_back({r.F32(), r.F32(), r.F32(), r.F32()});
        // Two counts of 2 bytes, then 12 or 16 bytes a vector: three of the first kind and two of
        // the second give 4 + 36 + 32 = 72.
        CheckSize("UnSerializeVectorPool", 4 + 12 * int64_t(float3s) + 16 * int64_t(float4s), float3s,
                  float4s);
    }
    void EnvironmentData(ByteReader& r) {
        // The size is fixed, so it can be compared before reading; a difference doesn't stop the
        // read.
        CheckSize("UnSerializeEnvironmentData", 31);
        data.environment = {Float4(r), Float4(r), Float4(r), Float4(r), Float4(r), r.U8(), r.F32(),
                            Float4(r), r.U8(),    r.F32(),   r.F32(),   Flag(r),   r.F32()};
    }
    void CommonData(ByteReader& r) {
        data.sceneName = StringPool::GetString(r.I32());
        data.shadowLightRotationId = Float3(r);
        data.skyboxMeshGuidStrId = r.I32();
        data.skyboxTextureGuidStrId = r.I32();
        data.skyboxTextureGuidStrIdLod = r.I32();
        // This index is stored in 32 bits, unlike the 16-bit ones that Vector reads, so its range
        // is checked separately.
        data.skyboxMainTextureSTId = r.I32();
        if (data.skyboxMainTextureSTId < 0 || size_t(data.skyboxMainTextureSTId) >= data.float4Pool.size())
            r.Fail();
        const uint8_t lightmapCount = r.U8();
        // Full and small ids alternate in the data. Reading them in pairs keeps the two lists
        // equally long, with the same index for the same lightmap. Two lightmaps make the section
        // 23 + 16 = 39 bytes.
        for (int32_t i = 0; i < lightmapCount && r.Ok(); ++i) {
            data.lightmapGuidStrIds.push_back(r.I32());
            data.lightmapGuidStrIdsLod.push_back(r.I32());
        }
        CheckSize("UnSerializeEnvData", 23 + 8 * int64_t(lightmapCount), lightmapCount);
    }
    void Renderers(ByteReader& section) {
        // The 31 bytes are the transform's 15 and 16 for the other fields. This number limits the
        // record's reader, so it has to grow with any field added to the initialiser.
        Records(section, data.renderers, 31, "UnSerializeTransforms", [this](ByteReader& r) {
            return RSceneData::RendererItem{Transform(r), Distance(r), r.U8(), r.I16(), r.I16(), r.U8(),
                                            Float4(r),    r.U8(),      r.U8(), r.U32(), Flag(r)};
        });
    }
    void Effects(ByteReader& section) {
        Records(section, data.effects, 24, "UnSerializeEffects", [this](ByteReader& r) {
            return RSceneData::EffectItem{Transform(r), Distance(r), r.I32(), r.I32()};
        });
    }
    void Cameras(ByteReader& section) {
        Records(section, data.cameras, 57, "UnSerializeCameras", [this](ByteReader& r) {
            return RSceneData::CameraItem{Transform(r), Flag(r), Flag(r), r.F32(), r.U8(),
                                          Float4(r),    r.I32(), r.F32(), r.F32(), r.F32(),
                                          r.F32(),      Flag(r), r.I32(), r.I32(), r.F32()};
        });
    }
    void Lights(ByteReader& section) {
        Records(section, data.lights, 30, "UnSerializeLights", [this](ByteReader& r) {
            return RSceneData::LightItem{Transform(r), r.U8(), Float4(r), r.F32(), r.I32(), r.I32()};
        });
    }
    void ReflectionProbes(ByteReader& section) {
        Records(section, data.reflectionProbes, 35, "UnSerializeReflectionProbes", [this](ByteReader& r) {
            return RSceneData::ReflectionProbeItem{Transform(r), r.I32(),   r.I32(),  r.F32(),
                                                   r.F32(),      Float3(r), Float3(r)};
        });
    }
    void HeightFog(ByteReader& r) {
        CheckSize("UnSerializeHeightFog", 35);
        data.heightFog = {Flag(r), Float4(r), r.F32(), r.F32(), r.F32(),
                          r.F32(), r.F32(),   r.F32(), r.F32(), r.F32()};
    }
    void Emptys(ByteReader& r) {
        // There is no stride here: the records follow the count directly and can't carry extra
        // fields. Three of them take 2 + 45 = 47 bytes.
        const int16_t count = Count(r);
        data.emptys.reserve(r.Capacity(count, 15));
        for (int32_t i = 0; i < count && r.Ok(); ++i) data.emptys.push_back(Transform(r));
        CheckSize("UnSerializeEmptys", 2 + 15 * int64_t(count), count);
    }
    void Links(ByteReader& r) {
        const int16_t count = Count(r);
        data.links.reserve(r.Capacity(count, 6));
        // A link is a 32-bit string id and a 16-bit link id, hence 6 bytes.
        for (int32_t i = 0; i < count && r.Ok(); ++i) data.links.push_back({r.I32(), r.I16()});
        CheckSize("UnSerializeLinks", 2 + 6 * int64_t(count), count);
    }

    RSceneData& data;
    int64_t offset = 0, size = 0;  // of the section, as the container's head tells
};

// Shared ownership lets a scene that still holds its data keep it after the map has been cleared.
std::unordered_map<std::string, RSceneDatas::Data> dataDic;

template <class T>
T At(const std::vector<T>& pool, int32_t id) {
    // An id outside the pool, negative ones included, yields a default value instead of an error.
    // The sign is tested before the cast, which would turn -1 into a huge index.
    return id >= 0 && size_t(id) < pool.size() ? pool[size_t(id)] : T{};
}

}  // namespace

bool RSceneData::ReadDataInBuffer(base::ByteReader container) {
    // Section offsets count from the container's start; adding this gives the position in the
    // whole buffer for the log.
    const int64_t start = int64_t(container.Position());
    const auto bytes = container.Take(int64_t(container.Left()));
    const auto [headCount, sections, offsets] = base::ReadSections(bytes, SceneReader::sectionCount);
    // A different number of sections is logged, and those that were found are still decoded.
    if (headCount != SceneReader::sectionCount)
        engine::LogError(
            base::Format("[RGUIDatas] ReadDataInBuffer, Error!, headCount数量不对，{0}", headCount));
    SceneReader reader(*this);
    for (size_t id = 0; id < sections.size(); ++id) {
        if (!sections[id].Ok()) return false;
        // The reader runs to the container's end, not the section's, so a declared size that is
        // too small doesn't cut the data short. The declared size goes along for the comparison.
        const ByteReader section(bytes.subspan(size_t(offsets[id])));
        if (!reader.Section(id, start + offsets[id], sections[id].Left(), section)) return false;
    }
    // A container without sections counts as damaged. After a false result the object may be
    // partly filled, so the caller has to discard it.
    return !sections.empty();
}

engine::Vector3 RSceneData::Float3(int32_t id) const { return At(float3Pool, id); }
engine::Vector4 RSceneData::Float4(int32_t id) const { return At(float4Pool, id); }
engine::Quaternion RSceneData::Rotation(int32_t id) const {
    const engine::Vector4 v = Float4(id);
    return {v.x, v.y, v.z, v.w};
}
engine::Color RSceneData::Color(int32_t id) const {
    const engine::Vector4 v = Float4(id);
    return {v.x, v.y, v.z, v.w};
}

void RSceneDatas::OnGameStop() { dataDic.clear(); }

bool RSceneDatas::TryGetSceneData(const std::string& sceneName, Data& sceneData) {
    const auto found = dataDic.find(sceneName);
    // The output is overwritten in either case; an unknown name leaves it null.
    sceneData = found == dataDic.end() ? nullptr : found->second;
    return sceneData != nullptr;
}

RSceneDatas::Data RSceneDatas::CreateSceneData(const std::string& sceneName, base::ByteReader container) {
    Data known;
    // For a known name the container isn't read, so different bytes under the same name have no
    // effect until OnGameStop clears the map.
    if (TryGetSceneData(sceneName, known)) return known;
    auto created = std::make_shared<RSceneData>();
    if (!created->ReadDataInBuffer(container)) {
        engine::LogError(base::Format("[RSceneData] the description of {0} is damaged", sceneName));
        return nullptr;
    }
    // Storing happens after a successful read, so a damaged description is not remembered and a
    // later call can try again.
    return dataDic[sceneName] = created;
}

}  // namespace QelEngine::WebGL
