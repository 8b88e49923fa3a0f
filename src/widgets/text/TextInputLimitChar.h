// Limits what players type into the field beside it: narrow letters count less than wide ones.
#pragma once

#include "engine/Component.h"
#include "ui/controls/InputField.h"

class TextInputLimitChar final : public engine::Component {
    TYPED(TextInputLimitChar, engine::Component, "TextInputLimitChar")

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override;
    void OnValueChange(const std::string& /*text*/) { OnEditEnd(); }
    void OnEditEnd();

private:
    int32_t maxCharacters = 6;  // wide ones
    engine::Ref<InputField> textInput;
};
