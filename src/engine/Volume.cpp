/*
 * Blends the settings of enabled volumes into one stack. Volumes enter and leave the manager's
 * list as they are enabled and disabled. Update puts the stack back to its defaults, then blends
 * each volume that passes the mask over the result so far, so order matters: a float at 0, blended
 * with 10 at weight 1 and then 20 at weight 0.5, ends at 15.
 */
#include "engine/Volume.h"

#include "engine/Engine.h"

namespace engine {

void VolumeComponent::Fields(FieldVisitor& v) {
    v("active", active);
    for (const Field& field : parameters) v(field.name, *field.parameter);
}

void VolumeProfile::Fields(FieldVisitor& v) { v("components", components); }

void Volume::Fields(FieldVisitor& v) {
    Component::Fields(v);
    v("profile", profile);
    v("weight", weight);
}

void Volume::OnEnable() { VolumeManager::Instance().volumes.push_back(this); }
void Volume::OnDisable() {
    VolumeManager& manager = VolumeManager::Instance();
    std::erase(manager.volumes, this);
    if (manager.volumes.empty()) manager.stack = {};  // outlives the engine otherwise
}

// ---- blending -----------------------------------------------------------------------------------

static void BlendInto(VolumeComponent& target, const VolumeComponent& from, float weight, bool all) {
    // Parameters are paired by index, so both components must be of the same class.
    for (size_t i = 0; i < from.Parameters().size(); ++i)
        if (const VolumeParameter& parameter = *from.Parameters()[i].parameter;
            all || parameter.overrideState)
            target.Parameters()[i].parameter->Blend(parameter, weight);
}

const VolumeStack::Slot* VolumeStack::Find(const base::TypeInfo& type) const {
    for (const Slot& slot : slots)
        if (&slot.blended->Type() == &type) return &slot;
    return nullptr;
}

void VolumeStack::Reset() {
    // Takes every parameter at full weight, overridden or not, which undoes the last blend.
    for (Slot& slot : slots) BlendInto(*slot.blended, *slot.defaults, 1, true);
}

void VolumeStack::Blend(const VolumeComponent& component, float weight) {
    const Slot* slot = Find(component.Type());
    if (!slot) {
        // Called twice, for the blend and for the defaults. A slot made after Reset starts out at
        // its defaults anyway.
        auto create = [&] {
            Object* made = Current().types.Of(component.Type()).create();
            return std::unique_ptr<VolumeComponent>(static_cast<VolumeComponent*>(made));
        };
        slot = &slots.emplace_back(create(), create());
    }
    BlendInto(*slot->blended, component, weight, false);
}

VolumeManager& VolumeManager::Instance() {
    static VolumeManager manager;
    return manager;
}

void VolumeManager::Update(int32_t layerMask) {
    stack.Reset();
    for (const Volume* volume : volumes) {
        const float weight = std::clamp(volume->weight, 0.f, 1.f);
        const uint32_t layer = uint32_t(volume->Owner().layer);
        // The negated test also drops a NaN weight. A negative layer has become a huge unsigned
        // number, so it fails the range check that keeps the shift below 32.
        if (!(weight > 0) || !volume->profile || layer >= 32 || !(uint32_t(layerMask) >> layer & 1)) continue;
        for (const auto& component : volume->profile->components)
            if (component && component->active) stack.Blend(*component, weight);
    }
}

}  // namespace engine
