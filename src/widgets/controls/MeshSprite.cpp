/*
 * Turns a sprite's corners, texture coordinates and triangles into a mesh and hands it to the mesh
 * filter and renderer beside it. All instances share one material; the texture, which differs,
 * goes into each renderer's property block. A sprite set before Awake is only kept, and Awake then
 * shows it.
 */
#include "widgets/controls/MeshSprite.h"

#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "engine/Mesh.h"

using engine::Ref;

// One for all sprites, as long as its shader's archive is there.
static const Ref<engine::Material>& SharedMaterial() {
    static Ref<engine::Material> m_material;
    if (m_material && m_material->shader) return m_material;
    // A material that has lost its shader is dropped and made anew from a fresh lookup.
    engine::DestroyImmediate(m_material);
    if (const auto shader = engine::Shader::Find("UI/SpriteMesh"))
        m_material = engine::Material::Create(shader);
    return m_material;
}

void MeshSprite::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("sprite", m_sprite);
}
void MeshSprite::Awake() {
    meshFilter = Get<engine::MeshFilter>();
    meshRenderer = Get<engine::MeshRenderer>();
    if (m_sprite) Show();
}
void MeshSprite::OnDestroy() { engine::Destroy(mesh); }

void MeshSprite::SetSprite(const Ref<engine::Sprite>& value) {
    m_sprite = value;
    Show();
}

void MeshSprite::Show() {
    if (!meshFilter || !meshRenderer) return;  // not awake yet
    meshRenderer->SetSharedMaterial(SharedMaterial());
    meshRenderer->propertyBlock = {};
    // The mesh belongs to this component, so the old one goes before each rebuild, and clearing
    // the sprite leaves none behind.
    engine::Destroy(std::exchange(mesh, {}));
    meshFilter->SetSharedMesh({});
    if (!m_sprite) return;
    static const int32_t mainTexture = engine::Shader::PropertyToID("_MainTex");
    meshRenderer->propertyBlock.textures[mainTexture] = m_sprite->texture;

    mesh = engine::CreateAsset<engine::Mesh>(m_sprite->Name());
    for (engine::Vector2 corner : m_sprite->vertices) mesh->vertices.push_back({corner.x, corner.y, 0});
    mesh->uv = m_sprite->uv;
    mesh->triangles = m_sprite->triangles;
    mesh->Upload();
    meshFilter->SetSharedMesh(mesh);
}
