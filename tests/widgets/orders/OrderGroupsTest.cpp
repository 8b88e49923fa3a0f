/*
 * Shows how OverrideOrderGroupMgr deals out sorting orders below a screen. Members join a group,
 * and a later step walks them as they stand in the tree, giving each an order above the screen's
 * own and skipping as many as the member says it needs. A Taker records what it was given, so most
 * checks compare plain numbers. The rest covers the helpers around this: AssignOrders for
 * renderers, UIOverrideOrder for nested canvases with their clipping, and the two grey components.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "core/RegisterTypes.h"
#include "engine/AuthoredData.h"
#include "support/RectWorld.h"
#include "ui/canvas/CanvasScaler.h"
#include "ui/graphics/Image.h"
#include "ui/masks/RectMask2D.h"
#include "ui/text/Text.h"
#include "widgets/orders/AssignOrders.h"
#include "widgets/orders/Grey.h"
#include "widgets/orders/OverrideOrderGroupMgr.h"
#include "widgets/orders/UIOverrideOrder.h"

using engine::Ref;
using engine::SceneObject;
using testing::ElementsAre;

namespace {

// Takes as many orders as it is told.
class Taker final : public engine::Component, public IOverrideOrder {
    TYPED(Taker, engine::Component, "Taker")

    void Start() override { group.Join(this); }
    void OnDestroy() override { group.Leave(); }
    Ref<SceneObject> GetTarget() override { return &Owner(); }
    bool SharesOrder() const override { return shares; }
    // The order given is the first one for this member. Through incOrder it reports how many more
    // it takes, and the next member starts behind those.
    void SetOverrideOrder(int32_t given, int32_t, int32_t max, int32_t& incOrder) override {
        order = given;
        maxOrder = max;
        incOrder = further;
    }

    OrderGroupMember group;
    int32_t further = 0, order = 0, maxOrder = 0;
    bool shares = false;
};

class OrderGroupsTest : public testing::Test, protected test::RectWorld {
protected:
    // Types have to be registered before components are added, and the manager is started before
    // the first screen exists.
    OrderGroupsTest() {
        core::RegisterTypes(world.engine.types);
        world.engine.types.Add<Taker>();
        Kestrel::Scheduler::CheckInstance();
        groups.OnGameStartup();
        screen = AddScreen("screen", 1000);
    }
    // The manager is a singleton that outlives the test, so it is stopped here and started again
    // by the next fixture.
    ~OrderGroupsTest() override { groups.OnGameStop(); }

    Ref<SceneObject> AddScreen(const char* name, int32_t order) {
        auto object = Add(name, canvas, {1000, 1000});
        object->AddComponent<Canvas>()->SetSortingOrder(order);
        object->AddComponent<CanvasScaler>();
        return object;
    }
    Ref<Taker> AddTaker(const char* name, const Ref<SceneObject>& parent, int32_t further = 0) {
        auto taker = Add(name, parent)->AddComponent<Taker>();
        taker->further = further;
        return taker;
    }

    OverrideOrderGroupMgr& groups = *OverrideOrderGroupMgr::Instance();
    Ref<SceneObject> screen;
};

TEST_F(OrderGroupsTest, MembersGetTheOrdersOfTheirScreenAsTheyStandInTheTree) {
    // Created in another sequence than they stand in later, so that the orders can only come from
    // the tree.
    auto late = AddTaker("c", screen), outside = AddTaker("outside", canvas);
    auto first = AddTaker("a", screen, 2), second = AddTaker("b", screen);
    first->Owner().SetSiblingIndex(0);
    second->Owner().SetSiblingIndex(1);
    auto orders = [&] { return std::vector{first->order, second->order, late->order}; };
    world.Steps(2);
    // The first one takes 1001 and two more, so the second gets 1001 + 2 + 1 = 1004 and the last
    // 1005. The band has 60 orders from the screen's 1000 on and ends at 1059. What stands outside
    // a screen gets none.
    EXPECT_THAT(orders(), ElementsAre(1001, 1004, 1005));
    EXPECT_EQ(first->maxOrder, 1059);
    EXPECT_EQ(outside->order, 0);

    first->Owner().SetSiblingIndex(2);
    world.Steps(2);
    EXPECT_THAT(orders(), ElementsAre(1001, 1004, 1005)) << "nobody said that anything changed";
    Kestrel::Scheduler::Clear();  // as scripts may
    // One member is enough to have the whole group sorted anew, and this has to work even after
    // the scheduler was emptied.
    first->group.SetDirty();
    world.Steps(2);
    EXPECT_THAT(orders(), ElementsAre(1003, 1001, 1002));

    screen->Get<Canvas>()->SetSortingOrder(2000);
    world.Steps(2);
    EXPECT_THAT(orders(), ElementsAre(2003, 2001, 2002)) << "they follow their screen by themselves";

    // An interval of 0 is refused and leaves the 60 in place.
    groups.SetGroupCanvasOrderInterval(0);
    EXPECT_EQ(groups.GroupCanvasOrderInterval(), 60);
    // The band now ends at 2000 + 3 - 1 = 2002. The first member, which stands last in the tree,
    // would get 2003 and is held at 2002.
    groups.SetGroupCanvasOrderInterval(3);
    groups.SetUIBloomOrder(2001, 2002);
    world.Steps(2);
    EXPECT_THAT(orders(), ElementsAre(2002, 2001, 2002)) << "a full band gives its last order to the rest";
    groups.SetGroupCanvasOrderInterval(60);
    // One more than this doesn't fit into 32 bits. The order mustn't wrap around to a negative
    // number.
    screen->Get<Canvas>()->SetSortingOrder(INT32_MAX);  // above all
    groups.SetUIBloomOrder(0, 1);
    world.Step();
    EXPECT_GT(first->order, 2001);
}

TEST_F(OrderGroupsTest, LikeNamedEffectsOnOneCanvasShareTheirOrders) {
    auto first = AddTaker("glow", screen, 1), other = AddTaker("spark", screen),
         second = AddTaker("glow", screen, 1), last = AddTaker("spark", screen);
    // The second glow reuses 1001 and 1002, so the sparks follow at 1003 and 1004. They have a
    // common name as well, but don't ask to share.
    first->shares = second->shares = true;
    world.Steps(2);
    EXPECT_THAT((std::vector{first->order, other->order, second->order, last->order}),
                ElementsAre(1001, 1003, 1001, 1004));
}

TEST_F(OrderGroupsTest, AScreenThatIsGoneTakesItsGroupAlong) {
    auto gone = AddTaker("gone", screen);
    auto stays = AddTaker("stays", AddScreen("other", 3000));
    world.Steps(2);
    engine::DestroyImmediate(screen->Get<CanvasScaler>());
    engine::DestroyImmediate(screen->Get<Canvas>());
    stays->group.SetDirty();
    // Reset by hand, so that a new order can be told from the one given before.
    stays->order = 0;
    world.Step();
    EXPECT_EQ(stays->order, 0) << "the others wait for a frame";
    world.Step();
    EXPECT_EQ(stays->order, 3001);
    engine::DestroyImmediate(&gone->Owner());
    engine::DestroyImmediate(&stays->Owner());
    // One more update with a screen and its members gone has to get by without them.
    groups.Update();
}

TEST_F(OrderGroupsTest, RenderersKeepTheirSequence) {
    std::vector<OrderedRenderer> items;
    for (int32_t order : {60005, 0, 0, 7})
        items.push_back({Add("renderer", canvas)->AddComponent<engine::MeshRenderer>(), order});
    // A copy in the sequence of creation, for reading the orders back whatever AssignOrders does
    // with its own list.
    const auto sequence = items;
    auto orders = [&] {
        std::vector<int32_t> found;
        for (const auto& item : sequence) found.push_back(item.renderer->sortingOrder);
        return found;
    };
    // Equal orders stay equal and gaps close: 0, 0, 7 and 60005 become 1001, 1001, 1002 and 1003.
    // The result is the number of orders used beyond the first.
    EXPECT_EQ(AssignOrders(items, 1001, 1059), 2);
    EXPECT_THAT(orders(), ElementsAre(1003, 1001, 1001, 1002));
    // Without a limit these would be 1057, 1058 and 1059. The last is held at 1058, and then 10 is
    // added to each, giving 1067 and 1068. The result is still 2, as if there had been room.
    EXPECT_EQ(AssignOrders(items, 1057, 1059, 10), 2);
    EXPECT_THAT(orders(), ElementsAre(1068, 1067, 1067, 1068)) << "the top of the band is not theirs";
}

TEST_F(OrderGroupsTest, ANestedCanvasTakesItsPlaceAndIsClippedOnRequest) {
    auto list = Add("list", screen, {200, 200});
    list->AddComponent<RectMask2D>();
    auto before = AddTaker("before", list);
    // Read from text, because isSupportClip is an authored field. The plain canvas next to it goes
    // without, for comparison.
    auto nested =
        engine::Instantiate(engine::ReadTree(nlohmann::json::parse(R"({"name": "nested", "components": [
            {"type": "Engine.RectTransform"}, {"type": "Engine.UI.Canvas"},
            {"type": "UIOverrideOrder", "isSupportClip": true}]})"),
                                             engine::ResolvePackaged, true),
                            list);
    auto plain = Add("plain", list);
    plain->AddComponent<Canvas>();
    plain->AddComponent<UIOverrideOrder>();
    auto after = AddTaker("after", list);
    auto clipped = Add("image", nested, {100, 100})->AddComponent<Image>();
    auto whole = Add("image", plain, {100, 100})->AddComponent<Image>();
    world.Steps(2);
    EXPECT_EQ(before->order, 1001);
    // A nested canvas takes two orders here: 1002 and 1003 for this one, 1004 and 1005 for the
    // plain one, which leaves 1006 for the taker behind them.
    EXPECT_EQ(nested->Get<Canvas>()->SortingOrder(), 1002);
    EXPECT_EQ(plain->Get<Canvas>()->SortingOrder(), 1004);
    EXPECT_EQ(after->order, 1006);
    EXPECT_TRUE(nested->Get<Canvas>()->OverrideSorting());

    // Given as x, y, width and height: the list's 200 by 200 around its middle.
    const engine::Rect shown{-100, -100, 200, 200};
    EXPECT_EQ(clipped->renderer.ClipRect(), shown);
    EXPECT_EQ(whole->renderer.ClipRect(), std::nullopt);
    // Comes after clipping was set up, and has to be clipped like the older image once the canvas
    // is shown again.
    auto newcomer = Add("image", nested, {100, 100})->AddComponent<Image>();
    nested->SetActive(false);
    world.Step();
    nested->SetActive(true);
    world.Step();
    EXPECT_EQ(clipped->renderer.ClipRect(), shown) << "hidden and shown again";
    EXPECT_EQ(newcomer->renderer.ClipRect(), shown);
    nested->Get<UIOverrideOrder>()->SetEnabled(false);
    world.Step();
    EXPECT_EQ(clipped->renderer.ClipRect(), std::nullopt);
}

TEST_F(OrderGroupsTest, GreyTakesAllButEffects) {
    auto grey = engine::Material::Create(engine::CreateAsset<engine::Shader>()),
         own = engine::Material::Create(engine::CreateAsset<engine::Shader>());
    auto button = Add("button", screen);
    auto image = button->AddComponent<Image>();
    image->SetMaterial(own);
    auto label = Add("label", button)->AddComponent<Text>();
    const engine::Color blue{0.1f, 0.2f, 0.9f, 1};
    label->SetColor(blue);
    label->Owner().SetActive(false);
    auto effect = Add("effect", button)->AddComponent<Image>();
    // Goes by the tag: a graphic marked like this keeps its own material when the button turns
    // grey.
    effect->Owner().tag = "UIEffect";

    auto whole = button->AddComponent<UIGrey>();
    // Without a material there is nothing to turn grey with, so the state stays off.
    whole->SetIsGrey(true, nullptr);
    EXPECT_FALSE(whole->GetIsGrey());
    whole->SetIsGrey(true, grey);
    EXPECT_EQ(image->Material(), grey);
    EXPECT_EQ(label->Material(), grey);
    EXPECT_EQ(effect->Material(), nullptr);
    // Turning back clears the material; the one set at the start isn't put back.
    whole->SetIsGrey(false, nullptr);
    EXPECT_EQ(image->Material(), nullptr);

    // Treats the two kinds differently: images get the grey material, while a text keeps its
    // material and changes colour, and has its old colour again afterwards.
    auto parts = button->AddComponent<UIButtonGrey>();
    parts->SetIsGrey(true, grey);
    EXPECT_EQ(image->Material(), grey);
    EXPECT_EQ(label->Material(), nullptr);
    EXPECT_FLOAT_EQ(label->Color().b, 90 / 255.0f);
    parts->SetIsGrey(false, grey);
    EXPECT_EQ(label->Color(), blue);
}

}  // namespace
