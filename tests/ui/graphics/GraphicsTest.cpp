/*
 * Checks the meshes that images, raw images, texts' data tables and mesh effects end up with. The
 * tests share one pattern: change a component, step the world so that the canvas pass rebuilds
 * what is marked, then read vertices, triangles and colours from the renderer. The fixture
 * supplies an image with a sprite, and each test gets a fresh one. Reading a mesh without a step
 * in between would show the state before the change.
 */
#include <gtest/gtest.h>

#include "base/Format.h"
#include "core/UpdateOrder.h"
#include "support/UIWorld.h"
#include "ui/UIStartup.h"
#include "ui/graphics/QelGraphic.h"
#include "ui/graphics/RawImage.h"
#include "ui/graphics/Shadow.h"
#include "ui/graphics/UIDataAttach.h"
#include "ui/graphics/UIDefaults.h"

using engine::Vector3;

namespace {

// The base is constructed before the members, so their initialisers may already call Add; the
// constructor body then finds both image and sprite in place.
class GraphicsTest : public testing::Test, protected test::UIWorld {
protected:
    GraphicsTest() {
        // These switches are static and outlive the fixture, so each test sets them instead of
        // relying on what ran before.
        Shadow::enabledShadow = Outline::enabledOutLine = true;
        sprite->texture = engine::CreateAsset<engine::Texture>();
        sprite->texture->width = sprite->texture->height = 100;
        // A part of 30 by 30 in a texture of 100 by 100, so texture coordinates are pixels divided
        // by 100: a border of 10 ends at 0.1.
        sprite->rect = {0, 0, 30, 30};
        image->SetSprite(sprite);
    }
    // The drawn area, by its triangles.
    float Area() {
        // Without the step, the mesh would still show the state before the latest setter.
        world.Step();
        const UIMesh& mesh = *image->renderer.Mesh();
        float area = 0;
        // Written as i + 2 < size because size() - 2 would wrap around for an empty mesh; that one
        // simply has the area 0.
        for (size_t i = 0; i + 2 < mesh.triangles.size(); i += 3) {
            const Vector3 a = mesh.vertices[size_t(mesh.triangles[i])].position;
            const Vector3 b = mesh.vertices[size_t(mesh.triangles[i + 1])].position;
            const Vector3 c = mesh.vertices[size_t(mesh.triangles[i + 2])].position;
            // The z of the cross product is twice the signed area. The absolute value makes the
            // winding irrelevant, and overlapping triangles count twice. Half of a 100 by 50 quad
            // gives 5000 / 2 = 2500.
            area += std::fabs(Cross(b - a, c - a).z) / 2;
        }
        return area;
    }
    // Holds for meshes whose quads share no vertices, four for each; it steps the world like Area
    // does.
    size_t Quads() {
        world.Step();
        return image->renderer.Mesh()->vertices.size() / 4;
    }

    // 100 by 50, hence the area of 5000 that the tests below start from.
    engine::Ref<Image> image = Add("image", 0, 0, 100, 50)->Get<Image>();
    engine::Ref<engine::Sprite> sprite = engine::CreateAsset<engine::Sprite>("sprite");
};

// More than a mesh can hold.
struct Crowd final : MeshEffect {
    TYPED(Crowd, MeshEffect, "Test.Crowd")
    void ModifyMesh(VertexBuilder& builder) override {
        // 65000 / 4 = 16250 quads are 65000 vertices, which alone would still fit; the image's own
        // four make it 65004.
        for (int i = 0; i < 65000 / 4; ++i) builder.AddUIVertexQuad({});
    }
};

// Stands somewhere else each frame, as what follows others does.
struct Runner final : engine::Component {
    // Moves by one unit a frame, far more than the tolerance of 0.01 in the companion test, so
    // lagging one frame behind would show.
    TYPED(Runner, engine::Component, "Test.Runner")
    void LateUpdate() override { Transform().SetPosition(Transform().Position() + Vector3{1, 0, 0}); }
};

TEST(UIMeshPoolTest, IdleMeshesDontKeepTheRoomOfLongTexts) {
    UIMeshPool pool;
    auto mesh = pool.Get();
    mesh->vertices.resize(10000);
    pool.Release(mesh);
    EXPECT_EQ(pool.Count(), 1u);
    // Capacity is what counts here, since clearing a vector leaves its memory allocated: a pool
    // that only cleared would still hold room for 10000 vertices.
    EXPECT_LT(pool.Get()->vertices.capacity(), 1000u);
}

}  // namespace

