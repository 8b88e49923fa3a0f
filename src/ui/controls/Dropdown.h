// A control that opens a list of texts, of which the user picks one.
#pragma once

#include <string>

#include "script/CallbackTypes.h"
#include "ui/controls/ControlEvent.h"
#include "ui/controls/Selectable.h"

class Text;

class Dropdown : public Selectable,
                 public IPointerClickHandler,
                 public ISubmitHandler,
                 public ICancelHandler {
    TYPED(Dropdown, Selectable, "Engine.UI.Dropdown")

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
    void OnDisable() override;
    void OnPointerClick(const PointerEvent& eventData) override;
    void OnSubmit(const UIEvent& eventData) override;
    void OnCancel(const UIEvent& eventData) override;

    int32_t Value() const { return value; }  // index of the text picked
    void SetValue(int32_t index);
    void AddOptions(const std::vector<std::string>& texts);
    void ClearOptions();
    void Show();
    void Hide();

    ControlEvent<EventAction_int> onValueChanged;

protected:
    virtual engine::Ref<engine::SceneObject> CreateDropdownList(
        const engine::Ref<engine::SceneObject>& original);
    virtual void DestroyDropdownList(const engine::Ref<engine::SceneObject>& shown);

private:
    void FillList();
    void CatchOtherTaps();
    void RefreshShownValue();

    std::vector<std::string> options;
    int32_t value = 0;
    engine::Ref<engine::SceneObject> listTemplate;  // hidden; its first toggle stands for one text
    engine::Ref<Text> captionText;                  // shows the one picked
    engine::Ref<engine::SceneObject> list, blocker;
};
