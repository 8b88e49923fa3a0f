// The spotlight of a tutorial: a hole in the dark over the screen that shrinks until it shows one rectangle.
#pragma once

#include "engine/Camera.h"
#include "engine/Material.h"
#include "engine/Routine.h"
#include "engine/Transform.h"

class GuideMask final : public engine::Component {
    TYPED(GuideMask, engine::Component, "GuideMask")

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override { Instance = this; }
    void Start() override;

    void DoChangeEffect();  // from the beginning
    // For cameras that show the mask over their picture.
    void OnRenderImage(const engine::Ref<engine::Texture>& source,
                       const engine::Ref<engine::RenderTexture>& destination) const;

    static inline engine::Ref<GuideMask> Instance;  // the last one that woke

    float ChangeSpeed = 1;                        // at first, in radii of the hole a second
    float Acceleration = 0;                       // factor of the speed for each frame near the end
    float waitTime = 0.8f;                        // real seconds before it shrinks
    engine::Ref<engine::RectTransform> uiRect;    // to be shown
    engine::Ref<engine::Camera> cam;              // that shows it
    engine::Ref<engine::RectTransform> rootRect;  // that the dark covers

private:
    engine::Routine Shrink();
    void PlaceHole() const;

    engine::Ref<engine::Material> ma;
    bool isPlay = false;  // asked for before the material was known
    engine::RoutineHandle shrinking;
};
