// The events of a panel by name: the controls in it raise them, and whoever listens needs to know no control.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "core/Signal.h"
#include "engine/Component.h"

namespace Kestrel {

class UIEventTable final : public engine::Component {
    TYPED(UIEventTable, engine::Component, "Kestrel.UIEventTable")

    using Signals = std::map<std::string, std::shared_ptr<Signal>, std::less<>>;

    void Fields(engine::FieldVisitor& v) override;

    const Signals& EventTable();
    std::shared_ptr<Signal> GetEventSignal(const std::string& name);  // null for an unknown name
    // Of an unknown name the handle is empty.
    std::shared_ptr<SignalHandle> ListenEvent(const std::string& name, SignalDelegate callback);
    void ClearEvent(const std::string& name);
    void ClearAllEvents();

private:
    std::vector<std::string> events;  // kept: a clone of the panel needs them
    Signals eventTable;               // built on first use
};

}  // namespace Kestrel
