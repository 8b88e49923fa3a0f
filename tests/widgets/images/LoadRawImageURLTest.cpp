/*
 * Sets addresses on an image loader and checks which picture is shown afterwards, how often the
 * server was asked and how many pictures stay in memory. A local HTTP server answers well, late or
 * badly, and Show sets an address, steps the world and names the texture then on the image. A
 * downloaded texture bears its address as its name, which is how the tests tell pictures apart.
 * Files are covered too; they are shown without a step in between.
 */
#include "widgets/images/LoadRawImageURL.h"

#include <gtest/gtest.h>
#include <png.h>

#include "base/Files.h"
#include "core/RegisterTypes.h"
#include "support/HttpServer.h"
#include "support/UIWorld.h"
#include "ui/layout/AspectRatioFitter.h"
#include "widgets/RawImageExtensions.h"
#include "widgets/RegisterTypes.h"

using Kestrel::LoadRawImageURL;

namespace {

class LoadRawImageURLTest : public testing::Test, protected test::UIWorld {
protected:
    LoadRawImageURLTest() {
        core::RegisterTypes(world.engine.types);
        widgets::RegisterTypes(world.engine.types);
        server.On("/good", {.body = picture});
        // Holds back what follows the first ten bytes until Release, so this download stays
        // unfinished for as long as a test needs it to.
        server.On("/late", {.body = picture, .withholdAfter = 10});
        server.On("/bad", {.body = "no picture"});
        object = Load(R"({"name": "portrait", "components": [{"type": "Engine.RectTransform"},
            {"type": "Engine.UI.RawImage"}, {"type": "Engine.UI.AspectRatioFitter"},
            {"type": "Kestrel.LoadRawImageURL", "autoFitNativeSize": true, "autoUpdateAspectRatio": true}]})");
    }
    // What is shown after this address was set, and a while.
    std::string Show(const std::string& url) {
        object->Get<LoadRawImageURL>()->SetURL(url);
        world.Steps(3);
        return Shown();
    }
    std::string Shown() const {
        const auto image = object->Get<RawImage>();
        // Checked at each reading: the image is enabled exactly when it has a texture, since
        // without one it would draw a plain white area.
        EXPECT_EQ(image->IsEnabled(), bool(image->Texture()));
        return image->Texture() ? image->Texture()->Name() : "";
    }

    // The path is relative, so the tests have to run from the folder that contains sample.
    const std::string picture = base::ReadFile("sample/content/archives/images/shield/shield.png").value();
    test::HttpServer server;
    Object object;
};

TEST_F(LoadRawImageURLTest, TheLastAddressWins) {
    const std::string good = server.Url("/good"), late = server.Url("/late");
    EXPECT_EQ(Shown(), "");
    EXPECT_EQ(Show(late), "");
    EXPECT_EQ(Show(good), good);
    // The first address gets its answer now, after the second one is shown, and must not replace
    // it.
    server.Release();
    world.Steps(3);
    EXPECT_EQ(Shown(), good);

    // An answer that is no picture, an address the server doesn't know and an empty one. The good
    // picture is shown before each, so that a leftover would be noticed.
    for (const char* bad : {"/bad", "/unknown", ""}) {
        EXPECT_EQ(Show(good), good);
        EXPECT_EQ(Show(*bad ? server.Url(bad) : ""), "") << "another one's portrait, after " << bad;
    }
    EXPECT_EQ(world.CountLogged("Load image from url failed: "), 1);
    // The image is empty at this point, so the first Show asks the server once more; the second
    // sets the same address and needs no request.
    const size_t calls = server.CountCalls("/good");
    Show(good);
    Show(good);
    EXPECT_EQ(server.CountCalls("/good"), calls + 1);
}

TEST_F(LoadRawImageURLTest, NothingWhiteIsShownMeanwhile) {
    const auto image = object->Get<RawImage>();
    // Enabled by hand without a texture; setting an address has to switch it off until the picture
    // is there.
    image->SetEnabled(true);
    EXPECT_EQ(Show(server.Url("/late")), "");
    EXPECT_EQ(Show(server.Url("/good")), server.Url("/good"));
    EXPECT_EQ(Show(server.Url("/late")), server.Url("/good")) << "the last picture stays until then";
    // The loader takes its picture along when it goes.
    engine::DestroyImmediate(object->Get<LoadRawImageURL>());
    EXPECT_EQ(Shown(), "");
}

