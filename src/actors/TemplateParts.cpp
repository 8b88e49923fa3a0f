/*
 * Holds small components that mostly keep fields for their templates. The one with a flow of its
 * own is ActorTimelineEvent: Awake finds the animator, and each OnEnable writes the template's
 * times into the controller's timeline events.
 */
#include "actors/TemplateParts.h"

#include <algorithm>

#include "actors/ActorAttachEffect.h"
#include "actors/AnimatorEvents.h"
#include "engine/FieldVisitor.h"
#include "engine/Renderer.h"

void RolePreview::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("face", face);
    v("hair", hair);
    v("body", body);
    v("weapon1", weapon1);
    v("weapon2", weapon2);
}
void RolePreview::OnDestroy() {
    // Each field is emptied before its object goes, so none is left pointing at a destroyed part.
    for (auto* part : {&face, &hair, &body}) engine::DestroyImmediate(std::exchange(*part, nullptr));
}

void ActorTimelineEvent::EventTime::Fields(engine::FieldVisitor& v) {
    v("EventName", EventName);
    v("NormalizedTime", NormalizedTime);
}
void ActorTimelineEvent::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("eventTimes", eventTimes);
}
void ActorTimelineEvent::OnEnable() {
    if (!animator || !animator->Controller()) return;
    for (const auto& behaviour : animator->Behaviours<Kestrel::AnimatorTimelineBehaviour>())
        for (auto& event : behaviour->timelineEvents) {
            // Events are matched by exact name. Those without an entry keep their time, several of
            // one name get the same time, and of two entries with one name the first counts.
            const auto own = std::ranges::find(eventTimes, event.EventName(), &EventTime::EventName);
            if (own != eventTimes.end()) event.normalizedTime = own->NormalizedTime;
        }
}

void ActorAttachEffect::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("effectAsset", effectAsset);
    v("attachTransform", attachTransform);
    v("scale", scale);
    v("playOnAwake", playOnAwake);
    v("hasEffect", hasEffect);
    v("effect", effect);
    v("position", position);
}

void showbones::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("bones", bones);
}
void showbones::Start() {
    // Without a skinned renderer the list stays as it was loaded.
    if (const auto skinned = Get<engine::SkinnedMeshRenderer>()) bones = skinned->bones;
}

void AnimEffectDebuger::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("m_animator", m_animator);
    v("AnimName", AnimName);
    v("AnimTime", AnimTime);
}
