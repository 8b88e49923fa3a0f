/*
 * Shows how UIEffect adapts renderers to the screen they stand in: faded by canvas groups, sorted
 * within a band, clipped by a RectMask2D and held by the stencil of a Mask. Effects are read from
 * a short prefab text and then watched through sorting orders, material values and the draws of a
 * frame. With stencils, a ClearMask object has to draw after the effects, and NestedMasks replays
 * the draws on a single pixel to find out what stays visible. The last case is about particles
 * that run on while the time scale is 0.
 */
#include "widgets/models/UIEffect.h"

#include "engine/Graphics.h"
#include "engine/Visuals.h"
#include "ui/canvas/CanvasGroup.h"
#include "ui/graphics/Image.h"
#include "ui/masks/ClearMaskGraphic.h"
#include "ui/masks/Mask.h"
#include "ui/masks/RectMask2D.h"
#include "widgets/models/ModelWorld.h"

using engine::MeshRenderer;
using engine::Ref;
using engine::Renderer;
using QelEngine::WebGL::MaterialMgr;
using testing::ElementsAre;

namespace {

class ScreenEffects : public test::ModelWorld {
protected:
    // With these authored fields, and one renderer.
    struct Effect {
        Ref<UIEffect> effect;
        Ref<Renderer> renderer;
    };
    // The fields are pasted right behind the component's type, so they have to begin with a comma.
    // The object is read as inactive and switched on at the end, which lets the effect start with
    // its parent and its renderer already in place.
    Effect Add(const char* name, const Object& parent, const std::string& fields = "") {
        const Object made = Read(base::Format(
            R"({"name":"{0}","active":false,"components":[{"type":"Engine.RectTransform","sizeDelta":[10,10]},
                {"type":"UIEffect"{1}}]})",
            name, fields));
        made->SetParent(parent, false);
        const auto renderer = AddRenderer<MeshRenderer>("mesh", made, 1);
        made->SetActive(true);
        return {made->Get<UIEffect>(), renderer};
    }
};

TEST_F(ScreenEffects, AreSortedAndFaded) {
    Publish();
    const auto outer = AddRect("outer", screen), inner = AddRect("inner", outer);
    // Alphas multiply up the tree: 0.5 * 0.5 = 0.25, then 0.5 * 1 = 0.5. No frame passes before
    // the second check, so a change of the group has to reach the material at once.
    outer->AddComponent<CanvasGroup>()->SetAlpha(0.5f);
    inner->AddComponent<CanvasGroup>()->SetAlpha(0.5f);
    const auto [effect, first] = Add("effect", inner, R"(,"orderOffset":2)");
    EXPECT_EQ(Value(first, "_AlphaMultiplier"), 0.25f);
    inner->Get<CanvasGroup>()->SetAlpha(1);
    EXPECT_EQ(Value(first, "_AlphaMultiplier"), 0.5f);

    const auto pair = AddRect("pair", screen);
    const auto third = AddRenderer<MeshRenderer>("third", pair, 3),
               lower = AddRenderer<MeshRenderer>("lower", pair, 1);
    const auto two = pair->AddComponent<UIEffect>();
    int32_t further = 0;
    // The authored 1 and 3 count for their sequence, not their distance, so they become 1010 and
    // 1011. The last argument returns how many orders were used beyond the first, here 1.
    two->SetOverrideOrder(1010, 60, 1059, further);
    EXPECT_EQ(lower->sortingOrder, 1010);
    EXPECT_EQ(third->sortingOrder, 1011);
    EXPECT_EQ(further, 1);
    // 1090 lies beyond the band that ends at 1059. The order is held at 1058, one below that end,
    // and the authored offset of 2 then makes it 1060.
    effect->SetOverrideOrder(1090, 60, 1059, further);
    EXPECT_EQ(first->sortingOrder, 1060) << "the offset goes on top of the highest";
    EXPECT_EQ(first->Owner().layer, world.engine.LayerByName("UIEffect1"));
}

