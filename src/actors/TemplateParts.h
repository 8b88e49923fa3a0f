// Small components of actors' templates.
#pragma once

#include <string>
#include <vector>

#include "engine/Animator.h"
#include "engine/SceneObject.h"

// Takes the parts of a character's preview with it.
class RolePreview final : public engine::Component {
    TYPED(RolePreview, engine::Component, "RolePreview")

    void Fields(engine::FieldVisitor& v) override;
    void OnDestroy() override;

    engine::Ref<engine::SceneObject> face, hair, body;
    engine::Ref<engine::SceneObject> weapon1, weapon2;  // belong to others
};

// Moves the events of a shared controller to where this template's clips want them.
class ActorTimelineEvent final : public engine::Component {
    TYPED(ActorTimelineEvent, engine::Component, "ActorTimelineEvent")

    struct EventTime {
        std::string EventName;
        float NormalizedTime = 0;
        void Fields(engine::FieldVisitor& v);
    };

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override { animator = Get<engine::Animator>(); }
    void OnEnable() override;

    std::vector<EventTime> eventTimes;

private:
    engine::Ref<engine::Animator> animator;
};

// Marks for the tools that make the templates.
class ActorTriggers final : public engine::Component {
    TYPED(ActorTriggers, engine::Component, "ActorTriggers")
};
class AnimatorBoneOptimizer final : public engine::Component {
    TYPED(AnimatorBoneOptimizer, engine::Component, "AnimatorBoneOptimizer")
};

// Shows the bones of the renderer beside it to whoever inspects the object.
class showbones final : public engine::Component {
    TYPED(showbones, engine::Component, "showbones")

    void Fields(engine::FieldVisitor& v) override;
    void Start() override;

    std::vector<engine::Ref<engine::Transform>> bones;
};

// Names the pose that the authoring tool draws.
class AnimEffectDebuger final : public engine::Component {
    TYPED(AnimEffectDebuger, engine::Component, "AnimEffectDebuger")

    void Fields(engine::FieldVisitor& v) override;
    void Start() override { m_animator = Get<engine::Animator>(); }

    engine::Ref<engine::Animator> m_animator;
    std::string AnimName = "stand";
    float AnimTime = 0;
};
