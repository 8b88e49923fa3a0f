/*
 * Keeps class descriptions by full name: adding a name again replaces its description, and for an
 * unknown name Find returns null while Of throws.
 */
#include "engine/Types.h"

#include <stdexcept>

namespace engine {

void Types::Add(const ClassInfo& info) { classes.insert_or_assign(info.type->fullName, info); }

const ClassInfo* Types::Find(std::string_view fullName) const {
    auto found = classes.find(fullName);
    return found == classes.end() ? nullptr : &found->second;
}

const ClassInfo& Types::Of(const base::TypeInfo& type) const {
    if (const ClassInfo* info = Find(type.fullName)) return *info;
    throw std::logic_error("class not registered: " + std::string(type.fullName));
}

}  // namespace engine
