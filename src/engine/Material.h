// Shaders and materials: named property sets, as far as nothing is drawn on a real screen.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/Asset.h"
#include "engine/Math.h"

namespace engine {

class Texture;

class Shader final : public Asset {
    TYPED(Shader, Asset, "Engine.Shader")

    static int32_t PropertyToID(const std::string& property);  // the same as long as the process runs
};

class Material final : public Asset {
    TYPED(Material, Asset, "Engine.Material")

    void Fields(FieldVisitor& v) override;
    void CopyFrom(const Material& other);  // all but the name

    Ref<Shader> shader;
    std::map<std::string, float> floats;
    std::map<std::string, Vector4> vectors;  // colours, too
    std::map<std::string, Ref<Texture>> textures;
    std::map<std::string, Vector4> scaleOffsets;  // of textures: scale x, y, offset x, y
    std::vector<std::string> keywords;
    int32_t renderQueue = -1;  // -1: the shader's own
};

enum class VertexAttribute { Position, Normal, Tangent, Color, TexCoord0, TexCoord1 };
enum class VertexFormat { Float32, Float16, SNorm8, UNorm8 };
struct VertexElement {
    VertexAttribute attribute;
    VertexFormat format;
    int dimension;
    int stream;
    bool operator==(const VertexElement&) const = default;
};

// Shader variants to be compiled before they are first drawn with.
class ShaderVariantCollection final : public Asset {
    TYPED(ShaderVariantCollection, Asset, "Engine.ShaderVariantCollection")

    void Fields(FieldVisitor& v) override;
    void WarmUp(const Ref<Shader>& shader, std::vector<VertexElement> layout);

    std::vector<Ref<Shader>> shaders;
    std::map<std::string, std::vector<VertexElement>> warmed;  // by shader name
};

}  // namespace engine
