// A weapon, wings or an effect that goes where a point of a character goes, without being part of it.
#pragma once

#include <vector>

#include "engine/SceneObject.h"

class AttachObject final : public engine::Component {
    TYPED(AttachObject, engine::Component, "AttachObject")

    struct PhysiqueConfig {  // how it fits a profession
        int32_t Prof = 0;
        engine::Vector3 Position, Rotation, Scale;
        void Fields(engine::FieldVisitor& v);
    };

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override;
    void LateUpdate() override;

    void SetAttached(const engine::Ref<engine::Transform>& value) { attached = value; }
    void CleanAttached() { attached = nullptr; }
    void SetTransform(int32_t prof);
    void ReturnToTemplate(const engine::Transform& authored);  // as the pool gets it

private:
    void KeepPlace(const engine::Transform& place);

    std::vector<PhysiqueConfig> physiqueConfig;
    engine::Ref<engine::Transform> attached;
    engine::Vector3 localPosition;  // these two as seen from there
    engine::Quaternion localRotation;
};
