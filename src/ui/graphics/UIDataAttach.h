// A template's table: its strings packed into one buffer, and its colours and font settings in lists.
#pragma once

#include "ui/graphics/UIData.h"

class UIDataAttach final : public UIData {
    TYPED(UIDataAttach, UIData, "QelEngine.WebGL.UIDataAttach")

    void Fields(engine::FieldVisitor& v) override;

    std::string GetString(int32_t index) override;
    engine::Color GetColor(int32_t index) override;
    FontData GetFontData(int32_t index) override;

    void TryInitialize();  // finds the strings in the buffer, once

private:
    struct StringItem {
        std::string str;  // once it was asked for
        int32_t offset = 0;
        int16_t len = 0;
    };

    std::string stringBuffer;  // authored as Base64
    std::vector<engine::Color> colors;
    std::vector<FontData> fontDatas;
    bool isInitialized = false;
    std::string bytes;
    std::vector<StringItem> strings;
};
