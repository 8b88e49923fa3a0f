// Finds the widgets of a panel by the names their authors gave them.
#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "engine/SceneObject.h"

namespace Kestrel {

class UINameTable final : public engine::Component {
    TYPED(UINameTable, engine::Component, "Kestrel.UINameTable")

    using Widget = engine::Ref<engine::SceneObject>;
    using Widgets = std::unordered_map<std::string, Widget>;
    struct BindPair {
        std::string Name;
        UINameTable::Widget Widget;
        void Fields(engine::FieldVisitor& v);
    };

    void Fields(engine::FieldVisitor& v) override;

    const Widgets& Lookup();
    Widget Find(const std::string& name);                     // null for an unknown name
    bool Add(const std::string& name, const Widget& widget);  // false when the name is taken

    // The authored ones first. Throws for an index out of range.
    int32_t GetCount() const { return int32_t(binds.size()); }
    const BindPair& GetBindPair(int32_t index) const;
    void GetBindPair2(int32_t index, std::string& name, Widget& widget) const;

private:
    std::vector<BindPair> binds;
    Widgets lookup;  // built on first use
};

}  // namespace Kestrel
