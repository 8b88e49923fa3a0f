/*
 * Hands a light's settings by name to a field visitor and keeps the current engine's list of
 * lights in step with which are enabled. OnEnable appends the light itself, so OnDisable has to
 * run before the object goes away.
 */
#include "engine/Light.h"

#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "engine/Visuals.h"

namespace engine {

void Light::Fields(FieldVisitor& v) {
    Component::Fields(v);
    v("lightType", type);  // "type" names the class
    v("color", color);
    v("intensity", intensity);
    v("range", range);
    v("spotAngle", spotAngle);
    v("shadows", shadows);
    v("shadowStrength", shadowStrength);
    v("shadowNearPlane", shadowNearPlane);
    v("baking", baking);
    v("cullingMask", cullingMask);
    v("renderingLayerMask", renderingLayerMask);
}

void Light::OnEnable() { Current().visuals.lights.push_back(this); }
void Light::OnDisable() { std::erase(Current().visuals.lights, this); }

}  // namespace engine
