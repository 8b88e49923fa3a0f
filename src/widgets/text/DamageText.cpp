/*
 * Shows fight numbers as rows of quads in one shared mesh, each written once and then animated by
 * the shader. ShowDamage finds a style by its name and checks its animation; ShowMeshDamage then
 * lays the letters into the next row and stores motion, colour and start time in the vertex
 * channels. DamageText goes straight to that second step with a font and animations of its own.
 * Both paths need a registered controller: Register creates the mesh and hooks it to the filter
 * and the font texture, and nothing can be shown before that.
 */
#include "widgets/text/DamageText.h"

#include <algorithm>

#include "assets/FontAttach.h"
#include "base/Format.h"
#include "engine/Bind.h"
#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "engine/Renderer.h"

using engine::Ref;
using engine::Vector3;
using QelEngine::WebGL::FontAttachs;

// Set by Register and cleared in OnDestroy by the controller it names, so it is null between two
// controllers.
static Ref<DamageTextControllerUV> instance;

void AnimationData::Fields(engine::FieldVisitor& v) {
    v("lifeTime", lifeTime);
    v("baseOffset", baseOffset);
    v("move1", move1);
    v("move2", move2);
    v("scaleAndAlpha", scaleAndAlpha);
}
void FightTextAsset::Fields(engine::FieldVisitor& v) {
    v("assetName", assetName);
    v("font", font);
    v("animationDataId", animationDataId);
    v("breakAnimationDataId", breakAnimationDataId);
}
void DamageTextControllerUV::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("listFightText", listFightText);
    v("listAnimationData", listAnimationData);
    v("listBreakAnimationData", listBreakAnimationData);
    v("oneFontSize", oneFontSize);
    v("maxFontCount", maxFontCount);
}

// ---- its life -----------------------------------------------------------------------------------

const Ref<DamageTextControllerUV>& DamageTextControllerUV::GetInstance() { return instance; }

void DamageTextControllerUV::Start() {
    // A second controller gets no mesh here. It stays idle until Update finds the place empty.
    if (instance) return engine::LogError("Multiple create DamageTextControllerUV");
    Register();
}

void DamageTextControllerUV::Register() {
    instance = this;
    sceneStart = engine::Current().time.sceneStart;
    CreateMesh();
    // A texture that is at hand is set now; one that loads later comes by the callback.
    UpdateTexture(FontAttachs::GetFontTexture());
    FontAttachs::FontTextureLoadCallBack(engine::Bind<&DamageTextControllerUV::UpdateTexture>(this));
    auto filter = Get<engine::MeshFilter>();
    if (!filter) filter = Owner().AddComponent<engine::MeshFilter>();
    filter->SetSharedMesh(fontMesh);
}

void DamageTextControllerUV::OnDestroy() {
    // One that never registered must not clear the reference to the one in use.
    if (instance == this) instance = nullptr;
    engine::Destroy(fontMesh);
}

// With another scene time begins anew, and would play the old numbers once more.
void DamageTextControllerUV::Update() {
    if (!instance) Register();  // it has taken the place of one that was still there when it started
    const double now = engine::Current().time.sceneStart;
    if (std::exchange(sceneStart, now) != now) ResetMesh();
}

void DamageTextControllerUV::UpdateTexture(const Ref<engine::Texture>& texture) {
    const auto renderer = Get<engine::MeshRenderer>();
    const auto material = renderer ? renderer->SharedMaterial() : nullptr;
    if (texture && material) material->textures["_MainTex"] = texture;
}

// ---- the mesh -----------------------------------------------------------------------------------

// Corners from the lower left one on, against the clock.
static void PlaceQuad(engine::Mesh& mesh, size_t quad, float x, float width, float height, float z) {
    const Vector3 corners[] = {
        {x, -height / 2, z}, {x + width, -height / 2, z}, {x + width, height / 2, z}, {x, height / 2, z}};
    // Each quad owns four vertices in a row: quad 3 fills 12 to 15.
    std::ranges::copy(corners, mesh.vertices.begin() + std::ptrdiff_t(quad * 4));
}

void DamageTextControllerUV::CreateMesh() {
    constexpr int32_t MostLetters = 100'000;  // what was authored may be any number
    // The row length is bounded first, as the bound of the count is derived from it: with 10
    // letters up to 10,000 numbers fit, and the quads never exceed 100,000. Both stay at least 1,
    // which the remainders here and in ShowMeshDamage need.
    oneFontSize = std::clamp(oneFontSize, 1, MostLetters);
    maxFontCount = std::clamp(maxFontCount, 1, MostLetters / oneFontSize);
    fontMesh = engine::CreateAsset<engine::Mesh>("DamageText");
    engine::Mesh& mesh = *fontMesh;
    const size_t quads = size_t(oneFontSize) * size_t(maxFontCount);
    mesh.vertices.resize(quads * 4);
    mesh.normals.resize(quads * 4);
    mesh.tangents.resize(quads * 4);
    mesh.colors.resize(quads * 4, {0, 0, 0, 0});
    for (size_t quad = 0; quad < quads; ++quad) {
        const auto column = float(quad % size_t(oneFontSize));
        // Rows are centred on 0: with 10 letters the first quad starts at -120 and the last one
        // ends at 120.
        PlaceQuad(mesh, quad, -12 * float(oneFontSize) + 24 * column, 24, 31, 0);
        mesh.uv.insert(mesh.uv.end(), {{0, 0}, {1, 0}, {1, 1}, {0, 1}});
        for (int32_t corner : {0, 2, 1, 0, 3, 2}) mesh.triangles.push_back(int32_t(quad * 4) + corner);
    }
    mesh.uv2 = mesh.uv;
    mesh.Upload();
    mesh.SetBounds({{}, {1e9f, 1e9f, 1e9f}});  // the shader puts the numbers where they are seen
}