TEST_F(ScreenEffects, OfAListThatIsGoneShowElsewhere) {
    Publish();
    const auto list = AddRect("list", screen, {100, 100});
    list->AddComponent<RectMask2D>();
    const auto [effect, mesh] = Add("effect", list);
    Frame();
    EXPECT_EQ(Value(mesh, "_PostEffectType"), Clipped);
    EXPECT_EQ(ClipRect(mesh), (engine::Vector4{910, 490, 1010, 590}));
    // The list reaches 50 to each side of its middle, so a rect of 10 at 500 lies wholly outside.
    // Its mesh is switched off altogether.
    effect->Transform().AsRect()->SetAnchoredPosition({500, 0});
    Frame();
    EXPECT_FALSE(mesh->IsEnabled());

    // Taken out before the list is destroyed, or it would be destroyed along with it. Back on the
    // screen, it must lose both marks of the old mask: the disabled mesh and the clip value.
    effect->Owner().SetActive(false);
    effect->Owner().SetParent(nullptr, false);
    engine::DestroyImmediate(list);
    effect->Owner().SetParent(screen, false);
    effect->Owner().SetActive(true);
    Frame();
    EXPECT_TRUE(mesh->IsEnabled());
    EXPECT_EQ(Value(mesh, "_PostEffectType"), 0);
}

TEST_F(ScreenEffects, AreHeldByAStencilUntilTheLastIsGone) {
    Publish();
    const auto shader = engine::CreateAsset<engine::Shader>("ui");
    shader->renderQueue = 3000;
    // The UI's default material and the meshes of the effects get the same pass, so that both
    // kinds of draw turn up in one trace.
    const int32_t tag = engine::Shader::PropertyToID("Forward");
    shader->passes = {{"Forward", "Forward", tag}};
    UIDefaults::Material(UIDefaults::Default)->shader = shader;
    const auto shape = AddRect("shape", screen);
    shape->AddComponent<Image>();
    shape->AddComponent<Mask>();
    // A renderer is drawn here with a mesh that has bounds, the shared pass and a queue of 3000.
    // It also takes the effect's name, by which drawn() finds it in the trace.
    const auto add = [&](const char* name) {
        const auto made = Add(name, shape, R"(,"isSupportMask":true)");
        made.renderer->Owner().SetName(name);
        const auto mesh = engine::CreateAsset<engine::Mesh>(name);
        mesh->SetBounds({{}, {5, 5, 5}});
        made.renderer->Owner().AddComponent<engine::MeshFilter>()->SetSharedMesh(mesh);
        made.renderer->SharedMaterial()->shader->passes = shader->passes;
        MaterialMgr::GetClonedMaterial(made.renderer)->renderQueue = 3000;
        return made;
    };
    const auto first = add("first"), second = add("second");
    Sort();
    EXPECT_GT(shape->FindChild("ClearMask")->Get<Canvas>()->SortingOrder(), first.renderer->sortingOrder)
        << "sorted as soon as they are";
    // Two rounds of Frame() and Sort() come first, so that what a change sets off has settled
    // before one frame is traced. The names come out in the order of drawing.
    const auto drawn = [&] {
        Frame();
        Sort();
        Frame();
        Sort();
        world.engine.graphics->tracing = true;
        Frame();
        world.engine.graphics->tracing = false;
        std::vector<std::string> names;
        for (const std::string& line : world.engine.graphics->trace)
            for (const char* name : {"shape", "first", "second", "ClearMask"})
                if (line.find(std::string(name) + " with") != line.npos) names.push_back(name);
        return names;
    };
    EXPECT_THAT(drawn(), ElementsAre("shape", "first", "second", "ClearMask"));
    EXPECT_EQ(Value(first.renderer, "_Stencil"), 1);
    EXPECT_EQ(Value(first.renderer, "_StencilComp"), 3);
    EXPECT_EQ(Value(first.renderer, "_ColorMask"), 15);

    screen->SetActive(false);
    Frame();
    screen->SetActive(true);
    EXPECT_THAT(drawn(), ElementsAre("shape", "first", "second", "ClearMask")) << "hidden and shown again";

    const auto third = add("third");
    // Checked before a frame has passed: a new effect mustn't end up behind the clear mask, which
    // has to draw last to keep the stencil until then.
    EXPECT_EQ(shape->Children().back()->Name(), "ClearMask");
    engine::DestroyImmediate(&third.effect->Owner());
    engine::DestroyImmediate(&first.effect->Owner());
    EXPECT_THAT(drawn(), ElementsAre("shape", "second", "ClearMask"));

    // Leaving the mask changes the comparison at once, from 3 to 8. Without an effect below it the
    // shape draws twice, the second time to clear its own stencil, and no ClearMask is left.
    second.effect->Owner().SetParent(screen, false);
    EXPECT_EQ(Value(second.renderer, "_StencilComp"), 8);
    EXPECT_THAT(drawn(), ElementsAre("shape", "shape", "second")) << "the mask clears up itself";
    second.effect->Owner().SetParent(shape, false);
    EXPECT_THAT(drawn(), ElementsAre("shape", "second", "ClearMask"));
    engine::DestroyImmediate(&second.effect->Owner());
    EXPECT_THAT(drawn(), ElementsAre("shape", "shape"));
}

