// The engine: owns all objects, runs the frame in its fixed order. One a process, `Current()`.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <random>
#include <string>
#include <vector>

#include "engine/Asset.h"
#include "engine/Collider2D.h"
#include "engine/Device.h"
#include "engine/Log.h"
#include "engine/Physics.h"
#include "engine/Routine.h"
#include "engine/SceneObject.h"
#include "engine/Time.h"
#include "engine/Tween.h"
#include "engine/Types.h"

namespace engine {

class Archives;
class Graphics;
class Http;
class Input;
class JavaBridge;
class Preferences;
class Resources;
class Visuals;

class Engine {
public:
    explicit Engine(Folders folders);
    ~Engine();  // quit callbacks, then everything is destroyed; nothing new wakes
    Engine(const Engine&) = delete;
    Engine& operator=(const Engine&) = delete;

    void Frame();
    void SetFocus(bool focused);
    void SetPause(bool paused);

    // Scenes are packaged files "scenes/<name>.json", known by their index here.
    std::vector<std::string> scenes;
    // Takes effect in the next frame, after this frame's destructions: the old scene goes, then the new one
    // wakes.
    void LoadScene(int index);
    // Run once a process, between the first scene's Awakes and any Start.
    std::vector<std::function<void()>> onFirstSceneLoaded;
    void KeepOnSceneLoad(const Ref<SceneObject>& root);

    // Scene objects by path from a root, active ones only: "A/B", or a plain name at any depth.
    Ref<SceneObject> Find(std::string_view path) const;
    std::vector<Ref<SceneObject>> Roots() const;

    // Sweeps at the frame's end, until nothing more goes, what nobody refers to.
    void UnloadUnusedAssets() { sweepAsked = true; }

    // Names of the object layers, by their numbers; app/ gives the build's own.
    std::vector<std::string> layers;
    int32_t LayerByName(std::string_view name) const;  // -1 when there is none

    // Run at the engine's end, so that what outlives restarts lets go of what it holds.
    std::vector<std::function<void()>> onQuit;

    Types types;
    Log log;
    Time time;
    Device device;
    Folders folders;
    std::mt19937 random{std::random_device{}()};
    Routines routines;
    Tweens tweens;
    Triggers2D triggers;
    Physics physics;
    const std::unique_ptr<Http> http;
    const std::unique_ptr<Preferences> preferences;
    const std::unique_ptr<JavaBridge> java;
    const std::unique_ptr<Visuals> visualsOwner;
    Visuals& visuals;
    const std::unique_ptr<Graphics> graphics;
    const std::unique_ptr<Input> input;
    const std::unique_ptr<Resources> resources;
    const std::unique_ptr<Archives> archives;

    std::function<void()> updateCanvases;  // after LateUpdate

    // Tells the components of the tree that woke, inactive ones included, of one of the UI's notices.
    void Tell(SceneObject& tree, Callback notice);
    // Tells the enabled ones whose rectangle has another size than they know.
    void TellRects();
    uint32_t rectOrder =
        0;  // another number whenever rectangles stand in another order or under another parent

    Ref<Asset> FindAsset(const base::TypeInfo& type, std::string_view name) const;  // a loaded one
    const std::vector<Asset*>& Assets() const { return assets; }                    // all loaded ones

    std::vector<Component*> WillRender() const;  // enabled ones that want to know

private:
    friend class Component;
    friend class SceneObject;
    friend class RectTransform;
    friend class TreeBuilder;
    friend void Destroy(const Ref<Object>&);
    friend void DestroyImmediate(const Ref<Object>&);
    friend void Adopt(Asset*);

    struct Entry {
        Component* component;
        uint32_t serial;
    };
    using Ranks = std::map<int, std::vector<Entry>>;  // by update order, then in the order of enabling

    template <Callback what>
    void Walk();
    void StartNew();
    void Wake(const std::vector<Component*>& components);
    void Enable(Component& component);
    void Disable(Component& component);
    static void CollectTold(const SceneObject& tree, Callback notice, std::vector<Ref<Component>>& found);
    static void Tell(Component& component, Callback notice);
    static bool HearsOfRect(const Component& component);
    void RectStale(RectTransform& rect);
    void Admit(const std::vector<SceneObject*>& trees, SceneObject* parent);  // all of them wake together
    void ActivityChanged(SceneObject& object, bool parentActive);
    static void MarkActivity(SceneObject& object, bool parentActive, std::vector<Component*>& changed);
    void KillNow(Object& object);
    static void Condemn(SceneObject& tree, std::vector<Component*>& components);
    void KillTree(SceneObject& tree);
    void KillComponent(Component& component);
    void Farewell(Component& component);
    void Bury(Object& object);
    void KillAll();
    void EndFrame();
    void FreeGarbage();
    void SweepAssets();
    void PurgeLists();
    void ActivateScene();
    template <class F>
    void TellAll(F callback);

    std::vector<SceneObject*> roots;
    std::vector<SceneObject*> templates;
    std::vector<Asset*> assets;
    std::vector<Object*> garbage;  // dead, freed at the frame's end
    std::vector<Handle> condemned;
    Ranks lists[int(Callback::Count)];
    std::vector<Entry> starting;
    std::vector<Ref<RectTransform>> staleRects;
    uint32_t lastSerial = 0;
    int pendingScene = -1;
    bool firstSceneLoaded = false;
    bool listsStale = false;
    bool sweepAsked = false;
    bool shuttingDown = false;
};

Engine& Current();

}  // namespace engine