TEST_F(LoadRawImageURLTest, FilesAreShownAtOnce) {
    world.folder.Write("picture", picture);
    world.folder.Write("text", "abc");
    const auto loader = object->Get<LoadRawImageURL>();
    loader->SetURL((world.folder.path / "picture").string());
    const auto image = object->Get<RawImage>();
    ASSERT_TRUE(image->Texture());
    EXPECT_EQ(image->Texture()->wrapMode, engine::WrapMode::Clamp);
    const auto width = float(image->Texture()->width), height = float(image->Texture()->height);
    EXPECT_EQ(object->Transform().AsRect()->Rect().width, width);
    EXPECT_EQ(object->Get<AspectRatioFitter>()->AspectRatio(), width / height);

    // A file that can't be read throws and leaves the last picture in place, whereas one that can
    // be read but holds no picture clears the image.
    EXPECT_THROW(loader->SetURL("missing"), std::system_error);
    EXPECT_TRUE(image->Texture());
    loader->SetURL((world.folder.path / "text").string());
    EXPECT_EQ(Shown(), "");
    engine::DestroyImmediate(loader);
}

std::string BlackPng(int side) {
    png_image png{};
    png.version = PNG_IMAGE_VERSION;
    png.width = png.height = png_uint_32(side);
    png.format = PNG_FORMAT_RGBA;
    // The size macro reads width, height and format, so those have to be set first. Zeros in all
    // four channels give transparent black.
    const std::string pixels(PNG_IMAGE_SIZE(png), 0);
    // Goes in as the room in the buffer and comes out as the number of bytes written, to which the
    // string is then cut. Equal pixels pack far below their raw size, so the room is enough.
    png_alloc_size_t size = pixels.size();
    std::string bytes(size, 0);
    png_image_write_to_memory(&png, bytes.data(), &size, 0, pixels.data(), 0, nullptr);
    bytes.resize(size);
    return bytes;
}

TEST_F(LoadRawImageURLTest, PicturesOutOfUseDoNotPileUp) {
    // 1024 * 1024 pixels of four bytes make 4 MiB.
    constexpr int Pictures = 20, MostUnused = 5;  // of 4 MiB each
    const std::string big = BlackPng(1024);
    auto url = [&](int number) { return server.Url("/big" + std::to_string(number)); };
    auto find = [&](int number) { return world.engine.FindAsset(engine::Texture::Info, url(number)); };
    for (int i = 0; i < Pictures; ++i) server.On("/big" + std::to_string(i), {.body = big});
    const auto image = object->Get<RawImage>();
    auto byExtension = [&](int number) {
        RawImageExtensions::LoadUrlImg(image, url(number), {});
        world.Steps(3);
    };
    // Between the clearing and the new picture nothing holds the old one, so this way leaves it
    // unused earlier than the plain call does.
    auto byScriptsThatClearFirst = [&](int number) {
        image->SetTexture(nullptr);
        byExtension(number);
    };
    auto byComponent = [&](int number) { Show(url(number)); };
    for (const std::function<void(int)>& show :
         {std::function<void(int)>(byExtension), std::function<void(int)>(byScriptsThatClearFirst),
          std::function<void(int)>(byComponent)}) {
        engine::Ref<engine::Asset> kept;
        for (int i = 0; i < Pictures; ++i) {
            show(i);
            ASSERT_EQ(image->Texture(), find(i));
            if (i == 0) kept = find(0);
            int count = 0;
            for (int other = 0; other <= i; ++other) count += bool(find(other));
            // Five unused ones, the one on the image and the first, which is kept by a reference:
            // seven at most.
            EXPECT_LE(count, MostUnused + 2) << i;
        }
        EXPECT_TRUE(kept);  // a script shows it elsewhere
        // Drops the last references and unloads, so that the next way of showing starts without
        // pictures from this one.
        image->SetTexture(nullptr);
        kept = nullptr;
        world.engine.UnloadUnusedAssets();
        world.Step();
    }
}

}  // namespace
