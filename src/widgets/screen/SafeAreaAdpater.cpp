/*
 * Asks the device for its free area, converts it from pixels to units of the reference resolution
 * and insets the panels by it. Awake stretches a panel over its parent and, if still needed, takes
 * the reference resolution from a scaler above. Update refreshes the shared area, compares the
 * panel's offsets with the wanted ones, and on a difference moves the panel and calls the
 * callback. Area and time of asking are static, so one panel's question serves all.
 */
#include "widgets/screen/SafeAreaAdpater.h"

#include <cmath>
#include <optional>

#include "engine/Engine.h"
#include "platform/WebGLDevice.h"
#include "ui/canvas/CanvasScaler.h"

using engine::Vector2;

static Vector2 referenceResolution;     // of the first panel's screen
static engine::Rect referenceSafeArea;  // in its units; empty while the whole screen is free
static std::optional<double> lastCheckSafeAreaTime;
static bool hasSafeArea = false;  // some panel took it
static Callback hasSafeAeraCallBack;

static bool IsEmpty(const engine::Rect& rect) { return !(rect.width > 0 && rect.height > 0); }

// Asking the device is slow.
static void TryGetSafeAreaInfo() {
    const double now = engine::Current().time.scaled;
    // One question a second for all panels together; the empty optional lets the first one through
    // at whatever time it comes.
    if (lastCheckSafeAreaTime && now - *lastCheckSafeAreaTime < 1) return;
    lastCheckSafeAreaTime = now;

    engine::Rect free;
    int32_t width = 0, height = 0;
    WebGLDevice::GetScreenSafeArea(free, width, height);
    const engine::Device& device = engine::Current().device;
    // Without a size from the device, the pixels are measured against the screen's.
    if (width == 0) width = device.screenWidth;
    if (height == 0) height = device.screenHeight;
    const bool isWhole = free.width == float(device.screenWidth) && free.height == float(device.screenHeight);
    // An unusable answer, or one that frees the whole screen, leaves an area found earlier as it
    // is.
    if (width <= 0 || height <= 0 || IsEmpty(free) || isWhole) return;
    auto convert = [](float pixels, float reference, int32_t resolution) {
        // Rounds down to whole units: 100 pixels of 1080 at a reference of 720 give 66.67, so 66.
        return float(std::floor(double(pixels) * reference / resolution));  // 64 bits: all stays all
    };
    const auto [w, h] = referenceResolution;
    referenceSafeArea = {convert(free.x, w, width), convert(free.y, h, height), convert(free.width, w, width),
                         convert(free.height, h, height)};
}

void SafeAreaAdpater::Awake() {
    engine::RectTransform* place = Transform().AsRect();
    if (!place) return;
    place->SetAnchorMin({0, 0});
    place->SetAnchorMax({1, 1});
    // The first panel that finds a scaler sets the units for all later ones.
    if (referenceResolution == Vector2{})
        if (const auto scaler = Owner().GetInParents<CanvasScaler>(true))
            referenceResolution = scaler->referenceResolution;
    AdjustLayout();
}

// From the corners of what the panel hangs in.
static Vector2 WantedMin() { return {referenceSafeArea.x, referenceSafeArea.y}; }
static Vector2 WantedMax() {
    // The offset of the upper right corner from the parent's: an area from 40 with a width of 1200
    // in 1280 gives 40 + 1200 - 1280 = -40.
    return WantedMin() + Vector2{referenceSafeArea.width, referenceSafeArea.height} +
           referenceResolution * -1;
}
void SafeAreaAdpater::AdjustLayout() {
    if (IsEmpty(referenceSafeArea)) return;
    Transform().AsRect()->SetOffsetMin(WantedMin());
    Transform().AsRect()->SetOffsetMax(WantedMax());
}

void SafeAreaAdpater::Update() {
    TryGetSafeAreaInfo();
    const engine::RectTransform* place = Transform().AsRect();
    // A panel whose left edge lies outside its parent is left alone.
    if (!place || place->OffsetMin().x < 0 || IsEmpty(referenceSafeArea)) return;
    auto isThere = [](Vector2 is, Vector2 wanted) {  // but for rounding
        return std::abs(is.x - wanted.x) < 0.01f && std::abs(is.y - wanted.y) < 0.01f;
    };
    if (isThere(place->OffsetMin(), WantedMin()) && isThere(place->OffsetMax(), WantedMax())) return;
    AdjustLayout();
    hasSafeArea = true;
    // Calls a copy, as the callback may set another one.
    if (const Callback callback = hasSafeAeraCallBack) callback();
}

void SafeAreaAdpater::SetSafeAreaChangeCallBack(const Callback& action) {
    // Only needed while none is set: replacing a callback adds no second entry to the quit list.
    if (!hasSafeAeraCallBack) engine::Current().onQuit.push_back([] { hasSafeAeraCallBack = {}; });
    hasSafeAeraCallBack = action;
    if (hasSafeArea && action) action();
}
engine::Ref<SafeAreaAdpater> SafeAreaAdpater::Bind(const engine::Ref<engine::SceneObject>& go) {
    return go ? go->GetOrAdd<SafeAreaAdpater>() : nullptr;
}
