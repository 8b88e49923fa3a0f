/*
 * Builds small archives in memory with ArchiveWriter, opens them with Archive::Open and checks
 * what loading, unloading and loading again do to the assets inside. The JSON in each archive
 * names the two test types below, which the fixture registers with the engine before a test loads
 * anything. Much of it is about identity: an asset loaded twice is one object, and a reference
 * that went null is filled again when its owner is loaded again. The rest covers loads that end in
 * a later frame, archives closed in the middle of a load, and broken or damaged bytes.
 */
#include "engine/Archive.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "content/ArchiveWriter.h"
#include "engine/AuthoredData.h"
#include "engine/FieldVisitor.h"
#include "engine/Texture.h"
#include "support/TestEngine.h"

using namespace engine;
using content::ArchiveWriter;

// A data asset with one reference to another asset. Its static members let a test act in the
// middle of a load and count destructor runs, since the object itself is made by the engine and
// out of the test's reach.
struct Picked final : DataAsset {
    TYPED(Picked, DataAsset, "Test.Picked")
    static inline std::function<void()> onEnable;
    static inline int gone = 0;
    ~Picked() override { ++gone; }
    Ref<Asset> other;
    // One visit serves both reading and writing, so "other" is the key in the JSON in either
    // direction.
    void Fields(FieldVisitor& v) override { v("other", other); }
    void OnEnable() override {
        if (onEnable) onEnable();
    }
};
// The component counterpart: a reference held by a scene object's part rather than by an asset.
struct Looks final : Component {
    TYPED(Looks, Component, "Test.Looks")
    Ref<Asset> skin;
    void Fields(FieldVisitor& v) override { v("skin", skin); }
};

namespace {

class Archives : public testing::Test {
protected:
    Archives() {
        world.engine.types.Add<Picked>();
        world.engine.types.Add<Looks>();
        // The hook is static and may still hold a lambda that refers to locals of an earlier test,
        // so it's cleared before each one.
        Picked::onEnable = nullptr;
    }
    // Three assets in one archive; the hero's skin points at readme.txt by archive and asset name,
    // so loading the hero loads the text too.
    static ArchiveWriter Base() {
        ArchiveWriter writer("base");
        writer.AddText("readme.txt", "你好");
        writer.AddAuthored("settings.asset", R"({"type":"Test.Picked"})");
        writer.AddAuthored("hero.prefab", R"({"name":"hero","components":[
            {"type":"Test.Looks","skin":{"archive":"base","asset":"readme.txt"}}]})");
        return writer;
    }
    test::TestEngine world;
};

TEST_F(Archives, WritingATreeKeepsWhereItsAssetsComeFrom) {
    auto archive = Archive::Open(Base().Write());
    auto hero = Instantiate(archive->Load<SceneObject>("hero.prefab"));
    auto written = WriteTree(*hero);
    // Index 1, because the written tree has another component ahead of the one that the prefab
    // lists.
    EXPECT_EQ(written["components"][1]["skin"],
              nlohmann::json({{"archive", "base"}, {"asset", "readme.txt"}}));
    // An asset made at run time has no archive and name that could be written in its place, so
    // writing throws rather than dropping the reference.
    hero->Get<Looks>()->skin = CreateAsset<TextAsset>("made up");
    EXPECT_THROW(WriteTree(*hero), std::runtime_error);
}

TEST_F(Archives, GivesTheSameAssetByNameAndTypeWhileItLives) {
    world.folder.Write("base.bin", "");
    auto bytes = Base().Write();
    world.folder.Write("base.bin", {reinterpret_cast<const char*>(bytes.data()), bytes.size()});
    // The list is built before the first pass, so two archives named "base" are open at once, and
    // unloading the first must leave the second usable.
    for (auto archive : {Archive::Open(bytes), Archive::Open(world.folder.path / "base.bin")}) {
        ASSERT_TRUE(archive);
        EXPECT_EQ(archive->Name(), "base");
        // The names come sorted, not in the order in which Base() added them.
        EXPECT_THAT(archive->AssetNames(),
                    testing::ElementsAre("hero.prefab", "readme.txt", "settings.asset"));
        auto text = archive->Load<TextAsset>("readme.txt");
        EXPECT_EQ(text->text, "你好");
        // A name that exists under another type gives null, just like a name that doesn't exist.
        EXPECT_FALSE(archive->Load<Texture>("readme.txt"));
        EXPECT_FALSE(archive->Load<TextAsset>("nobody.txt"));
        EXPECT_TRUE(archive->Load<SceneObject>("hero.prefab")->IsTemplate());
        EXPECT_EQ(archive->Load<TextAsset>("readme.txt"), text);
        archive->Unload(true);
        // Unloading with true destroys the archive and what was loaded from it, and a Ref to a
        // destroyed object reads as null.
        EXPECT_FALSE(archive);
        EXPECT_FALSE(text);
    }
}

