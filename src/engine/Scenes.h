// Scenes by name: those of the app package and those in archives, in place of the open ones or beside them.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "engine/SceneObject.h"

namespace engine {

class Archive;

enum class SceneMode : int32_t { Single, Additive };

class Scenes {
public:
    // Takes effect like Engine::LoadScene. False, with an error in the log, when there is no such scene. One
    // in an archive is its object tree "<name>.scene".
    bool Load(const std::string& name, SceneMode mode);
    bool Load(const Ref<Archive>& archive, const std::string& name, SceneMode mode);
    // A packaged one in place of those that are open or wait to, but for the additive ones that wait: these
    // open beside it.
    bool LoadBeneath(const std::string& name);
    // Additive ones only. They go at the frame's end, or when a single scene opens.
    void Unload(const std::string& name);
    bool IsOpen(const std::string& name) const;

    struct Base {
        std::string name;
        std::vector<Ref<SceneObject>> roots;
    };
    const Base& OpenBase() const { return base; }  // the open single scene; nameless unless it is packaged
    bool IsSingleWaiting() const;                  // to close what is open

    // For the engine's frame.
    bool AreWaiting() const { return !waiting.empty(); }
    void ForgetWaiting() { waiting.clear(); }
    void Open(const std::function<void()>& closeOthers);
    void OpenSingle(const std::string& name);

private:
    static std::vector<Ref<SceneObject>> OpenPackaged(const std::string& name);

    struct Waiting {
        std::string name;
        SceneMode mode = SceneMode::Single;
        Ref<SceneObject> tree;  // none for a packaged scene
    };
    std::vector<Waiting> waiting;
    std::multimap<std::string, Ref<SceneObject>> additive;  // their roots
    Base base;
};

}  // namespace engine