// What a pixel that lies below all of them shows, as the stencil there lets it through.
class NestedMasks : public ScreenEffects {
protected:
    // Both masks already exist here, because members are set up before the body of a constructor
    // runs.
    NestedMasks() {
        Publish();
        for (const auto& mask : {outer, inner}) {
            mask->AddComponent<Image>();
            mask->AddComponent<Mask>();
        }
    }
    Object AddEffect(const char* name, const Object& parent) {
        return &Add(name, parent, R"(,"isSupportMask":true)").effect->Owner();
    }
    // Plays all draws in sorting order on one pixel and returns the names starting with "in" or
    // "out" that pass the stencil test. Both masks are called "mask", so they work on the stencil
    // without being listed.
    std::vector<std::string> Seen() {
        for (int i = 0; i < 3; ++i) {
            Frame();
            Sort();
        }
        Frame();
        struct Draw {
            int32_t order;
            std::string name;
            Ref<engine::Material> material;
        };
        std::vector<Draw> draws;
        for (const auto& layer : world.engine.visuals.canvases)
            for (const auto& draw : *layer.draws)
                if (draw.drawable->VertexCount())
                    draws.push_back({layer.order, draw.drawable->Description(), draw.material});
        // Effects draw through renderers and aren't among the draws of the canvases, so they are
        // added by hand. Those on inactive objects are left out.
        for (const auto& effect : screen->GetInChildren<UIEffect>())
            draws.push_back({effect->Owner().GetInChildren<Renderer>().at(0)->sortingOrder, effect->Name(),
                             effect->renderer.Materials().at(0)});
        // Stable, since the draws of one canvas share its order and have to keep their sequence.
        std::ranges::stable_sort(draws, {}, &Draw::order);

        std::vector<std::string> seen;
        int32_t stencil = 0;
        for (const Draw& draw : draws) {
            const auto value = [&](const char* name) {
                return draw.material->GetInt(engine::Shader::PropertyToID(name));
            };
            const int32_t read = value("_StencilReadMask"), write = value("_StencilWriteMask");
            const int32_t reference = value("_Stencil");
            // A draw that fails the test neither shows nor writes. Comparisons other than Equal
            // count as passed.
            if (value("_StencilComp") == int32_t(CompareFunction::Equal) &&
                (reference & read) != (stencil & read))
                continue;
            if (StencilOp(value("_StencilOp")) == StencilOp::Zero) stencil &= ~write;
            // Only the bits in the write mask change. A stencil of 1 with reference 3 and write
            // mask 2 becomes (1 & ~2) | (3 & 2) = 3, so an inner mask can add its bit and keep the
            // outer one.
            if (StencilOp(value("_StencilOp")) == StencilOp::Replace)
                stencil = (stencil & ~write) | (reference & write);
            if (draw.name.starts_with("in") || draw.name.starts_with("out")) seen.push_back(draw.name);
        }
        EXPECT_EQ(stencil, 0) << "what comes later is cut off";
        return seen;
    }
    // Counts inactive ones as well, so a clear mask that is merely hidden doesn't pass for one
    // that is gone.
    size_t ClearMasks() const { return screen->GetInChildren<ClearMaskGraphic>(true).size(); }

