// Named values of a panel, and the base of the components that bind controls to them.
#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "base/Delegate.h"
#include "core/AssetID.h"
#include "engine/Component.h"

namespace Kestrel {

enum class UIVariableType : int32_t { Boolean, Integer, Float, String, Asset };

struct UIVariable {
    void Fields(engine::FieldVisitor& v);
    const std::string& Name() const { return name; }
    int64_t IntegerValue() const;

    std::string name;
    UIVariableType type = UIVariableType::Boolean;
    bool booleanValue = false;
    std::string integerValue;  // in digits: it may be longer than an authored number
    float floatValue = 0;
    std::string stringValue;
    AssetID assetValue;

    base::Event<base::Delegate<void()>> OnValueChanged, OnValueInitialized;
};

class UIVariableTable final : public engine::Component {
    TYPED(UIVariableTable, engine::Component, "Kestrel.UIVariableTable")

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override;  // binds what is below it, as far as the next table

    // Null for an unknown name. It lasts as long as the table.
    UIVariable* FindVariable(const std::string& name);

private:
    std::vector<UIVariable> variables;
    std::unordered_map<std::string, size_t> lookup;  // built on first use
};

class UIVariableBind : public engine::Component {
    TYPED(UIVariableBind, engine::Component, "Kestrel.UIVariableBind")

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override { Initialize(); }
    void OnDestroy() override;

    virtual void BindVariables() = 0;
    virtual void UnbindVariables() = 0;

    void Initialize();  // once, by its table or when it wakes, whichever comes first
    const engine::Ref<UIVariableTable>& VariableTable() const { return variableTable; }
    void RefreshVariableTable();  // the nearest one above, unless one is assigned
    UIVariable* FindVariable(const std::string& name) const;

private:
    engine::Ref<UIVariableTable> variableTable;
    bool binded = false;
};

}  // namespace Kestrel
