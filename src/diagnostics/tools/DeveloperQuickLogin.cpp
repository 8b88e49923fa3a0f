/*
 * Turns a Stored into its preference's current text, or whenEmpty if that is empty, such as "1"
 * for ServerId, and writes assignments straight back.
 */
#include "diagnostics/tools/DeveloperQuickLogin.h"

#include "engine/Engine.h"
#include "engine/Preferences.h"

DeveloperQuickLogin::Stored::operator std::string() const {
    const std::string value = engine::Current().preferences->GetString(key);
    return value.empty() ? whenEmpty : value;
}

const DeveloperQuickLogin::Stored& DeveloperQuickLogin::Stored::operator=(const std::string& value) const {
    engine::Current().preferences->SetString(key, value);
    return *this;
}
