/*
 * Turns a rectangle in root canvas space into screen pixels and gives it to materials, as a shader
 * vector together with the keyword that goes with it.
 */
#include "widgets/models/PixelClip.h"

#include "render/OptimizeShaderKeywordAsset.h"
#include "ui/canvas/RectTransformUtility.h"

static const std::string Keyword = "Mask_ClipRect";

std::optional<engine::Vector4> PixelClip::ToPixels(const engine::SceneObject& object,
                                                   const engine::Rect& inRootCanvas) {
    const auto canvas = Canvas::Above(object);
    const auto camera = RectTransformUtility::CameraOf(canvas);
    if (!camera) return {};
    const engine::Transform& root = canvas->RootCanvas()->Transform();
    const auto at = [&](float x, float y) {
        return camera->WorldToScreenPoint(root.TransformPoint({x, y, 0}));
    };
    const engine::Rect& r = inRootCanvas;
    // Two opposite corners stand for the whole rectangle, which holds as long as the canvas isn't
    // turned against the camera.
    const engine::Vector3 min = at(r.x, r.y), max = at(r.x + r.width, r.y + r.height);
    return engine::Vector4{min.x, min.y, max.x, max.y};
}

void PixelClip::Apply(const engine::Ref<engine::Material>& material, const engine::Vector4& pixels) {
    static const int32_t ClipRect = engine::Shader::PropertyToID("_ClipRect");
    if (!material) return;
    OptimizeShaderKeywordAsset::EnableKeyword(material, Keyword, true);
    material->SetVector(ClipRect, pixels);
}
void PixelClip::Remove(const engine::Ref<engine::Material>& material) {
    // Only the keyword goes; the vector stays in the material until the next Apply.
    OptimizeShaderKeywordAsset::DisableKeyword(material, Keyword);
}
