/*
 * Puts nodes back to the state in which their template was first seen. ResetNode resets the node
 * itself, then pairs its rect transforms with the template's by position and resets each pair.
 * What a template looks like and which children it has are read once and kept in a shared state
 * until OnGameStop, so later changes to the template have no effect before that.
 */
#include "widgets/NodeTemplateList.h"

#include <unordered_map>

#include "engine/FieldVisitor.h"
#include "ui/text/Text.h"

namespace Kestrel {

using engine::Ref;
using engine::SceneObject;

namespace {

struct Looks {
    bool activeSelf = true;
    engine::Vector2 anchoredPosition;
    engine::Vector3 localScale;
    engine::Quaternion localRotation;
    std::string text;
    int32_t fontSize = 0;
};
struct State {
    std::unordered_map<int32_t, Looks> looks;  // by the template's instance id
    std::unordered_map<int32_t, std::vector<Ref<engine::RectTransform>>> children;
};
State state;

}  // namespace

// The old state is released only once an empty one is in place, so anything that this sets off
// finds no half-cleared maps.
void NodeTemplateList::OnGameStop() { auto old = std::exchange(state, {}); }

void NodeTemplateList::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    nodeList.resize(v.BeginList("nodeList", nodeList.size()));
    for (auto& element : nodeList) {
        // Resizing to the visitor's count can leave null elements, and the record needs an object
        // to write into.
        if (!element) element = std::make_shared<NodeTemplateElement>();
        v.BeginRecord("");
        v("template", element->templateObject);
        v.End();
    }
    v.End();
    v("nodeRoot", nodeRoot);
}

static const Looks& LooksOf(const Ref<SceneObject>& node) {
    // One lookup both finds and inserts; the fields are filled in just when the entry is new.
    auto [at, isNew] = state.looks.try_emplace(node.InstanceId());
    Looks& looks = at->second;
    if (!isNew) return looks;
    looks.activeSelf = node->IsActiveSelf();
    looks.localScale = node->Transform().LocalScale();
    looks.localRotation = node->Transform().LocalRotation();
    if (const auto* place = node->Transform().AsRect()) looks.anchoredPosition = place->AnchoredPosition();
    if (const auto text = node->Get<Text>()) {
        looks.text = text->GetText();
        looks.fontSize = text->GetFontData().fontSize;
    }
    return looks;
}

static void ResetGo(const Ref<SceneObject>& node, const Ref<SceneObject>& nodeTemplate) {
    if (!node || !nodeTemplate) return;
    const Looks looks = LooksOf(nodeTemplate);
    if (auto* place = node->Transform().AsRect()) place->SetAnchoredPosition(looks.anchoredPosition);
    node->Transform().SetLocalScale(looks.localScale);
    node->Transform().SetLocalRotation(looks.localRotation);
    if (const auto text = node->Get<Text>()) {
        text->Change<&FontData::fontSize>(looks.fontSize);
        text->SetText(looks.text);
    }
    node->SetActive(looks.activeSelf);  // last: it may call the scripts
}

void NodeTemplateList::ResetNode(const Ref<SceneObject>& node, const Ref<SceneObject>& nodeTemplate) {
    ResetGo(node, nodeTemplate);
    if (!node || !nodeTemplate) return;
    auto [at, isNew] = state.children.try_emplace(nodeTemplate.InstanceId());
    if (isNew) at->second = nodeTemplate->GetInChildren<engine::RectTransform>(true);
    // A copy, since ResetGo may run scripts that lead to OnGameStop and empty the map during the
    // loop.
    const auto templates = at->second;
    const auto nodes = node->GetInChildren<engine::RectTransform>(true);
    // Ends with the shorter list: with 5 template transforms and 7 in the node, the node's last
    // two stay as they are.
    for (size_t i = 0; i < std::min(templates.size(), nodes.size()); ++i)
        if (nodes[i] && templates[i]) ResetGo(&nodes[i]->Owner(), &templates[i]->Owner());
}

}  // namespace Kestrel
