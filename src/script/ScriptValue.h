// Any script value, held by the client without looking into it.
#pragma once

#include <string>
#include <variant>

#include "engine/Object.h"
#include "script/ScriptRef.h"

// What a script handle stands for: an engine object, or a shared one of any other class.
struct ScriptObject {
    engine::Handle engineObject;
    std::shared_ptr<base::Typed> shared;

    base::Typed* Get() const { return shared ? shared.get() : engineObject.Get(); }
};

using ScriptValue = std::variant<std::monostate, bool, double, std::string, ScriptRef, ScriptObject>;
