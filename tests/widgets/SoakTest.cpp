// All kinds of screens under a player who taps, drags and closes whatever he can, while texts and pictures
// change, some of which never arrive, over many restarts. A short run by default; a long one, or another,
// with SOAK_FRAMES and SOAK_SEED in the environment.
#include <gtest/gtest.h>

#include <iostream>
#include <random>

#include "assets/SceneObjects.h"
#include "base/Files.h"
#include "base/Format.h"
#include "content/ArchiveWriter.h"
#include "engine/Input.h"
#include "support/Soak.h"
#include "support/TestClient.h"
#include "ui/controls/Toggle.h"
#include "ui/graphics/QelGraphic.h"
#include "ui/text/Text.h"
#include "widgets/emoji/EmojiTextUtil.h"
#include "widgets/images/LoadRawImageURL.h"

using engine::Ref;
using engine::SceneObject;
using engine::TouchPhase;
using QelEngine::WebGL::SceneObjects;

namespace {

constexpr const char* Picture = "sample/content/archives/images/shield/shield.png";
constexpr const char* Emoji =
    "#\tname\tcells\tx\ty\twidth\theight\tkind\n1\tsmile\t1\t0\t0\t0.5\t1\t1\n"
    "2\tflag\t2\t0\t0\t0.5\t1\t4\n";

constexpr std::pair<const char*, const char*> Screens[] = {{"form", R"({"name": "Form", "components": [
        {"type": "Engine.RectTransform", "sizeDelta": [900, 900]}, {"type": "Engine.UI.Image"},
        {"type": "Engine.UI.CanvasGroup"}, {"type": "Engine.UI.ToggleGroup"},
        {"type": "Engine.UI.GridLayoutGroup", "cellSize": [280, 200], "spacing": [10, 10]}],
      "children": [
        {"name": "Button", "components": [{"type": "Engine.RectTransform"}, {"type": "Engine.UI.Image"},
            {"type": "Engine.UI.Button"}, {"type": "ButtonClickScale"}],
         "children": [{"name": "Text", "components": [{"type": "Engine.RectTransform"},
            {"type": "Engine.UI.Text", "text": "press"}, {"type": "Engine.UI.Outline"}]}]},
        {"name": "Left", "components": [{"type": "Engine.RectTransform"}, {"type": "Engine.UI.Image"},
            {"type": "Engine.UI.Toggle", "group": "#3", "graphic": "Left#1"}]},
        {"name": "Right", "components": [{"type": "Engine.RectTransform"}, {"type": "Engine.UI.Image"},
            {"type": "Engine.UI.Toggle", "group": "#3", "graphic": "Right#1", "isOn": true}]},
        {"name": "Slider", "components": [{"type": "Engine.RectTransform"}, {"type": "Engine.UI.Image"},
            {"type": "Engine.UI.Slider", "fillRect": "Slider/Fill#0"}],
         "children": [{"name": "Fill", "components": [{"type": "Engine.RectTransform"},
            {"type": "Engine.UI.Image", "useOverrideCanvas": true, "overrideCanvasOrder": 5}]}]},
        {"name": "Input", "components": [{"type": "Engine.RectTransform"}, {"type": "Engine.UI.Image"},
            {"type": "Engine.UI.InputField", "textComponent": "Input/Text#1"}],
         "children": [{"name": "Text", "components": [{"type": "Engine.RectTransform"},
            {"type": "Engine.UI.Text"}, {"type": "Engine.UI.Shadow"}]}]},
        {"name": "Drag", "components": [{"type": "Engine.RectTransform"}, {"type": "Engine.UI.Image"},
            {"type": "UIDrag"}]}]})"},
                                                           {"chat", R"({"name": "Chat", "components": [
        {"type": "Engine.RectTransform", "sizeDelta": [700, 600]}, {"type": "Engine.UI.Image"},
        {"type": "Engine.UI.Canvas", "overrideSorting": true, "sortingOrder": 3},
        {"type": "Engine.UI.GraphicRaycaster"}, {"type": "Engine.UI.RectMask2D"},
        {"type": "Engine.UI.ScrollRect", "content": "Lines#0"}],
      "children": [{"name": "Lines", "components": [
            {"type": "Engine.RectTransform", "anchorMin": [0, 1], "anchorMax": [1, 1], "pivot": [0.5, 1]},
            {"type": "Engine.UI.VerticalLayoutGroup"}, {"type": "Engine.UI.ContentSizeFitter", "verticalFit": 2}],
         "children": [
            {"name": "Emoji", "components": [{"type": "Engine.RectTransform"},
                {"type": "EmojiTextSpace.EmojiText", "text": "[smile] <button><1>come here</button>"}]},
            {"name": "Far", "components": [{"type": "Engine.RectTransform", "sizeDelta": [300, 300]},
                {"type": "Engine.UI.RawImage"}, {"type": "Kestrel.LoadRawImageURL"}]},
            {"name": "Masked", "components": [{"type": "Engine.RectTransform", "sizeDelta": [300, 300]},
                {"type": "Kestrel.CircleImage"}, {"type": "Engine.UI.Mask"}],
             "children": [{"name": "Inside", "components": [{"type": "Engine.RectTransform"},
                {"type": "Engine.UI.Text", "text": "round"}]}]}]}]})"},
                                                           {"stick", R"({"name": "Stick", "components": [
        {"type": "Engine.RectTransform", "anchorMin": [0, 0], "anchorMax": [0, 0], "sizeDelta": [600, 600]},
        {"type": "Engine.UI.Canvas"},
        {"type": "UIJoystick", "visibleRoot": "", "thumb": "Thumb#0", "mode": 1}],
      "children": [{"name": "Thumb", "components": [{"type": "Engine.RectTransform"},
            {"type": "Engine.UI.Image", "raycastTarget": false}]}]})"},
                                                           {"small", R"({"name": "Small", "components": [
        {"type": "Engine.RectTransform", "sizeDelta": [900, 900]}, {"type": "Engine.UI.Image"},
        {"type": "K2Grey"}, {"type": "Engine.UI.GridLayoutGroup", "cellSize": [280, 200]}],
      "children": [
        {"name": "Pass", "components": [{"type": "Engine.RectTransform"}, {"type": "Engine.UI.Image"},
            {"type": "PenetratEvent"}, {"type": "PressActivator"}, {"type": "DescribeTitle", "bg": "Made"}]},
        {"name": "Made", "components": [{"type": "Engine.RectTransform"},
            {"type": "UITemplateLoaderSync", "template": "Pass"}]},
        {"name": "Menu", "components": [{"type": "Engine.RectTransform"}, {"type": "Engine.UI.Image"},
            {"type": "DropdownEx", "template": "Menu/List", "options": ["a", "b", "c"],
             "activeSceneObject": ["Made"], "inactiveSceneObject": ["Pass"]}],
         "children": [{"name": "List", "components": [{"type": "Engine.RectTransform"}, {"type": "Engine.UI.Image"}],
            "children": [{"name": "Item", "components": [{"type": "Engine.RectTransform"}, {"type": "Engine.UI.Image"},
                {"type": "Engine.UI.Toggle"}]}]}]},
        {"name": "Bar", "components": [{"type": "Engine.RectTransform"}, {"type": "Engine.UI.Image"},
            {"type": "Engine.UI.Toggle"}, {"type": "Kestrel.ToggleClickHandler"},
            {"type": "ShrinkButton", "normalWidth": 121, "spaceing": 5,
             "transList": [{"gameObj": "Bar/Entry", "move": "Bar/Entry/Icon"}]}],
         "children": [{"name": "Entry", "components": [{"type": "Engine.RectTransform"}, {"type": "Engine.UI.CanvasGroup"}],
            "children": [{"name": "Icon", "components": [{"type": "Engine.RectTransform"}, {"type": "Engine.UI.Image"},
                {"type": "Kestrel.UIClipModifier"}]}]}]},
        {"name": "Name", "components": [{"type": "Engine.RectTransform"}, {"type": "Engine.UI.Image"},
            {"type": "Engine.UI.InputField", "textComponent": "Name/Text#1"}, {"type": "TextInputLimitChar"}],
         "children": [{"name": "Text", "components": [{"type": "Engine.RectTransform"},
            {"type": "Engine.UI.Text"}, {"type": "TextSpacing"}, {"type": "VirticalText"}]}]},
        {"name": "Masked", "components": [{"type": "Engine.RectTransform"}, {"type": "Engine.UI.Image"},
            {"type": "Engine.UI.Mask"}],
         "children": [{"name": "Emoji", "components": [{"type": "Engine.RectTransform"},
            {"type": "EmojiTextSpace.EmojiText", "text": "[flag]a", "iconScale": 1.5}, {"type": "EmojiTextSpace.EmojiTextShadow"},
            {"type": "TextSpacing"}]},
            {"name": "Clear", "components": [{"type": "Engine.RectTransform"}, {"type": "ClearMaskGraphic"}]}]},
        {"name": "Item", "components": [{"type": "Engine.RectTransform"}, {"type": "Engine.UI.Image"},
            {"type": "UIDrag", "isCanDrag": true, "isCanDrop": true}]},
        {"name": "Slot", "components": [{"type": "Engine.RectTransform"}, {"type": "Engine.UI.Image"},
            {"type": "UIDrag", "isCanDrag": true, "isCanDrop": true}]}]})"}};

