// Answers the signals of a timeline: each reaction has listeners from the template and others added later.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/Component.h"
#include "engine/Timeline.h"

namespace engine {

class SignalReceiver final : public Component {
    TYPED(SignalReceiver, Component, "Engine.SignalReceiver")

    struct Listener {  // of the template: a method called by its name
        Ref<Component> target;
        std::string method;
        int32_t argument = 0;
        void Fields(FieldVisitor& v);
        void Call() const;
    };
    struct Reaction {
        Ref<SignalAsset> signal;
        std::vector<Listener> listeners;
        std::vector<std::function<void()>> added;  // since
        void Fields(FieldVisitor& v);
    };

    void Fields(FieldVisitor& v) override;

    void Receive(const Ref<SignalAsset>& signal);

    // These throw where there is no such reaction.
    void AddListener(int32_t reaction, std::function<void()> listener) {
        At(reaction).added.push_back(std::move(listener));
    }
    void RemoveAddedListeners(int32_t reaction) { At(reaction).added.clear(); }

    std::vector<Reaction> reactions;

private:
    Reaction& At(int32_t index);
};

}  // namespace engine
