/*
 * Gives shader property and tag names numbers that hold for the whole process, and stores a
 * material's values in maps keyed by property name. Callers pass numbers, which the value getters
 * and setters turn back into names through Shader::PropertyName. Reading a value that was never
 * set gives a default-constructed one and adds nothing to the maps.
 */
#include "engine/Material.h"

#include <algorithm>
#include <deque>
#include <unordered_map>

#include "base/Numbers.h"
#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "engine/Texture.h"

namespace engine {

// ---- shaders ------------------------------------------------------------------------------------

namespace {

// The keys of ids are views into the strings in texts, so those must never move. A deque leaves
// its elements in place when it grows at the end; a vector would move them and leave keys
// dangling. Nothing is removed, so an index stays a valid id.
struct Names {
    std::unordered_map<std::string_view, int32_t> ids;
    std::deque<std::string> texts{""};  // by id; 0 names nothing
};
// Built on first use, so static initialisers elsewhere can already ask for ids.
Names& AllNames() {
    static Names names;
    return names;
}

}  // namespace

Ref<Shader> Shader::Find(std::string_view name) { return Cast<Shader>(Current().FindAsset(Info, name)); }
int32_t Shader::PropertyToID(std::string_view name) {
    Names& names = AllNames();
    if (auto known = names.ids.find(name); known != names.ids.end()) return known->second;
    // The key has to view this stored copy, as the argument's characters may be gone after the
    // call. The first new name makes the size 2 and so gets id 1.
    const std::string& kept = names.texts.emplace_back(name);
    return names.ids[kept] = int32_t(names.texts.size()) - 1;
}
const std::string& Shader::PropertyName(int32_t id) {
    const auto& texts = AllNames().texts;
    // Zero, negative ids and ids not yet handed out all lead to entry 0, so the returned reference
    // is valid for any number.
    return texts[id > 0 && size_t(id) < texts.size() ? size_t(id) : 0];
}
int32_t Shader::DefaultTag() {
    static const int32_t id = PropertyToID("DefaultUnlit");
    return id;
}

void Shader::Pass::Fields(FieldVisitor& v) {
    v("name", name);
    v("tag", tag);
    // Derived once the visitor has been given the tag, so a tag it fills in gets the matching id.
    // Code that changes tag directly must renew tagId too.
    tagId = tag.empty() ? DefaultTag() : PropertyToID(tag);
}
void Shader::Fields(FieldVisitor& v) {
    v("renderQueue", renderQueue);
    v("passes", passes);
    v("properties", properties);
}

void ComputeShader::Fields(FieldVisitor& v) { v("kernels", kernels); }
int32_t ComputeShader::FindKernel(std::string_view name) const {
    auto found = std::find(kernels.begin(), kernels.end(), name);
    return found == kernels.end() ? -1 : int32_t(found - kernels.begin());
}

// ---- materials ----------------------------------------------------------------------------------

void Material::Fields(FieldVisitor& v) {
    v("shader", shader);
    v("keywords", keywords);
    v("renderQueue", renderQueue);
}

Ref<Material> Material::Create(const Ref<Shader>& shader) {
    // A null shader is accepted and gives an empty name.
    auto material = CreateAsset<Material>(shader ? shader->Name() : std::string());
    material->shader = shader;
    return material;
}

void Material::CopyFrom(const Material& other) {
    shader = other.shader;
    floats = other.floats;
    vectors = other.vectors;
    matrices = other.matrices;
    textures = other.textures;
    scaleOffsets = other.scaleOffsets;
    keywords = other.keywords;
    renderQueue = other.renderQueue;
    enableInstancing = other.enableInstancing;
}

bool Material::HasProperty(int32_t id) const {
    const std::string& name = Shader::PropertyName(id);
    // Searches the shader's list only when no map has the name; the null check before the call
    // protects the dereference in here.
    const auto declared = [&] {
        const auto& known = shader->properties;
        return std::find(known.begin(), known.end(), name) != known.end();
    };
    return floats.contains(name) || vectors.contains(name) || textures.contains(name) ||
           (shader && declared());
}

int32_t Material::FindPass(std::string_view name) const {
    if (!shader) return -1;
    const auto& passes = shader->passes;
    auto found =
        std::find_if(passes.begin(), passes.end(), [&](const auto& pass) { return pass.name == name; });
    return found == passes.end() ? -1 : int32_t(found - passes.begin());
}

int32_t Material::RenderQueue() const {
    // Zero is an override, too; only a negative value defers to the shader. With -1 and a shader
    // at 3000 the result is 3000, and without a shader 2000.
    return renderQueue >= 0 ? renderQueue : shader ? shader->renderQueue : 2000;
}

bool Material::IsKeywordEnabled(const std::string& keyword) const {
    return std::find(keywords.begin(), keywords.end(), keyword) != keywords.end();
}
void Material::SetKeyword(const std::string& keyword, bool enabled) {
    // Keeps an enabled keyword from being listed twice.
    if (enabled == IsKeywordEnabled(keyword)) return;
    if (enabled)
        keywords.push_back(keyword);
    else
        std::erase(keywords, keyword);
}

template <class T>
static T ValueOr(const std::map<std::string, T>& values, int32_t id) {
    // Uses find because operator[] would insert the name, after which HasProperty would report it
    // as set.
    auto found = values.find(Shader::PropertyName(id));
    return found == values.end() ? T() : found->second;
}
float Material::GetFloat(int32_t id) const { return float(ValueOr(floats, id)); }
void Material::SetFloat(int32_t id, float value) { floats[Shader::PropertyName(id)] = value; }
// Integers share the map of floats, so SetInt and SetFloat on one id overwrite each other. Its
// doubles hold every int32_t exactly, where a float would turn 16777217 into 16777216.
int32_t Material::GetInt(int32_t id) const { return base::TruncToInt(ValueOr(floats, id)); }
void Material::SetInt(int32_t id, int32_t value) { floats[Shader::PropertyName(id)] = value; }
Vector4 Material::GetVector(int32_t id) const { return ValueOr(vectors, id); }
void Material::SetVector(int32_t id, Vector4 value) { vectors[Shader::PropertyName(id)] = value; }
// Colours are stored as vectors, so one that was never set reads as all zero, not as the opaque
// white of a default Color.
Color Material::GetColor(int32_t id) const {
    Vector4 v = GetVector(id);
    return {v.x, v.y, v.z, v.w};
}
void Material::SetColor(int32_t id, Color c) { SetVector(id, {c.r, c.g, c.b, c.a}); }
Ref<Texture> Material::GetTexture(int32_t id) const { return ValueOr(textures, id); }
void Material::SetTexture(int32_t id, const Ref<Texture>& value) {
    textures[Shader::PropertyName(id)] = value;
}

void ShaderVariantCollection::Fields(FieldVisitor& v) { v("shaders", shaders); }

void ShaderVariantCollection::WarmUp(const Ref<Shader>& shader, std::vector<VertexElement> layout) {
    // Warming the same shader name again replaces its layout. The shader must not be null.
    warmed[shader->Name()] = std::move(layout);
}

}  // namespace engine
