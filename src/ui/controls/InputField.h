// A line of text that the user can edit while it is the selected object.
#pragma once

#include <string>

#include "script/CallbackTypes.h"
#include "ui/controls/ControlEvent.h"
#include "ui/controls/Selectable.h"

class Graphic;
class Text;

class InputField : public Selectable, public ISubmitHandler {
    TYPED(InputField, Selectable, "Engine.UI.InputField")

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
    void OnDisable() override;
    void OnSelect(const UIEvent& eventData) override;
    void OnDeselect(const UIEvent& eventData) override;
    void OnSubmit(const UIEvent& eventData) override;  // the user is done

    const std::string& GetText() const { return text; }
    void SetText(const std::string& value);  // cut to the limit
    int32_t CharacterLimit() const { return characterLimit; }
    void SetCharacterLimit(int32_t value);
    bool IsFocused() const { return isFocused; }  // accepts input

    ControlEvent<EventAction_string> onValueChanged, onEndEdit;

protected:
    bool IsInUse() const override { return isFocused; }

private:
    void EndEdit();
    void Show();

    std::string text;
    int32_t characterLimit = 0;  // UTF-16 units; 0: none
    engine::Ref<Text> textComponent;
    engine::Ref<Graphic> placeholder;  // seen while there is no text
    bool isFocused = false;
};