    // The outer mask has to be declared first: members are set up in this order, and the inner one
    // needs it as its parent.
    const Object outer = AddRect("mask", screen), inner = AddRect("mask", outer);
};

TEST_F(NestedMasks, ShowTheEffectsOfEach) {
    AddRect("out image", outer)->AddComponent<Image>();
    // The plain image in the outer mask belongs to each expected list, as it has to stay visible
    // whatever the effects do.
    const auto expect = [&](std::vector<std::string> effects, size_t clearMasks) {
        effects.push_back("out image");
        EXPECT_THAT(Seen(), testing::UnorderedElementsAreArray(effects));
        EXPECT_EQ(ClearMasks(), clearMasks);
    };
    expect({}, 0);
    // An effect in the inner mask needs the stencil of both, so each mask gets a clear mask. The
    // next effect, in the outer one, adds none.
    const Object first = AddEffect("in first", inner);
    expect({"in first"}, 2);
    const Object last = AddEffect("out last", outer);
    expect({"in first", "out last"}, 2);
    // Now a grandchild of the mask, which must find it at this depth too.
    last->SetParent(AddRect("later", outer), false);
    expect({"in first", "out last"}, 2);
    last->Parent()->SetSiblingIndex(outer->Children().size() - 1);  // brought to the front
    screen->Get<Canvas>()->SetSortingOrder(2000);
    expect({"in first", "out last"}, 2);
    inner->SetActive(false);
    expect({"out last"}, 1);
    inner->SetActive(true);
    expect({"in first", "out last"}, 2);

    // With one mask off, both effects still show, and the one clear mask left belongs to the other
    // mask.
    for (const auto& mask : {inner, outer}) {
        mask->Get<Mask>()->SetEnabled(false);
        expect({"in first", "out last"}, 1);
        mask->Get<Mask>()->SetEnabled(true);
        expect({"in first", "out last"}, 2);
    }
    engine::DestroyImmediate(first);
    expect({"out last"}, 1);
    engine::DestroyImmediate(last);
    expect({}, 0);
}

TEST_F(ScreenEffects, GoOnWhileTheGameStandsStill) {
    Publish();
    const auto make = [&](const char* fields) {
        const Object made = Read(base::Format(
            R"({"name":"effect","components":[{"type":"UIEffect"{0}},{"type":"Engine.ParticleSystem"}]})",
            fields));
        return made->Get<engine::ParticleSystem>();
    };
    // Time passes before the effects exist, and none of it may be credited to them later.
    Frames(30);
    const auto moving = make(R"(,"IsIgnoreTimeScale":true)"), frozen = make("");
    world.engine.time.scale = 0;
    Frame(0.5f);
    EXPECT_EQ(moving->Simulated(), 0) << "the first frame has no past";
    Frame(0.25f);
    EXPECT_NEAR(moving->Simulated(), 0.25, 1e-5);
    EXPECT_TRUE(moving->IsPlaying());
    EXPECT_EQ(frozen->Simulated(), 0);
    world.engine.time.scale = 1;
    // At normal speed the effect stops stepping the particles itself. If it went on, Simulated()
    // would now be 0.5.
    Frame(0.25f);
    EXPECT_NEAR(moving->Simulated(), 0.25, 1e-5);
}

}  // namespace