TEST_F(Archives, AssetsLiveWithoutHoldersUntilUnloaded) {
    auto archive = Archive::Open(Base().Write());
    auto hero = archive->Load<SceneObject>("hero.prefab");
    // Nobody keeps the result, so only the open archive can protect this asset from the sweep that
    // follows.
    archive->Load<Picked>("settings.asset");
    world.engine.UnloadUnusedAssets();
    world.Step();
    // With false the archive goes but its assets stay; from here on an asset without a holder is
    // fair game for the next sweep.
    archive->Unload(false);
    world.Step();
    EXPECT_EQ(Picked::gone, 0);
    world.engine.UnloadUnusedAssets();
    world.Step();
    EXPECT_EQ(Picked::gone, 1);
    EXPECT_TRUE(hero);  // templates go by explicit destroy only
    // The text survived the sweep because the template still refers to it.
    EXPECT_TRUE(hero->Get<Looks>()->skin);
    // A newly opened archive makes its own objects, even from equal bytes and while the old
    // template lives.
    EXPECT_NE(Archive::Open(Base().Write())->Load<SceneObject>("hero.prefab"), hero);
}

TEST_F(Archives, TemplateLoadedAgainFindsWhatWasUnloadedMeanwhile) {
    auto archive = Archive::Open(Base().Write());
    auto hero = archive->Load<SceneObject>("hero.prefab");
    DestroyImmediate(hero->Get<Looks>()->skin);
    EXPECT_FALSE(hero->Get<Looks>()->skin);
    // The second load returns the same template, yet it's more than a lookup: it also fills the
    // reference that went null.
    EXPECT_EQ(archive->Load<SceneObject>("hero.prefab"), hero);
    EXPECT_EQ(hero->Get<Looks>()->skin, archive->Load<TextAsset>("readme.txt"));
}

// As a sprite does whose picture went by itself.
TEST_F(Archives, AssetsThatOthersReferToFindWhatWasUnloadedMeanwhile) {
    auto archive = Archive::Open(ArchiveWriter("icons")
                                     .AddText("picture", "")
                                     .AddAuthored("sprite", R"({"type":"Test.Picked",
            "other":{"archive":"icons","asset":"picture"}})")
                                     .AddAuthored("panel", R"({"name":"panel","components":[
            {"type":"Test.Looks","skin":{"archive":"icons","asset":"sprite"}}]})")
                                     .Write());
    // The sprite is reached once through the panel that refers to it and once directly; the lost
    // picture must come back either way.
    for (const char* loadedAgain : {"panel", "sprite"}) {
        archive->Load<SceneObject>("panel");
        auto sprite = archive->Load<Picked>("sprite");
        DestroyImmediate(sprite->other);
        // Asks for the base type, so that the same call fits a template and a data asset.
        archive->Load(loadedAgain, Object::Info);
        EXPECT_TRUE(sprite->other) << loadedAgain;
        EXPECT_EQ(archive->Load<Picked>("sprite"), sprite);
    }
}

TEST_F(Archives, TemplateLoadedAgainFindsWhatAnArchiveBringsBack) {
    const auto pictures = ArchiveWriter("pictures").AddText("picture", "").Write();
    auto archive = Archive::Open(ArchiveWriter("icons")
                                     .AddAuthored("sprite", R"({"type":"Test.Picked",
            "other":{"archive":"pictures","asset":"picture"}})")
                                     .AddAuthored("panel", R"({"name":"panel","components":[
            {"type":"Test.Looks","skin":{"archive":"icons","asset":"sprite"}}]})")
                                     .Write());
    const auto first = Archive::Open(pictures);
    archive->Load<SceneObject>("panel");
    const auto sprite = archive->Load<Picked>("sprite");
    // Destroys the picture along with its archive, so loading the panel again has nowhere to find
    // it and the reference stays null.
    first->Unload(true);
    archive->Load<SceneObject>("panel");
    ASSERT_FALSE(sprite->other);
    // The result isn't kept: an archive stays open without a holder, and the next load finds the
    // picture in it by name.
    Archive::Open(pictures);
    archive->Load<SceneObject>("panel");
    EXPECT_TRUE(sprite->other);
}

