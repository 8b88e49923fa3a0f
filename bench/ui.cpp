// What screens cost: 500 images and 100 texts at rest take under 50 us a frame, drawing apart; another text
// builds that text's mesh alone; a list of 10,000 cells scrolls at most 1.2 times as slowly as one of 100,
// and clones nothing once a screenful and a row exist; a text with emoji takes at most 2 times as long as a
// plain one that is measured, too.
#include <benchmark/benchmark.h>

#include <nlohmann/json.hpp>

#include "InTurn.h"
#include "engine/AuthoredData.h"
#include "engine/Engine.h"
#include "ui/RegisterTypes.h"
#include "ui/canvas/Canvas.h"
#include "ui/canvas/CanvasUpdate.h"
#include "ui/graphics/Image.h"
#include "ui/graphics/UIDefaults.h"
#include "widgets/RegisterTypes.h"
#include "widgets/emoji/EmojiText.h"
#include "widgets/views/ListViewSimpleDelegate.h"
#include "widgets/views/PageViewSimpleDelegate.h"

using namespace engine;

namespace {

// Counts for all screens and is never reset, so a benchmark works with the difference from its own
// start.
int64_t meshes = 0;

// Beside a graphic, it notes when its mesh is built.
class Witness final : public MeshEffect {
    TYPED(Witness, MeshEffect, "Witness")
    void ModifyMesh(VertexBuilder&) override { ++meshes; }
};

// Owns an engine with one canvas of 1000 by 1000. It also sets static state, the default font
// among it, which its destructor clears before the engine member goes.
class Screen {
public:
    Screen() : engine({std::filesystem::temp_directory_path(), std::filesystem::temp_directory_path()}) {
        ui::RegisterTypes(engine.types);
        widgets::RegisterTypes(engine.types);
        engine.types.Add<Witness>();
        engine.updateCanvases = &CanvasUpdate::Run;
        FontData::SetDefaultFont(CreateAsset<Font>("font"));
        root = Add("canvas", nullptr, {1000, 1000});
        root->AddComponent<Canvas>();
    }
    ~Screen() {
        EmojiTextSpace::EmojiTexts::OnGameStop();
        FontData::SetDefaultFont(nullptr);
        UIDefaults::Clear();
    }
    static Ref<SceneObject> Add(const char* name, const Ref<SceneObject>& parent, Vector2 size) {
        auto object = SceneObject::Create(name, parent);
        object->AddComponent<RectTransform>()->SetSizeDelta(size);
        return object;
    }
    template <class T>
    Ref<T> AddGraphic(const Ref<SceneObject>& parent) {
        auto object = Add("graphic", parent, {100, 30});
        object->AddComponent<Witness>();
        return object->AddComponent<T>();
    }
    // 100 windows of five images and a text.
    void Fill() {
        for (int i = 0; i < 100; ++i) {
            auto window = Add("window", root, {200, 200});
            for (int k = 0; k < 5; ++k) AddGraphic<Image>(window);
            texts.push_back(AddGraphic<Text>(window));
            texts.back()->SetText("Window " + std::to_string(i));
        }
        // Lets the first meshes be built here, so that the timed frames start from rest.
        for (int i = 0; i < 5; ++i) engine.Frame();
    }

