// Templates of a screen's nodes for the scripts; gives a used node back the looks of its template.
#pragma once

#include <memory>
#include <vector>

#include "engine/SceneObject.h"

namespace Kestrel {

class NodeTemplateElement final : public base::Typed {
    TYPED(NodeTemplateElement, base::Typed, "Kestrel.NodeTemplateElement")

    engine::Ref<engine::SceneObject> templateObject;
};

class NodeTemplateList final : public engine::Component {
    TYPED(NodeTemplateList, engine::Component, "Kestrel.NodeTemplateList")

    using Elements = std::vector<std::shared_ptr<NodeTemplateElement>>;

    void Fields(engine::FieldVisitor& v) override;

    // Both are walked alike: their objects must stand in the same order.
    static void ResetNode(const engine::Ref<engine::SceneObject>& node,
                          const engine::Ref<engine::SceneObject>& nodeTemplate);
    static void OnGameStop();

    Elements nodeList;

private:
    engine::Ref<engine::SceneObject> nodeRoot;
};

}  // namespace Kestrel
