/*
 * Gives graphics depth in two ways. The outer bevel and the depth effect put shifted, tinted
 * copies at the front of the vertex stream through AddLayers, so that the originals are drawn over
 * them. The inner bevel leaves the shape alone: Refresh writes its settings into the key of the
 * object's material, and Modify fills in coordinates for the shader. The effects work on one
 * stream in turn, so their order decides which vertices get copied.
 */
#include "widgets/effects/BevelEffects.h"

#include "engine/FieldVisitor.h"
#include "ui/text/Text.h"
#include "widgets/effects/StreamArea.h"
#include "widgets/effects/UIMaterialEffect.h"

using engine::Vector2;
using engine::Vector3;

// Draws changed copies of the last `count` vertices behind all others, the first layer hindmost. The shader
// gives them no overlay and no bevel of their own.
template <class Change>
static void AddLayers(std::vector<UIVertex>& verts, size_t layers, size_t count, Change change) {
    verts.insert(verts.begin(), layers * count, UIVertex());
    // Taken after the insert, which may move the storage. With count no larger than the old size,
    // the source lies behind the new vertices and isn't overwritten.
    const UIVertex* source = verts.data() + verts.size() - count;
    for (size_t i = 0; i < layers * count; ++i) {
        verts[i] = source[i % count];
        change(verts[i], i / count);
    }
}
static void ClearSecondCoordinates(const engine::Component& effect, std::span<UIVertex> copies) {
    // Without a UIMaterialEffect on the object the copies keep their uv1.
    if (!effect.Get<UIMaterialEffect>()) return;
    for (UIVertex& vertex : copies) vertex.uv1 = {};
}

// ---- UIOuterBevel -------------------------------------------------------------------------------

void UIOuterBevel::Fields(engine::FieldVisitor& v) {
    StreamEffect::Fields(v);
    v("highlightColor", highlightColor);
    v("shadowColor", shadowColor);
    v("bevelDirectionAndDepth", bevelDirectionAndDepth);
    v("useGraphicAlpha", useGraphicAlpha);
}

bool UIOuterBevel::Modify(std::vector<UIVertex>& verts) {
    static constexpr struct {
        bool isLight;
        Vector2 by;  // times the depth
    } Layers[] = {{false, {0.75f, -0.75f}},
                  {false, {1, 0.5f}},
                  {false, {-0.5f, -1}},
                  {true, {-1, 0.5f}},
                  {true, {-0.5f, 1}}};
    const Color32 dark = ToColor32(shadowColor), light = ToColor32(highlightColor);
    const size_t count = verts.size();
    AddLayers(verts, std::size(Layers), count, [&](UIVertex& vertex, size_t layer) {
        // With a depth of (2, 2) the first layer goes by (1.5, -1.5), to the right and down.
        const Vector2 by = Scale(bevelDirectionAndDepth, Layers[layer].by);
        vertex.position = vertex.position + Vector3{by.x, by.y, 0};
        Tint(vertex, Layers[layer].isLight ? light : dark, useGraphicAlpha);
    });
    ClearSecondCoordinates(*this, std::span(verts).first(verts.size() - count));
    return true;
}

// ---- UIDepthEffect ------------------------------------------------------------------------------

void UIDepthEffect::Fields(engine::FieldVisitor& v) {
    StreamEffect::Fields(v);
    v("effectColor", effectColor);
    v("directionAndDepth", directionAndDepth);
    v("depthPerspectiveStrength", depthPerspectiveStrength);
    v("onlyInitialCharactersGenerateDepth", onlyInitialCharactersGenerateDepth);
    v("useGraphicAlpha", useGraphicAlpha);
}

// The text's own letters come last; what effects before this one have made stands behind them.
bool UIDepthEffect::Modify(std::vector<UIVertex>& verts) {
    size_t count = verts.size();
    if (onlyInitialCharactersGenerateDepth) {
        // Ten letters that an outer bevel has turned into 60 quads give min(60, 10) * 6 = 60, the
        // last vertices of the stream. A graphic that isn't a Text gives 0.
        const auto text = engine::Cast<Text>(GetGraphic());
        count = text ? std::min(count / 6, text->Generator().Quads().size()) * 6 : 0;
    }
    if (count == 0) return false;

    constexpr size_t Layers = 4;
    // Measured before the copies exist, as the perspective refers to the letters where they stand.
    const StreamArea area = StreamArea::OfVertices(std::span(verts).last(count));
    const Color32 color = ToColor32(effectColor);
    const size_t whole = verts.size();
    AddLayers(verts, Layers, count, [&](UIVertex& vertex, size_t layer) {
        // 0.25, 0.5, 0.75 and 1, for the shift and the perspective alike.
        const float part = float(layer + 1) / Layers;
        Vector3& at = vertex.position;
        at = at + Vector3{directionAndDepth.x, directionAndDepth.y, 0} * part;
        const Vector2 place = area.PlaceOf(at);
        // Pulls towards the middle: with strength 8 and part 1, a vertex at place.x 1 goes 4 to
        // the left, one at 0 goes 4 to the right. The sign for y differs because place.y runs
        // downwards.
        at.x -= depthPerspectiveStrength.x * part * (place.x - 0.5f);
        at.y += depthPerspectiveStrength.y * part * (place.y - 0.5f);
        Tint(vertex, color, useGraphicAlpha);
    });
    ClearSecondCoordinates(*this, std::span(verts).first(verts.size() - whole));
    return true;
}

// ---- UIInnerBevel -------------------------------------------------------------------------------

void UIInnerBevel::Fields(engine::FieldVisitor& v) {
    StreamEffect::Fields(v);
    v("highlightColor", highlightColor);
    v("highlightColorMode", highlightColorMode);
    v("shadowColor", shadowColor);
    v("shadowColorMode", shadowColorMode);
    v("bevelDirectionAndDepth", bevelDirectionAndDepth);
}

// It still counts as enabled while it is being destroyed.
void UIInnerBevel::Refresh() {
    UIMaterialEffect::ChangeKey(Owner(), [this](UIEffectMaterialKey& key) {
        key.EnableInnerBevel = IsEnabled() && life == engine::Life::Alive;
        key.HighlightColor = highlightColor;
        key.HighlightColorMode = highlightColorMode;
        key.ShadowColor = shadowColor;
        key.ShadowColorMode = shadowColorMode;
        key.HighlightOffset = bevelDirectionAndDepth * (1 / 500.0f);
    });
}

// Where no other effect has given coordinates, the shader finds (1, 1).
bool UIInnerBevel::Modify(std::vector<UIVertex>& verts) {
    // Rounds down to whole quads: of 14 vertices the first 12 are looked at.
    for (UIVertex& vertex : std::span(verts).first(verts.size() / 6 * 6)) {
        // Compares the squared length, so coordinates shorter than 0.00001 count as not given;
        // longer ones stay.
        const engine::Vector4 uv = vertex.uv1;
        if (uv.x * uv.x + uv.y * uv.y + uv.z * uv.z + uv.w * uv.w < 1e-10f) vertex.uv1 = {1, 1, 0, 0};
    }
    return true;
}