TEST_F(GraphicsTest, OneThatCantBeBuiltIsToldOnceAndStopsNoOther) {
    // Types are registered with the engine before a component of them is added.
    world.engine.types.Add<Crowd>();
    image->Owner().AddComponent<Crowd>();
    const auto next = Add("next", 0, 0, 10, 10)->Get<Image>();
    // Three frames, so that a failure repeated in each of them would be logged three times.
    world.Steps(3);
    EXPECT_EQ(world.CountLogged("Mesh can not have more than 65000 vertices"), 1);
    ASSERT_TRUE(next->renderer.Mesh());
    // The neighbour has no sprite and still gets its one quad, although the image before it failed
    // in the same pass.
    EXPECT_EQ(next->renderer.Mesh()->vertices.size(), 4u);
}

TEST_F(GraphicsTest, ImagesStretchTileAndFill) {
    EXPECT_FLOAT_EQ(Area(), 5000);
    image->SetPreserveAspect(true);
    // The square sprite fits into 100 by 50 as 50 by 50, which is 2500.
    EXPECT_FLOAT_EQ(Area(), 2500);
    image->SetPreserveAspect(false);

    // Ten on each side of a sprite of 30 leave a middle of 10 by 10, the tile used further down.
    sprite->border = {10, 10, 10, 10};
    image->SetType(Image::ImageType::Sliced);
    // Three columns by three rows; the corners keep their size while the area stays that of the
    // whole image.
    EXPECT_EQ(Quads(), 9u);
    EXPECT_FLOAT_EQ(Area(), 5000);
    EXPECT_FLOAT_EQ(image->renderer.Mesh()->vertices[0].uv0.x, 0);
    // Vertex 2 is the corner of the first quad opposite to vertex 0, where the left border ends:
    // 10 / 100.
    EXPECT_FLOAT_EQ(image->renderer.Mesh()->vertices[2].uv0.x, 0.1f);
    image->SetType(Image::ImageType::Tiled);  // tiles of 10: 8 and 3, and a border on each side
    // (8 + 2) * (3 + 2) = 50, as the borders repeat along the tiles.
    EXPECT_EQ(Quads(), 50u);
    EXPECT_FLOAT_EQ(Area(), 5000);

    image->SetType(Image::ImageType::Filled);
    for (const float amount : {1.0f, 0.5f, 0.25f}) {
        image->SetFillAmount(amount);
        // The covered area has to be proportional to the amount, for instance 1250 at 0.25; the
        // tolerance leaves room for rounding at the cut.
        EXPECT_NEAR(Area(), 5000 * amount, 0.1f) << amount;
    }
}

// Their mesh is kept meanwhile, whether the client runs from archives or not.
// Dimmers and plain panels are made of them.
TEST_F(GraphicsTest, RawImagesWithoutATextureArePlainAreas) {
    const auto dimmer = Load(R"({"name": "dimmer", "components": [{"type": "Engine.RectTransform"},
        {"type": "Engine.UI.RawImage", "color": [0, 0, 0, 0.5]}]})")
                            ->Get<RawImage>();
    world.Step();
    ASSERT_EQ(dimmer->renderer.Mesh()->vertices.size(), 4u);
    // An alpha of 0.5 is 127.5 of 255 and rounds up to 128.
    EXPECT_EQ(dimmer->renderer.Mesh()->vertices[0].color, (Color32{0, 0, 0, 128}));
}

