// The walks of the verification: through all actors and effects, or through all maps. Each lasts as long as
// its object.
#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <string>

#include "engine/SceneObject.h"

namespace QelEngine::WebGL {

class VerifyRun : public std::enable_shared_from_this<VerifyRun> {
public:
    virtual ~VerifyRun() = default;

    virtual bool Update() = 0;  // at most one step of each kind; false once all has been seen
    // To where the player was. What it answers expires on arrival.
    virtual std::weak_ptr<void> GoBack() { return {}; }

    int32_t Count() const { return verifyMaxCount; }

    std::function<void(const std::string&)> console;
    engine::Ref<engine::Transform> focus;  // of the scene; may be none

protected:
    void Queue(std::deque<std::string> names);
    std::string TakeName();  // the next one
    void Report(std::string_view what, std::string_view name) const;

    std::deque<std::string> waiting;

private:
    int32_t verifyMaxCount = 0, verifyCount = 0;
};

// Makes and destroys one template after the other, as near to the player as it can. Each archive gives the
// turn to one template; the others wait for the turns of the following archives.
class WebGLVerifyTemplateProfile final : public VerifyRun {
public:
    WebGLVerifyTemplateProfile();
    ~WebGLVerifyTemplateProfile() override;
    bool Update() override;

private:
    enum class State { WaitDownload, ABDownloading, ABDownloaded, TemplateLoaded, GoCreated };
    // A reference to a loaded archive. What comes out of it needs it.
    struct Hold;
    struct Item {
        engine::Ref<engine::SceneObject> object;
        std::shared_ptr<Hold> archive;
    };

    void DownloadTemplateAb();
    void LoadTemplates();
    void CreateGo();
    void DestoryGo();
    void Place(const engine::Ref<engine::SceneObject>& go) const;

    State state = State::WaitDownload;
    std::shared_ptr<Hold> downloaded;
    std::deque<Item> templates;
    Item created;
    float nextDestoryGoTime = 0;
    engine::Ref<engine::SceneObject> sceneObjectLayer, effectLayer, uiLayer;
};

class WebGLVerifySceneProfile final : public VerifyRun {
public:
    // Null where the player couldn't be brought back: without a scene of this kind that came from an archive,
    // or a focus in it.
    static std::shared_ptr<VerifyRun> Begin(const engine::Ref<engine::Transform>& focus);
    bool Update() override;
    std::weak_ptr<void> GoBack() override;

private:
    enum class State { WaitLoadScene, SceneLoading, SceneLoadComplete, SceneEnvLoading, SceneEnvLoaded };

    void LoadScene();
    void LoadEnv();

    State state = State::WaitLoadScene;
    std::string sceneAbName;
    float nextCloseSceneTime = 0;
    std::string orignalSceneAbName;
    engine::Vector3 orignalScenePos;
};

}  // namespace QelEngine::WebGL
