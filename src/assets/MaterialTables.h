// The materials of the game as downloaded data: names, values and keyword sets stand there once, under their
// places.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "assets/MaterialAttach.h"
#include "base/ByteReader.h"
#include "engine/Math.h"

namespace QelEngine::WebGL {

// What the files made for a shader are called, without their extension.
std::string ShaderFileName(std::string shaderName);

class MaterialTables {
public:
    struct MaterialDataItem {
        int16_t shaderIndex = 0, propertiePoolIndex = 0, keywordIndex = 0, renderQueue = 0;
        std::vector<uint16_t> textureIndices;
        int32_t nameId = 0;
    };

    struct ShaderItem {
        std::string name;
        int16_t defaultsIndex;  // its list of properties
    };

    bool Read(base::ByteReader section);  // false when a part is damaged, which is left empty then

    // Null for 0, for an id beyond the table, and when the material refers to something that isn't there.
    const MaterialDataItem* Find(int32_t materialId) const;
    const std::vector<ShaderItem>& Shaders() const { return shaders; }

    void Apply(const MaterialDataItem& data, engine::Material& material) const;  // all but the textures
    void ApplyDefaults(const ShaderItem& shader, engine::Material& material) const;
    std::vector<MaterialAttach::PropertyItem> TexturesOf(const MaterialDataItem& data) const;

private:
    enum class PropertyType : uint8_t { Float, Color, Vector, ScaleOffset };
    struct PropertyName {
        std::string name;
        int32_t strId;
    };
    struct PropertyItem {
        int16_t nameIndex;
        PropertyType type;
        float value = 0;  // of a float; all others stand in the float4 pool
        int16_t float4Index = 0;
    };
    using Properties = std::vector<PropertyItem>;

    bool ReadSection(size_t id, base::ByteReader section);
    Properties ReadProperties(base::ByteReader& section) const;
    MaterialAttach::PropertyItem ReadTexture(base::ByteReader& section) const;
    bool ReadNames(base::ByteReader& section);
    static MaterialDataItem ReadMaterial(base::ByteReader& section);
    void ApplyProperty(const PropertyItem& property, engine::Material& material) const;

    std::vector<PropertyName> propertyNamePools;
    std::vector<engine::Vector4> float4Pools;
    std::vector<Properties> propertiesPools;
    std::vector<MaterialAttach::PropertyItem> texturePools;
    std::vector<std::vector<std::string>> keywordsPools;
    std::vector<ShaderItem> shaders;
    std::vector<MaterialDataItem> matDatas;
};

}  // namespace QelEngine::WebGL