    Engine engine;
    Ref<SceneObject> root;
    std::vector<Ref<Text>> texts;
};

void ScreenAtRest(benchmark::State& run) {
    Screen screen;
    screen.Fill();
    const int64_t before = meshes;
    for (auto _ : run) screen.engine.Frame();
    // A total over the whole run, not per frame: one graphic rebuilt in every frame would show as
    // the number of iterations.
    run.counters["meshes"] = double(meshes - before);
}
BENCHMARK(ScreenAtRest)->Unit(benchmark::kMicrosecond);

void OneTextChanges(benchmark::State& run) {
    Screen screen;
    screen.Fill();
    const int64_t before = meshes;
    int number = 0;
    for (auto _ : run) {
        // Counting up makes the text differ from the last one each time, so its mesh has to be
        // built anew.
        screen.texts[50]->SetText(std::to_string(++number));
        screen.engine.Frame();
    }
    // 1 means that a single graphic was built in a frame, the changed text.
    run.counters["meshes_a_frame"] = double(meshes - before) / double(run.iterations());
}
BENCHMARK(OneTextChanges)->Unit(benchmark::kMicrosecond);

// ---- lists --------------------------------------------------------------------------------------

// Ten rows are in view. Each frame scrolls by a third of one, down to the end and up again.
class List {
public:
    // Builds the view from authored data, then turns it off so that it isn't active while another
    // list is measured. The view is 450 high and a cell 45, hence ten rows; in the grid, 400 / 100
    // gives the four cells of a row.
    List(const Ref<SceneObject>& screen, bool isGrid, int count) {
        nlohmann::json data = nlohmann::json::parse(R"({"name": "view", "components": [
            {"type": "Engine.RectTransform", "sizeDelta": [400, 450]},
            {"type": "Engine.UI.ScrollRect", "content": "content#0", "horizontal": false}],
          "children": [{"name": "content", "components": [{"type": "Engine.RectTransform"}]},
            {"name": "original", "active": false, "components": [
              {"type": "Engine.RectTransform", "sizeDelta": [100, 45]}, {"type": "Engine.UI.Image"},
              {"type": "ListViewCell"}]}]})");
        auto& components = data["components"];
        if (isGrid) {
            components.push_back({{"type", "Kestrel.GridView"},
                                  {"scrollDirection", 1},
                                  {"cellSize", {100, 45}},
                                  {"arrangeCount", 4}});
            components.push_back({{"type", "PageViewSimpleDelegate"}, {"cellTemplate", "original"}});
        } else {
            components.push_back({{"type", "ListScroller.UI.RecyclingScroller"}, {"scrollDirection", 1}});
            components.push_back({{"type", "ListViewSimpleDelegate"}, {"cellTemplate", "original#2"}});
        }
        view = ReadTree(data, ResolvePackaged, false);
        view->SetParent(screen, false);
        scroll = view->Get<ScrollRect>();
        if (isGrid)
            view->Get<PageViewSimpleDelegate>()->NumberOfCellsDel =
                PageNumberOfCellsDelegate([count] { return count; });
        else
            view->Get<ListViewSimpleDelegate>()->NumberOfCellsDel =
                ListNumberOfCellsDelegate([count] { return count; });
        // Runs after the count is set, so the view can ask for it in its first frame. The grid is
        // reloaded as well, and a second frame passes before the content's height is read.
        Current().Frame();
        if (isGrid) view->Get<Kestrel::ListView>()->Reload({});
        Current().Frame();
        // How far it can scroll: a content 4500 high in a view of 450 leaves 4050.
        length = scroll->content->Rect().height - 450;
        view->SetActive(false);
    }
    // Goes on from where the last call stopped, as at and step are kept. The view is active just
    // for these frames.
    void Scroll(int frames) {
        view->SetActive(true);
        for (int i = 0; i < frames; ++i) {
            // Turns round before leaving the range: at 4050 of 4050, another step of 15 would be
            // too far, so step becomes -15. This needs a length of at least 15, or the turned step
            // would lead below 0.
            if (at + step < 0 || at + step > length) step = -step;
            at += step;
            // 1 is the top and 0 the end, so the share is subtracted: 1350 of 4050 gives about
            // 0.667.
            scroll->SetVerticalNormalizedPosition(1 - at / length);
            Current().Frame();
        }
        view->SetActive(false);
    }
    size_t Cells() const { return scroll->content->Owner().Children().size(); }

private:
    Ref<SceneObject> view;
    Ref<ScrollRect> scroll;
    float length = 1, at = 0, step = 15;
};

void ScrollingList(benchmark::State& run) {
    Screen screen;
    const bool isGrid = run.range(0);
    List few(screen.root, isGrid, 100), many(screen.root, isGrid, 10000);
    // 100 frames of 15 scroll 1500, over three views of 450, so the clones a list needs exist
    // before they are counted.
    few.Scroll(100);
    many.Scroll(100);
    const size_t before = many.Cells();
    constexpr int Frames = 30;
    InTurn times;
    for (auto _ : run) times.Run([&] { few.Scroll(Frames); }, [&] { many.Scroll(Frames); });
    const auto [ofFew, ofMany] = times.Microseconds();
    run.counters["frame_us"] = ofMany / Frames;
    run.counters["times_100"] = ofMany / ofFew;
    run.counters["cells"] = double(before);
    run.counters["cloned"] = double(many.Cells() - before);
}
BENCHMARK(ScrollingList)->ArgName("grid")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

// ---- texts --------------------------------------------------------------------------------------

void TextWithEmoji(benchmark::State& run) {
    Screen screen;
    // Names the emoji that the markup below refers to, and so comes before the first SetText.
    EmojiTextSpace::EmojiTextUtil::BuildEmojiLookUp("\n1\tsmile\t1\t0\t0\t0.5\t0.5\t1");
    auto plain = screen.AddGraphic<Text>(screen.root);
    auto emoji = screen.AddGraphic<EmojiTextSpace::EmojiText>(screen.root);
    std::string letters, markup;
    for (int i = 0; i < 10; ++i) {
        letters += "nineteen letters !:)";
        markup += "nineteen letters ![smile]";
    }
    int number = 1000;  // each time another text
    InTurn times;
    for (auto _ : run) {
        // % binds before +, so the first end is 1000 + 1001 = 2001. It stays within 1000 to 9999,
        // so all texts of a kind are equally long, and it repeats only after 9000 rounds.
        const std::string end = std::to_string(1000 + ++number % 9000);
        times.Run(
            [&] {
                emoji->SetText(markup + end);
                // Called directly instead of through Frame, so the rest of a frame's work isn't
                // measured.
                CanvasUpdate::Run();
            },
            [&] {
                plain->SetText(letters + end);
                // DoNotOptimize keeps the compiler from dropping the two results, whose measuring
                // belongs to the work compared.
                benchmark::DoNotOptimize(plain->PreferredWidth());
                benchmark::DoNotOptimize(plain->PreferredHeight());
                CanvasUpdate::Run();
            });
    }
    const auto [ours, bare] = times.Microseconds();
    run.counters["emoji_us"] = ours;
    run.counters["plain_us"] = bare;
    run.counters["times_plain"] = ours / bare;
}
BENCHMARK(TextWithEmoji)->Unit(benchmark::kMicrosecond);

}  // namespace
