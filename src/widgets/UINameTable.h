// Finds the widgets of a panel by the names their authors gave them.
#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "engine/SceneObject.h"

namespace Kestrel {

class UINameTable final : public engine::Component {
    TYPED(UINameTable, engine::Component, "Kestrel.UINameTable")

    struct BindPair {
        std::string Name;
        engine::Ref<engine::SceneObject> Widget;
        void Fields(engine::FieldVisitor& v);
    };

    void Fields(engine::FieldVisitor& v) override;
    engine::Ref<engine::SceneObject> Find(const std::string& name);  // null for an unknown name

private:
    std::vector<BindPair> binds;
    std::unordered_map<std::string, engine::Ref<engine::SceneObject>> lookup;  // built on first use
};

}  // namespace Kestrel
