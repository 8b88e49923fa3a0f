// What masks leave of what hangs below them, on their way through whole canvas passes.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "support/RectWorld.h"
#include "ui/graphics/Image.h"
#include "ui/masks/ClearMaskGraphic.h"
#include "ui/masks/Mask.h"
#include "ui/masks/RectMask2D.h"

using engine::Ref;
using engine::SceneObject;
using Reason = CanvasRenderer::RenderingReason;

namespace {

// The images share one material, so tests can tell by identity whether a mask put a copy in its
// place, and count the copies.
class Masks : public testing::Test, protected test::RectWorld {
protected:
    Masks() {
        shader = engine::CreateAsset<engine::Shader>();
        material = engine::Material::Create(shader);
    }
    Ref<Image> AddImage(const char* name, const Ref<SceneObject>& parent, engine::Vector2 at = {}) {
        auto image = Add(name, parent, {100, 100}, at)->AddComponent<Image>();
        image->SetMaterial(material);
        return image;
    }
    // Reads a setting back from the material, as the renderer would be given it.
    static float Stencil(const Ref<engine::Material>& of, const char* property) {
        return of->GetFloat(engine::Shader::PropertyToID(property));
    }
    // Needs a renderer that already has a material, so a step has to come first.
    static Ref<engine::Material> Drawn(const Ref<Image>& image) {
        return image->renderer.Materials().front();
    }

