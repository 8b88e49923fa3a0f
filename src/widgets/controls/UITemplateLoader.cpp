/*
 * Instantiates a place's template when the place is enabled and has no content yet, then hands the
 * result to whoever waits; a stack shared by the places being filled stops templates that contain
 * each other.
 */
#include "widgets/controls/UITemplateLoader.h"

#include "engine/AuthoredData.h"
#include "engine/FieldVisitor.h"

void UITemplateLoaderSync::Fields(engine::FieldVisitor& v) {
    UITemplateLoader::Fields(v);
    v("template", original);
    v("instance", instance);  // copied along when a place in use is cloned
}
void UITemplatePanel::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("panel", panel);
}
void UIBundleDependChecker::Pair::Fields(engine::FieldVisitor& v) {
    v("templateFolder", templateFolder);
    v("atlasFolder", atlasFolder);
}
void UIBundleDependChecker::Fields(engine::FieldVisitor& v) { v("pairs", pairs); }

// Whether the template brings this very place along again, so that making it would never end.
bool UITemplateLoaderSync::IsEndless() const {
    // The stack catches longer rings: if A holds a place for B and B one for A, the innermost
    // place for A finds the outer one in making and itself below it.
    return Owner().IsPartOf(original.Get()) || std::ranges::any_of(making, [this](const auto& place) {
               return place && place->original == original && Owner().IsPartOf(&place->Owner());
           });
}
void UITemplateLoaderSync::OnEnable() {
    if (instance || !original) return;
    if (IsEndless()) throw std::runtime_error("the template " + original->Name() + " holds itself");
    {
        // On the stack before Instantiate, as nested places may be enabled within that call; End
        // takes it off even when Instantiate throws.
        making.push_back(this);
        struct End {
            ~End() { making.pop_back(); }
        } end;
        instance = engine::Instantiate(original, &Owner());
    }
    std::exchange(waitLoad, {})(instance);
}
void UITemplateLoaderSync::Wait(const Callback_SceneObject& callback) {
    if (instance)
        callback(instance);
    else
        waitLoad = callback;
}
