// Widgets whose pictures and objects come from archives.
#include "actors/AnimatorEvents.h"
#include "assets/AttachWorld.h"
#include "engine/Input.h"
#include "ui/canvas/Canvas.h"
#include "ui/events/EventSystem.h"
#include "ui/events/GraphicRaycaster.h"
#include "ui/events/StandaloneInputModule.h"
#include "ui/graphics/Image.h"
#include "widgets/RegisterTypes.h"
#include "widgets/controls/UIMouseClick.h"
#include "widgets/controls/UISpriteSwitch.h"

using engine::Ref;
using engine::SceneObject;

namespace {

// Makes the widgets' types known before any test reads a prefab or an object that names them.
class PooledWidgets : public test::AttachWorld {
protected:
    PooledWidgets() {
        widgets::RegisterTypes(world.engine.types);
        world.engine.types.Add<engine::Animator>();
        world.engine.types.Add<Kestrel::AnimatorEventDispatcher>();
    }
};

// A canvas that shows an effect at each tap on its UI, with a button of 100 by 100 as the one
// thing to hit.
class ClickEffects : public PooledWidgets {
protected:
    ClickEffects() {
        std::vector<test::Authored> effects;
        // In the text below the opening braces are doubled for Format, which would otherwise take
        // them for placeholders; the closing ones stand single.
        for (const char* name : {"clickeffect1.prefab", "clickeffect2.prefab", "clickeffect3.prefab"})
            effects.push_back({name, base::Format(R"({{"name": "{0}", "components": [
                {{"type": "Engine.RectTransform"}, {{"type": "Engine.Animator"}]})",
                                                  name)});
        AddArchive("misc/clickeffect", effects);
        Publish();
        auto events = SceneObject::Create("EventSystem");
        events->AddComponent<StandaloneInputModule>();
        events->AddComponent<EventSystem>();
        layer = SceneObject::Create("layer");
        layer->AddComponent<engine::RectTransform>()->SetSizeDelta({1000, 1000});
        layer->AddComponent<Canvas>()->SetMode(RenderMode::ScreenSpaceOverlay);
        layer->AddComponent<GraphicRaycaster>();
        layer->AddComponent<UIMouseClick>();
        auto button = SceneObject::Create("button", layer);
        button->AddComponent<engine::RectTransform>()->SetSizeDelta({100, 100});
        button->AddComponent<Image>();
        // The canvas is laid out in this frame; the button's position is read after it.
        Frame();
        middle = button->Transform().Position();
    }
    // Beside the button's middle.
    void Tap(float by) {
        auto& touches = world.engine.input->touches;
        touches = {{.position = {middle.x + by, middle.y}, .phase = engine::TouchPhase::Began}};
        Frame();
        touches.clear();
        Frames(10);
    }
    std::vector<std::string> Shown() const {
        std::vector<std::string> names;
        for (const SceneObject* child : layer->Children())
            if (child->Name() != "button") names.push_back(child->Name().substr(0, 12));
        return names;
    }

    Ref<SceneObject> layer;
    engine::Vector3 middle;
};

TEST_F(ClickEffects, ComeInTurnWhereTheUIIsTapped) {
    // 200 from the middle is beside the button, and a tap that hits no UI shows nothing.
    Tap(200);
    EXPECT_EQ(Shown(), std::vector<std::string>());
    // The fourth tap starts again with the first effect. A single name each time means that the
    // effect before has left the layer.
    for (const char* name : {"clickeffect1", "clickeffect2", "clickeffect3", "clickeffect1"}) {
        Tap(20);
        ASSERT_EQ(Shown(), std::vector<std::string>{name});
    }
    const SceneObject& effect = *layer->Children().back();
    EXPECT_EQ(effect.Transform().Position().x, middle.x + 20);
    // The event at the end of the animation takes the effect off the layer at once, without
    // waiting for a frame.
    effect.Get<Kestrel::AnimatorEventDispatcher>()->DispatchEvent("exit", "", {});
    EXPECT_EQ(Shown(), std::vector<std::string>());
}

TEST_F(PooledWidgets, ASwitchShowsItsSpritesAndTheImagesOwn) {
    AddAtlas("icons", {"a", "b"});
    Publish();
    const auto object = Make(R"({"type": "Test.NameTable"}, {"type": "Engine.UI.Image"},
        {"type": "QelEngine.WebGL.ImageAttach", "uiData": "#1", "bundleNameStrId": 0, "assetNameStrId": 1},
        {"type": "User.UISpriteSwitch", "sprites": [{"bundleName": "icons", "assetName": "b"}]})");
    const auto sprites = object->Get<User::UISpriteSwitch>();
    // Returns a condition for Soon(), since a sprite from an archive may take some frames to
    // arrive; until then there may be none, hence the check.
    const auto isShown = [&](const char* name) {
        return [=] {
            const auto& sprite = object->Get<Image>()->Sprite();
            return sprite && sprite->Name() == name;
        };
    };
    // 0 is the image's own sprite and 1 the first of the list. 2 and -1 name none, so "b" from the
    // step before has to stay.
    for (const auto& [index, name] : {std::pair{1, "b"}, {0, "a"}, {1, "b"}, {2, "b"}, {-1, "b"}}) {
        sprites->Select(index);
        EXPECT_TRUE(Soon(isShown(name))) << index;
    }

    // Back to "a" first, so that the copy can get its "b" from its own Select() alone.
    sprites->Select(0);
    EXPECT_TRUE(Soon(isShown("a")));
    const auto closed = SceneObject::Create("closed");
    closed->SetActive(false);
    // Below an inactive parent the copy doesn't wake up. A selection made in that state has to be
    // kept and shown once the parent is active.
    const auto asleep = engine::Instantiate(object, closed);
    asleep->Get<User::UISpriteSwitch>()->Select(1);
    closed->SetActive(true);
    EXPECT_TRUE(Soon([&] { return asleep->Get<Image>()->Sprite()->Name() == "b"; }));
}

}  // namespace
