/*
 * Holds a panel's named variables and connects bindings to them. When the table wakes, it gathers
 * the bindings on its object and below, and initializes each. A binding then finds its table,
 * unless one is assigned, and binds its variables, which it can look up by name.
 */
#include "widgets/tables/UIVariableTable.h"

#include <charconv>

#include "engine/FieldVisitor.h"
#include "engine/SceneObject.h"

namespace Kestrel {

// ---- the table ----------------------------------------------------------------------------------

void UIVariable::Fields(engine::FieldVisitor& v) {
    v("name", name);
    v("type", type);
    v("booleanValue", booleanValue);
    v("integerValue", integerValue);
    v("floatValue", floatValue);
    v("stringValue", stringValue);
    v("assetValue", assetValue);
}
int64_t UIVariable::IntegerValue() const {
    int64_t value = 0;
    // Text that is empty, unreadable or too large leaves 0; reading stops at the first character
    // that is no digit, so "12a" gives 12.
    std::from_chars(integerValue.data(), integerValue.data() + integerValue.size(), value);
    return value;
}

void UIVariableTable::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("variables", variables);
}

UIVariable* UIVariableTable::FindVariable(const std::string& name) {
    // Stores positions and is not rebuilt once filled, so the variables must keep their order and
    // names after the first search.
    if (lookup.empty())
        for (size_t i = 0; i < variables.size(); ++i) lookup.emplace(variables[i].name, i);
    const auto found = lookup.find(name);
    return found == lookup.end() ? nullptr : &variables[found->second];
}

using Binds = std::vector<engine::Ref<UIVariableBind>>;
static void CollectBinds(const engine::SceneObject& object, Binds& found) {
    for (engine::Component* component : object.Components())
        if (auto* bind = engine::ComponentAs<UIVariableBind>(component)) found.emplace_back(bind);
    // A child with its own table is left out with all below it, as that table gathers them itself.
    for (const engine::SceneObject* child : object.Children())
        if (!child->Get<UIVariableTable>()) CollectBinds(*child, found);
}
void UIVariableTable::Awake() {
    Binds found;
    // The walk ends before the first Initialize, so that binding may change the objects without
    // disturbing it.
    CollectBinds(Owner(), found);
    for (const auto& bind : found)
        if (bind) bind->Initialize();
}

// ---- what binds to it ---------------------------------------------------------------------------

void UIVariableBind::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("variableTable", variableTable);
}
void UIVariableBind::Initialize() {
    // Set before the work, so that a second or nested call returns at once; OnDestroy resets it.
    if (std::exchange(binded, true)) return;
    RefreshVariableTable();
    BindVariables();
}
void UIVariableBind::OnDestroy() {
    UnbindVariables();
    binded = false;
}
void UIVariableBind::RefreshVariableTable() {
    if (!variableTable) variableTable = Owner().GetInParents<UIVariableTable>(true);
}
UIVariable* UIVariableBind::FindVariable(const std::string& name) const {
    // The pointer leads into the table's own list, so it should not be kept beyond a change of
    // that list.
    return variableTable && !name.empty() ? variableTable->FindVariable(name) : nullptr;
}

}  // namespace Kestrel
