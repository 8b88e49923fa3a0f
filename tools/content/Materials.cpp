/*
 * Builds the material tables as eight pools of binary records that name each other by index.
 * Adding a material works from the inside out: property names and vectors first, then the list of
 * properties, then the record that refers to them. Names and GUIDs go into the caller's string
 * table, which is held by reference and has to outlive this object.
 */
#include "content/Materials.h"

#include <fmt/ranges.h>

#include "content/Packs.h"

namespace content {

int64_t Materials::Pool::Index(const ByteWriter& element) {
    // The count is also the next index: the first element gets 0, the next different one 1. For an
    // equal element emplace changes nothing and gives the earlier place.
    auto [place, isNew] = places.emplace(element.bytes, count);
    if (isNew) Append(element);
    return place->second;
}

// Doesn't enter the element in places, so two equal materials still get an id each.
void Materials::Pool::Append(const ByteWriter& element) {
    elements.Put(element.bytes);
    ++count;
}

Materials::Materials(StringTable& s) : strings(s) {
    // Brings the count to 1, so the first material added gets id 1.
    materials.Append(ByteWriter().I16(0).I16(0).I16(0).I16(0).U8(0));  // id 0 stands for no material
}

int64_t Materials::PropertyName(const std::string& name) {
    return names.Index(ByteWriter().Text16(name).I32(strings.Id(name)));
}

int64_t Materials::PropertyList(const std::vector<MaterialProperty>& properties) {
    ByteWriter list;
    list.I16(int64_t(properties.size()));
    for (const MaterialProperty& property : properties) {
        const auto& [x, y, z, w] = property.value;
        list.I16(PropertyName(property.name)).U8(int64_t(property.type));
        // Both forms take four bytes, a float or an index with two bytes of zero, so each property
        // has the same size.
        if (property.type == MaterialProperty::Type::Float)
            list.F32(x);
        else
            list.I16(vectors.Index(ByteWriter().F32(x).F32(y).F32(z).F32(w))).I16(0);
    }
    return lists.Index(list);
}

// The place is noted before the append, while the count is still this shader's index.
void Materials::AddShader(const std::string& name, const std::vector<MaterialProperty>& defaults) {
    if (!shaderPlaces.emplace(name, shaders.count).second)
        throw std::invalid_argument("the shader " + name + " is there twice");
    shaders.Append(ByteWriter().Text16(name).I16(PropertyList(defaults)));
}

int32_t Materials::Add(const Material& material, const std::string& name) {
    // Looked up before anything is written, so an unknown shader leaves the tables as they were.
    auto shader = shaderPlaces.find(material.shader);
    if (shader == shaderPlaces.end()) throw std::invalid_argument("no shader " + material.shader);
    ByteWriter record;
    // Keywords are joined in the order given, so "A B" and "B A" are two sets.
    record.I16(shader->second)
        .I16(PropertyList(material.properties))
        .I16(keywordSets.Index(ByteWriter().Text16(fmt::format("{}", fmt::join(material.keywords, " ")))))
        .I16(material.renderQueue)
        .U8(int64_t(material.textures.size()));
    for (const MaterialTexture& texture : material.textures)
        record.U16(textures.Index(ByteWriter()
                                      .I16(PropertyName(texture.property))
                                      .I32(strings.Id(texture.guid))
                                      .I32(strings.Id(texture.smallGuid))));
    auto id = int32_t(materials.count);
    materials.Append(record);
    if (!name.empty()) named.Append(ByteWriter().I32(strings.Id(name)).I32(id));
    return id;
}

Bytes Materials::Write() const {
    return WriteSections({names.Write(), vectors.Write(), lists.Write(), textures.Write(),
                          keywordSets.Write(), shaders.Write(), materials.Write(), named.Write()});
}

}  // namespace content
