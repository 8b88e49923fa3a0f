// Tells in a template which effect belongs to the actor; others play it.
#pragma once

#include "core/AssetID.h"
#include "engine/SceneObject.h"

class ActorAttachEffect final : public engine::Component {
    TYPED(ActorAttachEffect, engine::Component, "ActorAttachEffect")

    void Fields(engine::FieldVisitor& v) override;

    Kestrel::AssetID effectAsset;
    engine::Ref<engine::Transform> attachTransform;
    engine::Vector3 position, scale{1, 1, 1};
    bool playOnAwake = false, hasEffect = false;
    engine::Ref<engine::SceneObject> effect;
};