void DamageTextControllerUV::ResetMesh() {
    // With all corners in one point a quad has no area. ShowMeshDamage places the corners of its
    // row anew, so later numbers appear again.
    if (fontMesh) std::ranges::fill(fontMesh->vertices, Vector3());
}

// ---- numbers ------------------------------------------------------------------------------------

void DamageTextControllerUV::ShowDamage(const std::string& assetName, const std::string& value, bool isBreak,
                                        Vector3 startPosition) {
    // Of two of the same name the last one counts.
    const auto style = std::ranges::find(listFightText.rbegin(), listFightText.rend(), assetName,
                                         &FightTextAsset::assetName);
    // Without a mesh, as before registering, this ends with the same message as an unknown name.
    if (!fontMesh || style == listFightText.rend())
        return engine::LogError(base::Format("FightTextAsset is null or not have name {0}", assetName));
    const auto& animations = isBreak ? listBreakAnimationData : listAnimationData;
    const int32_t id = isBreak ? style->breakAnimationDataId : style->animationDataId;
    if (id < 0 || size_t(id) >= animations.size())
        return engine::LogError(
            base::Format("AnimationDatas out of range assetName({0}) isBreak({1})", assetName, isBreak));
    ShowMeshDamage(style->font, value, animations[size_t(id)], startPosition);
}

void DamageTextControllerUV::ShowMeshDamage(const Ref<engine::Font>& font, const std::string& value,
                                            const AnimationData& animation, Vector3 startPosition) {
    const std::u16string letters = base::ToUtf16(value);
    if (letters.empty() || !font || !fontMesh) return;
    engine::Mesh& mesh = *fontMesh;
    const int32_t size = oneFontSize, length = int32_t(letters.size());
    // A longer number is reported but still shown, cut to its first letters: before is 0 then, and
    // the loop ends at the row's size.
    if (length > size)
        engine::LogError(base::Format("单个伤害超过网格数量，OneFontSize={0} value={1}", size, length));
    const auto first = size_t(lastFontIndex) * size_t(size);
    // Rows are taken in turn. With 5 rows the sixth number overwrites the first, whether or not
    // that has faded.
    lastFontIndex = (lastFontIndex + 1) % maxFontCount;

    const engine::CharacterInfo* zero = font->Find(u'0');
    const float width = zero ? zero->maxX : 24, height = zero ? -zero->minY : 31;
    // Blanks around the letters centre them: 3 letters in a row of 10 get 3 blanks before and 4
    // after.
    const int32_t before = std::max(size - length, 0) / 2 * (size - length >= 2);
    const Vector3 start = startPosition + animation.baseOffset;
    float pen = -width * float(size) / 2;
    for (int32_t i = 0; i < size; ++i) {
        const size_t quad = first + size_t(i);
        const bool isBlank = i < before || i - before >= length;
        const engine::CharacterInfo* letter = isBlank ? nullptr : font->Find(letters[size_t(i - before)]);
        const float wide = letter ? letter->maxX : width, high = letter ? -letter->minY : height;
        PlaceQuad(mesh, quad, pen, wide, high, animation.lifeTime);
        // A letter that the font lacks takes no room and is hidden; a blank is as wide as a zero.
        if (letter || isBlank) pen += wide;

        const engine::Vector2 hidden{-1, 0};
        const engine::Rect uv = letter ? letter->uv : engine::Rect();
        const engine::Vector2 corners[] = {{uv.x, uv.y},
                                           {uv.x + uv.width, uv.y},
                                           {uv.x + uv.width, uv.y + uv.height},
                                           {uv.x, uv.y + uv.height}};
        for (size_t corner = 0; corner < 4; ++corner)
            mesh.uv[quad * 4 + corner] = letter ? corners[corner] : hidden;
    }

    const engine::Time& time = engine::Current().time;
    const Vector3 move = animation.move1;
    // The start time, counted from the scene's start: this is why Update empties the mesh when
    // that changes.
    const auto now = float(time.scaled - time.sceneStart);
    const auto fill = [&](auto& channel, auto content) {
        std::fill_n(channel.begin() + std::ptrdiff_t(first * 4), size * 4, content);
    };
    // Every vertex of the row gets the same values, blanks included, so nothing of the row's
    // former number is left.
    fill(mesh.uv2, engine::Vector2{start.x, start.y});
    fill(mesh.colors, animation.scaleAndAlpha);
    fill(mesh.normals, animation.move2);
    fill(mesh.tangents, engine::Vector4{move.x, move.y, move.z, now});
}

// ---- numbers of their own way -------------------------------------------------------------------

void DamageText::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("font", font);
    v("normal", normal);
    v("break", breaking);
}
void DamageText::Show(const std::string& value, Vector3 position, const AnimationData& animation) {
    // Without a registered controller the number is dropped silently.
    if (instance) instance->ShowMeshDamage(font, value, animation, position);
}
