/*
 * Combines the groups of an object and its ancestors into one effect, and tells the engine when a
 * group's own values or its enabling change.
 */
#include "ui/canvas/CanvasGroup.h"

#include "engine/Engine.h"
#include "engine/FieldVisitor.h"

void CanvasGroup::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("alpha", alpha);
    v("interactable", interactable);
    v("blocksRaycasts", blocksRaycasts);
    v("ignoreParentGroups", ignoreParentGroups);
}

void CanvasGroup::Changed() { engine::Current().Tell(Owner(), engine::Callback::CanvasGroupChanged); }

CanvasGroup::Effect CanvasGroup::On(const engine::SceneObject& object) {
    Effect effect;
    for (const engine::SceneObject* at = &object; at; at = at->Parent()) {
        auto group = at->Get<CanvasGroup>();
        if (!group || !group->IsActiveAndEnabled()) continue;
        // Alphas multiply, so 0.5 below 0.5 gives 0.25; a single false in a flag holds for the
        // whole walk.
        effect.alpha *= group->alpha;
        effect.interactable &= group->interactable;
        effect.blocksRaycasts &= group->blocksRaycasts;
        // Such a group still counts itself; a disabled one was skipped above and doesn't end the
        // walk.
        if (group->ignoreParentGroups) break;
    }
    return effect;
}