void AddScreens(content::Release& release) {
    const std::string picture = base::ReadFile(Picture).value();
    content::ArchiveWriter screens("screens"), emoji("uis/emoji_atlas");
    std::vector<content::Release::Asset> assets;
    for (const auto& [name, tree] : Screens) {
        screens.AddAuthored(name, tree);
        assets.push_back({name, std::string("screens/") + name});
    }
    release.AddArchive("screens", screens.Write(), assets);
    release.AddArchive("uis/emoji_atlas", emoji.AddPicture("emoji_tex.png", picture).Write(),
                       {{"emoji_tex.png", "uis/emoji_atlas/emoji_tex.png"}});
}

class UISoak {
public:
    explicit UISoak(int seed) : random(uint32_t(seed)) {
        std::filesystem::copy(
            "sample/packaged", client.folder.path / "packaged",
            std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing);
        client.server.addContent = AddScreens;
        client.server.Publish();
        client.server.On("/good", {.body = base::ReadFile(Picture).value()});
        client.server.On("/bad", {.body = "no picture"});
        client.server.On("/late", {.body = base::ReadFile(Picture).value(), .withholdAfter = 10});
        EmojiTextSpace::EmojiTextUtil::BuildEmojiLookUp(Emoji);
        Play();
    }

    void Run(int frames) {
        while (frame < frames && !testing::Test::HasFailure()) {
            for (const auto& [name, tree] : Screens) Open(name);
            for (int end = frame + 300 + Any(500); frame < end && !testing::Test::HasFailure();) {
                for (int actions = Any(4); actions > 0; --actions) Act();
                MoveFingers();
                Step();
            }
            if (Any(3)) LetGo();
            Restart();
        }
    }

private:
    // ---- time and restarts ----

