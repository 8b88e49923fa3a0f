/*
 * Drives a material whose hole starts too wide to darken anything and closes in on uiRect.
 * DoChangeEffect starts the routine, or notes the request in isPlay until Start has found a
 * material. Shrink waits, then in each frame places the hole and lowers the radius towards its
 * last value. Positions go from the world to the screen, then into rootRect's local space, and
 * reach the material as parts of its size.
 */
#include "widgets/screen/GuideMask.h"

#include <algorithm>
#include <cmath>

#include "core/RunNumber.h"
#include "engine/CommandBuffer.h"
#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "ui/canvas/CoverScale.h"
#include "ui/canvas/RectTransformUtility.h"
#include "ui/graphics/Image.h"

using engine::Vector2;

// Must exceed the last radius, or Shrink would end before it placed the hole. A target as large as
// the root ends at about 1.41.
static constexpr float WideOpen = 2;  // radius at which nothing is dark

// The hole is a capsule: two circles and what lies between them, in parts of the root's width and height.
static const int32_t Radius = engine::Shader::PropertyToID("_Radius"),
                     CenterX = engine::Shader::PropertyToID("_Center_X"),
                     CenterY = engine::Shader::PropertyToID("_Center_Y"),
                     CenterXR = engine::Shader::PropertyToID("_Center_XR"),
                     CenterYR = engine::Shader::PropertyToID("_Center_YR");

void GuideMask::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("ma", ma);
    v("ChangeSpeed", ChangeSpeed);
    v("Acceleration", Acceleration);
    v("waitTime", waitTime);
    v("uiRect", uiRect);
    v("cam", cam);
    v("rootRect", rootRect);
}

void GuideMask::Start() {
    if (ma) return;
    if (const auto image = Get<Image>()) ma = image->Material();
    if (!ma) {
        if (!RunNumber::IsBetweenRuns()) engine::LogError("Can not find GuideMaskShader!");
        return;
    }
    // The exchange clears the request, so that it is served once.
    if (std::exchange(isPlay, false)) DoChangeEffect();
}
void GuideMask::DoChangeEffect() {
    // Two routines at a time would both write the radius, so the running one ends first.
    StopRoutine(shrinking);
    isPlay = !ma;
    if (ma) shrinking = StartRoutine(Shrink());
}
void GuideMask::OnRenderImage(const engine::Ref<engine::Texture>& source,
                              const engine::Ref<engine::RenderTexture>& destination) const {
    engine::Commands("GuideMask")->Blit(source, destination, ma);
}

static void SetCenters(engine::Material& material, Vector2 one, Vector2 other) {
    material.SetFloat(CenterX, one.x);
    material.SetFloat(CenterY, one.y);
    material.SetFloat(CenterXR, other.x);
    material.SetFloat(CenterYR, other.y);
}
// In parts of the root's size.
static Vector2 SizeIn(const engine::Rect& rect, const engine::Rect& root) {
    return {rect.width / root.width, rect.height / root.height};
}
// Of a circle around either end that holds the corners there.
static float LastRadius(const engine::Rect& target, Vector2 size) {
    const bool isWide = target.width > target.height;
    // S is the short side and L the long one. The sum adds a corner's distances to the near and
    // the far centre: 0.2 by 0.4 gives 0.141 + 0.316 = 0.458.
    const float S = isWide ? size.y : size.x, L = isWide ? size.x : size.y;
    return std::sqrt(S * S / 2) + std::sqrt(S * S / 2 + L * L - S * L);
}

engine::Routine GuideMask::Shrink() {
    // Comes before the check, so that the screen is not left dark when a rectangle or the camera
    // is missing.
    ma->SetFloat(Radius, WideOpen);
    if (!rootRect || !uiRect || !cam) co_return;
    SetCenters(*ma, {0.5f, 0.5f}, {0.5f, 0.5f});
    const double end = engine::Current().time.clock() + waitTime;
    co_await engine::Until{[end] { return engine::Current().time.clock() >= end; }};

    float speed = ChangeSpeed, last = -1;
    for (float radius = WideOpen;; co_await engine::NextFrame{}) {
        // The screen may be closed at any time.
        if (!ma || !rootRect || !uiRect || !cam || IsFlat(rootRect->Rect())) co_return;
        // Measured once, after the wait; -1 means not yet known.
        if (last < 0) last = LastRadius(uiRect->Rect(), SizeIn(uiRect->Rect(), rootRect->Rect()));
        if (!(radius > last)) co_return;
        PlaceHole();
        // Within 0.25 of the end the speed is multiplied in each frame, but the floor of 0.05
        // keeps the hole closing: with the defaults, 1 * 0 becomes 0.05.
        if (radius - last <= 0.25f) speed = std::max(speed * Acceleration, 0.05f);
        // The cap limits a step: at speed 1 a frame takes off 0.03 at most.
        radius -= speed * std::min(engine::Current().time.fixedDelta, 0.03f);
        ma->SetFloat(Radius, std::max(radius, last));
    }
}

void GuideMask::PlaceHole() const {
    const engine::Vector3 onScreen = cam->WorldToScreenPoint(uiRect->Position());
    const auto at = RectTransformUtility::ScreenPointToLocalPoint(*rootRect, {onScreen.x, onScreen.y}, cam);
    if (!at) return;
    const engine::Rect &target = uiRect->Rect(), &root = rootRect->Rect();
    const Vector2 size = SizeIn(target, root), pivot = uiRect->Pivot();
    // Moves from the pivot to the target's middle, then counts from the root's edge: with a root
    // 1000 wide and a target 200 wide, pivot 0 at local x 100, (100 + 100 + 500) / 1000 = 0.7.
    const Vector2 middle{(at->x + (0.5f - pivot.x) * target.width + root.width * 0.5f) / root.width,
                         (at->y + (0.5f - pivot.y) * target.height + root.height * 0.5f) / root.height};
    // Turns parts of the height into parts of the width and back. For a target of 400 by 200 in a
    // root of 1600 by 800 it is 2, and the way is (0.25 - 0.125) / 2 = 0.0625, or 100 units.
    const float aspect = root.width / root.height;
    // From the middle to the circles' centres, half the short side from the ends.
    const Vector2 way = target.width > target.height ? Vector2{(size.x - size.y / aspect) * 0.5f, 0}
                                                     : Vector2{0, (size.y - size.x * aspect) * 0.5f};
    SetCenters(*ma, middle - way, middle + way);
}
