// The classes that object trees and data assets may name, with what the engine must know to run them.
#pragma once

#include <map>
#include <string_view>
#include <type_traits>
#include <vector>

#include "engine/Component.h"

namespace engine {

enum class Callback : uint8_t {
    Awake,
    OnEnable,
    Start,
    FixedUpdate,
    Update,
    Animate,
    LateUpdate,
    WillRender,
    OnDisable,
    OnDestroy,
    RectChanged,
    ParentChanged,
    CanvasChanged,
    CanvasGroupChanged,
    Count
};

struct ClassInfo {
    const base::TypeInfo* type;
    uint32_t callbacks;  // a bit for each overridden Callback
    int updateOrder;
    Object* (*create)();

    bool Has(Callback callback) const { return callbacks >> int(callback) & 1; }
};

class Types {
public:
    // `updateOrder` ranks the per-frame callbacks: lower first, 0 for most.
    template <class T>
    void Add(int updateOrder = 0) {
        static_assert(std::is_same_v<typename T::Self, T>, "the class lacks its TYPED line");
        Add({&T::Info, Overrides<T>(), updateOrder, [] { return static_cast<Object*>(new T); }});
    }

    const ClassInfo& Of(const base::TypeInfo& type) const;  // throws for a class that was not added
    const ClassInfo* Find(std::string_view fullName) const;
    const std::map<std::string_view, ClassInfo>& All() const { return classes; }

private:
    // `&T::Update` has the base's type only while nobody overrides it.
    template <class T>
    static constexpr uint32_t Overrides() {
        uint32_t mask = 0;
        if constexpr (std::is_base_of_v<Component, T>) {
            auto note = [&](auto member, Callback callback) {
                if (!std::is_same_v<decltype(member), void (Component::*)()>) mask |= 1u << int(callback);
            };
            note(&T::Awake, Callback::Awake);
            note(&T::OnEnable, Callback::OnEnable);
            note(&T::Start, Callback::Start);
            note(&T::FixedUpdate, Callback::FixedUpdate);
            note(&T::Update, Callback::Update);
            note(&T::Animate, Callback::Animate);
            note(&T::LateUpdate, Callback::LateUpdate);
            note(&T::OnWillRenderObject, Callback::WillRender);
            note(&T::OnDisable, Callback::OnDisable);
            note(&T::OnDestroy, Callback::OnDestroy);
            note(&T::OnRectTransformDimensionsChange, Callback::RectChanged);
            note(&T::OnTransformParentChanged, Callback::ParentChanged);
            note(&T::OnCanvasHierarchyChanged, Callback::CanvasChanged);
            note(&T::OnCanvasGroupChanged, Callback::CanvasGroupChanged);
        }
        return mask;
    }
    void Add(const ClassInfo& info);

    std::map<std::string_view, ClassInfo> classes;
};

}  // namespace engine