    Ref<engine::Shader> shader;
    Ref<engine::Material> material;
};

TEST_F(Masks, ARectangleCutsWhatHangsBelowIt) {
    auto outer = Add("outer", canvas, {300, 300});
    auto mask = outer->AddComponent<RectMask2D>();
    // Without a size of its own; it only carries both images, so moving it scrolls them together.
    auto content = Add("content", outer, {0, 0});
    // The far one covers 350 to 450, outside the mask's -150 to 150.
    auto near = AddImage("near", content), far = AddImage("far", content, {400, 0});
    int changes = 0;
    far->onCullStateChanged += EventAction_bool([&](bool) { ++changes; });
    world.Step();
    // Clip rectangles are in the canvas's units with the origin in its centre.
    EXPECT_EQ(near->renderer.ClipRect(), (engine::Rect{-150, -150, 300, 300}));
    EXPECT_FALSE(near->renderer.IsCulled());
    EXPECT_TRUE(far->renderer.Has(Reason::Maskable));
    EXPECT_EQ(far->renderer.Mesh(), nullptr) << "built though nobody sees it";

    // Now the near one covers -450 to -350 and the far one takes the middle, so they swap roles.
    content->Transform().AsRect()->SetAnchoredPosition({-400, 0});
    world.Step();
    EXPECT_TRUE(near->renderer.IsCulled());
    EXPECT_FALSE(far->renderer.IsCulled());
    EXPECT_NE(far->renderer.Mesh(), nullptr) << "what came into view is built in the same pass";
    // Once when it was culled in the first pass and once when it came into view.
    EXPECT_EQ(changes, 2);

    // A mask inside leaves what both show.
    auto inner = Add("inner", outer, {300, 300}, {200, 0});
    inner->AddComponent<RectMask2D>();
    near->Owner().SetParent(inner, false);
    world.Step();
    // The inner mask covers 50 to 350 and the outer one ends at 150, which leaves a width of 100.
    EXPECT_EQ(near->renderer.ClipRect(), (engine::Rect{50, -150, 100, 300}));
    outer->Transform().AsRect()->SetSizeDelta({200, 200});
    world.Step();
    // The outer one now ends at 100 and is 200 high, so 50 by 200 remain.
    EXPECT_EQ(near->renderer.ClipRect(), (engine::Rect{50, -100, 50, 200}));

    mask->SetEnabled(false);
    world.Step();
    EXPECT_EQ(near->renderer.ClipRect(), (engine::Rect{50, -150, 300, 300}));
    // No rectangle at all, which is different from an empty one: nothing cuts it any more.
    EXPECT_EQ(far->renderer.ClipRect(), std::nullopt);
    mask->SetEnabled(true);
    world.Step();
    EXPECT_EQ(far->renderer.ClipRect(), (engine::Rect{-100, -100, 200, 200}));
    // Destroying the mask while it is enabled must release its targets just as disabling it did.
    engine::DestroyImmediate(mask);
    world.Step();
    EXPECT_EQ(near->renderer.ClipRect(), (engine::Rect{50, -150, 300, 300}));
    EXPECT_EQ(far->renderer.ClipRect(), std::nullopt);
}

TEST_F(Masks, WhatLeavesARectangleIsWholeAgain) {
    auto list = Add("list", canvas, {100, 100});
    list->AddComponent<RectMask2D>();
    auto pooled = AddImage("pooled", list, {500, 0}), apart = AddImage("apart", list, {500, 0});
    world.Step();
    ASSERT_TRUE(pooled->renderer.IsCulled());

    // Through a pool, while the list goes.
    pooled->Owner().SetActive(false);
    // Changes its parent while inactive, so it still carries the old culling and has to lose it
    // when it is shown again.
    pooled->Owner().SetParent(canvas, false);
    auto layer = apart->Owner().AddComponent<Canvas>();
    // Sorting on its own takes the canvas, and what it draws, out of the list's mask, although it
    // still hangs below the list.
    layer->SetOverrideSorting(true);
    world.Step();
    EXPECT_FALSE(apart->renderer.IsCulled()) << "it stands on a canvas of its own";
    // Has to leave before the list is destroyed, or it would go with it.
    apart->Owner().SetParent(canvas, false);
    engine::DestroyImmediate(list);
    pooled->Owner().SetActive(true);
    world.Step();
    EXPECT_FALSE(pooled->renderer.IsCulled());
    EXPECT_EQ(pooled->renderer.ClipRect(), std::nullopt);
    // The destroyed mask must not be asked again by either of its former targets.
    EXPECT_THAT(world.log, testing::IsEmpty());
}

// Counts how often a mask cuts it.
struct Target : engine::Component, IClippable {
    TYPED(Target, engine::Component, "Test.Target")
    engine::Component& AsComponent() override { return *this; }
    void SetClipRect(const engine::Rect&, bool) override { ++count; }
    // Looks for its mask when it is enabled and leaves it when disabled, so that no mask goes on
    // cutting a disabled target.
    void OnEnable() override { RecalculateClipping(); }
    void OnDisable() override { LeaveMask(); }
    int count = 0;
};

TEST_F(Masks, ARectangleAtRestDoesNothing) {
    world.engine.types.Add<Target>();
    auto list = Add("list", canvas, {100, 100});
    list->AddComponent<RectMask2D>();
    auto target = Add("target", list, {10, 10})->AddComponent<Target>();
    auto beside = Add("beside", canvas, {10, 10});
    world.Step();
    world.Step();
    const int before = target->count;
    // A change elsewhere on the canvas makes a pass necessary, but no cutting.
    beside->Transform().AsRect()->SetAnchoredPosition({5, 5});
    world.Steps(3);
    EXPECT_EQ(target->count, before);
    list->Transform().AsRect()->SetAnchoredPosition({5, 5});
    world.Steps(3);
    // The move is worth a single cut, though three frames follow it.
    EXPECT_EQ(target->count, before + 1);
}

TEST_F(Masks, AStencilHoldsWhatHangsBelow) {
    // Each hangs below the one before, so the leaf is two masks deep.
    auto outer = AddImage("outer", canvas), inner = AddImage("inner", &outer->Owner()),
         leaf = AddImage("leaf", &inner->Owner());
    auto mask = outer->Owner().AddComponent<Mask>();
    inner->Owner().AddComponent<Mask>();
    world.Step();
    EXPECT_EQ(Stencil(Drawn(outer), "_Stencil"), 1);
    EXPECT_EQ(Stencil(Drawn(outer), "_StencilComp"), 8);
    // Every level adds a bit: 1 for the outer mask, 1 + 2 = 3 for the inner one. The leaf reads
    // both bits, and the inner mask's pop material goes back to 1.
    EXPECT_EQ(Stencil(Drawn(inner), "_Stencil"), 3);
    EXPECT_EQ(Stencil(Drawn(inner), "_StencilComp"), 3);
    EXPECT_EQ(Stencil(inner->renderer.PopMaterial(), "_Stencil"), 1);
    EXPECT_EQ(Stencil(Drawn(leaf), "_StencilReadMask"), 3);
    // Two for each mask, to draw and to pop, and one for the leaf.
    EXPECT_EQ(StencilMaterial::Count(), 5u);

    // Hidden and shown again.
    leaf->Owner().SetActive(false);
    world.Step();
    // The hidden leaf gives its copy back; keeping it would let the count grow with every change.
    EXPECT_EQ(StencilMaterial::Count(), 4u);
    leaf->Owner().SetActive(true);
    world.Step();
    EXPECT_EQ(Stencil(Drawn(leaf), "_StencilReadMask"), 3);

    mask->SetEnabled(false);
    world.Step();
    EXPECT_EQ(Drawn(outer), material);
    EXPECT_EQ(outer->renderer.PopMaterial(), nullptr);
    // Without the outer mask, the inner one moves up to the first level and the leaf reads only
    // bit 1.
    EXPECT_EQ(Stencil(Drawn(leaf), "_StencilReadMask"), 1);
    // Disables the image, not the mask component beside it.
    inner->SetEnabled(false);
    world.Step();
    EXPECT_EQ(Drawn(leaf), material) << "a mask without its graphic masks nothing";
    EXPECT_EQ(StencilMaterial::Count(), 0u);
}

TEST_F(Masks, AnotherClearsTheStencil) {
    auto shape = AddImage("shape", canvas);
    shape->Owner().AddComponent<Mask>();
    auto clear = Add("clear", &shape->Owner(), {100, 100})->AddComponent<ClearMaskGraphic>();
    clear->SetMaterial(material);
    world.Step();
    EXPECT_FALSE(clear->IsRaycastTarget());
    // Asking for the material again has to replace the copy in use, not add one: the count stays
    // at one for the shape and one for what clears it.
    for (int i = 0; i < 3; ++i) {
        clear->SetMaterialDirty();
        world.Step();
        EXPECT_EQ(StencilMaterial::Count(), 2u);
    }
    EXPECT_EQ(Stencil(clear->renderer.Materials().front(), "_ColorMask"), 0);
    // The clearing graphic takes over the pop, so the shape must not do it as well; once that
    // graphic is gone, the shape gets its pop material back.
    EXPECT_EQ(shape->renderer.PopMaterial(), nullptr);
    engine::Destroy(&clear->Owner());
    world.Steps(2);
    EXPECT_NE(shape->renderer.PopMaterial(), nullptr);
}

// Those that use a copy already get it, too, when one of them asks again.
TEST(StencilMaterials, WhatTheirBaseGetsLaterReachesThem) {
    // Declared first and therefore destroyed last, after the materials below have let go of their
    // copies.
    test::TestEngine world;
    const auto base = engine::CreateAsset<engine::Material>("base");
    const auto texture = engine::CreateAsset<engine::Texture>("late");
    StencilMaterial first, second;
    first.Set(base, {.reference = 1});
    // Set after the first copy was made. The second request has the same base and settings, so it
    // finds that copy and has to bring it up to date.
    base->textures["_EmojiTex"] = texture;
    second.Set(base, {.reference = 1});
    EXPECT_EQ(first.Get()->textures["_EmojiTex"], texture);
    EXPECT_EQ(StencilMaterial::Count(), 1u);
}

TEST_F(Masks, WhatIsCutOffCannotBeTouched) {
    auto list = Add("list", canvas, {100, 100}, {500, 500});
    list->AddComponent<RectMask2D>();
    auto image = AddImage("image", list, {50, 0});
    // The mask covers 450 to 550 and the image 500 to 600, so x = 510 lies in both and 590 only in
    // the image. No step comes before, so the answer can't depend on a finished pass.
    EXPECT_TRUE(image->Raycast({510, 500}, nullptr));
    EXPECT_FALSE(image->Raycast({590, 500}, nullptr));
}

}  // namespace
