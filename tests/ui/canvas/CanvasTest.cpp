/*
 * Builds small canvases in a UI world and checks what they hand to the engine: which items are
 * drawn, in what sequence and with what sorting order, how a root canvas is sized, and when a mesh
 * is kept. The draw tests go through Drawn(), which runs a frame first, so each expectation sees
 * the tree as it was changed just before. The other two step the world themselves and read
 * rectangles and vertices directly.
 */
#include "ui/canvas/Canvas.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/Format.h"
#include "engine/Visuals.h"
#include "support/UIWorld.h"
#include "ui/canvas/CanvasGroup.h"
#include "ui/canvas/CanvasScaler.h"

using testing::ElementsAre;

namespace {

class CanvasTest : public testing::Test, protected test::UIWorld {
protected:
    // Runs one frame, then flattens the layers into one list, each draw as its name and its
    // layer's order, so a single comparison covers both sequence and sorting.
    std::vector<std::string> Drawn() {
        world.Step();
        std::vector<std::string> names;
        for (const auto& layer : world.engine.visuals.canvases)
            for (const auto& draw : *layer.draws)
                names.push_back(base::Format("{0} {1}", draw.drawable->Description(), layer.order));
        return names;
    }
};

}  // namespace

TEST_F(CanvasTest, DrawsItsGraphicsInTheTreesOrder) {
    const auto back = Add("back", 0, 0, 10, 10);
    const auto window = Add("window", 0, 0, 10, 10);
    Add("button", 0, 0, 10, 10, window);
    const auto front = Add("front", 0, 0, 10, 10);
    EXPECT_THAT(Drawn(), ElementsAre("back 0", "window 0", "button 0", "front 0"));

    front->SetSiblingIndex(0);
    back->SetActive(false);
    EXPECT_THAT(Drawn(), ElementsAre("front 0", "window 0", "button 0"));

    // The group's alpha covers its whole subtree: at 0 the button below the window drops out of
    // the draws too.
    window->AddComponent<CanvasGroup>()->SetAlpha(0);
    EXPECT_THAT(Drawn(), ElementsAre("front 0"));
    window->Get<CanvasGroup>()->SetAlpha(0.5f);
    // Called for its frame alone. The last draw is then the button, so the 0.5 read below came
    // down to it from the window's group.
    Drawn();
    EXPECT_EQ(world.engine.visuals.canvases[0].draws->back().alpha, 0.5f);
}

TEST_F(CanvasTest, CanvasesBelowHaveTheirOwnOrderOrThatOfTheirs) {
    root->Get<Canvas>()->SetSortingOrder(100);
    Add("flat", 0, 0, 10, 10);
    const auto inner = AddCanvas("inner", root);
    Add("in", 0, 0, 10, 10, inner);
    // Without an override the inner canvas takes over the root's 100; its own order counts only
    // once overrideSorting is on.
    EXPECT_THAT(Drawn(), ElementsAre("flat 100", "in 100"));

    inner->Get<Canvas>()->SetOverrideSorting(true);
    inner->Get<Canvas>()->SetSortingOrder(105);
    EXPECT_THAT(Drawn(), ElementsAre("flat 100", "in 105"));

    engine::DestroyImmediate(inner);
    EXPECT_THAT(Drawn(), ElementsAre("flat 100"));
}

TEST_F(CanvasTest, ARootFillsWhatItsCameraSees) {
    root->AddComponent<CanvasScaler>()->uiScaleMode = CanvasScaler::ScaleMode::ScaleWithScreenSize;
    root->Get<CanvasScaler>()->referenceResolution = {500, 250};
    root->Get<Canvas>()->SetMode(RenderMode::ScreenSpaceCamera);
    world.Step();
    const engine::RectTransform& place = *root->Transform().AsRect();
    // The rectangle keeps the reference size while its corners span 1000 by 500, so the canvas is
    // scaled by 2. Its origin lies in the middle, hence -250 and -125.
    EXPECT_EQ(place.Rect(), (engine::Rect{-250, -125, 500, 250}));
    const auto corners = place.WorldCorners();
    EXPECT_NEAR(corners[0].x, 0, 0.01f);
    EXPECT_NEAR(corners[0].y, 0, 0.01f);
    EXPECT_NEAR(corners[2].x, 1000, 0.01f);
    EXPECT_NEAR(corners[2].y, 500, 0.01f);
}

TEST_F(CanvasTest, AtRestNothingIsBuiltAnew) {
    const auto image = Add("image", 0, 0, 10, 10)->Get<Image>();
    world.Step();
    const auto mesh = image->renderer.Mesh();
    ASSERT_TRUE(mesh);
    // Hiding and showing between two frames changes nothing that is drawn, so the same mesh must
    // still be there and the image must not be left dirty.
    image->Owner().SetActive(false);
    image->Owner().SetActive(true);
    world.Step();
    EXPECT_EQ(mesh, image->renderer.Mesh());
    EXPECT_FALSE(image->IsDirty());
    EXPECT_EQ(mesh->vertices[2].position, (engine::Vector3{10, 10, 0}));

    image->Owner().SetActive(false);  // what changes while it is hidden shows afterwards
    image->Transform().AsRect()->SetSizeDelta({20, 10});
    image->Owner().SetActive(true);
    world.Step();
    // This reads the mesh fetched before the change, so it has to be refilled in place; a new mesh
    // in the renderer would leave the old width of 10 here.
    EXPECT_EQ(mesh->vertices[2].position, (engine::Vector3{20, 10, 0}));
}