TEST_F(GraphicsTest, WhatWasResizedWhileItWasHiddenFits) {
    for (const bool isAssetBundle : {true, false}) {
        UIStartup::Initialize(false, isAssetBundle);
        // Sets the starting width again, because the first round leaves the image at 200.
        image->Transform().AsRect()->SetSizeDelta({100, 50});
        EXPECT_FLOAT_EQ(Area(), 5000);
        image->Owner().SetActive(false);
        // The size changes while the object is inactive, so the mesh kept from before, of 5000, no
        // longer fits when it is shown.
        image->Transform().AsRect()->SetSizeDelta({200, 50});
        image->Owner().SetActive(true);
        EXPECT_FLOAT_EQ(Area(), 10000) << isAssetBundle;
    }
    // The startup settings don't belong to the fixture, so the last round's must not stay behind
    // for later tests.
    UIStartup::Initialize(false, true);
}

TEST_F(GraphicsTest, ImagesOfAbsurdMeasuresEnd) {
    image->SetType(Image::ImageType::Tiled);
    sprite->border = {-1e9f, 0, -1e9f, 0};
    // Only a loose bound: what matters is that the number of tiles doesn't grow with the size of
    // the border.
    EXPECT_LT(Quads(), 1000u);
    const auto wheel = Load(R"({"name": "wheel", "components": [{"type": "Engine.RectTransform"},
        {"type": "Engine.UI.Image", "imageType": 3, "fillMethod": 4, "fillAmount": 1e9}]})");
    wheel->Get<Image>()->SetSprite(sprite);
    world.Step();
    // Five quads, however large the fill amount that came in through the data.
    EXPECT_EQ(wheel->Get<Image>()->renderer.Mesh()->vertices.size(), 20u);
}

// A companion on a canvas of another order draws it; it keeps its place and groups.
TEST_F(GraphicsTest, OtherOrdersAreDrawnByACompanion) {
    const auto layer = engine::SceneObject::Create("UILayer", engine::SceneObject::Create("GameRoot"));
    layer->AddComponent<engine::RectTransform>();
    // The camera becomes a sibling of the layer, both directly below GameRoot.
    engine::SceneObject::Create("UICamera", layer->Parent())->AddComponent<engine::Camera>();
    const auto canvas = engine::SceneObject::Create("canvas");
    canvas->AddComponent<engine::RectTransform>();
    canvas->AddComponent<Canvas>();
    UIDefaults::SetCanvasTemplate(canvas);

    const auto object = Load(R"({"name": "badge", "components": [
        {"type": "Engine.RectTransform"}, {"type": "Engine.UI.RawImage", "useOverrideCanvas": true,
         "overrideCanvasOrder": 7}]})");
    const auto badge = object->Get<RawImage>();
    badge->SetTexture(sprite->texture);
    world.Steps(3);
    const auto companion = engine::Cast<QelGraphic>(badge->GetOverrideGraphic());
    ASSERT_TRUE(companion);
    EXPECT_EQ(companion->Owner().Parent()->Name(), "GraphicCanvas_7");
    // The badge keeps a mesh of its own, but an empty one; otherwise it would be drawn twice.
    EXPECT_EQ(badge->renderer.Mesh()->vertices.size(), 0u);
    EXPECT_EQ(companion->renderer.Mesh()->vertices.size(), 4u);
    EXPECT_EQ(companion->renderer.Texture(), sprite->texture);
    EXPECT_EQ(companion->renderer.Color().a, 1);
    layer->SetActive(false);
    layer->SetActive(true);
    world.Steps(2);
    EXPECT_EQ(companion->renderer.Color().a, 1) << "hidden and shown again";

    world.engine.types.Add<Runner>(UpdateOrder::Followers);
    object->AddComponent<Runner>();
    world.Steps(3);
    // The runner moves in LateUpdate, so this holds only if the companion takes its place after
    // the followers have moved.
    EXPECT_NEAR(companion->Transform().Position().x, object->Transform().Position().x, 0.01f);

    badge->SetIsForceRenderingOff(true);
    // The colour changes while nothing is drawn and must not get lost: one step after rendering is
    // allowed again, the companion is red.
    badge->SetColor({1, 0, 0, 1});
    world.Steps(3);
    EXPECT_TRUE(companion->renderer.IsCulled());
    badge->SetIsForceRenderingOff(false);
    world.Step();
    EXPECT_EQ(companion->renderer.Mesh()->vertices[0].color, (Color32{255, 0, 0, 255}));
    EXPECT_EQ(companion->renderer.Color().a, 1);
    badge->SetClippedAway(true);  // the companion isn't: its canvas has no such mask
    badge->SetColor({0, 1, 0, 1});
    world.Step();
    EXPECT_EQ(companion->renderer.Mesh()->vertices[0].color, (Color32{0, 255, 0, 255}));
    badge->SetClippedAway(false);

    object->SetActive(false);
    // Checked without a step: the companion goes together with its badge, not a frame later.
    EXPECT_FALSE(companion->IsEnabled());
    // A companion is itself a graphic with this option, and must not get a companion of its own.
    companion->ChangeUseOverrideCanvas(true);
    object->SetActive(true);
    EXPECT_EQ(badge->GetOverrideGraphic(), companion);  // from the idle ones
    EXPECT_EQ(companion->GetOverrideGraphic(), companion) << "one is enough";
    badge->ChangeUseOverrideCanvas(false);
    world.Step();
    EXPECT_EQ(badge->GetOverrideGraphic(), badge);
    // The badge draws itself again, so its mesh has to be refilled in the same step.
    EXPECT_EQ(badge->renderer.Mesh()->vertices.size(), 4u);
}

