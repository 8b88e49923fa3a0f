#include "engine/Material.h"

#include "engine/FieldVisitor.h"
#include "engine/Texture.h"

namespace engine {

int32_t Shader::PropertyToID(const std::string& property) {
    static std::map<std::string, int32_t> ids;
    return ids.try_emplace(property, int32_t(ids.size()) + 1).first->second;
}

void Material::Fields(FieldVisitor& v) {
    v("shader", shader);
    v("keywords", keywords);
    v("renderQueue", renderQueue);
}

void Material::CopyFrom(const Material& other) {
    shader = other.shader;
    floats = other.floats;
    vectors = other.vectors;
    textures = other.textures;
    scaleOffsets = other.scaleOffsets;
    keywords = other.keywords;
    renderQueue = other.renderQueue;
}

void ShaderVariantCollection::Fields(FieldVisitor& v) { v("shaders", shaders); }

void ShaderVariantCollection::WarmUp(const Ref<Shader>& shader, std::vector<VertexElement> layout) {
    warmed[shader->Name()] = std::move(layout);
}

}  // namespace engine
