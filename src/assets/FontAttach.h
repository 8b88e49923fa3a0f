// UI texts come without their fonts: each font is downloaded for the first text that needs it, and the texts
// wait unseen.
#pragma once

#include "engine/Font.h"
#include "engine/Texture.h"
#include "script/CallbackTypes.h"
#include "ui/text/Text.h"

namespace QelEngine::WebGL {

class FontAttach final : public engine::Component {
    TYPED(FontAttach, engine::Component, "QelEngine.WebGL.FontAttach")

    enum class FontType : int32_t {
        DefaultTTF,
        ArtFont,              // letters in a picture, of which a small one comes first
        BuildinMinTTF,        // a small font of the app package
        MainSceneDefaultTTF,  // the default font when it is here; shown also without it
        TitleTTF,             // goes with the last text that shows it
        MaxCount
    };

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
    void OnDisable() override;

    FontType fontType = FontType::DefaultTTF;
};

class FontAttachs {
public:
    static void TryLoadFont(FontAttach::FontType fontType, const engine::Ref<Text>& text);
    static void TryReleaseFont(FontAttach::FontType fontType, const engine::Ref<Text>& text);
    static void OnGameStop();

    static engine::Ref<engine::Texture> GetFontTexture();  // of the art font, the best that is here
    // Told of each that comes.
    static void FontTextureLoadCallBack(const Callback_Texture& callBack);
};

}  // namespace QelEngine::WebGL
