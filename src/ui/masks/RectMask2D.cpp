/*
 * Cuts its targets to the rectangle shared by this mask and the enabled ones around it. IClippable
 * fills the target list, and PerformClipping works out the clip and hands it to each target. Look
 * notes each place it measures, so that later passes can stop early while nothing has moved.
 */
#include "ui/masks/RectMask2D.h"

#include <algorithm>

#include "engine/Engine.h"
#include "ui/canvas/BoxAround.h"
#include "ui/canvas/RectTransformUtility.h"
#include "ui/masks/RectMask2DMgr.h"

using engine::Rect;
using engine::Ref;

static std::vector<Ref<RectMask2D>> all;

const std::vector<Ref<RectMask2D>>& RectMask2D::All() { return all; }

void RectMask2D::OnEnable() {
    all.push_back(this);
    isStale = true;
    RectMask2DMgr::SetDirty(*this);
}
void RectMask2D::OnDisable() {
    // Out of the list it is no longer cut with; the batch sends its targets to look for another
    // mask.
    std::erase(all, Ref<RectMask2D>(this));
    RectMask2DMgr::SetDirty(*this);
}
void RectMask2D::Notify2DMaskStateChanged() {
    for (const auto& target : Owner().GetInChildren<IClippable>()) RectMask2DMgr::SetDirty(*target);
}

Ref<RectMask2D> RectMask2D::Above(const engine::SceneObject& object) {
    for (const engine::SceneObject* at = object.Parent(); at; at = at->Parent()) {
        // The mask is tested before the canvas, so one on the same object as a canvas that ends
        // clipping is still found.
        if (auto found = at->Get<RectMask2D>(); found && found->IsActiveAndEnabled()) return found;
        if (Canvas::EndsClipping(*at)) break;
    }
    return nullptr;
}

// What it cuts off can't be touched either.
bool RectMask2D::IsRaycastLocationValid(engine::Vector2 screenPoint, const Ref<engine::Camera>& eventCamera) {
    const engine::RectTransform* rect = Transform().AsRect();
    return !rect || PixelRay(screenPoint, eventCamera).Hits(*rect);
}

// ---- cutting --------------------------------------------------------------------------------------

static Rect RectOf(const engine::Transform& place) {
    const engine::RectTransform* rect = place.AsRect();
    return rect ? rect->Rect() : Rect{};
}

// The local rectangle is compared as well as the matrix, as a resize may leave the matrix
// unchanged. A transform that is gone counts as moved.
bool RectMask2D::Place::IsLeft() const { return !of || of->LocalToWorld() != world || RectOf(*of) != rect; }

// Where it stands on the canvas.
Rect RectMask2D::Look(const engine::Matrix4x4& toCanvas, engine::Transform& at) {
    const Rect rect = RectOf(at);
    places.push_back({&at, at.LocalToWorld(), rect});
    return BoxAround(rect, toCanvas * at.LocalToWorld());
}

Rect RectMask2D::ClipRect(const engine::Matrix4x4& toCanvas) {
    Rect clip = Look(toCanvas, Transform());
    for (const engine::SceneObject* at = &Owner(); !Canvas::EndsClipping(*at);) {
        const Ref<RectMask2D> outer = Above(*at);
        if (!outer) break;
        const Rect in = Look(toCanvas, outer->Transform());
        // The overlap of the two: 0 to 100 and 60 to 160 give x 60 and width 40. Where they don't
        // meet, the width is held at 0 rather than negative.
        const float x = std::max(clip.x, in.x), y = std::max(clip.y, in.y);
        clip = {x, y, std::max(0.0f, std::min(clip.x + clip.width, in.x + in.width) - x),
                std::max(0.0f, std::min(clip.y + clip.height, in.y + in.height) - y)};
        at = &outer->Owner();
    }
    return clip;
}

// Touching at an edge counts as outside, and an empty clip leaves everything outside.
static bool IsOutside(const Rect& rect, const Rect& clip) {
    return rect.x >= clip.x + clip.width || rect.x + rect.width <= clip.x || rect.y >= clip.y + clip.height ||
           rect.y + rect.height <= clip.y || clip.width == 0 || clip.height == 0;
}

void RectMask2D::PerformClipping() {
    const engine::Device& device = engine::Current().device;
    const engine::Vector2 now{float(device.screenWidth), float(device.screenHeight)};
    if (!isStale && screen == now &&
        std::none_of(places.begin(), places.end(), [](const Place& p) { return p.IsLeft(); }))
        return;
    const Ref<Canvas> canvas = Canvas::Above(Owner());
    // Returns with isStale still as it was, so a mask waiting for a canvas is tried again on the
    // next pass.
    if (!canvas) return;
    isStale = false;
    screen = now;
    // Emptied before ClipRect, which notes this mask and those around it; the loop below adds the
    // targets.
    places.clear();
    const engine::Matrix4x4 toCanvas = canvas->RootCanvas()->Transform().WorldToLocal();
    const Rect clip = ClipRect(toCanvas);
    // Goes over a copy, because a target that leaves its mask erases itself from the list. It is
    // tested again after SetClipRect, which may have ended it.
    for (const auto& target : std::vector(targets)) {
        if (!target) continue;
        const bool isOutside = IsOutside(Look(toCanvas, target->AsComponent().Transform()), clip);
        target->SetClipRect(clip, true);
        if (target) target->SetClippedAway(isOutside);
    }
}
