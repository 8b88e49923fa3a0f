/*
 * Checks how MaterialDatas builds materials from published records, counts their uses, copies them
 * and keeps released ones for later. Getting the same id again yields the same material, and each
 * get needs its own release. A released material isn't reset and pooled until a later update, so
 * the tests step a frame between giving back and looking for reuse. The last test skips
 * MaterialDatas and feeds damaged bytes straight to MaterialTables.
 */
#include "assets/MaterialTables.h"
#include "assets/MaterialWorld.h"
#include "content/Packs.h"

using namespace QelEngine::WebGL;
using testing::ElementsAre;
using testing::UnorderedElementsAre;

namespace {

class SharedMaterials : public test::MaterialWorld {
protected:
    // The base constructor has already added the records by now, so they are part of what gets
    // published.
    SharedMaterials() { Publish(); }
};

TEST_F(SharedMaterials, AreBuiltFromTheirRecordsAndUsedAgain) {
    // Ids that name no record: plain was added last, so plain + 1 lies just past the end. Getting
    // yields null, and releasing must do no harm.
    for (int32_t none : {-1, 0, plain + 1}) {
        EXPECT_FALSE(MaterialDatas::GetSharedMaterial(none));
        MaterialDatas::ReleaseSharedMaterial(none);
    }
    const Material first = MaterialDatas::GetSharedMaterial(steel);
    ASSERT_TRUE(first);
    EXPECT_EQ(first->shader->Name(), "lit");
    EXPECT_EQ(first->renderQueue, 2450);
    EXPECT_THAT(first->keywords, ElementsAre("FOG", "", "LIT"));
    EXPECT_EQ(first->floats["_Glow"], 7);
    EXPECT_EQ(first->vectors["_Tint"], (engine::Vector4{1, 2, 3, 4}));
    EXPECT_EQ(first->scaleOffsets["_Main"], (engine::Vector4{2, 2, 0, 1}));
    first->textures["_Main"] = engine::CreateAsset<engine::Texture>();

    EXPECT_EQ(MaterialDatas::GetSharedMaterial(steel), first);
    MaterialDatas::ReleaseSharedMaterial(steel);
    // Taken twice and released once, so it still counts as in use.
    EXPECT_EQ(MaterialDatas::GetCounts().usingMaterialCount, 1);
    MaterialDatas::ReleaseSharedMaterial(steel);
    EXPECT_NE(MaterialDatas::GetSharedMaterial(glass), first);  // not reset yet
    Frame();
    EXPECT_EQ(MaterialDatas::GetCounts().poolMaterialCount, 1);
    // The pooled object is handed out for another record of the same shader. Its _Glow goes back
    // from the 7 of steel to the shader's default of 1, and keywords, textures and offsets are
    // gone.
    EXPECT_EQ(MaterialDatas::GetSharedMaterial(plain), first);
    EXPECT_EQ(first->floats["_Glow"], 1);
    EXPECT_TRUE(first->keywords.empty() && first->textures.empty() && first->scaleOffsets.empty());

    // The releases of unknown ids at the start may have left messages, and here the exact number
    // counts: two surplus releases, one message.
    world.log.clear();
    MaterialDatas::ReleaseSharedMaterial(steel);
    MaterialDatas::ReleaseSharedMaterial(steel);
    EXPECT_EQ(world.CountLogged("释放的材质球不是通过MaterialData创建"), 1);

    MaterialDatas::OnGameStop();
    // Stopping destroys the material even though the test still holds a reference, which then
    // tests false. The fixture's destructor stops MaterialDatas again, so a second stop has to be
    // harmless.
    EXPECT_FALSE(first);
    EXPECT_FALSE(MaterialDatas::GetSharedMaterial(steel));
}

TEST_F(SharedMaterials, HaveClones) {
    const Material shared = MaterialDatas::GetSharedMaterial(steel);
    shared->textures["_Main"] = engine::CreateAsset<engine::Texture>();
    const Material copied = MaterialDatas::GetClonedMaterial(shared);
    ASSERT_TRUE(copied && copied != shared);
    // A clone of a clone is the clone itself, so callers needn't know which kind they hold.
    EXPECT_EQ(MaterialDatas::GetClonedMaterial(copied), copied);
    EXPECT_EQ(copied->textures, shared->textures);
    MaterialDatas::ReleaseClonedMaterial(copied);
    // It stops being a clone at once, but its textures are cleared only in the next frame.
    EXPECT_FALSE(MaterialDatas::IsCloneMaterial(copied));
    Frame();
    EXPECT_TRUE(copied->textures.empty());

    const Material reused = MaterialDatas::GetClonedMaterial(shared);
    const Material another = MaterialDatas::GetClonedMaterial(shared);
    // The pooled object comes back, filled anew from the shared material, including the texture
    // that was set by hand.
    EXPECT_EQ(reused, copied);
    EXPECT_EQ(reused->textures, shared->textures);
    EXPECT_EQ(reused->floats["_Glow"], 7);
    EXPECT_THAT(MaterialDatas::TryGetClonedMaterials(shared), UnorderedElementsAre(reused, another));

    // Destroyed behind the back of MaterialDatas: the release is reported, and the dead entry must
    // still leave the list of clones.
    engine::DestroyImmediate(another);
    MaterialDatas::ReleaseClonedMaterial(another);
    EXPECT_TRUE(world.Logged("克隆材质球已被其他地方非法释放"));
    EXPECT_THAT(MaterialDatas::TryGetClonedMaterials(shared), ElementsAre(reused));

    MaterialDatas::ReleaseSharedMaterial(steel);  // its clones are strangers from now on
    MaterialDatas::ReleaseClonedMaterial(reused);
    EXPECT_TRUE(world.Logged("释放的材质球不是通过GetCloneMaterial创建或重复释放1"));
    // An unknown clone is destroyed, not pooled.
    EXPECT_FALSE(reused);
    EXPECT_FALSE(MaterialDatas::GetClonedMaterial(engine::CreateAsset<engine::Material>("own")));
    EXPECT_TRUE(world.Logged("提供的材质球不是通过MaterialData创建, own"));
}

TEST_F(SharedMaterials, AreKeptUpToAThousandOfAShader) {
    const Material shared = MaterialDatas::GetSharedMaterial(plain);
    std::vector<Material> clones;
    for (int i = 0; i < 1001; ++i) clones.push_back(MaterialDatas::GetClonedMaterial(shared));
    for (const Material& clone : clones) MaterialDatas::ReleaseClonedMaterial(clone);
    // Enough updates even if each handles a single material. With the newest first, clones[1000]
    // goes into the pool first and clones[1] fills the last of 1000 places; clones[0] finds it
    // full and is destroyed.
    for (int i = 0; i < 1001; ++i) MaterialDatas::Update();
    EXPECT_EQ(MaterialDatas::GetCounts().poolMaterialCount, 1000);
    EXPECT_FALSE(clones.front());  // the newest come first
}

TEST_F(SharedMaterials, NeedTheTemplateOfTheirShader) {
    MaterialDatas::Initialize(nullptr);
    EXPECT_TRUE(world.Logged("找不到对应的材质球，0, fx_lit.mat"));
    EXPECT_FALSE(MaterialDatas::GetSharedMaterial(steel));
    // The result is dereferenced, so without the template it has to be an empty list and not null,
    // although steel names two textures.
    EXPECT_TRUE(MaterialDatas::GetSharedMaterialAttachTextures(steel)->empty());
}

// Whatever the tables hold: no access outside of them.
TEST_F(SharedMaterials, SurviveDamagedTables) {
    const content::Bytes sound = release.configuration.materials.Write();
    auto tryAll = [](const content::Bytes& bytes) {
        MaterialTables tables;
        const bool isWhole = tables.Read(base::ByteReader(bytes));
        const auto material = engine::CreateAsset<engine::Material>();
        // The ids run past both ends of the table. Results don't matter here, only that lookups
        // stay inside the data; at() throws if Read lets a wrong shader index through.
        for (int32_t id = -1; id < 10; ++id)
            if (const auto* data = tables.Find(id)) {
                tables.Apply(*data, *material);
                tables.ApplyDefaults(tables.Shaders().at(size_t(data->shaderIndex)), *material);
                tables.TexturesOf(*data);
            }
        engine::DestroyImmediate(material);
        return isWhole;
    };
    EXPECT_TRUE(tryAll(sound));
    world.engine.log.enabled = false;
    for (size_t i = 0; i < sound.size(); ++i) {
        // Flips the lowest bit, the highest bit or all bits of one byte, each time in a fresh
        // copy.
        for (uint8_t flipped : {0x01, 0x80, 0xFF}) {
            content::Bytes damaged = sound;
            damaged[i] ^= flipped;
            tryAll(damaged);
        }
        // Each shortened table must be reported as incomplete, except for cuts below 4 bytes. The
        // call stands before the length check so that those are read as well.
        EXPECT_FALSE(tryAll({sound.begin(), sound.begin() + std::ptrdiff_t(i)}) && i >= 4) << i;
    }
    world.engine.log.enabled = true;

    content::Bytes seven = sound;
    seven[0] = 7;
    tryAll(seven);
    EXPECT_TRUE(world.Logged("[MaterialDatas] ReadDataInBuffer, Error!, headCount数量不对，7"));
}

}  // namespace
