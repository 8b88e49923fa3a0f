/*
 * Neither component holds a material. Each writes its one value through ChangeKey into the key of
 * the UIMaterialEffect on its object, so grey and blur end up in the same material.
 */
#include "widgets/effects/UIGrayscale.h"

#include "base/Numbers.h"
#include "engine/FieldVisitor.h"
#include "widgets/effects/UIMaterialEffect.h"

using Key = UIEffectMaterialKey;

void UIGrayscale::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("grayscale", grayscale);
}
void UIGrayscale::SetGrayScale(int32_t value) {
    if (std::exchange(grayscale, value) != value) Refresh();
}
void UIGrayscale::OnDestroy() {
    UIMaterialEffect::ChangeKey(Owner(), [](Key& key) { key.GrayScale = 0; });
}
void UIGrayscale::Refresh() {
    // The cast keeps the low 8 bits: 255 is full grey, but 256 becomes 0 and leaves the colours
    // alone.
    UIMaterialEffect::ChangeKey(Owner(), [this](Key& key) { key.GrayScale = uint8_t(grayscale); });
}

void UIBlur::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("blur", blur);
}
void UIBlur::SetBlur(float value) {
    if (std::exchange(blur, value) != value) Refresh();
}
void UIBlur::Refresh() {
    UIMaterialEffect::ChangeKey(
        Owner(), [this](Key& key) { key.BlurDistance = float(uint8_t(base::TruncToInt(blur))); });
}
