// Brings events to the components that handle them.
#pragma once

#include "base/Delegate.h"
#include "engine/Log.h"
#include "ui/events/Handlers.h"

class ExecuteEvents {
public:
    // Told of each object that gets a click.
    using ClickAction = base::Delegate<void(const engine::Ref<engine::SceneObject>&)>;
    static inline ClickAction trackClickAction;
    static void SetTrackClickActoin(const ClickAction& action) { trackClickAction = action; }

    // Tells all handlers of the object, found before the first one is told. False when there is none.
    //     ExecuteEvents::Execute(target, &IPointerClickHandler::OnPointerClick, eventData);
    template <class Handler, class Data>
    static bool Execute(const engine::Ref<engine::SceneObject>& target,
                        void (Handler::*tell)(const std::shared_ptr<Data>&),
                        const std::type_identity_t<std::shared_ptr<Data>>& data) {
        const auto handlers = HandlersOf<Handler>(target);
        if constexpr (std::is_same_v<Handler, IPointerClickHandler>)
            if (!handlers.empty()) engine::Guarded([&] { trackClickAction(target); });
        for (const auto& handler : handlers)
            if (handler) engine::Guarded([&] { ((*handler).*tell)(data); });
        return !handlers.empty();
    }
    // The nearest object, itself or above, that handles it is told; null when none does.
    template <class Handler, class Data>
    static engine::Ref<engine::SceneObject> ExecuteHierarchy(
        const engine::Ref<engine::SceneObject>& root, void (Handler::*tell)(const std::shared_ptr<Data>&),
        const std::type_identity_t<std::shared_ptr<Data>>& data) {
        auto target = GetEventHandler<Handler>(root);
        if (target) Execute(target, tell, data);
        return target;
    }
    template <class Handler>
    static engine::Ref<engine::SceneObject> GetEventHandler(const engine::Ref<engine::SceneObject>& root) {
        for (engine::SceneObject* at = root.Get(); at; at = at->Parent())
            if (!HandlersOf<Handler>(at).empty()) return at;
        return nullptr;
    }

private:
    template <class Handler>
    static std::vector<engine::Ref<Handler>> HandlersOf(const engine::Ref<engine::SceneObject>& target) {
        std::vector<engine::Ref<Handler>> found;
        if (!target || !target->IsActive()) return found;
        for (engine::Component* component : target->Components())
            if (auto* handler = dynamic_cast<Handler*>(component); handler && component->IsActiveAndEnabled())
                found.emplace_back(component->self, handler);
        return found;
    }
};
