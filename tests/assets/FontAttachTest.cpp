/*
 * These tests cover how texts get their fonts: FontAttach hides a text until its font has arrived,
 * and one download serves all texts that wait for it. The default, title and art fonts have their
 * own archives, and the tests check sharing, retries after failures and release with the last
 * user. A further test covers canvases that are hidden without a main camera. The last part warms
 * up shaders and letters ahead of time, with a clock that the test slows down.
 */
#include "assets/FontAttach.h"

#include "assets/AttachWorld.h"
#include "assets/ShaderWarmup.h"
#include "assets/TextWarmup.h"
#include "core/ProfileHooks.h"
#include "core/WebGLLoginLog.h"
#include "render/Cameras.h"
#include "render/MainCameraCullUI.h"
#include "render/RegisterTypes.h"
#include "ui/UIStartup.h"
#include "ui/canvas/Canvas.h"
#include "ui/canvas/CanvasGroup.h"

using namespace QelEngine::WebGL;
using engine::Ref;
using Type = FontAttach::FontType;

namespace {

// This fixture adds no font archives and leaves Publish to the test, which makes it fit for
// content without the expected fonts.
class FontsOfOtherContent : public test::AttachWorld {
protected:
    FontsOfOtherContent() { render::RegisterTypes(world.engine.types); }

    Ref<Text> MakeText(Type type) {
        return Make(base::Format(
                        R"({"type":"Engine.UI.Text"},{"type":"QelEngine.WebGL.FontAttach","fontType":{0}})",
                        int(type)))
            ->Get<Text>();
    }
};

// The art font needs three archives: one with its material and two with the small and the full
// picture. All of them are published here, so its tests can fail a download but no longer add an
// archive.
class Fonts : public FontsOfOtherContent {
protected:
    Fonts() {
        const char* font = R"({"type":"Engine.Font"})";
        const char* picture = R"({"type":"Engine.Texture"})";
        AddArchive("font_ttfs", {{"hkhtw7(p).ttf", font}});
        AddArchive("title_ttfs", {{"title_ttf.ttf", font}});
        AddArchive("uis/fonts_bundle", {{"fontatlas.mat", R"({"type":"Engine.Material"})"}});
        AddArchive("uis/fonts_texture_lod1", {{"fontatlas_lod1.png", picture}});
        AddArchive("uis/fonts_texture", {{"fontatlas.png", picture}});
        Publish();
    }

