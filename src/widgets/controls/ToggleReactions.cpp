/*
 * Lets parts of a scene follow a toggle on the same object. The base finds the toggle in Awake,
 * binds Show to its changes and calls Show again on each enabling, so Show must bear being run
 * twice with the same value. The derived classes put the state onto objects, an animator, a
 * colour, controls or a sprite. Two of them go on in Update: the animator until it is initialised,
 * the colour until its fade is over.
 */
#include "widgets/controls/ToggleReactions.h"

#include "base/Format.h"
#include "engine/Bind.h"
#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "engine/Gradient.h"
#include "ui/graphics/Image.h"

namespace Kestrel {

void ToggleReaction::Awake() {
    toggle = Get<Toggle>();
    if (toggle)
        toggle->onValueChanged.own += engine::Bind<&ToggleReaction::Show>(this);
    else if (IsToggleRequired())
        engine::LogError(base::Format("{0} needs a toggle: {1}", Type().ShortName(), Name()));
}
void ToggleReaction::OnEnable() {
    if (toggle) Show(toggle->IsOn());
}

// ---- ToggleActivator ----------------------------------------------------------------------------

void ToggleActivator::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("actives", actives);
    v("deactives", deactives);
    v("activesOnly", activesOnly);
    v("deactivesOnly", deactivesOnly);
    v("transitionTime", transitionTime);
}
// It may stand in its own lists, or in those of another one that it shows.
void ToggleActivator::OnEnable() {
    // Switching the listed objects can enable this component again from within; the flag makes
    // that inner call return at once, which ends the recursion.
    if (std::exchange(isEnabling, true)) return;
    ToggleReaction::OnEnable();
    isEnabling = false;
}
// The one-way lists are touched in one state each, activesOnly when on and deactivesOnly when off,
// and aren't put back in the other.
void ToggleActivator::Show(bool isOn) {
    const auto set = [](const Objects& objects, bool isActive) {
        for (const auto& object : objects)
            if (object) object->SetActive(isActive);
    };
    set(actives, isOn);
    set(deactives, !isOn);
    set(isOn ? activesOnly : deactivesOnly, isOn);
}

// ---- ToggleAnimator -----------------------------------------------------------------------------

void ToggleAnimator::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("animator", animator);
    v("stateName", stateName);
}
void ToggleAnimator::Show(bool isOn) {
    // Nothing is set before the animator is initialised; Update then tries again each frame, with
    // the toggle's state at that time.
    isWaiting = animator && !animator->IsInitialized();
    if (animator && !isWaiting) animator->SetBool(stateName, isOn);
}
void ToggleAnimator::Update() {
    if (isWaiting && toggle) Show(toggle->IsOn());
}

// ---- ToggleColor --------------------------------------------------------------------------------

void ToggleColor::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("graphic", graphic);
    v("toggledColor", toggledColor);
    v("transitTime", transitTime);
    v("autoHide", autoHide);
}
void ToggleColor::Awake() {
    // The authored colour is taken before Show is bound to the toggle, as Show can overwrite it.
    if (graphic) color = graphic->Color();
    ToggleReaction::Awake();
}
void ToggleColor::Show(bool isOn) {
    if (!graphic) return;
    // A fade begins at the graphic's present colour, so turning back halfway doesn't jump, though
    // it takes the full transitTime again.
    colorFrom = graphic->Color();
    colorTo = isOn ? toggledColor : color;
    leftTime = transitTime;
    if (!(transitTime > 0)) End();
    if (autoHide && (isOn || transitTime > 0)) graphic->SetEnabled(true);
}
void ToggleColor::Update() {
    if (!(leftTime > 0) || !graphic) return;
    leftTime -= engine::Current().time.delta;
    // With transitTime 0.1 and 0.075 left, the colour is a quarter of the way.
    if (leftTime > 0)
        graphic->SetColor(Lerp(colorFrom, colorTo, std::clamp(1 - leftTime / transitTime, 0.0f, 1.0f)));
    else
        End();
}
void ToggleColor::End() {
    graphic->SetColor(colorTo);
    if (autoHide && ToByte(colorTo.a) == 0) graphic->SetEnabled(false);
}

// ---- ToggleInteractable -------------------------------------------------------------------------

void ToggleInteractable::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("actives", actives);
    v("deactives", deactives);
}
void ToggleInteractable::Show(bool isOn) {
    for (const auto& control : actives)
        if (control) control->SetInteractable(isOn);
    for (const auto& control : deactives)
        if (control) control->SetInteractable(!isOn);
}

// ---- sprites ------------------------------------------------------------------------------------

void ToggleSprite::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("image", image);
    v("toggledSprite", toggledSprite);
}
void ToggleSprite::Show(bool isOn) {
    if (image) image->SetOverrideSprite(isOn ? toggledSprite : nullptr);
}

void UIToggleSprite::Awake() {
    ToggleSprite::Awake();
    // The toggle's target graphic takes the place of whatever image the fields gave.
    if (toggle) image = engine::Cast<Image>(toggle->TargetGraphic());
}

}  // namespace Kestrel
