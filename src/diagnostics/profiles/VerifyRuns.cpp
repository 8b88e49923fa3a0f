/*
 * Tries out archives one by one: one run makes objects from templates, the other loads scenes.
 * Each queues the names it wants, and its Update moves a state on, as do the callbacks of
 * downloads and scene loads. Update answers false when it is due to take another name and none is
 * left. The callbacks hold a run weakly, so a late answer doesn't touch one that is gone. An
 * archive stays as long as a template or object from it is kept.
 */
#include "diagnostics/profiles/VerifyRuns.h"

#include "actors/IActorRender.h"
#include "assets/SceneObjects.h"
#include "base/Format.h"
#include "core/QELTime.h"
#include "delivery/WebGLAssetBundleManifest.h"
#include "delivery/WebGLBundleCache.h"
#include "delivery/WebGLLoadUtility.h"
#include "engine/AuthoredData.h"
#include "engine/Engine.h"
#include "engine/Rotations.h"
#include "render/QELEffect.h"
#include "scene/SceneLoads.h"
#include "scene/SceneOptimize.h"

namespace QelEngine::WebGL {

template <class F>
static std::deque<std::string> ArchivesThat(F fit) {
    std::deque<std::string> found;
    // Names are moved out of the list, so it has to be one that nobody else reads afterwards.
    for (std::string& name : WebGLAssetBundleManifest::GetABNames())
        if (fit(std::string_view(name))) found.push_back(std::move(name));
    return found;
}

void VerifyRun::Queue(std::deque<std::string> names) {
    waiting = std::move(names);
    verifyMaxCount = int32_t(waiting.size());
}

std::string VerifyRun::TakeName() {
    // Needs a queue that isn't empty, which both Updates check first. Counting here makes the
    // first name show as 1 of the total in Report.
    std::string name = std::move(waiting.front());
    waiting.pop_front();
    ++verifyCount;
    return name;
}

void VerifyRun::Report(std::string_view what, std::string_view name) const {
    console(base::Format("[{0}/{1}] {2}: {3}", verifyCount, verifyMaxCount, what, name));
}

// ---- templates
// ----------------------------------------------------------------------------------

struct WebGLVerifyTemplateProfile::Hold {
    Hold(std::string name, engine::Ref<engine::Archive> a)
        : bundleName(std::move(name)), archive(std::move(a)) {}
    // Gives back one download. Templates and the object made from them share one Hold, and it
    // can't be copied, as a second destructor would release the archive twice.
    ~Hold() { WebGLBundleCache::ReleaseAssetBundle(bundleName); }
    Hold(const Hold&) = delete;

