// Shaders and materials: passes by name and tag, and named sets of properties.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/Asset.h"
#include "engine/Matrix.h"

namespace engine {

class Texture;

class Shader final : public Asset {
    TYPED(Shader, Asset, "Engine.Shader")

    struct Pass {
        std::string name, tag;  // the tag says in which draws it takes part
        int32_t tagId = 0;
        void Fields(FieldVisitor& v);
    };

    void Fields(FieldVisitor& v) override;

    static Ref<Shader> Find(std::string_view name);  // among those that are loaded

    // Numbers of property, tag and keyword names: the same as long as the process runs.
    static int32_t PropertyToID(std::string_view name);
    static const std::string& PropertyName(int32_t id);
    // Of passes without a tag.
    static int32_t DefaultTag();

    int32_t renderQueue = 2000;
    std::vector<Pass> passes;
    std::vector<std::string> properties;
};

class Material final : public Asset {
    TYPED(Material, Asset, "Engine.Material")

    void Fields(FieldVisitor& v) override;
    void CopyFrom(const Material& other);  // all but the name
    static Ref<Material> Create(const Ref<Shader>& shader);

    bool HasProperty(int32_t id) const;             // of the shader's, or set here
    int32_t FindPass(std::string_view name) const;  // -1 when there is none
    int32_t RenderQueue() const;
    bool IsKeywordEnabled(const std::string& keyword) const;
    void SetKeyword(const std::string& keyword, bool enabled);

    float GetFloat(int32_t id) const;
    void SetFloat(int32_t id, float value);
    int32_t GetInt(int32_t id) const;
    void SetInt(int32_t id, int32_t value);
    Vector4 GetVector(int32_t id) const;
    void SetVector(int32_t id, Vector4 value);
    Color GetColor(int32_t id) const;
    void SetColor(int32_t id, Color value);
    Ref<Texture> GetTexture(int32_t id) const;
    void SetTexture(int32_t id, const Ref<Texture>& value);

    Ref<Shader> shader;
    std::map<std::string, double> floats;    // integers, too, which a float would round
    std::map<std::string, Vector4> vectors;  // colours, too
    std::map<std::string, Matrix4x4> matrices;
    std::map<std::string, Ref<Texture>> textures;
    std::map<std::string, Vector4> scaleOffsets;  // of textures: scale x, y, offset x, y
    std::vector<std::string> keywords;
    int32_t renderQueue = -1;  // -1: the shader's own
    bool enableInstancing = false;
};

// Values of one renderer or draw that go before its material's, by property id.
struct MaterialPropertyBlock {
    std::unordered_map<int32_t, Vector4> vectors;  // colours, too
    std::unordered_map<int32_t, std::vector<Vector4>> vectorArrays;
    std::unordered_map<int32_t, Ref<Texture>> textures;
};

class ComputeShader final : public Asset {
    TYPED(ComputeShader, Asset, "Engine.ComputeShader")

    void Fields(FieldVisitor& v) override;
    int32_t FindKernel(std::string_view name) const;  // -1 when there is none

    std::vector<std::string> kernels;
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
