// A tester's hand on the panel of the profile window.
#pragma once

#include "engine/SceneObject.h"
#include "ui/controls/Button.h"
#include "ui/controls/Toggle.h"
#include "ui/text/Text.h"

namespace test {

// Looks its widgets up by path from the window on each call, so it keeps working when buttons are
// added, hidden or relabelled between calls.
class ProfilePanel {
public:
    ProfilePanel() = default;
    // The default constructor leaves the window empty. One must be assigned before any other
    // method is used, as they all go through it.
    explicit ProfilePanel(engine::Ref<engine::SceneObject> root) : window(std::move(root)) {}

    void Show(bool on) const { window->FindChild("Toggle")->Get<Toggle>()->SetIsOn(on); }
    // Of the buttons that can be seen, in their order.
    std::vector<std::string> Labels() const {
        std::vector<std::string> labels;
        for (engine::SceneObject* button : window->FindChild("BackGround/Panel")->Children())
            if (button->IsActive()) labels.push_back(TextIn(button));
        return labels;
    }
    bool Click(const std::string& label) const {
        // Hidden buttons are passed over, and of several with the same label the first one wins.
        for (engine::SceneObject* button : window->FindChild("BackGround/Panel")->Children())
            if (button->IsActive() && TextIn(button) == label) {
                // Submits to the button directly, so the test needs no pointer position or
                // raycast. Returning at once also ends the walk over the children, which the
                // handler might have changed.
                button->Get<Button>()->OnSubmit({});
                return true;
            }
        return false;
    }
    std::string Console() const { return TextIn(window->FindChild("BackGround/ConsoleTxt")); }

    engine::Ref<engine::SceneObject> window;

private:
    static std::string TextIn(const engine::Ref<engine::SceneObject>& object) {
        return object->GetInChildren<Text>(true)[0]->GetText();
    }
};

}  // namespace test