    const std::string bundleName;
    const engine::Ref<engine::Archive> archive;
};

WebGLVerifyTemplateProfile::WebGLVerifyTemplateProfile() {
    Queue(ArchivesThat([](std::string_view name) {
        return name.ends_with("_prefab") && (name.starts_with("actors") || name.starts_with("effects2"));
    }));
    const engine::Engine& engine = engine::Current();
    // Place tests each layer before using it, so one that is null leaves the object where it was
    // made.
    sceneObjectLayer = engine.Find("GameRoot/SceneObjLayer");
    effectLayer = engine.Find("GameRoot/EffectLayer");
    uiLayer = engine.Find("GameRoot/UILayer");
}

WebGLVerifyTemplateProfile::~WebGLVerifyTemplateProfile() {
    if (created.object) engine::DestroyImmediate(created.object);  // before its archive goes
}

bool WebGLVerifyTemplateProfile::Update() {
    // The checks follow the order of the states, so one call can take several steps, for example
    // when a download answers at once.
    if (state == State::WaitDownload) {
        if (waiting.empty()) return false;
        DownloadTemplateAb();
    }
    if (state == State::ABDownloaded) LoadTemplates();
    if (state == State::TemplateLoaded) CreateGo();
    if (state == State::GoCreated) DestoryGo();
    return true;
}

void WebGLVerifyTemplateProfile::DownloadTemplateAb() {
    const std::string name = TakeName();
    Report("正在下载", name);
    // Set before the request: if the callback came at once, setting it afterwards would overwrite
    // the callback's state and the run would wait forever.
    state = State::ABDownloading;
    WebGLLoadUtility::DownloadAssetBundle(
        name,
        [this, name, weak = weak_from_this()](const engine::Ref<engine::Archive>& archive,
                                              LoadResult result) {
            // Given back at once when the run has ended meanwhile.
            auto hold = archive ? std::make_shared<Hold>(name, archive) : nullptr;
            const auto alive = weak.lock();
            if (!alive) return;
            // An archive that comes with another result isn't kept: `hold` releases it at the end
            // of the callback, and the run goes on to the next name.
            const bool isHere = hold && result == LoadResult::Succ;
            if (isHere) downloaded = std::move(hold);
            state = isHere ? State::ABDownloaded : State::WaitDownload;
        },
        LoadPriority::Sync, LoadRequester::AssetCheckProfile);
}

void WebGLVerifyTemplateProfile::LoadTemplates() {
    state = State::TemplateLoaded;
    // Taken out of the member so that only the templates hold the archive from here on; if it has
    // none, it is released when this method returns.
    const auto from = std::exchange(downloaded, nullptr);
    Report("正在加载Template", from->bundleName);
    if (!from->archive) return;
    for (const std::string& name : from->archive->AssetNames())
        if (name.ends_with(SceneObjects::templateExtension))
            if (const auto loaded = from->archive->Load<engine::SceneObject>(name))
                templates.push_back({loaded, from});
}

void WebGLVerifyTemplateProfile::CreateGo() {
    state = State::WaitDownload;  // unless there is something to make
    if (templates.empty()) return;
    const Item next = std::move(templates.front());
    templates.pop_front();
    if (!next.object) return;
    Report("正在创建Go", next.object->Name());
    engine::Guarded([&] {
        // If Instantiate throws, the state stays WaitDownload. Once it has succeeded, `created`
        // and GoCreated are set before naming and placing, so a throw there still leaves the
        // object for DestoryGo to remove.
        created = {engine::Instantiate(next.object), next.archive};
        state = State::GoCreated;
        created.object->SetName(base::Format("{0}(ProfileVerify)", created.object->Name()));
        Place(created.object);
    });
}

void WebGLVerifyTemplateProfile::Place(const engine::Ref<engine::SceneObject>& go) const {
    const auto hangInto = [&](const engine::Ref<engine::SceneObject>& layer) {
        if (layer) go->SetParent(layer);
    };
    // Asked first, so an object with both components is placed as an actor; one with neither stays
    // where it was made.
    if (const auto actor = go->Get<IActorRender>()) {
        hangInto(sceneObjectLayer);
        if (focus) go->Transform().SetPosition(focus->Position());
        actor->SetUseMeshLODLevel(0);
        actor->SetUseMaterialLODLevel(0);
    } else if (const auto effect = go->Get<QELEffect>()) {
        // The mask can hold several flags at once, so UI is tested as a bit and not compared.
        const bool isOfUI = int32_t(effect->GetAssetMask()) & int32_t(AssetMaskFlag::UI);
        hangInto(isOfUI ? uiLayer : effectLayer);
    }
}

void WebGLVerifyTemplateProfile::DestoryGo() {
    const float now = QELTime::GetFrameTime();
    // Spaces the removals, not the life of each object: after one at 10.0 the next comes at 10.25
    // or later. Until then the state stays GoCreated and no new archive is taken.
    if (now < nextDestoryGoTime) return;
    nextDestoryGoTime = now + 0.25f;
    state = State::WaitDownload;
    // Leaves `created` empty, so the destructor won't destroy the same object again; `old` keeps
    // the archive until this method ends.
    const Item old = std::exchange(created, {});
    if (!old.object) return;  // it ended by itself
    Report("正在释放Go", old.object->Name());
    engine::DestroyImmediate(old.object);  // before its archive goes
}

// ---- scenes -------------------------------------------------------------------------------------

static engine::Ref<ISceneOptimize> SceneOptimizer() {
    // Looked up anew for each use instead of being kept, since loading a scene may replace it;
    // callers must expect null.
    const auto models = engine::Current().Find("Main/Models");
    return models ? models->GetInParents<ISceneOptimize>() : nullptr;
}

static void LoadEngineScene(const std::string& bundleName, const Callback_bool& done) {
    // The scene is called by what follows the last slash: "scenes/map1_main" gives "map1_main".
    // Without a slash, npos + 1 wraps to 0 and the whole name is taken.
    SceneLoads::LoadScene(bundleName, bundleName.substr(bundleName.rfind('/') + 1), engine::SceneMode::Single,
                          done);
}

std::shared_ptr<VerifyRun> WebGLVerifySceneProfile::Begin(const engine::Ref<engine::Transform>& focus) {
    const auto scene = SceneOptimizer();
    // GoBack needs a scene and a position to return to, so without them there is no run.
    if (!scene || !focus || scene->GetEngineSceneBundleName().empty()) return nullptr;
    auto run = std::make_shared<WebGLVerifySceneProfile>();
    run->Queue(ArchivesThat([](std::string_view name) {
        return name.starts_with("scenes/map") && name.ends_with("_main") &&
               name.find("r31_yw_guizhen_main") == name.npos;
    }));
    // Has to be noted before the first Update, which replaces the current scene.
    run->orignalSceneAbName = scene->GetEngineSceneBundleName();
    run->orignalScenePos = focus->Position();
    return run;
}

bool WebGLVerifySceneProfile::Update() {
    if (state == State::WaitLoadScene) {
        if (waiting.empty()) return false;
        LoadScene();
    }
    if (state == State::SceneLoadComplete) LoadEnv();
    const float now = QELTime::GetFrameTime();
    // Scenes are left at least a second apart: after one at 20.0, a scene ready at 20.4 stays
    // until 21.0, while one ready at 23.0 may be left at once.
    if (state == State::SceneEnvLoaded && now >= nextCloseSceneTime) {
        nextCloseSceneTime = now + 1;
        state = State::WaitLoadScene;
    }
    return true;
}

void WebGLVerifySceneProfile::LoadScene() {
    sceneAbName = TakeName();
    Report("正在加载Scene", sceneAbName);
    // Before the load for the same reason as with downloads: the callback must have the last word.
    state = State::SceneLoading;
    LoadEngineScene(sceneAbName, [this, weak = weak_from_this()](bool isSucc) {
        // A scene that fails to load is skipped, and the next Update takes another name.
        if (const auto alive = weak.lock()) state = isSucc ? State::SceneLoadComplete : State::WaitLoadScene;
    });
}

void WebGLVerifySceneProfile::LoadEnv() {
    const auto scene = SceneOptimizer();
    // Without an optimizer there is nothing to load the scene's assets with, so the run moves on
    // to the next scene.
    state = scene ? State::SceneEnvLoading : State::WaitLoadScene;
    if (!scene) return;
    scene->StartLoadEngineAssets(sceneAbName, [this, scene, weak = weak_from_this()](bool) {
        const auto alive = weak.lock();
        if (!alive) return;
        // Set whatever the result was, and before the return below, so that neither a failure nor
        // a missing focus stops the run.
        state = State::SceneEnvLoaded;
        // Tested again because either may have gone while the assets were loading.
        if (!scene || !focus) return;
        const engine::Vector3 place = scene->GetSceneDriverPos();
        // A place at about the origin counts as none given, and the focus stays where it is.
        if (!engine::AreNear(place, {})) focus->SetPosition(place);
        scene->SetCenterPoint(focus);
    });
}

// The result expires once the way back is over: after the return only the load's callback owns
// `way`, whose lifetime is all that matters. The callback takes copies and not the run, which may
// therefore be destroyed in the meantime.
std::weak_ptr<void> WebGLVerifySceneProfile::GoBack() {
    const auto way = std::make_shared<char>();
    LoadEngineScene(orignalSceneAbName,
                    [way, name = orignalSceneAbName, at = orignalScenePos, focus = focus](bool) {
                        // Put back even when no optimizer is found, and before SetCenterPoint,
                        // which then gets the focus at its old place.
                        if (focus) focus->SetPosition(at);
                        const auto scene = SceneOptimizer();
                        if (!scene) return;
                        if (focus) scene->SetCenterPoint(focus);
                        scene->StartLoadEngineAssets(name, [](bool) {});  // nobody else knows that it is new
                    });
    return way;
}

}  // namespace QelEngine::WebGL
