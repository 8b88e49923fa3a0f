// The materials of the game as data: every name, value and keyword set kept once.
#pragma once

#include <array>
#include <map>
#include <string>
#include <vector>

#include "content/StringTable.h"

namespace content {

struct MaterialProperty {
    enum class Type : uint8_t { Float, Color, Vector, ScaleOffset };

    std::string name;
    Type type = Type::Float;
    std::array<float, 4> value{};  // a Float is the first
};

struct MaterialTexture {
    std::string property;
    std::string guid, smallGuid;  // of the picture and of its low-resolution copy, if any
};

struct Material {
    std::string shader;
    int16_t renderQueue = -1;  // the shader's
    std::vector<std::string> keywords;
    std::vector<MaterialProperty> properties;
    std::vector<MaterialTexture> textures;
};

class Materials {
public:
    explicit Materials(StringTable& strings);

    void AddShader(const std::string& name, const std::vector<MaterialProperty>& defaults);
    // The id by which renderers name it; its shader must be there. With a name it can be found by that, too.
    int32_t Add(const Material& material, const std::string& name = {});
    Bytes Write() const;

private:
    // Elements behind their count; equal ones stand there once.
    class Pool {
    public:
        int64_t Index(const ByteWriter& element);
        void Append(const ByteWriter& element);
        Bytes Write() const { return ByteWriter().I32(count).Put(elements.bytes).bytes; }
        int64_t count = 0;

    private:
        std::map<Bytes, int64_t> places;
        ByteWriter elements;
    };

    int64_t PropertyName(const std::string& name);
    int64_t PropertyList(const std::vector<MaterialProperty>& properties);

    StringTable& strings;
    Pool names, vectors, lists, textures, keywordSets, shaders, materials, named;
    std::map<std::string, int64_t> shaderPlaces;
};

}  // namespace content
