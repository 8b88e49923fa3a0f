// The asset pools with UI objects whose pictures and fonts come from archives.
#pragma once

#include "assets/FontAttach.h"
#include "assets/ImageAttach.h"
#include "assets/MaterialWorld.h"
#include "assets/RawImageAttach.h"
#include "assets/UILods.h"
#include "assets/UIMinLods.h"
#include "assets/WebGLPreLoad.h"
#include "base/Format.h"
#include "ui/RegisterTypes.h"

namespace test {

// The texts of a template.
struct NameTable : UIData {
    // Index 0 gives an archive name and any other index an asset name, so a template can refer to
    // icons/a through two numbers.
    TYPED(NameTable, UIData, "Test.NameTable")
    std::string GetString(int32_t index) override { return index == 0 ? "icons" : "a"; }
};

class AttachWorld : public MaterialWorld {
protected:
    // The types have to be known before an object is built from JSON that names them.
    AttachWorld() {
        ui::RegisterTypes(world.engine.types);
        world.engine.types.Add<NameTable>();
    }
    // This runs before the base destructor, so the attach classes let go while the pools are still
    // there.
    ~AttachWorld() override {
        for (auto stop : {&UILods::OnGameStop, &UIMinLods::OnGameStop, &FontAttachs::OnGameStop,
                          &ImageAttachs::OnGameStop, &RawImageAttachs::OnGameStop, &WebGLPreLoad::OnGameStop})
            stop();
    }

    // The attach classes update before the pools do. What the pools finish in this frame is
    // therefore seen by those updates in the next one.
    void Frame(float seconds = 1.0f / 60) {
        UILods::Update();
        WebGLLzmaBundles::Update();
        WebGLPreLoad::Update();
        ImageAttachs::Update();
        RawImageAttachs::Update();
        AssetWorld::Frame(seconds);
    }
    void Frames(int count) {
        while (count--) Frame();
    }
    // The condition is asked once more after the loop, so it is called at least twice when it
    // holds and should bear repetition.
    testing::AssertionResult Soon(const std::function<bool()>& holds) {
        for (int i = 0; i < 30 && !holds(); ++i) Frame();
        return holds() ? testing::AssertionSuccess() : testing::AssertionFailure();
    }

    // An atlas archive of equal sprites on one picture.
    void AddAtlas(const std::string& name, const std::vector<std::string>& sprites) {
        std::string entries;
        // Every sprite gets the same 32 by 16 rectangle of the one page, so sprites can be told
        // apart by name but not by place.
        for (const std::string& sprite : sprites)
            entries += base::Format(
                R"({0}{{"name":"{1}","texture":{{"archive":"{2}","asset":"page"},"rect":[0,0,32,16]})",
                entries.empty() ? "" : ",", sprite, name);
        AddArchive(name, {{"images_atlas.spriteatlas",
                           R"({"type":"Engine.SpriteAtlas","entries":[)" + entries + "]}"},
                          {"page", R"({"type":"Engine.Texture","width":256,"height":256})"}});
    }
};

}  // namespace test
