/*
 * Covers small helpers over scene objects, arrays, asset names and JSON lists. The scene tests
 * build a little tree inside a TestEngine and compare found owners by address, so two objects of
 * the same name can't be confused.
 */
#include "core/Extensions.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/AssetID.h"
#include "core/JsonUtil.h"
#include "support/TestEngine.h"

using namespace Kestrel;
using engine::SceneObject;

namespace {

TEST(Extensions, TransformsAreFoundByPathAndByName) {
    test::TestEngine world;
    auto root = SceneObject::Create("root"), a = SceneObject::Create("a", root),
         b = SceneObject::Create("b", a);
    auto unnamed = SceneObject::Create("", root), inner = SceneObject::Create("root", unnamed);
    // Follows the path one child name at a time from root, without searching deeper, so "b" alone
    // isn't found.
    auto hard = [&](std::string_view path) {
        auto found = TransformExtensions::FindHard(root->Transform(), path);
        return found ? &found->Owner() : nullptr;
    };
    EXPECT_EQ(hard(""), root.Get());
    EXPECT_EQ(hard("a/b"), b.Get());
    EXPECT_EQ(hard("b"), nullptr);
    EXPECT_EQ(hard("a/x"), nullptr);
    // The empty part before the slash matches the child with the empty name, whose child is inner.
    // "a/" fails because a has no such child.
    EXPECT_EQ(hard("/root"), inner.Get());
    EXPECT_EQ(hard("a/"), nullptr);

    // Searches the whole tree, the start included, and goes on to the next name when one isn't
    // found.
    auto byName = [&](const auto&... names) {
        auto found = TransformExtensions::FindByName(root->Transform(), names...);
        return found ? &found->Owner() : nullptr;
    };
    EXPECT_EQ(byName("root"), root.Get());
    EXPECT_EQ(byName("x", "b"), b.Get());
    EXPECT_EQ(byName("x"), nullptr);

    // An inactive object must still receive the layer, while the parent above the start keeps its
    // own.
    b->SetActive(false);
    SceneObjectExtensions::SetLayerRecursively(*a, 7);
    EXPECT_EQ(root->layer, 0);
    EXPECT_EQ(b->layer, 7);
}

TEST(Extensions, ShuffleKeepsTheItems) {
    test::TestEngine world;
    std::vector<int> none, items{1, 2, 3, 4, 5, 6, 7, 8};
    ArrayExtensions::Shuffle(none);
    auto shuffled = items;
    ArrayExtensions::Shuffle(shuffled);
    EXPECT_NE(shuffled, items);
    EXPECT_THAT(shuffled, testing::UnorderedElementsAreArray(items));
}

TEST(AssetID, IsNamedByArchiveAndAssetAlone) {
    AssetID a("bundle", "asset"), b = a;
    // The GUID takes no part in equality, so it must not change the hash either.
    b.assetGUID = "guid";
    EXPECT_TRUE(a.Equals(b));
    EXPECT_EQ(a.GetHashCode(), b.GetHashCode());
    b.assetName = "other";
    EXPECT_FALSE(a.Equals(b));
    EXPECT_EQ(a.ToString(), "bundle: asset");
    EXPECT_EQ(AssetID::Empty.ToString(), ": ");
    // A missing archive name is enough to count as empty, even with an asset name set.
    EXPECT_TRUE(AssetID("", "asset").IsEmpty());
    EXPECT_FALSE(a.IsEmpty());
}

TEST(JsonUtil, ReadsListsAndNothing) {
    using Texts = std::vector<std::string>;
    EXPECT_EQ(JsonUtil::FromJson<Texts>(R"(["a","b\n"])"), (Texts{"a", "b\n"}));
    EXPECT_EQ(JsonUtil::FromJson<Texts>("null"), Texts());
    EXPECT_ANY_THROW(JsonUtil::FromJson<Texts>("["));
}

}  // namespace
