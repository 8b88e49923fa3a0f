// Root of everything the engine owns, and the counted references through which others hold it.
#pragma once

#include <concepts>
#include <cstdint>
#include <functional>
#include <string>
#include <utility>

#include "base/Typed.h"

namespace engine {

class Object;

struct Control {
    Object* object;  // null once the object is gone
    int32_t id;
    uint32_t count;  // the object itself and all references to it
};

// The untyped half of a reference and the only place that counts. Main thread only.
class Handle {
public:
    Handle() = default;
    explicit Handle(Control* c) : control(c) {
        if (control) ++control->count;
    }
    Handle(const Handle& other) : Handle(other.control) {}
    Handle(Handle&& other) noexcept : control(std::exchange(other.control, nullptr)) {}
    Handle& operator=(Handle other) noexcept {
        std::swap(control, other.control);
        return *this;
    }
    ~Handle() {
        if (control && --control->count == 0) delete control;
    }

    Object* Get() const { return control ? control->object : nullptr; }
    int32_t Id() const { return control ? control->id : 0; }
    uint32_t Uses() const { return control->count - 1; }
    void Kill() { control->object = nullptr; }  // from here on every reference reads null

private:
    Control* control = nullptr;
};

[[noreturn]] void ThrowMissing();

// Reads null once its object is gone; compares and hashes by instance id, also afterwards.
template <class T>
class Ref {  // T: a class of the engine or an interface beside it
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    template <class U>
    requires std::convertible_to<U*, T*> Ref(U* object)
        : handle(object ? object->self : Handle()), typed(object) {}
    template <class U>
    requires std::convertible_to<U*, T*> Ref(const Ref<U>& other)
        : handle(other.handle), typed(other.typed) {}
    Ref(const Handle& h, T* t) : handle(h), typed(t) {}

    T* Get() const { return handle.Get() ? typed : nullptr; }
    T* operator->() const {
        if (T* object = Get()) [[likely]]
            return object;
        ThrowMissing();
    }
    T& operator*() const { return *operator->(); }
    explicit operator bool() const { return handle.Get() != nullptr; }
    int32_t InstanceId() const { return handle.Id(); }
    const Handle& Untyped() const { return handle; }

    friend bool operator==(const Ref& a, const Ref& b) { return a.InstanceId() == b.InstanceId(); }
    friend bool operator==(const Ref& a, std::nullptr_t) { return !a; }

private:
    template <class U>
    friend class Ref;
    Handle handle;
    T* typed = nullptr;
};

// Null when `ref` is gone or its object is no U.
template <class U, class T>
Ref<U> Cast(const Ref<T>& ref) {
    U* typed = dynamic_cast<U*>(ref.Get());
    return typed ? Ref<U>(ref.Untyped(), typed) : nullptr;
}

class FieldVisitor;

enum class Life : uint8_t {
    Alive,
    Dying,  // its last callbacks run
    Dead    // every reference reads null; the memory goes at the frame's end
};

class Object : public base::Typed {
    TYPED(Object, base::Typed, "Engine.Object")

    Object();
    ~Object() override { self.Kill(); }  // also one that was never finished
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    int32_t InstanceId() const { return self.Id(); }
    virtual const std::string& Name() const = 0;
    virtual void SetName(std::string name) = 0;
    // Tells the authored fields, the base's first: always the same real members.
    virtual void Fields(FieldVisitor&) {}

    Handle self;
    Life life = Life::Alive;
    bool keep = false;  // not swept by UnloadUnusedAssets
};

// At the frame's end, or at once. A second destroy is harmless, and so is null.
void Destroy(const Ref<Object>& object);
void DestroyImmediate(const Ref<Object>& object);

}  // namespace engine

template <class T>
struct std::hash<engine::Ref<T>> {
    size_t operator()(const engine::Ref<T>& ref) const noexcept { return size_t(ref.InstanceId()); }
};
