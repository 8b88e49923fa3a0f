// Raises the events of a panel's table when the control beside it is used.
#pragma once

#include "engine/Bind.h"
#include "engine/SceneObject.h"
#include "ui/controls/Dropdown.h"
#include "ui/controls/InputField.h"
#include "ui/controls/Slider.h"
#include "ui/controls/Toggle.h"
#include "widgets/tables/UIEventTable.h"

namespace Kestrel {

// Base of all bindings: it holds the table and raises by name, while derived classes decide when
// to raise, under which name and with what arguments.
class UIEventBind : public engine::Component {
    TYPED(UIEventBind, engine::Component, "Kestrel.UIEventBind")

    void Fields(engine::FieldVisitor& v) override;
    // An override must call this one, or the table stays empty unless it was assigned.
    void Awake() override { RefreshEventTable(); }

    const engine::Ref<UIEventTable>& EventTable() const { return eventTable; }
    // Null is allowed: raising then does nothing, and the next RefreshEventTable searches again.
    void SetEventTable(const engine::Ref<UIEventTable>& value) { eventTable = value; }
    void RefreshEventTable();  // the nearest one above, unless one is assigned
    // Null without a table as well as for an unknown name.
    std::shared_ptr<Signal> FindEvent(const std::string& name) const;

protected:
    // Clicks, presses and keys pass no arguments; value bindings pass the new value.
    void Raise(const std::string& name, const SignalArguments& arguments = {}) const;

private:
    // An assigned table wins over the search, as RefreshEventTable fills this only while it is
    // empty.
    engine::Ref<UIEventTable> eventTable;
};

// ---- fingers ------------------------------------------------------------------------------------

// Silent while the control beside it can't be used.
class UIEventBindPointer : public UIEventBind {
    TYPED(UIEventBindPointer, UIEventBind, "Kestrel.UIEventBindPointer")

    void Fields(engine::FieldVisitor& v) override;

protected:
    // Hides the base's Raise by name, so that the click and press classes below get the check of
    // the control with each call.
    void Raise() const;

private:
    std::string eventName;
};
// Like the two classes after it, this one only picks the moment; the name and the check come from
// UIEventBindPointer.
class UIEventBindClick final : public UIEventBindPointer, public IPointerClickHandler {
    TYPED(UIEventBindClick, UIEventBindPointer, "Kestrel.UIEventBindClick")
    void OnPointerClick(const PointerEvent&) override { Raise(); }
};
class UIEventBindPressDown final : public UIEventBindPointer, public IPointerDownHandler {
    TYPED(UIEventBindPressDown, UIEventBindPointer, "Kestrel.UIEventBindPressDown")
    void OnPointerDown(const PointerEvent&) override { Raise(); }
};
class UIEventBindPressUp final : public UIEventBindPointer, public IPointerUpHandler {
    TYPED(UIEventBindPressUp, UIEventBindPointer, "Kestrel.UIEventBindPressUp")
    void OnPointerUp(const PointerEvent&) override { Raise(); }
};

// Reports both ends of a touch from one component. It derives from UIEventBind directly, so it
// raises even while the control beside it can't be used.
class UIEventBindTouch final : public UIEventBind, public IPointerDownHandler, public IPointerUpHandler {
    TYPED(UIEventBindTouch, UIEventBind, "Kestrel.UIEventBindTouch")

    void Fields(engine::FieldVisitor& v) override;
    void OnPointerDown(const PointerEvent&) override { Raise(downEventName); }
    void OnPointerUp(const PointerEvent&) override { Raise(upEventName); }

private:
    // Either may stay empty, since the table has no signal for an empty name.
    std::string downEventName, upEventName;
};

// ---- values -------------------------------------------------------------------------------------

// Passes on each new value of a control while it is enabled.
template <class Control, class Value>
class UIEventBindValue : public UIEventBind {
public:
    // The hook points to this object, so each one added here must be taken back in OnDisable
    // before the object goes.
    void OnEnable() override {
        if (const auto control = Get<Control>())
            control->onValueChanged.own += engine::Bind<&UIEventBindValue::OnValueChanged>(this);
    }
    // Looks up the control anew; if it is gone, there is nothing to unhook.
    void OnDisable() override {
        if (const auto control = Get<Control>())
            control->onValueChanged.own -= engine::Bind<&UIEventBindValue::OnValueChanged>(this);
    }

protected:
    // Protected, as each derived class hands it to the visitor under a key of its own.
    std::string valueChangedEventName;

private:
    // The value becomes the signal's single argument: a slider moved to 0.5 raises {0.5}.
    void OnValueChanged(Value value) { Raise(valueChangedEventName, {value}); }
};

class UIEventBindDropdown final : public UIEventBindValue<Dropdown, int32_t> {
    // Names UIEventBind as the parent and passes over the template between, which has no TYPED
    // entry; the three classes below do the same.
    TYPED(UIEventBindDropdown, UIEventBind, "Kestrel.UIEventBindDropdown")
    void Fields(engine::FieldVisitor& v) override;
};
class UIEventBindSlider final : public UIEventBindValue<Slider, float> {
    TYPED(UIEventBindSlider, UIEventBind, "Kestrel.UIEventBindSlider")
    void Fields(engine::FieldVisitor& v) override;
};
// On and off share one event; listeners tell them apart by the argument.
class UIEventBindToggle final : public UIEventBindValue<Toggle, bool> {
    TYPED(UIEventBindToggle, UIEventBind, "Kestrel.UIEventBindToggle")
    void Fields(engine::FieldVisitor& v) override;
};
// Raises two events, one for changes of the text and one for the end of editing, both with the
// text as argument.
class UIEventBindInputField final : public UIEventBindValue<InputField, std::string> {
    TYPED(UIEventBindInputField, UIEventBind, "Kestrel.UIEventBindInputField")

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
    void OnDisable() override;

private:
    void OnEndEdit(const std::string& text);

    std::string endEditEventName;
};

// ---- keys ---------------------------------------------------------------------------------------

// While the field beside it takes input.
class UIEventBindInputFieldKey final : public UIEventBind {
    TYPED(UIEventBindInputFieldKey, UIEventBind, "Kestrel.UIEventBindInputFieldKey")

    struct FocusKeyEvent {
        std::string eventName;
        // Compared directly with the input's released keys, so it must use the same numbering.
        int32_t keyCode = 0;
        void Fields(engine::FieldVisitor& v);
    };

    void Fields(engine::FieldVisitor& v) override;
    // Warns of unknown names early, because Raise passes over them in silence.
    void Awake() override;
    // Acts when a key is let go, not while it is held.
    void Update() override;

private:
    std::vector<FocusKeyEvent> keyEvents;
};

}  // namespace Kestrel