    static bool IsShown(const Ref<Text>& text) { return !text->IsForceRenderingOff(); }
};

TEST_F(Fonts, TheDefaultOneComesOnceForAllWhoWait) {
    const auto mainScene = MakeText(Type::MainSceneDefaultTTF);
    const auto first = MakeText(Type::DefaultTTF), second = MakeText(Type::DefaultTTF);
    // A text of the main scene is visible from the start, even without its font, while the other
    // two stay hidden until it is there.
    EXPECT_TRUE(IsShown(mainScene));
    EXPECT_FALSE(IsShown(first) || IsShown(second));
    ASSERT_TRUE(Soon([&] { return IsShown(first) && IsShown(second); }));
    EXPECT_TRUE(first->Font());
    EXPECT_EQ(first->Font(), mainScene->Font());
    // Three texts wanted the font and one download served them all. The archive is then let go,
    // while the font itself stays.
    EXPECT_EQ(CountCalls("font_ttfs"), 1u);
    EXPECT_FALSE(WebGLBundleCache::IsExistsBundle("font_ttfs"));
    const auto late = MakeText(Type::DefaultTTF);
    // The font is already loaded, so a new text is shown without a single frame in between.
    EXPECT_TRUE(IsShown(late));
    EXPECT_EQ(late->UsedFont(), first->Font());
    EXPECT_EQ(MakeText(Type::MainSceneDefaultTTF)->Font(), first->Font());
}

TEST_F(Fonts, AFailedOneIsTriedAgainForTheNextText) {
    Replace("font_ttfs", {.status = 404});
    const auto first = MakeText(Type::DefaultTTF);
    // Each frame is a whole second here, as it takes far longer than the half second of Soon until
    // a download counts as failed.
    for (int i = 0; i < 200 && !world.Logged("[FontAttachs] LoadDefaultFont：Fail"); ++i) Frame(1);
    ASSERT_TRUE(world.Logged("[FontAttachs] LoadDefaultFont：Fail"));
    const auto& bytes = files[FileOf("font_ttfs")];
    Replace("font_ttfs", {.body = {bytes.begin(), bytes.end()}});
    // The new text is what sets off another attempt, and its success must reach the first text as
    // well.
    MakeText(Type::DefaultTTF);
    for (int i = 0; i < 5; ++i) Frame(1);  // a server that has failed gets time
    EXPECT_TRUE(Soon([&] { return IsShown(first); }));
}

TEST_F(Fonts, ScreensGetTheirTextsOnceTheNetworkIsBack) {
    // The material of the art font is held from the start, so what fails below is its picture and
    // not the lookup of the material.
    Hold("uis/fonts_bundle");
    const std::vector<std::string> archives{"font_ttfs", "title_ttfs", "uis/fonts_texture_lod1"};
    for (const auto& name : archives) Replace(name, {.status = 404});
    const std::vector texts{MakeText(Type::DefaultTTF), MakeText(Type::TitleTTF), MakeText(Type::ArtFont)};
    for (int i = 0; i < 60; ++i) Frame(1);
    for (const auto& text : texts) EXPECT_FALSE(IsShown(text));
    for (const auto& name : archives) {
        const auto& bytes = files[FileOf(name)];
        Replace(name, {.body = {bytes.begin(), bytes.end()}});
    }
    // No new text is made after the files are back. The texts that already wait have to be served
    // by retries alone, within a minute of game time.
    for (int i = 0; i < 60; ++i) Frame(1);
    for (const auto& text : texts) EXPECT_TRUE(IsShown(text));
}

TEST_F(Fonts, ATextThatWokeBetweenTwoRunsKeepsNoneFromTheNext) {
    // Between Clear and Initialize nothing can be loaded, so the requests of these two texts come
    // to nothing. They must not leave behind a mark of a load under way, or the texts of the next
    // run would wait for ever.
    WebGLLoadUtility::Clear();
    MakeText(Type::DefaultTTF);
    MakeText(Type::TitleTTF);
    WebGLLoadUtility::Initialize("");
    const auto text = MakeText(Type::DefaultTTF), title = MakeText(Type::TitleTTF);
    EXPECT_TRUE(Soon([&] { return IsShown(text) && IsShown(title); }));
}

TEST_F(Fonts, TheArtFontGetsSharper) {
    std::vector<std::string> told;
    FontAttachs::FontTextureLoadCallBack([&](const auto& texture) { told.push_back(texture->Name()); });
    // The material's archive is not there yet, so this attempt ends with a message. It must not
    // stop the second text from loading the pictures once the archive is held.
    MakeText(Type::ArtFont);
    EXPECT_TRUE(world.Logged("[FontAttachs] LoadArtFont Error!!!!!, fonts_bundle不存在"));
    Hold("uis/fonts_bundle");
    // The list is static so that the receiver can reach it without a capture. It is emptied first
    // because it outlives a single run of the test.
    static std::vector<std::string> profiled;
    profiled.clear();
    collectingProfiles[size_t(WebGLProfileType::WebGLAssetProfile)] = true;
    AssetHooks::OnLoadAsset.receiver = [](std::string_view bundleName, std::string_view,
                                          const Ref<engine::Object>& asset, int32_t mem) {
        // The size is recorded as whether it is above zero, which is written as "True", so the
        // test does not depend on the exact number of bytes.
        profiled.push_back(base::Format("{0} {1} {2}", bundleName, asset->Name(), mem > 0));
    };
    const auto text = MakeText(Type::ArtFont);
    EXPECT_FALSE(IsShown(text));
    ASSERT_TRUE(Soon([&] { return told.size() == 2; }));
    // The small picture comes first so that texts show early, and the full one then takes its
    // place. Listeners are told of both.
    EXPECT_EQ(told, (std::vector<std::string>{"fontatlas_lod1.png", "fontatlas.png"}));
    EXPECT_EQ(profiled, (std::vector<std::string>{"uis/fonts_texture_lod1 fontatlas_lod1.png True",
                                                  "uis/fonts_texture fontatlas.png True"}));
    EXPECT_TRUE(IsShown(text));
    const auto material =
        WebGLBundleCache::PeekAssetBundle("uis/fonts_bundle")->Load<engine::Material>("fontatlas.mat");
    // The material has to follow the exchange too, or texts would go on drawing with the small
    // picture.
    EXPECT_EQ(material->textures["_MainTex"], FontAttachs::GetFontTexture());
    EXPECT_EQ(FontAttachs::GetFontTexture()->Name(), "fontatlas.png");
}

TEST_F(Fonts, TheArtFontsSmallPictureServesWhileTheFullOneIsMissing) {
    Hold("uis/fonts_bundle");
    Replace("uis/fonts_texture", {.status = 404});
    MakeText(Type::ArtFont);
    for (int i = 0; i < 60 && !world.Logged("LoadHDArtFont：Fail"); ++i) Frame(1);
    ASSERT_TRUE(world.Logged("LoadHDArtFont：Fail"));
    // A text made after the full picture has failed is shown at once with the small one.
    EXPECT_TRUE(IsShown(MakeText(Type::ArtFont)));
    const auto& bytes = files[FileOf("uis/fonts_texture")];
    Replace("uis/fonts_texture", {.body = {bytes.begin(), bytes.end()}});
    // The full picture is tried again by itself, without a new text, and replaces the small one.
    for (int i = 0; i < 60; ++i) Frame(1);
    EXPECT_EQ(FontAttachs::GetFontTexture()->Name(), "fontatlas.png");
}

TEST_F(Fonts, TheTitleFontGoesWithItsLastText) {
    const auto first = MakeText(Type::TitleTTF), second = MakeText(Type::TitleTTF);
    ASSERT_TRUE(Soon([&] { return IsShown(first) && IsShown(second); }));
    const auto font = first->Font();
    // Deactivating a text takes the font from it and lowers the count from 2 to 1. The font lives
    // on for the second text, and the first gets the same one back when it is activated.
    first->Owner().SetActive(false);
    EXPECT_TRUE(font);
    EXPECT_FALSE(first->Font());
    first->Owner().SetActive(true);
    EXPECT_EQ(first->Font(), font);
    first->Owner().SetActive(false);
    second->Owner().SetActive(false);
    // With the last active text gone the count reaches 0 and the font is destroyed, which turns
    // this reference false.
    EXPECT_FALSE(font);

    // Nor does a restart upset the count, which the texts survive by a frame.
    first->Owner().SetActive(true);
    second->Owner().SetActive(true);
    ASSERT_TRUE(Soon([&] { return IsShown(first); }));
    FontAttachs::OnGameStop();
    EXPECT_FALSE(first->Font());
    const auto next = MakeText(Type::TitleTTF);
    ASSERT_TRUE(Soon([&] { return IsShown(next); }));
    // The old texts were counted in the run before. If destroying them lowered the new count,
    // which stands at 1, the font would be taken from the text that still uses it.
    for (const auto& old : {first, second}) engine::DestroyImmediate(&old->Owner());
    EXPECT_TRUE(next->Font());
}

TEST_F(Fonts, OverrideCanvasesNeedAMainCamera) {
    MainCamerCullUIs::Initialize();
    const auto canvas = engine::SceneObject::Create("canvas")->AddComponent<Canvas>();
    // The callback is run twice for the same canvas on purpose, and the number of components is
    // checked after both.
    for (int i = 0; i < 2; ++i) UIStartup::createOverrideCanvasCallback(canvas);
    EXPECT_EQ(canvas->Owner().Components().size(), 4u);
    const auto group = canvas->Get<CanvasGroup>();
    // The alpha is brought up to date by the frame, so one has to pass before it is read.
    auto alpha = [&] {
        Frame();
        return group->Alpha();
    };
    EXPECT_EQ(alpha(), 0);
    const auto camera = engine::SceneObject::Create("camera")->AddComponent<engine::Camera>();
    // The tag and the entry in the list of cameras are both set before the canvas is expected to
    // show.
    camera->Owner().tag = "MainCamera";
    QelEngine::Cameras::SetCameras({camera});
    EXPECT_EQ(alpha(), 1);
    MainCamerCullUIs::SetAllForceRenderingOff(true);
    EXPECT_EQ(alpha(), 0);
    MainCamerCullUIs::SetAllForceRenderingOff(false);
    EXPECT_EQ(alpha(), 1);
    // Once the camera is destroyed the canvas hides again, although the list was not changed.
    engine::DestroyImmediate(&camera->Owner());
    EXPECT_EQ(alpha(), 0);
    MainCamerCullUIs::OnGameStop();
    EXPECT_FALSE(UIStartup::createOverrideCanvasCallback);
}

TEST_F(FontsOfOtherContent, AMissingOneIsNotAskedForMoreOftenWithEachText) {
    Publish();
    for (int i = 0; i < 20; ++i) MakeText(Type::TitleTTF);
    const auto failures = [&] { return world.CountLogged("[FontAttachs] LoadTitleTTF：Fail"); };
    // Each text fails at once with one message, as the archive is not part of the content.
    EXPECT_EQ(failures(), 20);
    for (int i = 0; i < 60; ++i) Frame(1);
    // Over a minute the retries may add between one and four messages. If each text retried for
    // itself, a single round would already add 20.
    EXPECT_THAT(failures(), testing::AllOf(testing::Gt(20), testing::Le(24)));
}

// ---- ahead of time ------------------------------------------------------------------------------

class Warmups : public Fonts {
protected:
    Warmups() {
        // The log is opened before the warmups are set up, because their first messages are among
        // those the tests look for.
        WebGLLoginLog::Open();
        WebGLLoginLog::isConsole = true;
    }
    ~Warmups() override {
        // Both warmups and the log switches are static, so they are reset here for the tests that
        // follow.
        ShaderWarmup::Clear();
        TextWarmup::Clear();
        WebGLLoginLog::OnGameStop();
        WebGLLoginLog::isOpenLog = WebGLLoginLog::isConsole = false;
    }
    // The archive is opened straight from memory, past downloads and pools, so a test needs no
    // frames to get it.
    static Ref<engine::Archive> Open(const content::ArchiveWriter& writer) {
        return engine::Archive::Open(writer.Write());
    }
    // Each look at the clock takes a moment, so that a frame has time for two.
    void SlowDown(double step) {
        // With a step of 0.4, three looks at the clock use up more than a second, however little
        // work was done between them.
        world.engine.time.clock = [this, step] { return world.now += step; };
    }
};

// Two materials share the shader "two" and one uses "one". The latter is put into group 4, so the
// shader without a group entry has to come first.
TEST_F(Warmups, ShadersAreCompiledOnceInTheOrderOfTheirGroups) {
    auto material = [](const char* shader) {
        return base::Format(R"({"type":"Engine.Material","shader":{"archive":"shaders","asset":"{0}"} })",
                            shader);
    };
    const auto shaders =
        Open(content::ArchiveWriter("shaders")
                 .AddAuthored("one", R"({"type":"Engine.Shader"})")
                 .AddAuthored("two", R"({"type":"Engine.Shader"})")
                 .AddAuthored("w_fx_glow.mat", material("one"))
                 .AddAuthored("w_rock.mat", material("two"))
                 .AddAuthored("w_rock2.mat", material("two"))
                 .AddAuthored("allvariants.shadervariants", R"({"type":"Engine.ShaderVariantCollection"})")
                 .AddAuthored("shaderwarmup.asset", R"({"type":"QelEngine.WebGL.ShaderWarmupSetting",
                "materialGroups":[{"group":4,"name":"w_fx_glow"}],
                "shaderVariants":[{"shaderName":"Fx/Glow"},{"shaderName":"FX_glow"},{"shaderName":"Rock"},
                                  {"shaderName":"Rock2"},{"shaderName":"Gone"}]})"));
    const auto variants = shaders->Load<engine::ShaderVariantCollection>("allvariants.shadervariants");
    ShaderWarmup::Initialize(shaders);
    // Material names are made from shader names: "Gone" is looked for as w_gone, which does not
    // exist, so it is reported and the rest goes on.
    EXPECT_TRUE(world.Logged("找不到对应的材质球, 将烘焙失败!  w_gone"));
    EXPECT_TRUE(world.Logged("等待Warmup的Shader数:3，变种数:5"));
    auto update = [&](float seconds) {
        Frame(seconds);
        ShaderWarmup::Update();
        // This counts shaders and not materials, so w_rock and w_rock2 together add just one.
        return variants->warmed.size();
    };
    ShaderWarmup::StartWarmup(1, 1);
    EXPECT_EQ(update(0.5f), 0u);
    // Half a second after the start nothing has been compiled. Stopping cancels the plan, as
    // another second brings nothing either.
    ShaderWarmup::StopWarmup();
    EXPECT_EQ(update(1), 0u);
    ShaderWarmup::StartWarmup(0, 10);
    SlowDown(0.4);
    EXPECT_EQ(update(0), 1u);
    EXPECT_TRUE(variants->warmed.contains("two"));
    EXPECT_EQ(variants->warmed["two"].size(), 6u);
    EXPECT_EQ(update(0), 1u);  // a pause
    // Ten seconds in each of two frames are more than the pause needs, so the shader of group 4
    // gets its turn.
    update(10);
    EXPECT_EQ(update(10), 2u);
    EXPECT_TRUE(world.Logged("[ShaderWarmup] 所有Shader烘焙完成"));
}

TEST_F(Warmups, LettersAreDrawnAsSoonAsThereIsAFont) {
    TextWarmup::Initialize(Open(content::ArchiveWriter("misc").AddAuthored(
        "textwarmup.asset", R"({"type":"QelEngine.WebGL.TextWarmupSetting","textList":[
            {"fontName":"any","fontSize":20,"content":"中文字"},{"fontName":"any","fontSize":30,"content":"ab"}]})")));
    // The two numbers are the texts and their letters: 3 and 2 make 5.
    EXPECT_TRUE(world.Logged("[TextWarmup] Initialize，待预烘文本长度： 2, 5"));
    TextWarmup::StartWarmup(0, 1);
    Frame();
    // There is no default font yet. The update must leave the texts waiting and not count them as
    // done.
    TextWarmup::Update();
    const auto font = engine::CreateAsset<engine::Font>("letters");
    // Neither text names a font that exists here, so both are drawn with the default one.
    FontData::SetDefaultFont(font);
    SlowDown(0.2);
    TextWarmup::Update();
    EXPECT_TRUE(font->HasDrawn(u'a', 30) && font->HasDrawn(u'b', 30));  // the shortest
    EXPECT_FALSE(font->HasDrawn(u'中', 20));
    // Two seconds pass, so that the longer text follows in the next update.
    Frame(2);
    TextWarmup::Update();
    EXPECT_TRUE(font->HasDrawn(u'中', 20) && font->HasDrawn(u'字', 20));
    // Letters are drawn in the size of their own text: "a" belongs to size 30 and must not appear
    // in size 20.
    EXPECT_FALSE(font->HasDrawn(u'a', 20));
    EXPECT_TRUE(world.Logged("[TextWarmup] 所有Text烘焙完成"));
}

}  // namespace
