/*
 * Gives elements of a screen their reactions: a tweened scale, a sound, a place in front of the
 * siblings, and a background that follows its title. Pointer events drive the first three, and
 * each component keeps its own state. ButtonClickScale and PressActivator also undo their effect
 * in OnDisable, so that an element disabled in mid-press does not come back shrunk or out of
 * place.
 */
#include "widgets/controls/ButtonReactions.h"

#include "audio/AudioBackend.h"
#include "core/SystemInfos.h"
#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "ui/controls/Selectable.h"
#include "ui/graphics/Graphic.h"
#include "ui/graphics/UIData.h"
#include "widgets/events/UIBlock.h"

using QelEngine::SystemInfos;

// ---- ButtonClickScale ---------------------------------------------------------------------------

void ButtonClickScale::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("ClickUpScale", ClickUpScale);
    v("ClickDownScale", ClickDownScale);
}
// Presses arrive only if a raycast can hit the object: its graphic is made a target, or a UIBlock
// is added where there is none.
void ButtonClickScale::Awake() {
    if (const auto graphic = Get<Graphic>())
        graphic->SetRaycastTarget(true);
    else
        Owner().AddComponent<Kestrel::UIBlock>();
}
void ButtonClickScale::OnDisable() {
    // The tween has to end first, or its next step would overwrite the scale set below.
    if (tween) tween->Kill();
    Transform().SetLocalScale({ClickUpScale, ClickUpScale, ClickUpScale});
}
void ButtonClickScale::OnPointerDown(const PointerEvent&) {
    // Only an interactable control shrinks. The release makes no such check, so the scale comes
    // back even if the control was switched off meanwhile.
    if (const auto control = Get<Selectable>(); control && control->IsInteractable()) ScaleTo(ClickDownScale);
}
void ButtonClickScale::OnPointerUp(const PointerEvent&) { ScaleTo(ClickUpScale); }
void ButtonClickScale::ScaleTo(float scale) {
    if (tween) tween->Kill();
    const auto step = [place = engine::Ref<engine::Transform>(&Transform())](float size) {
        if (place) place->SetLocalScale({size, size, size});
    };
    // Starts from the present scale, so a release at 0.95 on the way down grows from there to 1
    // without a jump.
    tween = engine::Current().tweens.To(Transform().LocalScale().x, scale, 0.05f, step);
    tween->recyclable = true;
}

// ---- ButtonClickSound ---------------------------------------------------------------------------

void ButtonClickSound::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("dataAttach", dataAttach);
    v("pathStrId", pathStrId);
}
void ButtonClickSound::OnPointerClick(const PointerEvent&) {
    if (!SystemInfos::s_isAssetBundle || !dataAttach) return;
    if (const std::string path = dataAttach->GetString(pathStrId); !path.empty())
        AudioBackend::PlayAudioClip(path, false, {}, {});
}

// ---- PressActivator -----------------------------------------------------------------------------

void PressActivator::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("count", count);
}
void PressActivator::Start() {
    const engine::SceneObject* parent = Owner().Parent();
    if (count == 0 && parent) count = int32_t(parent->Children().size());
    // Read once, at the start: a press always ends at this index, even if the siblings have been
    // reordered since.
    real_index = int32_t(Owner().SiblingIndex());
}
// With no parent and a count of 0, count - 1 is -1; without the clamp the cast would make a huge
// index of it.
void PressActivator::StandAt(int32_t index) { Owner().SetSiblingIndex(size_t(std::max(index, 0))); }
void PressActivator::EndPress() {
    // The flag is cleared as it is read, so a disable after the release moves nothing.
    if (std::exchange(is_click, false)) StandAt(real_index);
}
void PressActivator::OnDisable() { EndPress(); }
// One at a time: with two before the others, each would go back to a place that the other one has moved.
void PressActivator::OnPointerDown(const PointerEvent&) {
    // Walks a copy of the children, because ending a press reorders the parent's own list.
    if (const engine::SceneObject* parent = Owner().Parent())
        for (const engine::SceneObject* sibling : std::vector(parent->Children()))
            if (const auto other = sibling->Get<PressActivator>()) other->EndPress();
    // Set after the loop, which visits this object too and would clear it again.
    is_click = true;
    StandAt(count - 1);
}
void PressActivator::OnPointerUp(const PointerEvent&) { EndPress(); }
void PressActivator::OnPointerEnter(const PointerEvent&) {
    if (is_click) StandAt(count - 1);
}
void PressActivator::OnPointerExit(const PointerEvent&) {
    // Leaving does not end the press: the flag stays set, and coming back moves the element
    // forward again.
    if (is_click) StandAt(real_index);
}

// ---- DescribeTitle ------------------------------------------------------------------------------

void DescribeTitle::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("bg", bg);
}
void DescribeTitle::OnEnable() {
    if (bg) bg->SetActive(true);
}
void DescribeTitle::OnDisable() {
    if (bg) bg->SetActive(false);
}
