/*
 * Turns downloaded bytes into pools that refer to each other by place, and writes a chosen
 * material into an engine material. Read goes through the sections in the order of SerializeID,
 * because property lists and textures are resolved against pools filled before them. An entry
 * comes from Find, which tests its references, and goes on to Apply and TexturesOf, which index
 * without a test.
 */
#include "assets/MaterialTables.h"

#include <algorithm>
#include <limits>

#include "base/Format.h"
#include "delivery/StringPool.h"
#include "engine/Log.h"

namespace QelEngine::WebGL {

namespace {

// The values are the places of the sections in the data, 0 to 7, so their order is part of the
// format. Max, 8, is the head count that Read expects.
enum SerializeID {
    PropertieNamePool,
    Float4Pool,
    PropertiesPool,
    TexturesPool,
    KeywordsPool,
    ShaderNamePool,
    MaterialData,
    MiscABMaterial,  // names of materials
    Max
};

template <class T>
bool Has(const std::vector<T>& pool, int32_t index) {
    return index >= 0 && size_t(index) < pool.size();
}

// Appends as many items as the leading count says; zero or less adds none and is no error. A
// failure on the way empties the whole pool, so nothing can refer to a half-read one.
template <class T, class Read>
bool ReadPool(base::ByteReader& section, std::vector<T>& pool, Read read, int32_t largest = 1 << 16) {
    int32_t count = section.I32();
    if (count > largest) section.Fail();  // nothing could refer to those behind
    for (; count > 0 && section.Ok(); --count) pool.push_back(read(section));
    if (!section.Ok()) pool.clear();
    return section.Ok();
}

// Splits at each single blank: "A B" gives A and B, two blanks in a row give an empty keyword
// between them. Without the early return, empty text would give one empty keyword instead of none.
std::vector<std::string> ReadKeywords(base::ByteReader& section) {
    std::vector<std::string> keywords;
    std::string_view text = section.Text16();
    if (text.empty()) return keywords;
    for (size_t blank; (blank = text.find(' ')) != text.npos; text.remove_prefix(blank + 1))
        keywords.emplace_back(text.substr(0, blank));
    keywords.emplace_back(text);
    return keywords;
}

}  // namespace

// "Mobile/Unlit" becomes "mobile_unlit". Only ASCII letters are lowered, whatever the locale;
// other bytes stay.
std::string ShaderFileName(std::string shaderName) {
    std::ranges::transform(shaderName, shaderName.begin(), [](char c) {
        return c == '/' ? '_' : c >= 'A' && c <= 'Z' ? char(c - 'A' + 'a') : c;
    });
    return shaderName;
}

// ---- reading ------------------------------------------------------------------------------------

bool MaterialTables::Read(base::ByteReader section) {
    const auto [headCount, sections, offsets] = base::ReadSections(section, Max);
    if (headCount != Max)
        engine::LogError(
            base::Format("[MaterialDatas] ReadDataInBuffer, Error!, headCount数量不对，{0}", headCount));
    // &= doesn't stop at a damaged section, so those behind it are still read. Find then refuses
    // the materials that refer to an emptied pool.
    bool isWhole = true;
    for (size_t id = 0; id < sections.size(); ++id) isWhole &= ReadSection(id, sections[id]);
    return isWhole;
}

// Each refers only to those before it.
bool MaterialTables::ReadSection(size_t id, base::ByteReader section) {
    using Reader = base::ByteReader;
    switch (id) {
        case PropertieNamePool:
            return ReadPool(section, propertyNamePools, [](Reader& r) {
                return PropertyName{std::string(r.Text16()), r.I32()};
            });
        case Float4Pool:
            return ReadPool(section, float4Pools, [](Reader& r) {
                return engine::Vector4{r.F32(), r.F32(), r.F32(), r.F32()};
            });
        case PropertiesPool:
            return ReadPool(section, propertiesPools, [this](Reader& r) { return ReadProperties(r); });
        case TexturesPool:
            return ReadPool(section, texturePools, [this](Reader& r) { return ReadTexture(r); });
        case KeywordsPool:
            return ReadPool(section, keywordsPools, ReadKeywords);
        case ShaderNamePool:
            return ReadPool(section, shaders, [](Reader& r) {
                return ShaderItem{std::string(r.Text16()), r.I16()};
            });
        case MaterialData:
            // Materials are found by a 32-bit id, not by a 16-bit index, so the usual limit of
            // 65536 isn't applied.
            return ReadPool(section, matDatas, ReadMaterial, std::numeric_limits<int32_t>::max());
        case MiscABMaterial:
            return ReadNames(section);
        default:
            return section.Ok();
    }
}

// Leaves out what can't be applied.
MaterialTables::Properties MaterialTables::ReadProperties(base::ByteReader& section) const {
    Properties properties;
    for (int16_t count = section.I16(); count > 0 && section.Ok(); --count) {
        PropertyItem item{section.I16(), PropertyType(section.U8())};
        if (item.type == PropertyType::Float) {
            item.value = section.F32();
        } else {
            // With the 2 skipped bytes this takes 4, as a float does. So an entry that is dropped
            // below, even one of an unknown type, doesn't shift the next.
            item.float4Index = section.I16();
            section.Skip(2);
        }
        // ApplyProperty indexes both pools without a test, so only entries that pass here may get
        // into the list.
        if (Has(propertyNamePools, item.nameIndex) && item.type <= PropertyType::ScaleOffset &&
            (item.type == PropertyType::Float || Has(float4Pools, item.float4Index)))
            properties.push_back(item);
    }
    return properties;
}

// An unknown name gives the id 0 and the texture is kept: materials refer to textures by place,
// and dropping one would move those behind it.
MaterialAttach::PropertyItem MaterialTables::ReadTexture(base::ByteReader& section) const {
    const int16_t nameIndex = section.I16();
    const int32_t nameId = Has(propertyNamePools, nameIndex) ? propertyNamePools[size_t(nameIndex)].strId : 0;
    return {nameId, section.I32(), section.I32()};
}

// The braces make the four reads run from left to right, as the data has them. The indices are
// stored untested; Find tests them.
MaterialTables::MaterialDataItem MaterialTables::ReadMaterial(base::ByteReader& section) {
    MaterialDataItem item{section.I16(), section.I16(), section.I16(), section.I16(), {}};
    for (uint8_t count = section.U8(); count > 0 && section.Ok(); --count)
        item.textureIndices.push_back(section.U16());
    return item;
}

// Writes into the materials, so their section has to be read first. A pair with a place outside
// the table is skipped; of two for the same place, the later wins.
bool MaterialTables::ReadNames(base::ByteReader& section) {
    for (int32_t count = section.I32(); count > 0 && section.Ok(); --count) {
        const int32_t nameId = section.I32(), place = section.I32();
        if (Has(matDatas, place)) matDatas[size_t(place)].nameId = nameId;
    }
    return section.Ok();
}

// ---- materials ----------------------------------------------------------------------------------

const MaterialTables::MaterialDataItem* MaterialTables::Find(int32_t materialId) const {
    if (materialId <= 0 || !Has(matDatas, materialId)) return nullptr;
    const MaterialDataItem& data = matDatas[size_t(materialId)];
    // Covers every index that Apply and TexturesOf use. A single missing texture is enough to
    // refuse the material.
    const bool isWhole = Has(shaders, data.shaderIndex) && Has(propertiesPools, data.propertiePoolIndex) &&
                         Has(keywordsPools, data.keywordIndex) &&
                         std::all_of(data.textureIndices.begin(), data.textureIndices.end(),
                                     [this](uint16_t index) { return Has(texturePools, index); });
    return isWhole ? &data : nullptr;
}

// A value already there under the name is overwritten, so what is applied last counts.
void MaterialTables::ApplyProperty(const PropertyItem& property, engine::Material& material) const {
    const std::string& name = propertyNamePools[size_t(property.nameIndex)].name;
    if (property.type == PropertyType::Float)
        material.floats[name] = property.value;
    else if (property.type == PropertyType::ScaleOffset)
        material.scaleOffsets[name] = float4Pools[size_t(property.float4Index)];
    else
        material.vectors[name] = float4Pools[size_t(property.float4Index)];
}

// `data` must come from Find. Keywords are replaced as a whole, values are laid over those already
// there.
void MaterialTables::Apply(const MaterialDataItem& data, engine::Material& material) const {
    material.SetName(data.nameId > 0 ? StringPool::GetString(data.nameId)
                                     : shaders[size_t(data.shaderIndex)].name);
    material.renderQueue = data.renderQueue;
    material.keywords = keywordsPools[size_t(data.keywordIndex)];
    for (const PropertyItem& property : propertiesPools[size_t(data.propertiePoolIndex)])
        ApplyProperty(property, material);
}

// An index outside the pool, such as -1, changes nothing. Scales and offsets stay as the material
// has them.
void MaterialTables::ApplyDefaults(const ShaderItem& shader, engine::Material& material) const {
    if (!Has(propertiesPools, shader.defaultsIndex)) return;
    for (const PropertyItem& property : propertiesPools[size_t(shader.defaultsIndex)])
        if (property.type != PropertyType::ScaleOffset) ApplyProperty(property, material);
}

std::vector<MaterialAttach::PropertyItem> MaterialTables::TexturesOf(const MaterialDataItem& data) const {
    std::vector<MaterialAttach::PropertyItem> textures;
    for (uint16_t index : data.textureIndices) textures.push_back(texturePools[index]);
    return textures;
}

}  // namespace QelEngine::WebGL
