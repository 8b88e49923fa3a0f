// Texts on a canvas: their meshes, the room that they ask for, and when they are built anew.
#include "ui/text/Text.h"

#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "engine/AuthoredData.h"
#include "support/TestEngine.h"
#include "ui/RegisterTypes.h"
#include "ui/UIStartup.h"
#include "ui/canvas/Canvas.h"
#include "ui/canvas/CanvasUpdate.h"
#include "ui/graphics/UIData.h"
#include "ui/graphics/UIDefaults.h"

using engine::Ref;

namespace {

// The texts and looks of a template.
struct Table final : UIData {
    // Gives the same answers for every index, values that differ from what the text's own data
    // says.
    TYPED(Table, UIData, "Test.Table")
    std::string GetString(int32_t) override { return "table"; }
    FontData GetFontData(int32_t) override { return {.fontSize = 30}; }
};

struct Counter final : MeshEffect {
    // Mesh effects run whenever a mesh is built, which makes the count a record of the builds.
    TYPED(Counter, MeshEffect, "Test.Counter")
    void ModifyMesh(VertexBuilder&) override { ++count; }
    int count = 0;
};

// Letters are half as wide as they are high.
class Texts : public testing::Test {
protected:
    // The order matters: the types and the default font must be there before Make adds the first
    // text, and the canvas before anything is put on it.
    Texts() {
        ui::RegisterTypes(world.engine.types);
        world.engine.types.Add<Table>();
        world.engine.types.Add<Counter>();
        world.engine.updateCanvases = &CanvasUpdate::Run;
        FontData::SetDefaultFont(font = engine::CreateAsset<engine::Font>("font"));
        canvas = engine::SceneObject::Create("canvas");
        canvas->AddComponent<Canvas>();
        text = Make("a<b>b</b> c");
    }
    ~Texts() override {
        // The default font and the UI defaults are static and would otherwise reach into the next
        // test.
        FontData::SetDefaultFont(nullptr);
        UIDefaults::Clear();
    }

    Ref<Text> Make(const char* value) {
        auto object = engine::SceneObject::Create("text", canvas);
        object->AddComponent<engine::RectTransform>();
        // Added before the text, so that it sees the first build as well.
        object->AddComponent<Counter>();
        auto made = object->AddComponent<Text>();
        // Makes letters of 10 by 20, from which the expected numbers below follow.
        made->Change<&FontData::fontSize>(20);
        made->SetText(value);
        return made;
    }
    // Whether the next frame gives it a new mesh.
    bool IsBuilt(const Ref<Text>& which) {
        // Steps the world itself, so it also uses up whatever was pending: asking twice in a row
        // gives false the second time.
        const int before = which->Get<Counter>()->count;
        world.Step();
        return which->Get<Counter>()->count > before;
    }