// Components must be matched to their authored entries one by one. Matching by type alone would
// give both twins the same skin.
TEST_F(Archives, ComponentsOfOneTypeFindTheirOwnAssetsAgain) {
    auto archive = Archive::Open(ArchiveWriter("twins")
                                     .AddText("a", "")
                                     .AddText("b", "")
                                     .AddAuthored("twins.prefab", R"({"name":"twins","components":[
            {"type":"Test.Looks","skin":{"archive":"twins","asset":"a"}},
            {"type":"Test.Looks","skin":{"archive":"twins","asset":"b"}}]})")
                                     .Write());
    auto twins = archive->Load<SceneObject>("twins.prefab");
    // The load returns the very object that a twin holds, so destroying it empties that twin's
    // skin.
    for (const char* name : {"a", "b"}) DestroyImmediate(archive->Load<TextAsset>(name));
    archive->Load<SceneObject>("twins.prefab");
    auto looks = twins->GetInChildren<Looks>(true);
    ASSERT_EQ(looks.size(), 2u);
    for (size_t i = 0; i < 2; ++i) EXPECT_EQ(looks[i]->skin->Name(), i ? "b" : "a");
}

TEST_F(Archives, BackgroundLoadEndsInALaterFrame) {
    auto archive = Archive::Open(Base().Write());
    auto request = archive->LoadAsync("readme.txt", TextAsset::Info);
    EXPECT_FALSE(request->IsDone());
    world.Step();
    EXPECT_TRUE(request->IsDone());
    EXPECT_EQ(request->asset, archive->Load<TextAsset>("readme.txt"));
    // A request whose archive closes before its frame comes must still end, or whoever waits for
    // it would wait forever. It ends without an asset.
    request = archive->LoadAsync("readme.txt", TextAsset::Info);
    world.engine.archives->UnloadAll(true);
    world.Step();
    EXPECT_TRUE(request->IsDone());
    EXPECT_FALSE(request->asset);
}

TEST_F(Archives, AssetMayEndItsArchiveWhileItLoads) {
    auto archive = Archive::Open(Base().Write());
    // OnEnable runs inside Load, so the archive disappears under the running call, which has to
    // notice and return null.
    Picked::onEnable = [&] { archive->Unload(true); };
    EXPECT_FALSE(archive->Load<Picked>("settings.asset"));
    EXPECT_FALSE(archive);
    world.Step();
}

TEST_F(Archives, BrokenAssetsAreErrorsInTheLog) {
    // Five thousand arrays opened and none closed: the text is deeply nested and cut short as
    // well.
    std::string deep(5000, '[');
    auto archive = Archive::Open(
        ArchiveWriter("bad")
            .AddAuthored("no json", "{")
            .AddAuthored("unknown", R"({"type":"Nobody"})")
            .AddAuthored("deep", R"({"name":)" + deep)
            .AddPicture("picture", "no picture")
            .AddAuthored("circle", R"({"type":"Test.Picked","other":{"archive":"bad","asset":"circle"}})")
            .AddAuthored("lonely", R"({"type":"Test.Picked","other":{"archive":"away","asset":"x"}})")
            .Write());
    // Each asset is broken in its own way; "circle" refers to itself and "lonely" to an archive
    // that isn't open. All must give null and a log line with the asset's and the archive's name.
    for (const std::string& name : archive->AssetNames()) {
        EXPECT_FALSE(archive->Load<Object>(name)) << name;
        EXPECT_TRUE(world.Logged("can't load " + name + " from bad")) << name;
    }
}

TEST_F(Archives, NoPartOfAnArchiveIsOne) {
    auto whole = Base().Write();
    // Tries each proper beginning of the file, from no bytes to all but the last.
    for (size_t size = 0; size < whole.size(); ++size)
        EXPECT_FALSE(Archive::Open(std::span(whole).first(size))) << size;
    for (size_t at = 0; at < whole.size(); ++at) {  // whatever comes of it, nothing is read outside
        auto damaged = whole;
        // Flips the highest bit of a single byte, so a 5 becomes 133, which pushes sizes and
        // offsets far out of range. The copy is fresh each round, so damage never adds up.
        damaged[at] ^= 0x80;
        if (auto archive = Archive::Open(damaged))
            for (const std::string& name : archive->AssetNames()) archive->Load<Object>(name);
    }
    EXPECT_FALSE(Archive::Open(world.folder.path));
    EXPECT_FALSE(Archive::Open(world.folder.path / "missing"));
}

}  // namespace
