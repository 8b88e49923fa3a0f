/*
 * Decides how canvases and pictures meet the screen's shape. A root canvas chooses once, at its
 * start, whether width or height sets its scale. The other two adapters go through Cover again in
 * each frame, so they follow a parent or a picture that changes its size.
 */
#include "widgets/screen/ResolutionAdapters.h"

#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "ui/canvas/Canvas.h"
#include "ui/canvas/CanvasScaler.h"
#include "ui/canvas/CoverScale.h"

using engine::RectTransform;

void ResolutionAdapter::Start() {
    const auto canvas = Get<Canvas>();
    const auto scaler = Get<CanvasScaler>();
    if (!canvas || !scaler || !canvas->IsRootCanvas()) return;
    const engine::Device& device = engine::Current().device;
    const engine::Vector2 designed = scaler->referenceResolution;
    // Compares the two aspect ratios without dividing: 2400 by 1080 against a design of 1280 by
    // 720 gives 1728000 > 1382400, so the height decides.
    const bool isWider = float(device.screenWidth) * designed.y > float(device.screenHeight) * designed.x;
    scaler->matchWidthOrHeight = isWider ? 1 : 0;
}

static void Cover(RectTransform* element, const RectTransform* container, bool canShrink) {
    // A flat rectangle gives no ratio to scale by.
    if (!element || !container || IsFlat(element->Rect()) || IsFlat(container->Rect())) return;
    const float scale = CoverScale(element->Rect(), container->Rect(), canShrink);
    // Runs in each frame, so an unchanged scale is not written again.
    if (element->LocalScale().x != scale || element->LocalScale().y != scale)
        element->SetLocalScale({scale, scale, scale});
}

void ResolutionAdapterFixHeight::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("is_limit_scale", is_limit_scale);
}
void ResolutionAdapterFixHeight::Update() {
    if (const engine::Transform* parent = Transform().Parent())
        Cover(Transform().AsRect(), parent->AsRect(), is_limit_scale);
}

void ResolutionImageAdapter::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("rawimage", rawimage);
    v("is_limit_scale", is_limit_scale);
}
static void Place(RectTransform* rect, engine::Vector2 anchorMin, engine::Vector2 anchorMax) {
    if (!rect) return;
    rect->SetAnchorMin(anchorMin);
    rect->SetAnchorMax(anchorMax);
    rect->SetPivot({0.5f, 0.5f});
}
void ResolutionImageAdapter::Start() {
    if (rawimage) Place(rawimage->Transform().AsRect(), {0.5f, 0.5f}, {0.5f, 0.5f});
    Place(Transform().AsRect(), {0, 0}, {1, 1});
    // Fits the picture at once instead of waiting for the first late update.
    LateUpdate();
}
void ResolutionImageAdapter::LateUpdate() {
    if (!rawimage) return;
    // Goes back to the texture's own size first, so that the scale follows the picture's
    // proportions even after another texture was set.
    rawimage->SetNativeSize();
    Cover(rawimage->Transform().AsRect(), Transform().AsRect(), is_limit_scale);
}
