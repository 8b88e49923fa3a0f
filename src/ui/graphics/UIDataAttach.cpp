/*
 * Hands out texts, colours and font settings by index, where an index outside its list gives an
 * empty text or a default value. The decoded buffer holds a 32-bit count, then for each text a
 * 16-bit length and its bytes. The first request for a text notes where each one lies, and a text
 * is cut out only when it is asked for.
 */
#include "ui/graphics/UIDataAttach.h"

#include "base/Base64.h"
#include "base/ByteReader.h"
#include "engine/FieldVisitor.h"

void UIDataAttach::Fields(engine::FieldVisitor& v) {
    UIData::Fields(v);
    v("stringBuffer", stringBuffer);
    v("colors", colors);
    v("fontDatas", fontDatas);
}

// What follows damage reads as empty texts.
void UIDataAttach::TryInitialize() {
    if (std::exchange(isInitialized, true)) return;
    bytes = base::DecodeBase64(stringBuffer);
    base::ByteReader reader({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()});
    const int32_t count = reader.I32();
    strings.resize(reader.Capacity(count, sizeof(int16_t)));
    for (StringItem& item : strings) {
        const int16_t len = reader.I16();
        const auto offset = int32_t(reader.Position());
        reader.Skip(len);
        if (!reader.Ok()) return;
        // Stored only after the skip has held, so a damaged item and those behind it keep offset 0
        // and length 0.
        item.offset = offset;
        item.len = len;
    }
}

template <class T>
static const T* At(const std::vector<T>& list, int32_t index) {
    return index >= 0 && size_t(index) < list.size() ? &list[size_t(index)] : nullptr;
}

std::string UIDataAttach::GetString(int32_t index) {
    TryInitialize();
    auto* item = const_cast<StringItem*>(At(strings, index));
    if (!item) return {};
    if (item->str.empty()) item->str = bytes.substr(size_t(item->offset), size_t(item->len));
    return item->str;
}
engine::Color UIDataAttach::GetColor(int32_t index) {
    const engine::Color* found = At(colors, index);
    return found ? *found : engine::Color{};
}
FontData UIDataAttach::GetFontData(int32_t index) {
    const FontData* found = At(fontDatas, index);
    return found ? *found : FontData{};
}
