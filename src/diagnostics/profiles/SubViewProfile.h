// Base of the profiles that open a row of buttons of their own behind their button in the window.
#pragma once

#include <functional>

#include "diagnostics/profiles/ReportingProfile.h"
#include "engine/SceneObject.h"
#include "ui/text/Text.h"

namespace QelEngine::WebGL {

// Of a button or anything else that shows one text.
void SetLabel(const engine::Ref<engine::SceneObject>& button, const std::string& text);

// Hiding the view changes nothing of what its buttons have set off.
class SubViewProfile : public ReportingProfile {
public:
    void SetView(const engine::Ref<engine::SceneObject>& buttonTemplate, const engine::Ref<Text>& text,
                 const engine::Ref<engine::SceneObject>& parentButton) final;
    void Start() final;
    void Stop(const Callback& callback) final;

protected:
    using ReportingProfile::ReportingProfile;

    virtual void CreateView() = 0;  // when it is first opened, with the buttons in their order
    void AddButton(const std::string& label, std::function<void()> onClick);
    void SetButtonLabel(size_t button, const std::string& label) { SetLabel(viewList.at(button), label); }
    void ShowOnConsole(const std::string& text);

private:
    engine::Ref<engine::SceneObject> btnTemplate, parentBtn;
    engine::Ref<Text> consoleText;
    std::vector<engine::Ref<engine::SceneObject>> viewList;
};

}  // namespace QelEngine::WebGL
