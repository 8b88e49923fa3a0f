/*
 * Gives a profile its own buttons by copying a template, and shows or hides them with Start and
 * Stop. SetView has to come first, as it brings the template, the parent button and the text to
 * write to. The first Start has CreateView add the buttons, and later ones switch the same buttons
 * on again.
 */
#include "diagnostics/profiles/SubViewProfile.h"

#include "engine/AuthoredData.h"
#include "ui/controls/Button.h"

namespace QelEngine::WebGL {

void SetLabel(const engine::Ref<engine::SceneObject>& button, const std::string& text) {
    if (!button) return;
    const auto labels = button->GetInChildren<Text>(true);
    if (!labels.empty()) labels[0]->SetText(text);
}

void SubViewProfile::SetView(const engine::Ref<engine::SceneObject>& buttonTemplate,
                             const engine::Ref<Text>& text,
                             const engine::Ref<engine::SceneObject>& parentButton) {
    btnTemplate = buttonTemplate;
    consoleText = text;
    parentBtn = parentButton;
}

void SubViewProfile::Start() {
    Collect(true);
    if (!viewList.empty()) {
        for (const auto& button : viewList)
            if (button) button->SetActive(true);
    } else if (btnTemplate && parentBtn) {
        // The template is switched on just while CreateView copies it.
        btnTemplate->SetActive(true);
        CreateView();
        btnTemplate->SetActive(false);
    }
}

void SubViewProfile::Stop(const Callback& callback) {
    Collect(false);
    for (const auto& button : viewList)
        if (button) button->SetActive(false);
    if (callback) callback(true, "");
}

void SubViewProfile::AddButton(const std::string& label, std::function<void()> onClick) {
    const auto object =
        engine::Instantiate(btnTemplate, engine::Ref<engine::SceneObject>(btnTemplate->Parent()));
    viewList.push_back(object);
    // The list already counts the new button, so with the parent at 4 the buttons go to 5, 6, 7
    // and stay in the order of the calls.
    object->SetSiblingIndex(parentBtn->SiblingIndex() + viewList.size());
    SetLabel(object, label);
    // The panel may be clicked once more after a restart has ended the profile.
    if (const auto button = object->Get<Button>())
        button->onClick.own += EventAction([weak = weak_from_this(), this, onClick = std::move(onClick)] {
            // The lock comes first because `this` is captured bare: IsOpen may be asked only while
            // the profile lives, and `alive` keeps it through the click.
            if (const auto alive = weak.lock(); alive && IsOpen()) onClick();
        });
}

void SubViewProfile::ShowOnConsole(const std::string& text) {
    if (consoleText) consoleText->SetText(text);
}

}  // namespace QelEngine::WebGL
