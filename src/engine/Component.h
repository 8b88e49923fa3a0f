// Base of all behaviour attached to scene objects: override the callbacks a class needs; others cost nothing.
#pragma once

#include <memory>
#include <string_view>

#include "engine/Object.h"

namespace engine {

class SceneObject;
class Transform;
class Collider2D;
class Routine;
class RoutineState;
struct ClassInfo;

// One started routine; compares by routine, harmless after its end.
using RoutineHandle = std::shared_ptr<RoutineState>;

class Component : public Object {
    TYPED(Component, Object, "Engine.Component")

    // Callbacks, to be overridden publicly and not overloaded.
    virtual void Awake() {}
    virtual void OnEnable() {}
    virtual void Start() {}
    virtual void FixedUpdate() {}
    virtual void Update() {}
    virtual void Animate() {}  // between the routines and LateUpdate
    virtual void LateUpdate() {}
    // The renderer beside it is about to be drawn by Graphics::RenderingCamera().
    virtual void OnWillRenderObject() {}
    virtual void OnDisable() {}
    virtual void OnDestroy() {}
    virtual void OnApplicationFocus(bool /*focused*/) {}
    virtual void OnApplicationPause(bool /*paused*/) {}
    virtual void OnApplicationQuit() {}
    virtual void OnTriggerEnter2D(const Ref<Collider2D>& /*other*/) {}
    // Of the UI. A rectangle of another size is told once a frame, before the screens are drawn.
    virtual void OnRectTransformDimensionsChange() {}
    virtual void OnTransformParentChanged() {}  // of its object or one above; also while inactive
    virtual void OnCanvasHierarchyChanged() {}  // a canvas above it came, went or was switched
    virtual void OnCanvasGroupChanged() {}
    // A clip's event, or an authored listener, asks for one of its methods.
    virtual void CallByName(std::string_view /*method*/, int32_t /*argument*/) {}

    SceneObject& Owner() const { return *owner; }
    engine::Transform& Transform() const;
    const std::string& Name() const override;  // its object's
    void SetName(std::string name) override;
    void Fields(FieldVisitor& v) override;

    bool IsEnabled() const { return enabled; }
    bool IsActiveAndEnabled() const { return serial != 0; }
    void SetEnabled(bool value);

    template <class T>
    Ref<T> Get() const;  // on the same object

    // Runs the first step at once. The routine ends with its host's deactivation or destruction.
    RoutineHandle StartRoutine(Routine routine);
    void StopRoutine(const RoutineHandle& routine);
    void StopAllRoutines();

private:
    friend class SceneObject;
    friend class Engine;
    friend class TreeBuilder;

    SceneObject* owner = nullptr;
    const ClassInfo* info = nullptr;
    uint32_t serial = 0;  // number of the enabling under way, 0 while disabled
    bool enabled = true;
    bool awake = false;
    bool started = false;
};

}  // namespace engine
