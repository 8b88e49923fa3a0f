/*
 * Works on two sides: Refresh puts texture, colour mode and speed into the material key of the
 * object, while Modify writes into uv1 which point of the overlay each vertex shows.
 */
#include "widgets/effects/UIOverlayTexture.h"

#include "engine/FieldVisitor.h"
#include "widgets/effects/StreamArea.h"
#include "widgets/effects/UIMaterialEffect.h"

void UIOverlayTexture::Fields(engine::FieldVisitor& v) {
    StreamEffect::Fields(v);
    v("overlayTexture", overlayTexture);
    v("colorMode", colorMode);
    v("textureMode", textureMode);
    v("speed", speed);
}

void UIOverlayTexture::Refresh() {
    UIMaterialEffect::ChangeKey(Owner(), [this](UIEffectMaterialKey& key) {
        // Taking the texture out is enough to end the overlay, since CreateMaterial ignores mode
        // and speed without one.
        key.OverlayTexture = IsActiveAndEnabled() ? overlayTexture : nullptr;
        key.OverlayColorMode = colorMode;
        key.OverlaySpeed = speed;
    });
}

bool UIOverlayTexture::Modify(std::vector<UIVertex>& verts) {
    if (textureMode == TextureModeEnum::Local) {
        static constexpr engine::Vector4 Corners[] = {{0, 1}, {1, 1}, {1, 0}, {1, 0}, {0, 0}, {0, 1}};
        for (size_t i = 0; i < verts.size(); ++i) verts[i].uv1 = Corners[i % 6];
        return true;
    }
    const StreamArea area = textureMode == TextureModeEnum::GlobalTextArea ? StreamArea::OfVertices(verts)
                                                                           : StreamArea::OfRect(*this);
    for (UIVertex& vertex : verts) {
        const auto [right, down] = area.PlaceOf(vertex.position);
        // Places count down from the top, texture coordinates up from the bottom: a quarter of the
        // way down gives 0.75.
        vertex.uv1 = {right, 1 - down, 0, 0};
    }
    return true;
}