TEST_F(GraphicsTest, TemplatesKeepTheirTextsAndColoursInATable) {
    const auto table = [&](const char* buffer) {
        // The formatted string is a temporary that lives until the end of the full expression, so
        // the pointer from c_str() is valid throughout Load.
        return Load(base::Format(R"({"name": "t", "components": [{"type": "QelEngine.WebGL.UIDataAttach",
            "stringBuffer": "{0}", "colors": [[0, 1, 0, 1]]}]})",
                                 buffer)
                        .c_str())
            ->Get<UIDataAttach>();
    };
    const auto good = table("AgAAAAIAYWIAAA==");  // "ab" and nothing
    // One comparison for four indices: 0 and 1 are in the table, 2 and -1 lie outside and give
    // empty strings.
    EXPECT_EQ(good->GetString(0) + "|" + good->GetString(1) + good->GetString(2) + good->GetString(-1),
              "ab|");
    EXPECT_EQ(good->GetColor(0), (engine::Color{0, 1, 0, 1}));
    EXPECT_EQ(good->GetColor(1), engine::Color{});
    // Cut off, negative, larger than it is, none at all.
    for (const char* damaged : {"AgAAAAIAYQ==", "/////wIAYWI=", "AgAAAP9/YWI=", ""})
        EXPECT_EQ(table(damaged)->GetString(0), "") << damaged;
}

TEST_F(GraphicsTest, ShadowsLieBehindAndOutlinesAround) {
    image->Owner().AddComponent<Shadow>()->SetEffectDistance({3, -2});
    image->SetVerticesDirty();
    world.Step();
    const auto& shadow = image->renderer.Mesh()->vertices;
    // The effect writes separate triangles, six vertices for each quad: 6 for the shadow and 6 for
    // the image. The shadow comes first so that the image is drawn over it.
    ASSERT_EQ(shadow.size(), 12u);
    EXPECT_EQ(shadow[0].position, (Vector3{3, -2, 0}));
    EXPECT_EQ(shadow[0].color, (Color32{0, 0, 0, 128}));
    EXPECT_EQ(shadow[6].position, Vector3{});

    // Removed at once and before the outline is added, so that only the outline works on the next
    // mesh.
    engine::DestroyImmediate(image->Get<Shadow>());
    image->Owner().AddComponent<Outline>();
    image->SetVerticesDirty();
    world.Step();
    const auto& outline = image->renderer.Mesh()->vertices;
    // Four shifted copies and the image itself, 5 * 6 vertices; the original starts at 4 * 6 = 24
    // and is drawn last.
    ASSERT_EQ(outline.size(), 30u);
    EXPECT_EQ(outline[24].position, Vector3{});
    EXPECT_EQ(outline[24].color, Color32{});
}
