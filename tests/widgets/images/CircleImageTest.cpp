/*
 * Builds discs from authored data, lets the world step once so that their meshes are made, and
 * checks the vertices. Both the sprite and the raw image kind go through the same full circle; the
 * other cases vary the segment count and the filled share. Four vertices are added per segment to
 * a first four, so the rim point after k segments is vertex 1 + 4k.
 */
#include "widgets/images/CircleImage.h"

#include <gtest/gtest.h>

#include "support/UIWorld.h"
#include "widgets/RegisterTypes.h"

using Kestrel::CircleImage;

namespace {

class CircleImageTest : public testing::Test, protected test::UIWorld {
protected:
    CircleImageTest() { widgets::RegisterTypes(world.engine.types); }
    // Of 100 x 100 around its middle.
    engine::Ref<Graphic> Open(const char* type, int segments, int percent) {
        const nlohmann::json data = {
            {"name", "disc"},
            {"components",
             {{{"type", "Engine.RectTransform"}, {"sizeDelta", {100, 100}}},
              {{"type", type}, {"segmentCount", segments}, {"fillPercent", percent}}}}};
        return engine::Instantiate(engine::ReadTree(data, engine::ResolvePackaged, true), root)
            ->Get<Graphic>();
    }
    // The reference points into the graphic's mesh, so a result that is needed longer is copied by
    // the caller.
    const std::vector<UIVertex>& Vertices(const engine::Ref<Graphic>& graphic) {
        world.Step();
        return graphic->renderer.Mesh()->vertices;
    }
};

TEST_F(CircleImageTest, ADiscIsAFanFromTheLeftEdge) {
    for (const char* type : {"Kestrel.CircleImage", "Kestrel.CircleRawImage"}) {
        const auto disc = Open(type, 36, 100);
        const auto& vertices = Vertices(disc);
        // 4 + 36 * 4 = 148, and the last rim point is vertex 1 + 4 * 36 = 145.
        ASSERT_EQ(vertices.size(), 148u);
        EXPECT_EQ(vertices[1].position, (engine::Vector3{-50, 0, 0}));
        EXPECT_NEAR(vertices[145].position.x, -50, 0.001) << "all the way round";
        const float middle = disc->Type().ShortName() == "CircleImage" ? 0 : 0.5f;  // it has no sprite
        EXPECT_FLOAT_EQ(vertices[2].uv0.x, middle);
        EXPECT_FLOAT_EQ(vertices[1].uv0.x, 0);
    }
    const auto quarter = Vertices(Open("Kestrel.CircleImage", 4, 25));
    // The four segments share the filled quarter, not the whole circle, so vertex 1 + 4 * 4 = 17
    // lies 90 degrees on from the left edge, at the bottom.
    EXPECT_NEAR(quarter[17].position.x, 0, 0.001);
    EXPECT_NEAR(quarter[17].position.y, -50, 0.001);
    EXPECT_EQ(Vertices(Open("Kestrel.CircleImage", 0, 100)).size(), 4u);
    EXPECT_TRUE(Vertices(Open("Kestrel.CircleImage", -1, 100)).empty());
    // Taken literally, 2^30 segments would need over four billion vertices, so a disc can come
    // back only if the count is limited. The third vertex from the end is again the last rim
    // point: at half a circle it lies at the right edge.
    EXPECT_NEAR(Vertices(Open("Kestrel.CircleImage", 1 << 30, 100)).back().uv0.x, 0, 0.001);
    EXPECT_NEAR(Vertices(Open("Kestrel.CircleImage", 1 << 30, 50)).end()[-3].position.x, 50, 0.1);
}

}  // namespace