    void Step(float seconds = 1.0f / 30) {
        client.Step(seconds);
        ++frame;
        for (const std::string& line : client.log)
            if (IsFault(line)) ADD_FAILURE() << "frame " << frame << ": " << line;
        client.log.clear();
    }
    // The client also writes its platform as an error.
    static bool IsFault(const std::string& line) {
        return (line.starts_with("[exception]") || line.starts_with("[error]")) &&
               line.find("Load image from url failed") == line.npos && line.find("platform=") == line.npos;
    }
    void Restart() {
        screens.clear();
        GameRoot::Instance->Restart();
        Play();
    }
    void Play() {
        const auto last = root;
        for (int i = 0; i < 1000; ++i) {
            Step();
            root = GameRoot::Instance;
            if (!root || root == last || !root->HasStarted()) continue;
            return engine::Destroy(client.engine.Find("GameRoot/UILayer/Loading"));
        }
        ADD_FAILURE() << "the client didn't come back, frame " << frame;
    }

    // ---- what a player does ----

    int Any(int count) { return int(random() % uint32_t(count)); }
    template <class List>
    auto& AnyOf(List& list) {
        return list[size_t(Any(int(std::size(list))))];
    }

    void MoveFingers() {
        auto& touches = client.engine.input->touches;
        std::erase_if(touches, [](const auto& touch) { return touch.phase >= TouchPhase::Ended; });
        const engine::Device& device = client.engine.device;
        for (engine::Touch& touch : touches) {
            touch.phase = Any(8) ? TouchPhase::Moved : Any(4) ? TouchPhase::Ended : TouchPhase::Canceled;
            if (Any(3))
                touch.position = touch.position + engine::Vector2{float(Any(101) - 50), float(Any(101) - 50)};
        }
        const int32_t finger = Any(3);
        if (Any(3) || std::ranges::find(touches, finger, &engine::Touch::fingerId) != touches.end()) return;
        touches.push_back({.fingerId = finger,
                           .position = {float(Any(device.screenWidth)), float(Any(device.screenHeight))},
                           .phase = TouchPhase::Began});
    }