    test::TestEngine world;
    Ref<engine::Font> font;
    Ref<engine::SceneObject> canvas;
    Ref<Text> text;
};

TEST_F(Texts, EveryUnitIsAQuad) {
    world.Step();
    const auto& mesh = *text->renderer.Mesh();
    // Characters of the tags get quads too, but without any extent, so indices into the string and
    // into the mesh stay the same.
    ASSERT_EQ(mesh.vertices.size(), 11 * 4u);
    EXPECT_EQ(mesh.vertices[0].position, (engine::Vector3{-50, 50, 0}));
    EXPECT_EQ(mesh.vertices[2].position, (engine::Vector3{-40, 30, 0}));
    EXPECT_EQ(mesh.vertices[1 * 4].position, mesh.vertices[1 * 4 + 2].position);  // inside the tag
    // The c is the fourth visible character, after a, b and the space: -50 + 3 * 10.
    EXPECT_EQ(mesh.vertices[10 * 4].position.x, -20);
    text->Change<&FontData::alignment>(engine::TextAnchor::LowerRight);
    text->SetColor({1, 0, 0, 1});
    world.Step();
    EXPECT_EQ(text->renderer.Mesh()->vertices[10 * 4 + 2].position, (engine::Vector3{50, -50, 0}));
    EXPECT_EQ(text->renderer.Mesh()->vertices[0].color, (Color32{255, 0, 0, 255}));
}

TEST_F(Texts, TheyAskForTheirRoom) {
    // Four visible characters of 10; the tags take no room.
    EXPECT_EQ(text->GetLayoutSize(0).preferred, 40);
    EXPECT_EQ(text->GetLayoutSize(1).preferred, 20);
    text->SetText("aaaa aaaa aaaa");
    // All 14 characters in one line, though the text is only 100 wide. The height does count the
    // wrapping: ten letters fit, so the third word makes a second line of 20.
    EXPECT_EQ(text->PreferredWidth(), 140);
    EXPECT_EQ(text->PreferredHeight(), 40);
    canvas->Get<Canvas>()->SetScaleFactor(2);  // plays no part in units
    EXPECT_EQ(text->PreferredWidth(), 140);
    EXPECT_EQ(text->PreferredHeight(), 40);
}

TEST_F(Texts, OnlyWhatChangedIsBuilt) {
    EXPECT_TRUE(IsBuilt(text));
    EXPECT_FALSE(IsBuilt(text));
    text->SetText("new");
    EXPECT_TRUE(IsBuilt(text));
    text->Change<&FontData::lineSpacing>(2);
    EXPECT_TRUE(IsBuilt(text));
    // Setting what is already there must not mark the text.
    text->Change<&FontData::lineSpacing>(2);
    text->SetText("new");
    EXPECT_FALSE(IsBuilt(text));
    // Turning it off and on by itself keeps the mesh, as nothing it depends on has changed.
    text->SetEnabled(false);
    text->SetEnabled(true);
    EXPECT_FALSE(IsBuilt(text));

    canvas->Get<Canvas>()->SetScaleFactor(2);  // letters of twice as many pixels
    EXPECT_TRUE(IsBuilt(text));
    text->SetEnabled(false);
    // The scale changes while the text is disabled and can't react, so it has to notice when it is
    // enabled.
    canvas->Get<Canvas>()->SetScaleFactor(3);
    text->SetEnabled(true);
    EXPECT_TRUE(IsBuilt(text));
}

TEST_F(Texts, TheyFollowTheirFont) {
    auto other = engine::CreateAsset<engine::Font>("other");
    auto own = Make("own"), hidden = Make("hidden");
    own->SetFont(other);
    world.Step();
    hidden->SetEnabled(false);
    font->textureRebuilt.Raise();
    // Only users of the rebuilt font are concerned, and this one has its own.
    EXPECT_FALSE(IsBuilt(own));
    hidden->SetEnabled(true);  // its letters lie elsewhere by now
    EXPECT_TRUE(IsBuilt(hidden));
    other->textureRebuilt.Raise();
    EXPECT_TRUE(IsBuilt(own));
    engine::DestroyImmediate(own);
    // The event converts to whether anyone still listens, so a destroyed text must have signed
    // off.
    EXPECT_FALSE(other->textureRebuilt);

    // Texts without a font of their own move to the new default, and their listening moves along.
    FontData::SetDefaultFont(other);
    EXPECT_TRUE(IsBuilt(text));
    EXPECT_FALSE(font->textureRebuilt);
    text->SetFont(font);
    EXPECT_TRUE(font->textureRebuilt);
    // The font goes while the text still uses it; the text has to be built again without it.
    engine::DestroyImmediate(font);
    EXPECT_TRUE(IsBuilt(text));
}

TEST_F(Texts, TheTemplatesTableComesFirst) {
    auto fromTemplate = [&] {
        const auto tree = nlohmann::json::parse(R"({"name": "o", "components": [{"type": "Test.Table"},
            {"type": "Engine.UI.Text", "text": "own", "fontSize": 5, "uiData": "#1"}]})");
        return engine::Instantiate(engine::ReadTree(tree, engine::ResolvePackaged, true), canvas)
            ->Get<Text>();
    };
    auto read = fromTemplate();
    EXPECT_EQ(read->GetText(), "table");
    // The table's 30 wins over the 5 in the text's own data.
    EXPECT_EQ(read->GetFontData().fontSize, 30);
    read->SetText("set");
    // A copy of a text that was set by code keeps that value and doesn't read the table again.
    EXPECT_EQ(engine::Instantiate(&read->Owner(), canvas)->Get<Text>()->GetText(), "set");
    // With this flag off, the text's own data counts. The flag is static, so it is put back at the
    // end.
    UIStartup::s_IsAssetBunlde = false;
    EXPECT_EQ(fromTemplate()->GetText(), "own");
    UIStartup::s_IsAssetBunlde = true;
}

}  // namespace
