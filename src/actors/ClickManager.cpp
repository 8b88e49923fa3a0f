/*
 * Sends a ray from the camera through each tap and gives the click to the nearest clickable
 * object, or else to the listeners for the ground. Awake hooks HandleOnTap to the tap event and
 * OnDestroy unhooks it. Clickable and walkable layers are cast separately, so an object wins even
 * over ground that is nearer to the camera.
 */
#include "actors/ClickManager.h"

#include <algorithm>
#include <array>

#include "actors/ClickableObject.h"
#include "actors/Ground.h"
#include "core/GameLayers.h"
#include "engine/Bind.h"
#include "engine/Engine.h"
#include "ui/events/Gestures.h"

void ClickManager::Awake() {
    instance = this;
    lookCamera = Get<engine::Camera>();
    Gestures::On_SimpleTap += engine::Bind<&ClickManager::HandleOnTap>(this);
}
void ClickManager::OnDestroy() {
    // Another manager may have taken the place in its Awake; that one stays.
    if (instance.Get() == this) instance = nullptr;
    Gestures::On_SimpleTap -= engine::Bind<&ClickManager::HandleOnTap>(this);
}

ClickGroundDelegate ClickManager::ListenClickGround(const ClickGroundDelegate& listener) {
    clickGroundEvent += listener;
    return listener;
}

void ClickManager::SetResearveArea(const engine::RectTransform& area) {
    // Copied once, so a moved or resized area has to be set again.
    const engine::Vector2 size = area.SizeDelta();
    const engine::Vector2 corner = area.OffsetMin();
    reserveRect = {corner.x, corner.y, size.x, size.y};
}

static bool Contains(const engine::Rect& rect, engine::Vector2 point) {
    // The left and lower edges belong to it, the right and upper ones don't: with x 10 and width
    // 100, 10 is inside and 110 is not.
    return rect.x <= point.x && point.x < rect.x + rect.width && rect.y <= point.y &&
           point.y < rect.y + rect.height;
}

void ClickManager::HandleOnTap(const PackageObject& gesture) {
    const engine::Vector2 at = dynamic_cast<const Gesture&>(*gesture).position;
    if (!lookCamera || !lookCamera->IsActiveAndEnabled() || Contains(reserveRect, at)) return;
    engine::Physics& physics = engine::Current().physics;
    physics.SyncTransforms();

    const auto from = lookCamera->ScreenToWorldPoint({at.x, at.y, lookCamera->nearClipPlane});
    const auto to = lookCamera->ScreenToWorldPoint({at.x, at.y, lookCamera->farClipPlane});
    std::array<engine::RaycastHit, 20> hits;
    const auto cast = [&](int32_t layer) {
        const size_t count =
            physics.Raycast(from, to - from, hits, engine::Physics::Endless, actors::LayerMask({layer}));
        return Hits(hits.data(), count);
    };
    // Both casts fill the same array, so the clickable hits must be dealt with before the second
    // cast overwrites them.
    if (!ProcessClickableHit(cast(GameLayers::Clickable()))) ProcessSceneHit(cast(GameLayers::Walkable()));
}

// An object without a listener swallows the click, too.
bool ClickManager::ProcessClickableHit(Hits hits) {
    engine::Ref<ClickableObject> clicked;
    // The hits may come in any order. With 7, 3 and 5, where the one at 3 has no owner, 7 is taken
    // first, 3 is passed over and 5 wins.
    float best = engine::Physics::Endless;
    for (const engine::RaycastHit& hit : hits) {
        if (hit.distance >= best) continue;
        const auto part = hit.collider->Get<Clickable>();
        if (!part || !part->Owner()) continue;
        clicked = part->Owner();
        best = hit.distance;
    }
    if (clicked) clicked->TriggerClick();
    return bool(clicked);
}

bool ClickManager::ProcessSceneHit(Hits hits) const {
    // min_element of an empty range would give an end that must not be dereferenced.
    if (hits.empty() || !clickGroundEvent) return false;
    clickGroundEvent(*std::ranges::min_element(hits, {}, &engine::RaycastHit::distance));
    return true;
}
