/*
 * Puts visual effects on an image or a text, lets the canvas rebuild, and checks the resulting
 * material or vertices. Material effects are judged by shader keywords, property values and
 * whether materials are shared and destroyed in time. Vertex effects are judged by the unrolled
 * triangle list, six entries to a quad, where later quads are drawn over earlier ones. An image's
 * quad starts at its lower left corner and a letter's at its upper left, so the same index means
 * different corners in the two.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/RunNumber.h"
#include "support/UIWorld.h"
#include "ui/canvas/CanvasUpdate.h"
#include "ui/graphics/Shadow.h"
#include "ui/text/Text.h"
#include "widgets/RegisterTypes.h"
#include "widgets/effects/BevelEffects.h"
#include "widgets/effects/GeometryEffects.h"
#include "widgets/effects/LetterPlaces.h"
#include "widgets/effects/UIClipModifier.h"
#include "widgets/effects/UIGradient.h"
#include "widgets/effects/UIGrayscale.h"
#include "widgets/effects/UIMaterialEffect.h"
#include "widgets/effects/UIOverlayTexture.h"

using engine::Ref;
using engine::Vector2;
using engine::Vector3;
using testing::ElementsAre;

namespace {

// Letters are half as wide as they are high.
class EffectsTest : public testing::Test, protected test::UIWorld {
protected:
    // Canvas updates are hooked into the world's step, which is what rebuilds meshes and materials
    // in these tests. The members are made before this body runs, so the font exists when it
    // becomes the default.
    EffectsTest() {
        widgets::RegisterTypes(world.engine.types);
        world.engine.updateCanvases = &CanvasUpdate::Run;
        FontData::SetDefaultFont(font);
    }
    // The default font is shared by all texts and would outlast the fixture, so it is taken back
    // before the font member goes.
    ~EffectsTest() override { FontData::SetDefaultFont(nullptr); }

    // With a font size of 20 a letter is 10 wide, and a line takes the upper 20 of the 50 in
    // height. The expected numbers below rest on these sizes.
    Ref<Text> AddText(const char* value, float width = 100) {
        auto object = Place(engine::SceneObject::Create("text", root), 0, 0, width, 50);
        auto text = object->AddComponent<Text>();
        text->Change<&FontData::fontSize>(20);
        text->SetText(value);
        return text;
    }
    // Marks the graphic as changed, runs one step to rebuild it, and writes out the vertex of each
    // triangle index in turn. The changes made just before are therefore included, without a step
    // by the caller.
    std::vector<UIVertex> Vertices(const Ref<Graphic>& graphic) {
        graphic->SetVerticesDirty();
        world.Step();
        const UIMesh& mesh = *graphic->renderer.Mesh();
        std::vector<UIVertex> stream;
        for (const int32_t index : mesh.triangles) stream.push_back(mesh.vertices[size_t(index)]);
        return stream;
    }
    // The left edges of the letters.
    std::vector<float> Lefts(const Ref<Graphic>& text) {
        const auto stream = Vertices(text);
        std::vector<float> lefts;
        // A quad has six entries, and the first one of a letter lies on its left edge.
        for (size_t i = 0; i < stream.size(); i += 6) lefts.push_back(stream[i].position.x);
        return lefts;
    }
    // Runs a step first, so that the pending changes are in the material that is returned.
    Ref<engine::Material> MaterialOf(const Ref<Graphic>& graphic) {
        world.Step();
        return graphic->renderer.Materials().at(0);
    }

    Ref<engine::Font> font = engine::CreateAsset<engine::Font>("font");
    Ref<Image> image = Add("image", 0, 0, 100, 50)->Get<Image>();
};

float Value(const Ref<engine::Material>& material, const char* name) {
    return material->GetFloat(engine::Shader::PropertyToID(name));
}

// ---- materials ----------------------------------------------------------------------------------

TEST_F(EffectsTest, GraphicsThatLookTheSameShareAMaterial) {
    // The effects find their shader by this name, so it has to exist before the first of their
    // materials is built.
    engine::CreateAsset<engine::Shader>("UI/Effect")->keep = true;
    auto other = Add("other", 0, 0, 10, 10)->Get<Image>();
    for (const auto& graphic : {image, other})
        graphic->Owner().AddComponent<UIGrayscale>()->SetGrayScale(128);
    const auto shared = MaterialOf(image);
    EXPECT_EQ(MaterialOf(other), shared);
    EXPECT_THAT(shared->keywords, ElementsAre("UIEFFECT_GRAYSCALE_LERP"));
    // A level between 0 and 255 is blended: 128 gives 1 - 128 / 255, about 0.498. The full 255
    // needs no blending and has a keyword of its own, as seen further down.
    EXPECT_FLOAT_EQ(Value(shared, "_GrayLerp"), 1 - 128 / 255.0f);

    other->Get<UIGrayscale>()->SetGrayScale(255);
    EXPECT_THAT(MaterialOf(other)->keywords, ElementsAre("UIEFFECT_GRAYSCALE"));
    // The two graphics differ now, so there is one material for each. Going by count shows that
    // materials nobody uses any more are not kept.
    EXPECT_EQ(UIEffectMaterials::Count(), 2u);
    // This component was not added by the test: it came along with the gray effect and is what
    // supplies the shared material.
    other->Get<UIMaterialEffect>()->SetEnabled(false);
    EXPECT_NE(MaterialOf(other), shared);
    other->Get<UIMaterialEffect>()->SetEnabled(true);
    world.Step();

    engine::Destroy(image->Get<UIGrayscale>());
    // Destroying takes effect with a step, and the material has to be built anew after it.
    world.Steps(2);
    EXPECT_THAT(MaterialOf(image)->keywords, ElementsAre());
    engine::Destroy(&image->Owner());
    engine::Destroy(&other->Owner());
    world.Steps(2);
    // The last user is gone, so the shared material must be destroyed too and not just forgotten.
    EXPECT_EQ(UIEffectMaterials::Count(), 0u);
    EXPECT_FALSE(shared);
}

TEST_F(EffectsTest, EffectsOfOneGraphicMeetInItsMaterial) {
    // 300.7 is cut to 300, and its low 8 bits are 300 - 256 = 44, the value expected below.
    image->Owner().AddComponent<UIBlur>()->SetBlur(300.7f);  // its low 8 bits
    MaterialOf(image);
    EXPECT_TRUE(world.Logged("Can not found shader: 'UI/Effect'"));
    world.log.clear();
    // Between Raise and Begin a missing shader is not reported, although the material is built
    // again with the shader still absent.
    RunNumber::Raise();
    image->SetMaterialDirty();
    MaterialOf(image);
    RunNumber::Begin();
    EXPECT_THAT(world.log, ElementsAre()) << "a restart takes the shader before the screens";
    engine::CreateAsset<engine::Shader>("UI/Effect")->keep = true;

    auto overlay = image->Owner().AddComponent<UIOverlayTexture>();
    overlay->SetOverlayTexture(engine::CreateAsset<engine::Texture>());
    auto bevel = image->Owner().AddComponent<UIInnerBevel>();
    // Three effects on one graphic add their keywords to the same material and do not replace each
    // other's.
    EXPECT_THAT(MaterialOf(image)->keywords,
                testing::UnorderedElementsAre("UIEFFECT_BLUR", "UIEFFECT_OVERLAY", "UIEFFECT_INNER_BEVEL"));
    EXPECT_EQ(Value(MaterialOf(image), "_BlurDistance"), 44);
    // A speed other than 0 moves the overlay, which is a different keyword and not an additional
    // one.
    overlay->SetSpeed(0.5f);
    engine::Destroy(bevel);
    world.Step();
    EXPECT_THAT(MaterialOf(image)->keywords,
                testing::UnorderedElementsAre("UIEFFECT_BLUR", "UIEFFECT_OVERLAY_ANIMATION"));
    overlay->SetEnabled(false);
    // A setter may rebuild the material, but it must not bring back the keyword of a disabled
    // effect.
    overlay->SetSpeed(1);  // it stays off
    EXPECT_THAT(MaterialOf(image)->keywords, ElementsAre("UIEFFECT_BLUR"));
}

TEST_F(EffectsTest, AGraphicThatIsClippedKeepsOneCopyOfItsMaterial) {
    image->SetMaterial(engine::CreateAsset<engine::Material>());
    image->Owner().AddComponent<Kestrel::UIClipModifier>();
    const auto first = MaterialOf(image);
    EXPECT_THAT(first->keywords, ElementsAre("ENABLE_UI_CLIP"));
    // A rebuild makes a new copy of the material. The copy before it must be destroyed, or each
    // rebuild would leave one behind.
    image->SetMaterialDirty();
    const auto second = MaterialOf(image);
    EXPECT_FALSE(first);
    EXPECT_TRUE(second);
    // The last copy belongs to the component and has to go with the graphic.
    engine::Destroy(&image->Owner());
    world.Steps(2);
    EXPECT_FALSE(second);
}

// ---- vertices -----------------------------------------------------------------------------------

TEST_F(EffectsTest, BevelsStandBehindTheirGraphic) {
    const auto plain = Vertices(image);
    image->SetColor({1, 1, 1, 0.5f});
    auto bevel = image->Owner().AddComponent<UIOuterBevel>();
    bevel->SetBevelDirectionAndDepth({2, 2});
    const auto stream = Vertices(image);
    // Six quads of six: the image itself comes last, at 30, and the five of the bevel before it,
    // so they are drawn behind.
    ASSERT_EQ(stream.size(), 36u);
    EXPECT_EQ(stream[0].position, (Vector3{1.5f, -1.5f, 0}));
    // The bevel takes on the alpha of its graphic: 0.5 * 255 is 127.5, rounded to 128. The dark
    // side stands at 0 and the light one at 18.
    EXPECT_EQ(stream[0].color, (Color32{0, 0, 0, 128}));
    EXPECT_EQ(stream[18].position, (Vector3{-2, 1, 0}));
    EXPECT_EQ(stream[18].color, (Color32{255, 255, 255, 128}));
    for (size_t i = 0; i < 6; ++i) EXPECT_EQ(stream[30 + i].position, plain[i].position);
}

TEST_F(EffectsTest, OnlyATextsOwnLettersGetDepth) {
    auto text = AddText("ab");
    text->Owner().AddComponent<Shadow>();
    const auto plain = Vertices(text);
    // Two letters and their two shadows make four quads. The shadows come first, so the letters
    // themselves start at 12.
    ASSERT_EQ(plain.size(), 24u);
    auto depth = text->Owner().AddComponent<UIDepthEffect>();
    auto stream = Vertices(text);
    // Four layers of the two letters, 12 entries each, and then the 24 that were there before. The
    // shadow is not given depth, or the layers would be twice as long.
    ASSERT_EQ(stream.size(), 4 * 12 + 24u);
    for (size_t layer = 0; layer < 4; ++layer) {
        // The layers go out in quarters of the full offset, from 0.25 for the first to 1 for the
        // last.
        const float by = float(layer + 1) / 4;
        EXPECT_EQ(stream[layer * 12].position, plain[12].position + (Vector3{-by, by, 0}));
    }
    EXPECT_TRUE(std::equal(plain.begin(), plain.end(), stream.end() - 24));

    depth->SetDirectionAndDepth({0, 0});
    depth->SetDepthPerspectiveStrength({10, 0});
    stream = Vertices(text);
    EXPECT_EQ(stream[36].position.x, plain[12].position.x + 5);  // the left edge, in the last layer
    // The first of four layers has a quarter of the last one's shift: 5 / 4 = 1.25.
    EXPECT_EQ(stream[0].position.x, plain[12].position.x + 1.25f);
    text->SetText("");
    // An empty text has no vertices, and the effect must leave it so.
    EXPECT_TRUE(Vertices(text).empty());
}

TEST_F(EffectsTest, GradientsRunOverAllOrOverEachLetter) {
    const auto reds = [](const std::vector<UIVertex>& stream) {
        std::vector<int> found;
        for (size_t i = 0; i < 6; ++i) found.push_back(stream[i].color.r);
        return found;
    };
    auto text = AddText("ab");  // in the upper 20 of 50
    auto onText = text->Owner().AddComponent<UIGradient>(),
         onImage = image->Owner().AddComponent<UIGradient>();
    // By default the gradient runs down each letter by itself, from 255 at the top to 0 at the
    // bottom. The order of the values differs from the image's because the quads start at
    // different corners.
    EXPECT_THAT(reds(Vertices(text)), ElementsAre(255, 255, 0, 0, 0, 255));
    EXPECT_THAT(reds(Vertices(image)), ElementsAre(0, 255, 255, 255, 0, 0));
    onText->SetGradientMode(UIGradient::GradientModeEnum::GlobalFullRect);
    // Over the whole rectangle the letters reach down just to 30 of 50, so their lower edge has 30
    // / 50 * 255 = 153.
    EXPECT_THAT(reds(Vertices(text)), ElementsAre(255, 255, 153, 153, 153, 255));
    onText->SetGradientMode(UIGradient::GradientModeEnum::GlobalTextArea);
    onText->SetGradientDirection(UIGradient::GradientDirectionEnum::Horizontal);
    // The area is now as wide as the two letters, so the right edge of the first lies in the
    // middle: 0.5 * 255, rounded to 128.
    EXPECT_THAT(reds(Vertices(text)), ElementsAre(255, 128, 128, 128, 255, 255));

    image->SetColor({0.5f, 0.5f, 0.5f, 0.5f});
    onImage->SetColor1({1, 0, 0, 0.5f});
    onImage->SetColorMode(UIGradient::ColorModeEnum::Multiply);
    // Red is 0.5 * 255, rounded to 128. For alpha a half is taken three times: 0.125 * 255 = 31.9,
    // rounded to 32.
    EXPECT_EQ(Vertices(image)[1].color, (Color32{128, 0, 0, 32}));
    onImage->SetUseGraphicAlpha(false);
    onImage->SetColorMode(UIGradient::ColorModeEnum::Additive);
    // Added up, red and alpha go beyond the range and stop at 255, while green and blue keep the
    // image's 128.
    EXPECT_EQ(Vertices(image)[1].color, (Color32{255, 128, 128, 255}));

    // What is nearly the same builds nothing.
    world.Step();
    onImage->SetColor1({1, 0, 1e-6f, 0.5f});
    EXPECT_FALSE(image->IsDirty());
}

TEST_F(EffectsTest, OverlaysAreLaidOnLettersOrOnTheWhole) {
    auto text = AddText("ab");
    auto overlay = text->Owner().AddComponent<UIOverlayTexture>();
    // Entry 8 is the lower right corner of the second letter, which is (1, 0) when the texture is
    // laid on each letter.
    EXPECT_EQ(Vertices(text)[8].uv1, (engine::Vector4{1, 0, 0, 0}));
    overlay->SetTextureMode(UIOverlayTexture::TextureModeEnum::GlobalFullRect);
    // In the whole rectangle the same corner lies at 20 of 100 across and 30 of 50 up.
    EXPECT_FLOAT_EQ(Vertices(text)[8].uv1.x, 0.2f);
    EXPECT_FLOAT_EQ(Vertices(text)[8].uv1.y, 0.6f);
}

TEST_F(EffectsTest, GraphicsAreBentAndTurned) {
    // From the lower left corner to the right, by way of the top.
    const auto corners = [&] {
        const auto stream = Vertices(image);
        return std::vector{stream[0].position, stream[1].position, stream[2].position, stream[4].position};
    };
    // Reads the corners with the effect in place and removes it at once, so that the next effect
    // starts from the plain image.
    const auto with = [&](auto effect) {
        auto found = corners();
        engine::DestroyImmediate(effect);
        return found;
    };
    auto skew = image->Owner().AddComponent<UISkew>();
    skew->SetUpperLeftOffset({10, 0});
    EXPECT_THAT(with(skew),
                ElementsAre(Vector3{0, 0, 0}, Vector3{10, 50, 0}, Vector3{100, 50, 0}, Vector3{100, 0, 0}));

    auto flipped = image->Owner().AddComponent<UIFlippable>();
    flipped->SetHorizontal(true);
    flipped->SetVertical(true);
    // Disabling the component doesn't undo the flip: each corner is still expected at the opposite
    // one.
    flipped->SetEnabled(false);
    EXPECT_THAT(with(flipped),
                ElementsAre(Vector3{100, 50, 0}, Vector3{100, 0, 0}, Vector3{0, 0, 0}, Vector3{0, 50, 0}));

    auto curved = image->Owner().AddComponent<UICurvedText>();
    EXPECT_EQ(corners()[1].y, 50);
    curved->SetPhase(0.5f);
    EXPECT_FLOAT_EQ(with(curved)[1].y, 50.5f);

    const auto around = with(image->Owner().AddComponent<UICylinderText>());
    // The left edge keeps x = 0 and moves to z = -220. The width is laid around a cylinder of that
    // radius, so x = 100 becomes 220 * sin(100 / 220), about 96.6.
    EXPECT_EQ(around[1], (Vector3{0, 50, -220}));
    EXPECT_FLOAT_EQ(around[2].x, 220 * std::sin(100 / 220.0f));

    auto& place = *image->Transform().AsRect();
    place.SetSizeDelta({0, 0});  // no area: all stays where it is
    skew = image->Owner().AddComponent<UISkew>();
    EXPECT_EQ(with(skew)[2], (Vector3{0, 0, 0}));
}

TEST_F(EffectsTest, HalfAPictureIsMirroredIntoAWholeOne) {
    auto sprite = engine::CreateAsset<engine::Sprite>();
    sprite->rect = {0, 0, 30, 20};
    image->SetSprite(sprite);
    auto mirror = image->Owner().AddComponent<UIImageMirror>();
    // The x of a quad's first corner and of the one opposite. In a mirrored quad the first is the
    // larger.
    const auto xs = [&](size_t quad) {
        const auto stream = Vertices(image);
        return std::pair(stream.at(quad * 6).position.x, stream.at(quad * 6 + 2).position.x);
    };
    // The picture is squeezed into the left half of 100, and its mirror image runs from the right
    // edge back to the middle, so the two meet at 50.
    EXPECT_EQ(xs(0), std::pair(0.0f, 50.0f));
    EXPECT_EQ(xs(1), std::pair(100.0f, 50.0f));
    // The sprite is 30 by 20. Mirroring sideways doubles the preferred width and leaves the height
    // alone.
    EXPECT_EQ(mirror->GetLayoutSize(0).preferred, 60);
    EXPECT_EQ(mirror->GetLayoutSize(1).preferred, 20);

    mirror->SetMirrorMode(UIImageMirror::MirrorModeType::Quad);
    const auto stream = Vertices(image);
    // Mirrored both ways, the picture fills four quarters of 50 by 25, each with a quad of its
    // own.
    ASSERT_EQ(stream.size(), 24u);
    EXPECT_EQ(stream[18].position, (Vector3{100, 25, 0}));  // the last one's "lower left" and "upper right"
    EXPECT_EQ(stream[20].position, (Vector3{50, 0, 0}));
    image->SetType(Image::ImageType::Filled);
    // A filled image is left alone by the mirror, so switching the mirror off must not change a
    // vertex.
    const auto filled = Vertices(image);
    mirror->SetEnabled(false);
    EXPECT_EQ(Vertices(image), filled);
}

// ---- letters ------------------------------------------------------------------------------------

TEST_F(EffectsTest, LettersAreSpacedWithinTheirLines) {
    auto text = AddText("ab\ncd");
    auto spacing = text->Owner().AddComponent<UILetterSpacing>();
    spacing->SetSpacing(0.1f);
    // The spacing is 0.1 of the font size, so 2 is added to the letter's width of 10. The line
    // break has a quad of its own in the middle, whose place doesn't matter.
    EXPECT_THAT(Lefts(text), ElementsAre(0, 12, testing::_, 0, 12));
    text->Change<&FontData::alignment>(engine::TextAnchor::UpperRight);
    // Right-aligned lines grow to the left: the last letter stays at 90, and the one before it
    // goes from 80 to 78.
    EXPECT_THAT(Lefts(text), ElementsAre(78, 90, testing::_, 78, 90));
    text->Change<&FontData::alignment>(engine::TextAnchor::UpperLeft);
    text->SetText("<b>ab</b>");
    const auto lefts = Lefts(text);
    // The three characters of the tag have quads too, so the visible letters are numbers 3 and 4.
    // They must be spaced as if the tag weren't there.
    EXPECT_EQ(lefts[3], 0);
    EXPECT_EQ(lefts[4], 12);

    image->Owner().AddComponent<UILetterSpacing>();
    // Without a text beside it the effect reports that and passes the image's one quad through.
    EXPECT_EQ(Vertices(image).size(), 6u);
    EXPECT_TRUE(world.Logged("LetterSpacing: Missing Text component"));
}

TEST_F(EffectsTest, ATextIsSpreadOverAWidth) {
    auto text = AddText("abc", 60);
    text->Owner().AddComponent<UITextExpand>();
    // Three letters take 30 of 60. The other 30 is shared by the two gaps, so each letter starts
    // 10 + 15 after the one before.
    EXPECT_THAT(Lefts(text), ElementsAre(0, 25, 50));
    text->SetText("abcdefgh");  // wider
    // Eight letters need 80, more than the 60 there is. They are not pushed together, so the
    // second still starts at 10.
    EXPECT_EQ(Lefts(text)[1], 10);

    auto skipping = Load(R"({"name": "text", "components": [
        {"type": "Engine.RectTransform", "pivot": [0, 0]}, {"type": "Engine.UI.Text", "text": "abc",
         "fontSize": 10}, {"type": "UITextExpand", "fitWidth": 45, "skips": [-1]}]})");
    // At size 10 a letter is 5 wide, which leaves 30 of the 45 to spread. The skip of -1 takes the
    // last gap out, so the first gets it all: 5 + 30 = 35, then 40.
    EXPECT_THAT(Lefts(skipping->Get<Text>()), ElementsAre(0, 35, 40));
}

}  // namespace
