/*
 * Gives mesh effects their link to the graphic beside them, their one-time table read, and the
 * comparisons that decide whether a setter counts as a change.
 */
#include "ui/graphics/Modifiers.h"

#include "engine/FieldVisitor.h"
#include "engine/SceneObject.h"
#include "ui/graphics/Graphic.h"

void MeshEffect::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    share.Fields(v);
}

engine::Ref<Graphic> MeshEffect::GetGraphic() const {
    // Looked up at first need and kept; while none is found, each call looks again.
    if (!graphic) graphic = Owner().Get<Graphic>();
    return graphic;
}

void MeshEffect::TryReadData() {
    if (UIData* table = share.Take()) ReadData(*table);
}

// Squared distances spare a root: this is a distance of about 0.00001.
static constexpr float NoDifference = 9.99999944e-11f;  // of squares
bool MeshEffect::IsSame(const engine::Color& a, const engine::Color& b) {
    const float r = a.r - b.r, g = a.g - b.g, blue = a.b - b.b, alpha = a.a - b.a;
    return r * r + g * g + blue * blue + alpha * alpha < NoDifference;
}
bool MeshEffect::IsSame(const engine::Vector2& a, const engine::Vector2& b) {
    const engine::Vector2 by = a - b;
    return by.x * by.x + by.y * by.y < NoDifference;
}

void MeshEffect::SetVerticesDirty() {
    if (auto on = GetGraphic()) on->SetVerticesDirty();
}
