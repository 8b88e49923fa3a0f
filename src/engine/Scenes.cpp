/*
 * Takes requests for scenes and carries them out later. Additive scenes and those from archives
 * are queued in waiting, while a single packaged one goes to the engine by its index. Open then
 * empties the queue in order, and the roots of additive scenes are kept by name so that Unload and
 * IsOpen can find them.
 */
#include "engine/Scenes.h"

#include <algorithm>
#include <nlohmann/json.hpp>
#include <stdexcept>
#include <utility>

#include "engine/Archive.h"
#include "engine/AuthoredData.h"
#include "engine/Engine.h"
#include "engine/Resources.h"

namespace engine {

bool Scenes::Load(const std::string& name, SceneMode mode) {
    const auto& known = Current().scenes;
    const auto found = std::find(known.begin(), known.end(), name);
    if (found == known.end()) {
        LogError("no packaged scene " + name);
        return false;
    }
    if (mode == SceneMode::Additive)
        waiting.push_back({name, mode, nullptr});
    else
        Current().LoadScene(int(found - known.begin()));
    return true;
}

// The queue is copied before the load and put back after it, whatever the load did to it. With
// additive A, single B and additive C waiting, A and C remain. A failed load leaves the queue as
// it was.
bool Scenes::LoadBeneath(const std::string& name) {
    std::vector<Waiting> beside = waiting;
    std::erase_if(beside, [](const Waiting& scene) { return scene.mode == SceneMode::Single; });
    if (!Load(name, SceneMode::Single)) return false;
    waiting = std::move(beside);
    return true;
}

// Read at once, so that a broken one leaves the open scenes alone.
bool Scenes::Load(const Ref<Archive>& archive, const std::string& name, SceneMode mode) {
    const auto tree = archive ? archive->Load<SceneObject>(name + ".scene") : nullptr;
    if (!tree) {
        LogError("no scene " + name + " in its archive");
        return false;
    }
    waiting.push_back({name, mode, tree});
    return true;
}

void Scenes::Unload(const std::string& name) {
    std::erase_if(waiting, [&](const Waiting& scene) {
        return scene.mode == SceneMode::Additive && scene.name == name;
    });
    const auto [first, last] = additive.equal_range(name);
    // A root that was moved beneath another object since is left alone, but its entry goes, too.
    for (auto at = first; at != last; ++at)
        if (const auto& root = at->second; root && !root->Parent()) Destroy(root);
    additive.erase(first, last);
}

// Open means that at least one recorded root still exists; entries of destroyed roots don't count.
bool Scenes::IsOpen(const std::string& name) const {
    const auto [first, last] = additive.equal_range(name);
    return std::any_of(first, last, [](const auto& scene) { return bool(scene.second); });
}

bool Scenes::IsSingleWaiting() const {
    return std::ranges::any_of(waiting, [](const auto& scene) { return scene.mode == SceneMode::Single; });
}

std::vector<Ref<SceneObject>> Scenes::OpenPackaged(const std::string& name) {
    const std::string file = "scenes/" + name + ".json";
    const auto text = Resources::ReadPackaged(file);
    if (!text) throw std::runtime_error("no scene " + file);
    return ReadScene(nlohmann::json::parse(*text), ResolvePackaged);
}

void Scenes::OpenSingle(const std::string& name) {
    // The name is set before the roots are made, so it stays, without roots, if reading throws.
    base = {name, {}};
    base.roots = OpenPackaged(name);
}

void Scenes::Open(const std::function<void()>& closeOthers) {
    // Taken out first, so that what is requested while scenes open waits for the next call.
    const auto opening = std::exchange(waiting, {});
    for (const Waiting& scene : opening) {
        if (!scene.tree && scene.tree.InstanceId()) continue;  // it went with its archive
        if (scene.mode == SceneMode::Single) {
            // This also closes additive scenes opened earlier in the same loop; those further back
            // in the queue open beside the single one.
            additive.clear();
            base = {};
            closeOthers();
        }
        Guarded([&] {
            const auto roots =
                scene.tree ? std::vector{InstantiateScene(scene.tree)} : OpenPackaged(scene.name);
            if (scene.mode == SceneMode::Additive)
                for (const auto& root : roots) additive.emplace(scene.name, root);
        });
    }
    for (const Waiting& scene : opening) DestroyImmediate(scene.tree);  // templates would stay for ever
}

}  // namespace engine
