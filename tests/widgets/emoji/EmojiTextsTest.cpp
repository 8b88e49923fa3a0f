// One download of the emoji texture for all texts, whatever the network does.
#include "widgets/emoji/EmojiTexts.h"

#include "assets/AssetWorld.h"
#include "core/QELScheduler.h"
#include "core/SystemInfos.h"
#include "engine/Component.h"
#include "widgets/emoji/EmojiTextUtil.h"

using namespace QelEngine::WebGL;
using namespace EmojiTextSpace;
using engine::Ref;

namespace {

// Stands in for a text: it counts how often it is told to fit itself or to redraw, without drawing
// anything.
struct FakeText final : engine::Component, IEmojiText {
    TYPED(FakeText, engine::Component, "Test.FakeText")
    void OnLayoutDirty() override { ++fitted; }
    // The text leaves the list from within the call that walks it, so EmojiTexts has to bear a
    // removal during its round. With two texts, a walk upset by the first removal would leave the
    // second with redrawn at 0.
    void ForceSetAllDirty() override {
        ++redrawn;
        EmojiTexts::RemoveEmojiText(this);  // it may go inside
    }
    int fitted = 0, redrawn = 0;
};

// The atlas is published as an archive to be downloaded, while the settings and the material come
// from a misc archive opened on the spot. So the texture is the part that has to wait for the
// network.
class EmojiTextures : public test::AssetWorld {
protected:
    EmojiTextures() {
        world.engine.types.Add<FakeText>();
        QelEngine::SystemInfos::s_isAssetBundle = true;
        QelEngine::QELScheduler::Instance().Initialize();
        AddArchive("uis/emoji_atlas", {{"emoji_tex.png", R"({"type":"Engine.Texture"})"}});
        Publish();
        misc = engine::Archive::Open(content::ArchiveWriter("misc/bundle")
                                         .AddText("emoji.txt", "\n1\tsmile\t1\t0\t0\t1\t1\t1\n")
                                         .AddAuthored("uguiemoji.mat", R"({"type":"Engine.Material"})")
                                         .Write());
        EmojiTexts::LoadAndBuildEmojiSetting(*misc);
        for (int i = 0; i < 2; ++i) {
            texts.push_back(engine::SceneObject::Create("text")->AddComponent<FakeText>());
            EmojiTexts::AddEmojiText(texts.back());
        }
    }
    // EmojiTexts and the scheduler are static and outlive a fixture, so both are emptied for the
    // next test.
    ~EmojiTextures() override {
        EmojiTexts::OnGameStop();
        QelEngine::QELScheduler::Instance().Dispose();
    }
    void Frame(float seconds) {
        QelEngine::QELScheduler::Instance().Update();
        AssetWorld::Frame(seconds);
    }
    // Looks before each frame of one second and once more after the last, so a condition that
    // already holds costs no frame.
    bool Within(int seconds, const std::function<bool()>& holds) {
        for (int i = 0; i < seconds && !holds(); ++i) Frame(1);
        return holds();
    }

    Ref<engine::Archive> misc;
    std::vector<Ref<FakeText>> texts;
};

// The second call falls into the running download and the third comes after the texture has
// arrived; neither may add a request or a redraw, hence one call and redrawn at 1.
TEST_F(EmojiTextures, OneDownloadServesAllTexts) {
    EmojiTexts::TryLoadEmojiTexture();
    EmojiTexts::TryLoadEmojiTexture();
    EXPECT_FALSE(EmojiTexts::HasTexture());
    ASSERT_TRUE(Within(30, &EmojiTexts::HasTexture));
    for (const auto& text : texts) EXPECT_EQ(text->redrawn, 1);
    EmojiTexts::TryLoadEmojiTexture();
    Frame(1);
    EXPECT_EQ(CountCalls("uis/emoji_atlas"), 1u);
    EXPECT_TRUE(EmojiTexts::EmojiMaterial()->textures["_EmojiTex"]);
    EmojiTexts::OnGameStop();
    EXPECT_FALSE(EmojiTexts::HasTexture() || EmojiTexts::EmojiMaterial());
}

// The stop drops the settings and the material, so the call after it finds nothing to put a
// texture into. That early call must not keep the later one, made once the settings are built
// again, from filling the new material.
TEST_F(EmojiTextures, ATextThatWokeBetweenTwoRunsKeepsNoneFromTheNext) {
    WebGLLoadUtility::Clear();
    EmojiTexts::TryLoadEmojiTexture();
    EmojiTexts::OnGameStop();
    WebGLLoadUtility::Initialize("");
    EmojiTexts::TryLoadEmojiTexture();
    Frame(1);
    EmojiTexts::LoadAndBuildEmojiSetting(*misc);
    EmojiTexts::TryLoadEmojiTexture();
    ASSERT_TRUE(Within(30, &EmojiTexts::HasTexture));
    EXPECT_TRUE(EmojiTexts::EmojiMaterial()->textures["_EmojiTex"]);
}

TEST_F(EmojiTextures, WaitingTextsGetThemWhenTheNetworkIsBack) {
    Replace("uis/emoji_atlas", {.status = 404});
    EmojiTexts::TryLoadEmojiTexture();
    const std::string error = "[EmojiTexts] TryLoadEmoj 失败: uis/emoji_atlas";
    ASSERT_TRUE(Within(200, [&] { return world.Logged(error); }));
    // Counted after the failure was logged, so the ten calls below must not add a request of their
    // own while the download is failing.
    const size_t calls = CountCalls("uis/emoji_atlas");
    for (int i = 0; i < 10; ++i) {  // a busy chat
        EmojiTexts::TryLoadEmojiTexture();
        Frame(1);
    }
    EXPECT_EQ(CountCalls("uis/emoji_atlas"), calls);
    const auto& bytes = files[FileOf("uis/emoji_atlas")];
    Replace("uis/emoji_atlas", {.body = {bytes.begin(), bytes.end()}});
    // No further TryLoadEmojiTexture is made after the archive is back: the texture has to come
    // from a retry that was already pending.
    EXPECT_TRUE(Within(100, &EmojiTexts::HasTexture));
    EXPECT_EQ(texts[0]->redrawn, 1);
}

}  // namespace
