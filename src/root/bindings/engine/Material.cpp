#include "engine/Material.h"

#include "engine/Texture.h"
#include "script/Binding.h"

using engine::Material;

template <auto Properties, class T>
static void Set(Material& material, const std::string& name, const T& value) {
    (material.*Properties)[name] = value;
}
template <auto Properties, class T>
static T Get(const Material& material, const std::string& name) {
    auto found = (material.*Properties).find(name);
    return found == (material.*Properties).end() ? T{} : T(found->second);
}

void BindShader(script::ClassTree& tree) { tree.Class<engine::Shader>(); }

void BindComputeShader(script::ClassTree& tree) { tree.Class<engine::ComputeShader>(); }

void BindShaderVariantCollection(script::ClassTree& tree) { tree.Class<engine::ShaderVariantCollection>(); }

void BindMaterial(script::ClassTree& tree) {
    using engine::Vector4;
    using Picture = engine::Ref<engine::Texture>;
    tree.Class<Material>()
        .Var<&Material::shader>("shader")
        .Var<&Material::renderQueue>("renderQueue")
        .Fn<&Set<&Material::floats, float>>("SetFloat")
        .Fn<&Get<&Material::floats, float>>("GetFloat")
        .Fn<&Set<&Material::vectors, Vector4>>("SetVector")
        .Fn<&Get<&Material::vectors, Vector4>>("GetVector")
        .Fn<&Set<&Material::textures, Picture>>("SetTexture")
        .Fn<&Get<&Material::textures, Picture>>("GetTexture");
}
