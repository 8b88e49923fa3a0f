/*
 * Runs the frame and the life of objects in it, from waking to freeing. Enabling gives a component
 * a fresh serial and enters it with that number in the call lists; disabling only sets the serial
 * to 0, so stale entries are known by comparison and purged later. Destruction goes in stages:
 * mark as dying, run the last callbacks, empty the references, and free the memory at the frame's
 * end. Callbacks may create, switch or destroy objects, so the loops around them work on copies,
 * swapped-out lists or indices and ask again before they call.
 */
#include "engine/Engine.h"

#include <algorithm>
#include <cstring>
#include <stdexcept>

#include "engine/Archive.h"
#include "engine/Graphics.h"
#include "engine/Http.h"
#include "engine/Input.h"
#include "engine/JavaBridge.h"
#include "engine/Preferences.h"
#include "engine/RegisterTypes.h"
#include "engine/Resources.h"
#include "engine/SceneEnvironment.h"
#include "engine/Visuals.h"

namespace engine {

static Engine* current = nullptr;

Engine& Current() {
    if (!current) throw std::logic_error("no engine runs");
    return *current;
}

Engine::Engine(Folders f)
    : folders{std::filesystem::absolute(f.packaged), std::filesystem::absolute(f.persistent)},
      http(std::make_unique<Http>()),
      preferences(std::make_unique<Preferences>(folders.persistent / "preferences.json")),
      java(std::make_unique<JavaBridge>()),
      visualsOwner(std::make_unique<Visuals>()),
      visuals(*visualsOwner),
      graphics(std::make_unique<Graphics>()),
      input(std::make_unique<Input>()),
      resources(std::make_unique<Resources>()),
      archives(std::make_unique<Archives>()) {
    if (current) throw std::logic_error("an engine runs already");
    // Set once the members are built; a member's constructor that asked for Current() would get
    // the exception.
    current = this;
    preferences->Load();
    RegisterTypes(types);
}

Engine::~Engine() {
    TellAll([](Component& component) { component.OnApplicationQuit(); });
    // From here on Wake and Enable return at once, so what the last callbacks create gets neither
    // Awake nor OnEnable.
    shuttingDown = true;
    preferences->Save();
    KillAll();
    // Runs when the objects are gone; whatever these functions create goes with the second
    // KillAll, and EndFrame then frees the garbage of both rounds.
    RunAll(std::exchange(onQuit, {}));
    KillAll();
    EndFrame();
    graphics->SetPipelineAsset(nullptr);
    // Cleared late, because the callbacks above may use Component methods that go through
    // Current(). The members are destroyed after this, when Current() throws.
    current = nullptr;
}

// ---- the frame ----------------------------------------------------------------------------------

void Engine::Frame() {
    time.BeginFrame();
    graphics->BeginFrame();
    http->Deliver();
    archives->Deliver();
    // Comes before StartNew, so that components of a new scene get their Start and first Update in
    // this same frame.
    if (pendingScene >= 0 || resources->scenes.AreWaiting()) ActivateScene();
    physics.SyncTransforms();
    StartNew();
    // With a debt of 0.05 and a step of 0.02 this runs twice and leaves 0.01; with a debt below
    // one step it doesn't run.
    for (; time.fixedDebt >= time.fixedDelta; time.fixedDebt -= time.fixedDelta) {
        Walk<Callback::FixedUpdate>();
        triggers.Step();
    }
    Walk<Callback::Update>();
    routines.Step(false);
    tweens.Step(time.delta, time.unscaledDelta);
    Walk<Callback::Animate>();
    Walk<Callback::LateUpdate>();
    if (updateCanvases) Guarded(updateCanvases);
    graphics->RenderFrame();
    graphics->gui.Draw();
    routines.Step(true);
    EndFrame();
}

template <Callback what>
void Engine::Walk() {
    const uint32_t newest = lastSerial;  // what is enabled meanwhile joins the next walk
    for (auto& [order, entries] : lists[int(what)])
        for (size_t i = 0; i < entries.size(); ++i) {  // nothing is erased before the frame's end
            // A copy, not a reference: a callback that enables something may push into this vector
            // and move its entries. That is also why the loop counts and reads the size anew.
            auto [component, serial] = entries[i];
            // Say newest is 7 and a callback disables and enables the component with serial 5,
            // which becomes 8. Its old entry fails the first test and its new one the second, so
            // it isn't called twice. What was enabled after StartNew has not started and waits for
            // the next frame.
            if (component->serial != serial || serial > newest || !component->started) continue;
            Guarded([c = component] {
                if constexpr (what == Callback::FixedUpdate) c->FixedUpdate();
                if constexpr (what == Callback::Update) c->Update();
                if constexpr (what == Callback::Animate) c->Animate();
                if constexpr (what == Callback::LateUpdate) c->LateUpdate();
            });
        }
}

// Doesn't ask for started, unlike Walk, so a component may be listed before its Start. The bare
// pointers hold only until the next FreeGarbage.
std::vector<Component*> Engine::WillRender() const {
    std::vector<Component*> found;
    for (const auto& [order, entries] : lists[int(Callback::WillRender)])
        for (auto [component, serial] : entries)
            if (component->serial == serial) found.push_back(component);
    return found;
}

void Engine::StartNew() {
    // Swapped out first: what a Start enables goes into the new list and gets its own Start in the
    // next frame.
    for (auto [component, serial] : std::exchange(starting, {})) {
        if (component->serial != serial || component->started) continue;
        // Set before the call, so that a Start which disables and enables its own component
        // doesn't queue it again.
        component->started = true;
        if (component->info->Has(Callback::Start)) Guarded([&, c = component] { c->Start(); });
    }
}

void Engine::EndFrame() {
    // KillNow runs callbacks that may condemn more, so this goes round until nothing is left.
    while (!condemned.empty())
        for (const Handle& handle : std::exchange(condemned, {}))
            if (Object* object = handle.Get()) KillNow(*object);
    FreeGarbage();
    // After the freeing, since destructors let go of references that would still keep assets in
    // use.
    if (std::exchange(sweepAsked, false)) SweepAssets();
}

void Engine::FreeGarbage() {
    // Goes round again when a destructor has added to the garbage.
    do {
        if (listsStale) PurgeLists();  // while what they name is still there
        for (Object* object : std::exchange(garbage, {})) delete object;
    } while (!garbage.empty());
}

void Engine::SweepAssets() {
    // If only asset A refers to B, the first pass kills A, its destructor brings B's uses to 0,
    // the second pass takes B and the third finds nothing.
    for (bool found = true; found;) {
        found = false;
        // A copy, because KillNow erases from assets. Its pointers hold through the pass, as
        // freeing comes after it.
        for (Asset* asset : std::vector(assets))
            if (!asset->keep && asset->self.Uses() == 0) {
                KillNow(*asset);
                found = true;
            }
        FreeGarbage();  // what an asset refers to is let go only by its destructor
    }
}

void Engine::PurgeLists() {
    listsStale = false;
    auto stale = [](const Entry& entry) { return entry.component->serial != entry.serial; };
    for (auto& ranks : lists)
        for (auto& [order, entries] : ranks) std::erase_if(entries, stale);
    std::erase_if(starting, stale);
}

template <class F>
void Engine::TellAll(F callback) {
    // Collected before the first call, since a callback may change the trees. Whether a component
    // still exists and is enabled is asked just before its turn.
    std::vector<Ref<Component>> all;
    for (SceneObject* root : roots)
        for (auto& component : root->GetInChildren<Component>()) all.push_back(component);
    for (auto& component : all)
        if (component && component->IsActiveAndEnabled()) Guarded([&] { callback(*component); });
}
void Engine::SetFocus(bool focused) {
    TellAll([=](Component& component) { component.OnApplicationFocus(focused); });
}
void Engine::SetPause(bool paused) {
    TellAll([=](Component& component) { component.OnApplicationPause(paused); });
    // Android may end a paused app without the destructor running, so this can be the last chance
    // to save.
    if (paused) preferences->Save();
}

// ---- waking, enabling, disabling ----------------------------------------------------------------

void Engine::Wake(const std::vector<Component*>& components) {
    if (shuttingDown) return;
    // Two passes: for A and B on active objects the order is A.Awake, B.Awake, A.OnEnable,
    // B.OnEnable, so an OnEnable called here finds its active neighbours awake.
    for (Component* component : components) {
        // Asked for each in turn, because an earlier Awake may have destroyed the component or
        // switched its object off. In the second case it wakes when the object is activated again.
        if (component->awake || component->life != Life::Alive || !component->owner->active) continue;
        // Set before the call, so that a nested Wake passes over it. An Awake that calls
        // SetEnabled(false) on itself gets no OnEnable, as Enable reads the flag afterwards.
        component->awake = true;
        if (component->info->Has(Callback::Awake)) Guarded([&] { component->Awake(); });
    }
    for (Component* component : components)
        if (component->life == Life::Alive) Enable(*component);
}

bool Engine::HearsOfRect(const Component& component) {
    return component.serial && component.info->Has(Callback::RectChanged);
}

void Engine::Enable(Component& component) {
    // Does nothing unless the component is off and its own flag, its Awake and its object's
    // activity all allow it, so callers needn't check first.
    if (component.serial || !component.enabled || !component.awake || !component.owner->active ||
        shuttingDown)
        return;
    component.serial = ++lastSerial;
    Entry entry{&component, component.serial};
    if (!component.started) starting.push_back(entry);
    for (Callback what : {Callback::FixedUpdate, Callback::Update, Callback::Animate, Callback::LateUpdate,
                          Callback::WillRender})
        if (component.info->Has(what)) lists[int(what)][component.info->updateOrder].push_back(entry);
    // While nobody listened, toldRect may have grown old: told at width 100, now 120. Without
    // another listener it is set to the present rectangle, so the newcomer isn't told of a change
    // from before its time.
    if (component.info->Has(Callback::RectChanged))
        if (RectTransform* rect = component.owner->transform->AsRect()) {
            const Rect now = rect->Rect();  // asked for in any case: from now on each change is noticed
            const auto& all = component.owner->components;
            if (std::ranges::none_of(
                    all, [&](const Component* other) { return other != &component && HearsOfRect(*other); }))
                rect->toldRect = now;  // else the others may not know it yet
        }
    if (component.info->Has(Callback::OnEnable)) Guarded([&] { component.OnEnable(); });
}

void Engine::Disable(Component& component) {
    if (!component.serial) return;
    // Enable counts from 1, so 0 matches no entry. Cleared before OnDisable, so that a nested
    // Disable returns at once and the callback sees the component as disabled.
    component.serial = 0;
    listsStale = true;
    if (component.info->Has(Callback::OnDisable)) Guarded([&] { component.OnDisable(); });
}

void Engine::MarkActivity(SceneObject& object, bool parentActive, std::vector<Component*>& changed) {
    bool nowActive = object.activeSelf && parentActive;
    // Children's activity follows from this one, so an unchanged object ends the descent. When a
    // parent is switched off, a child with activeSelf false was inactive already, and its
    // components aren't collected.
    if (object.active == nowActive) return;
    object.active = nowActive;
    changed.insert(changed.end(), object.components.begin(), object.components.end());
    for (SceneObject* child : object.children) MarkActivity(*child, nowActive, changed);
}

void Engine::ActivityChanged(SceneObject& object, bool parentActive) {
    std::vector<Component*> changed;
    // Flags of the whole tree are set before the first callback, so callbacks see the finished
    // state.
    MarkActivity(object, parentActive, changed);
    if (object.isTemplate) return;
    if (object.active) return Wake(changed);
    for (Component* component : changed) {
        if (component->owner->active) continue;  // one of the callbacks activated it again
        // Stopped here because Disable leaves routines alone: they outlast a disabled component
        // but not an inactive object. OnDisable can't start new ones, as StartRoutine refuses on
        // an inactive object.
        routines.StopAll(*component);
        Disable(*component);
    }
}

void Engine::Admit(const std::vector<SceneObject*>& trees, SceneObject* parent) {
    std::vector<Component*> changed;
    for (SceneObject* tree : trees) {
        tree->parent = parent;
        tree->Siblings().push_back(tree);
        tree->transform->Moved();
        // Wake then passes over its components, which are no longer alive, and the parent's
        // KillTree finds and buries them.
        if (parent && parent->life != Life::Alive) Condemn(*tree, changed);  // it ends with the others
        MarkActivity(*tree, !parent || parent->active, changed);
    }
    // The first tree speaks for the whole list, so templates and ordinary trees mustn't be mixed
    // in one call.
    if (!trees.empty() && !trees.front()->isTemplate) Wake(changed);
}

// ---- notices of the UI --------------------------------------------------------------------------

void Engine::CollectTold(const SceneObject& tree, Callback notice, std::vector<Ref<Component>>& found) {
    for (Component* component : tree.components)
        if (component->awake && component->info->Has(notice)) found.push_back(component);
    for (const SceneObject* child : tree.children) CollectTold(*child, notice, found);
}

void Engine::Tell(Component& component, Callback notice) {
    switch (notice) {
        case Callback::RectChanged:
            return component.OnRectTransformDimensionsChange();
        case Callback::ParentChanged:
            return component.OnTransformParentChanged();
        case Callback::CanvasChanged:
            return component.OnCanvasHierarchyChanged();
        case Callback::CanvasGroupChanged:
            return component.OnCanvasGroupChanged();
        default:
            return;
    }
}

void Engine::Tell(SceneObject& tree, Callback notice) {
    std::vector<Ref<Component>> found;
    // Gathered before the first notice, since a callback may destroy or move parts of the tree.
    CollectTold(tree, notice, found);
    for (const auto& component : found)
        if (component) Guarded([&] { Tell(*component, notice); });
}

void Engine::RectStale(RectTransform& rect) {
    const auto& all = rect.Owner().components;
    // Without an enabled listener nothing is noted; Enable brings toldRect up to date when the
    // first one comes. A rectangle noted twice is told once, unless a callback changes it in
    // between.
    if (std::ranges::any_of(all, [](const Component* component) { return HearsOfRect(*component); }))
        staleRects.push_back(&rect);
}

// To the bit: what is no number differs even from itself, and would be told for ever.
static bool IsSame(const Rect& a, const Rect& b) { return std::memcmp(&a, &b, sizeof a) == 0; }

void Engine::TellRects() {
    // What turns stale during the notices goes into the new list and waits for the next call, so
    // callbacks that keep resizing each other can't hold this loop for ever.
    for (const auto& rect : std::exchange(staleRects, {})) {
        if (!rect || IsSame(rect->toldRect, rect->Rect())) continue;
        rect->toldRect = rect->Rect();
        const auto& components = rect->Owner().components;
        for (const auto& component : std::vector<Ref<Component>>(components.begin(), components.end()))
            if (component && component->serial)
                Guarded([&] { component->OnRectTransformDimensionsChange(); });
    }
}

// ---- destroying ---------------------------------------------------------------------------------

void Engine::Bury(Object& object) {
    if (object.life == Life::Dead) return;  // a last callback destroyed what holds it
    object.life = Life::Dead;
    // References go empty here, but the memory stays until FreeGarbage, so bare pointers in
    // running loops, such as those of Walk and Wake, still hold.
    object.self.Kill();
    garbage.push_back(&object);
}

// OnDestroy comes once, and only to what woke.
void Engine::Farewell(Component& component) {
    if (std::exchange(component.awake, false) && component.info->Has(Callback::OnDestroy))
        Guarded([&] { component.OnDestroy(); });
}

void Engine::KillComponent(Component& component) {
    // Marked first, so that a KillNow from its own callbacks returns at once and StartRoutine
    // refuses.
    component.life = Life::Dying;
    Disable(component);
    Farewell(component);
    routines.StopAll(component);
    std::erase(component.owner->components, &component);
    Bury(component);
}

static void FindLent(const SceneObject& tree, std::vector<Ref<SceneObject>>& lent) {
    // Looks no deeper below a lent object: what hangs there goes home with it.
    for (SceneObject* child : tree.Children())
        if (child->lender)
            lent.emplace_back(child);
        else
            FindLent(*child, lent);
}

void Engine::KillNow(Object& object) {
    if (object.life != Life::Alive) return;
    if (auto* component = dynamic_cast<Component*>(&object)) {
        if (component == component->owner->transform)
            return LogError("a transform goes only with its object");
        return KillComponent(*component);
    }
    auto* tree = dynamic_cast<SceneObject*>(&object);
    if (!tree || tree->IsTemplate()) ++archives->changes;
    if (!tree) {
        // What is neither a component nor a scene object must be an Asset; this cast doesn't check
        // it.
        std::erase(assets, &static_cast<Asset&>(object));
        object.life = Life::Dying;
        if (auto* settings = dynamic_cast<DataAsset*>(&object)) Guarded([&] { settings->OnDisable(); });
        return Bury(object);
    }
    // Lent objects return to their lenders first, or they would die with this tree. References are
    // kept because a callback on the way may destroy one of them.
    std::vector<Ref<SceneObject>> lent;
    FindLent(*tree, lent);
    for (const auto& child : lent)
        if (child) child->SetParent(child->lender, false);
    if (tree->life != Life::Alive) return;  // a callback's doing
    std::vector<Component*> batch;
    // The whole tree is marked as dying before its last callbacks. For A and B these come as
    // A.OnDisable, B.OnDisable, A.OnDestroy, B.OnDestroy, and burying waits until they are over,
    // so they can still reach each other.
    Condemn(*tree, batch);
    for (Component* component : batch) Disable(*component);
    for (Component* component : batch) Farewell(*component);
    for (Component* component : batch) routines.StopAll(*component);
    std::erase(tree->Siblings(), tree);
    KillTree(*tree);
}

void Engine::Condemn(SceneObject& tree, std::vector<Component*>& components) {
    tree.life = Life::Dying;
    for (Component* component : tree.components) component->life = Life::Dying;
    components.insert(components.end(), tree.components.begin(), tree.components.end());
    for (SceneObject* child : tree.children) Condemn(*child, components);
}

// Walked anew: the last callbacks may have added to the tree.
void Engine::KillTree(SceneObject& tree) {
    for (SceneObject* child : tree.children) KillTree(*child);
    for (Component* component : tree.components) Bury(*component);
    Bury(tree);
}

// With what the last callbacks leave behind.
void Engine::KillAll() {
    // Ends because KillNow takes its object out of the list. Assets follow the trees, so that the
    // last callbacks of scene objects still find them.
    for (auto* trees : {&roots, &templates})
        while (!trees->empty()) KillNow(*trees->front());
    while (!assets.empty()) KillNow(*assets.back());
}

Ref<Asset> Engine::FindAsset(const base::TypeInfo& type, std::string_view name) const {
    // When two match, the one adopted first is returned.
    for (Asset* asset : assets)
        if (asset->Type().Is(type) && asset->Name() == name) return asset;
    return nullptr;
}

// Hands ownership over: FreeGarbage ends the asset with delete, so it must come from new.
void Adopt(Asset* asset) { Current().assets.push_back(asset); }

// ---- scenes -------------------------------------------------------------------------------------

void Engine::LoadScene(int index) {
    resources->scenes.ForgetWaiting();  // they would go at once
    // A later call before the next frame replaces this one.
    pendingScene = index;
}

void Engine::KeepOnSceneLoad(const Ref<SceneObject>& root) { root->survivesSceneLoads = true; }

void Engine::ActivateScene() {
    auto closeOpenScenes = [this] {
        // References, since the last callbacks of one root may destroy another.
        std::vector<Ref<SceneObject>> old;
        for (SceneObject* root : roots)
            if (!root->survivesSceneLoads) old.push_back(root);
        for (const auto& root : old) DestroyImmediate(root);
        SceneEnvironment::Main() = {};
        time.sceneStart = time.scaled;
    };
    // Taken out before opening, so that a LoadScene from one of the new Awakes stays pending for
    // the next frame. -1 means no request.
    if (int index = std::exchange(pendingScene, -1); index >= 0) {
        closeOpenScenes();
        Guarded([&] { resources->scenes.OpenSingle(scenes.at(size_t(index))); });
    }
    resources->scenes.Open(closeOpenScenes);
    if (!std::exchange(firstSceneLoaded, true)) RunAll(std::exchange(onFirstSceneLoaded, {}));
}

Ref<SceneObject> Engine::Find(std::string_view path) const {
    size_t slash = path.find('/');
    auto search = [&](auto& self, const std::vector<SceneObject*>& level) -> Ref<SceneObject> {
        for (SceneObject* at : level) {
            // Skips what is below it too, as children of an inactive object are inactive.
            if (!at->active) continue;
            // For "A/B" slash is 1: an object "A" is sought and asked for "B"; if that fails, the
            // search goes on among its children and then its siblings. A plain name has no slash,
            // and substr gives it whole.
            if (at->name == path.substr(0, slash)) {
                if (slash == path.npos) return at;
                Ref<SceneObject> found = at->FindChild(path.substr(slash + 1));
                if (found && found->active) return found;
            }
            if (Ref<SceneObject> found = self(self, at->children)) return found;
        }
        return nullptr;
    };
    return search(search, roots);
}

int32_t Engine::LayerByName(std::string_view name) const {
    // With layers "A" and "B", "B" gives 1; a name listed twice gives the lower number.
    auto found = std::find(layers.begin(), layers.end(), name);
    return found == layers.end() ? -1 : int32_t(found - layers.begin());
}

std::vector<Ref<SceneObject>> Engine::Roots() const { return {roots.begin(), roots.end()}; }

}  // namespace engine
