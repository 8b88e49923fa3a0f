// Draws the letters that the game will need while the player logs in, a few texts at a time.
#pragma once

#include <string>
#include <vector>

#include "engine/Archive.h"

namespace QelEngine::WebGL {

class TextWarmupSetting final : public engine::DataAsset {
    TYPED(TextWarmupSetting, engine::DataAsset, "QelEngine.WebGL.TextWarmupSetting")

    struct TextItem {
        std::string fontName;
        int32_t fontSize = 0;
        std::string content;
        void Fields(engine::FieldVisitor& v);
    };

    void Fields(engine::FieldVisitor& v) override;

    std::vector<TextItem> textList;
};

class TextWarmup {
public:
    static void Initialize(const engine::Ref<engine::Archive>& misc);
    static void Clear();
    static void Update();

    // Begins, or goes on, in `delay` seconds, with pauses of `interval`.
    static void StartWarmup(float delay, float interval);
    static void StopWarmup();
};

}  // namespace QelEngine::WebGL