    void Act() {
        static constexpr struct {
            int share;
            void (UISoak::*act)();
        } Actions[] = {{2, &UISoak::OpenAny},       {2, &UISoak::Close},  {6, &UISoak::ChangeText},
                       {3, &UISoak::ChangePicture}, {4, &UISoak::Switch}, {1, &UISoak::Destroy},
                       {1, &UISoak::Resize},        {1, &UISoak::Arrive}};
        int left = Any(20);
        for (const auto& [share, act] : Actions)
            if ((left -= share) < 0) return (this->*act)();
    }
    void OpenAny() {
        if (screens.size() < 6) Open(AnyOf(Screens).first);
    }
    void Open(const char* name) {
        const int32_t id = SceneObjects::Create(
            "screens", name, Any(2), [](int32_t, const Ref<SceneObject>&) {},
            QelEngine::WebGL::LoadPriority::UISprite, &Layer()->Transform());
        screens.push_back(id);
    }
    void Close() {
        if (screens.empty()) return;
        std::swap(AnyOf(screens), screens.back());
        SceneObjects::Release(screens.back());
        screens.pop_back();
    }

    Ref<SceneObject> Layer() const { return client.engine.Find("GameRoot/UILayer"); }
    template <class T>
    Ref<T> AnyPart() {
        const auto all = Layer()->GetInChildren<T>(true);
        return all.empty() ? Ref<T>() : all[size_t(Any(int(all.size())))];
    }
    void ChangeText() {
        static constexpr const char* Texts[] = {
            "",
            "short",
            "<b>bold</b> and <size=40>large",
            "[smile][flag][smile]",
            "一二三四五六七八九十",
            "<button><1><line>a link that is much longer than the line that it stands in</line></button>"};
        if (const auto text = AnyPart<Text>()) text->SetText(AnyOf(Texts));
    }
    void ChangePicture() {
        static constexpr const char* Paths[] = {"/good", "/bad", "/late", "/missing"};
        if (const auto picture = AnyPart<Kestrel::LoadRawImageURL>())
            picture->SetURL(Any(5) ? client.server.Url(AnyOf(Paths)) : "");
    }
    void Arrive() { client.server.Release(); }
    // Never what other screens hang in.
    Ref<SceneObject> AnyObject() {
        const auto part = AnyPart<engine::RectTransform>();
        return part && part->Owner().Parent() != Layer().Get() && &part->Owner() != Layer().Get()
                   ? &part->Owner()
                   : nullptr;
    }
    void Switch() {
        if (const auto object = AnyObject()) object->SetActive(!object->IsActiveSelf());
    }
    void Destroy() {
        if (const auto object = AnyObject(); object && !Any(4)) engine::Destroy(object);
    }
    void Resize() {
        client.engine.device.screenWidth = 800 + Any(1000);
        client.engine.device.screenHeight = 400 + Any(1000);
    }

    // ---- what must be left ----

    void LetGo() {
        client.engine.input->touches.clear();
        client.server.Release();
        while (!screens.empty()) Close();
        for (int i = 0; i < 500 && SceneObjects::GetCounts().goCount; ++i) Step(i < 50 ? 0.1f : 5);
        client.engine.UnloadUnusedAssets();
        Step();
        const Census now = Count();
        if (first.empty()) first = now;
        for (const auto& [type, count] : now) EXPECT_LE(count, first[type]) << type << ", frame " << frame;
        client.server.ForgetCalls();
        std::cout << "frame " << frame << ": " << test::HeapInUse() / 1024 << " KiB\n";
    }
    using Census = std::map<std::string, int>;
    Census Count() const {
        Census census;
        for (const engine::Asset* asset : client.engine.Assets())
            ++census[std::string(asset->Type().fullName)];
        for (const auto& object : client.engine.Roots())
            for (const auto& part : object->GetInChildren<engine::Transform>(true))
                if (!part->Get<QelGraphic>())  // idle ones wait for the next graphic
                    ++census["scene object " + part->Owner().Name()];
        return census;
    }

    test::TestClient client{""};
    std::mt19937 random;
    Ref<GameRoot> root;
    int frame = 0;
    std::vector<int32_t> screens;  // by request
    Census first;                  // after the first visit
};

TEST(UISoak, LeavesNothingBehind) {
    const int seed = test::FromEnvironment("SOAK_SEED", 1);
    std::cout << "SOAK_SEED=" << seed << "\n";
    UISoak(seed).Run(test::FromEnvironment("SOAK_FRAMES", 3000));
}

}  // namespace
