/*
 * Creates scene objects from loaded templates and takes them back, into a pool or for good. A
 * request is a GoItem that moves from waitLoadLists to wiatCreateQueues, then becomes the record
 * of its object, and after release may wait in goPool for another request. Update drives this
 * frame by frame; urgent requests try the whole way within the call. Callbacks and components can
 * reenter at many points, even end the game, so the code detaches items first and looks again
 * afterwards. An item with a template holds one reference to it, given back by Forget or on reuse.
 */
#include "assets/SceneObjects.h"

#include <algorithm>
#include <array>
#include <deque>
#include <unordered_map>
#include <utility>
#include <vector>

#include "assets/IAnimControllerAttach.h"
#include "assets/MaterialAttach.h"
#include "assets/MeshAttach.h"
#include "assets/PoolBudget.h"
#include "assets/ShapeMeshAttach.h"
#include "assets/TypedPools.h"
#include "assets/WebGLBaseRes.h"
#include "assets/WebGLPreLoad.h"
#include "base/Format.h"
#include "core/LifeLevel.h"
#include "core/PriorityLists.h"
#include "core/ProfileHooks.h"
#include "core/QELTime.h"
#include "core/RunNumber.h"
#include "core/ScanList.h"
#include "core/WebGLGameEngineEvent.h"
#include "core/WebGLLogs.h"
#include "delivery/StringPool.h"
#include "delivery/WebGLAssetBundleManifest.h"
#include "engine/AuthoredData.h"
#include "engine/Engine.h"

namespace QelEngine::WebGL {

using engine::Ref;
using engine::SceneObject;
using engine::Transform;

// Counted over one frame: Update skips the limited priorities once the total has reached 10.
static constexpr int32_t MaxTotalCreateCount = 10;
static constexpr size_t MaxCountInPool = 100;     // of each template
static constexpr float AttachKeepAliveTime = 10;  // seconds
// Of what waits in the pool, by memory capacity.
static constexpr std::array<LifeLevel::LifeTimes, 3> LifeTimes{
    {{240, 360, 600, 1200}, {180, 300, 600, 1200}, {60, 180, 300, 600}}};

namespace {

// The order matters, because states are compared with < and >=. Forget gives a template reference
// back from LoadSuccAndPreLoadingAttachAsset on, and Release simply cancels whatever lies below
// LoadSuccAndCreated.
enum class State {
    None,  // over
    WaitLoad,
    Loading,
    LoadSuccAndPreLoadingAttachAsset,  // from here on it holds a reference of its template
    LoadSuccAndPreLoadedAttachAsset,
    LoadSuccAndCreating,
    LoadSuccAndCreated,
    LoadSuccAndCreatedButInPool
};

// First a request, then the object it got.
struct GoItem {
    // The fields from here to isPreloadAttach are filled by position in the Create functions, so
    // their order must not change.
    std::string bundleName, assetName;
    bool useGoPool = false;
    Callback_int_SceneObject complete;
    LoadPriority loadPriority = LoadPriority::Normal;
    Ref<SceneObject> parent;
    std::shared_ptr<SceneObjects::IRequester> iRequester;
    bool isPreloadAttach = false;

    // Belongs to the current use, not to the object: a pooled object takes over the id of the
    // request it serves.
    int32_t id = 0;
    State state = State::WaitLoad;
    PriorityPlace place;
    Ref<SceneObject> templateObject, go;
    // While this is set on a pooled object, TakeFromPool does not hand it out.
    Callback_SceneObject cleanup;
    float intoPoolTime = 0;
    LifeLevel life;
    GoDestroyPolicy destroyPolicy = GoDestroyPolicy::Normal;
};
using Item = std::shared_ptr<GoItem>;

struct Service {
    bool isInitialized = false;
    LifeLevel::LifeTimes lifeTimes{};
    // Raised before use, so the first id is 1 and 0 is free to mean failure.
    int32_t goItemIncId = 0;
    std::unordered_map<int32_t, Item> goItemIdDic;     // requests, and objects in use
    std::unordered_map<int32_t, Item> usingGoItemDic;  // objects in use, by their instance ids
    PriorityLists<GoItem> waitLoadLists, wiatCreateQueues;
    FrameBudget budget{{1, 1, 2, 4, 10}, PoolGroups};
    std::vector<int32_t> delayDestroyList;
    std::unordered_map<Ref<SceneObject>, std::deque<Item>> goPool;  // by template
    Ref<SceneObject> goPoolRoot;                                    // inactive, and so is what hangs under it
    // An instantiated object stays in waitDestroyList while in use and in the pool, until
    // CheckDestroy finds it over.
    ScanList<Item> waitCleanupList, waitDestroyList;
};
Service service;

}  // namespace

// ---- items --------------------------------------------------------------------------------------

static Item FindItem(int32_t id) {
    auto found = service.goItemIdDic.find(id);
    return found == service.goItemIdDic.end() ? nullptr : found->second;
}

static Item FindUsed(const Ref<SceneObject>& go) {
    // A reference to a destroyed object still has its instance id and could find an entry, so the
    // reference itself is tested as well.
    auto found = service.usingGoItemDic.find(go.InstanceId());
    return go && found != service.usingGoItemDic.end() ? found->second : nullptr;
}

static void LeaveUse(const GoItem& item) {
    service.goItemIdDic.erase(item.id);
    service.usingGoItemDic.erase(item.go.InstanceId());
}

// Ends an item in any state. It leaves the dictionaries and queues before its object is destroyed,
// so code set off by the destruction no longer finds it. The pool is not searched: whoever forgets
// a pooled item takes it out there first.
static void Forget(GoItem& item) {
    LeaveUse(item);
    service.waitLoadLists.Remove(item);
    service.wiatCreateQueues.Remove(item);
    engine::Destroy(item.go);
    // With the state at None, a second Forget gives no second reference back, and the scan lists
    // can tell that the item is over.
    const State last = std::exchange(item.state, State::None);
    if (last >= State::LoadSuccAndPreLoadingAttachAsset)
        TemplatePools::Release(item.bundleName, item.assetName);
    item.complete = {};
    if (auto requester = std::exchange(item.iRequester, nullptr)) requester->Dispose();
}

// ---- templates ----------------------------------------------------------------------------------

static void Fail(GoItem& item, std::vector<std::function<void()>>& toTell) {
    // The callback is copied because Forget empties it, and called only after the walk, when it
    // may safely make new requests. It hears id 0 and no object, unless another run has begun by
    // then.
    toTell.push_back([complete = item.complete, run = RunNumber::Current()] {
        if (run == RunNumber::Current()) complete(0, nullptr);
    });
    Forget(item);
}

static void QueueToCreate(const Item& item) {
    service.waitLoadLists.Remove(*item);
    item->state = State::LoadSuccAndCreating;
    service.wiatCreateQueues.Add(item, item->loadPriority);
}

static void PreloadAttach(const Item& item) {
    // The weak pointer keeps the preload from holding a cancelled request alive. The state is
    // checked too, since the item may have been forgotten while something else still holds it.
    auto done = [waiting = std::weak_ptr(item)] {
        auto loaded = waiting.lock();
        if (loaded && loaded->state == State::LoadSuccAndPreLoadingAttachAsset)
            loaded->state = State::LoadSuccAndPreLoadedAttachAsset;
    };
    WebGLPreLoad::LoadAttachAsset(item->templateObject, done, item->loadPriority, AttachKeepAliveTime);
}

static void UpdateLoad(LoadPriority loadPriority) {
    std::vector<Item> toPreload;
    std::vector<std::function<void()>> toTell;
    service.waitLoadLists.Walk(loadPriority, [&](const Item& item) {
        // A preloaded item moves to the creation queue here, and the next line then skips it,
        // along with those still preloading.
        if (item->state == State::LoadSuccAndPreLoadedAttachAsset) QueueToCreate(item);
        if (item->state > State::Loading) return true;
        // The first visit starts the load; only later visits ask whether it was given up, so a new
        // request gets a try of its own.
        const bool isFirst = std::exchange(item->state, State::Loading) == State::WaitLoad;
        if (!isFirst && TemplatePools::IsLoadGivenUp(item->bundleName, item->assetName)) {
            WebGLLogs::LogError(WebGLLogType::Error_One,
                                base::Format("[SceneObjects]UpdateLoad, 加载失败, {0}, {1}", item->bundleName,
                                             item->assetName));
            Fail(*item, toTell);
            return true;
        }
        item->templateObject =
            TemplatePools::TryGetOrLoad(item->bundleName, item->assetName, loadPriority, isFirst);
        if (!item->templateObject) return true;
        if (!item->isPreloadAttach) {
            QueueToCreate(item);
        } else {
            // Set before PreloadAttach runs, because its callback moves on only items in this
            // state. From here on Forget also gives the template back.
            item->state = State::LoadSuccAndPreLoadingAttachAsset;
            toPreload.push_back(item);
        }
        return true;
    });
    // Done after the walk, as preloading and callbacks can lead back here and change the lists
    // being walked.
    for (const Item& item : toPreload) PreloadAttach(item);
    engine::RunAll(toTell);
}

// ---- creation -----------------------------------------------------------------------------------

// What the object's components load is as urgent as the object.
static void UpdateAttachLoadPriority(const SceneObject& go, const GoItem& request) {
    // Sync becomes RenderSync unless the attached assets were preloaded; other priorities pass
    // unchanged. Animations are raised to at least ActorAnimationClip.
    const LoadPriority loadPriority = request.loadPriority == LoadPriority::Sync && !request.isPreloadAttach
                                          ? LoadPriority::RenderSync
                                          : request.loadPriority;
    if (auto materials = go.Get<MaterialAttach>()) materials->SetLoadPriority(loadPriority);
    if (auto meshes = go.Get<MeshAttach>()) meshes->SetLoadPriority(loadPriority);
    if (auto shapes = go.Get<ShapeMeshAttach>()) shapes->SetLoadPriority(loadPriority);
    if (auto animations = go.Get<IAnimControllerAttach>())
        animations->SetLoadPriority(std::max(loadPriority, LoadPriority::ActorAnimationClip));
}

// A released object of the template that the request may have.
static Item TakeFromPool(const GoItem& request) {
    auto pool = service.goPool.find(request.templateObject);
    if (!request.useGoPool || pool == service.goPool.end()) return nullptr;
    auto& items = pool->second;
    // Picks the first object that has no requester or whose last requester agrees to hand it on.
    auto found = std::find_if(items.begin(), items.end(), [&](const Item& item) {
        return !item->iRequester || item->iRequester->IsCanGetInObjPool(request.iRequester);
    });
    // If the object picked still waits for its cleanup, the others are not tried and the request
    // gets a new object.
    if (found == items.end() || (*found)->cleanup) return nullptr;
    Item item = std::move(*found);
    items.erase(found);
    if (items.empty()) service.goPool.erase(pool);
    if (item->go) return item;
    WebGLLogs::LogError(WebGLLogType::Error_One,
                        base::Format("[SceneObjects] TryGetGoInPool，SceneObject已被业务层非法释放, {0}, {1}",
                                     item->bundleName, item->assetName));
    Forget(*item);
    return nullptr;
}

// The object goes to the request, with all that is known of it.
static Item TryReuse(GoItem& request) {
    // The pooled item lives on under the request's id and takes over its callback and requester.
    // The request is left as a shell that the caller drops.
    const Item item = TakeFromPool(request);
    if (!item) return nullptr;
    item->id = request.id;
    item->complete = std::move(request.complete);
    const auto other = std::exchange(item->iRequester, std::move(request.iRequester));
    item->state = State::LoadSuccAndCreated;
    item->life.CountUse();
    // Replaces the queued request, if there was one, under the same id, so a caller's id stays
    // valid.
    service.goItemIdDic[item->id] = item;
    service.usingGoItemDic[item->go.InstanceId()] = item;
    TemplatePools::Release(item->bundleName, item->assetName);  // both held one

    SceneObject& go = *item->go;
    UpdateAttachLoadPriority(go, request);
    const Transform& place = item->templateObject->Transform();
    // The last user may have moved the object, so place, rotation and scale come from the template
    // again.
    go.Transform().SetPlace(place.Place());
    go.Transform().SetLocalRotation(place.LocalRotation());
    go.Transform().SetLocalScale(place.LocalScale());
    // Wakes nothing yet, since the object still hangs under the inactive pool root. Place and
    // priorities are thus ready when SetParent takes it out.
    go.SetActive(true);
    if (!request.parent) engine::Current().KeepOnSceneLoad(&go);
    go.SetParent(request.parent, false);  // wakes its components
    // The object is tested again because its own components may have destroyed it on waking. The
    // former requester is passed along and disposed only afterwards.
    if (item->iRequester && item->go) item->iRequester->OnGetInPool(other);
    if (other) other->Dispose();
    return item;
}

// False when the object's own components released it at once.
static bool Instantiate(const Item& item) {
    // Must come before the instantiation: an item from TryGetOrCreate arrives as WaitLoad though
    // it holds a template. If its components released it in that state, Forget would not give the
    // reference back.
    item->state = State::LoadSuccAndCreated;
    const auto go = engine::Instantiate(item->templateObject, item->parent);
    // The id is gone or belongs to another item if the components released it or ended the game.
    // Forget could not destroy the object then, as item->go was still empty, so that happens here.
    if (FindItem(item->id) != item) {
        engine::Destroy(go);
        return false;
    }
    // True all the same, so that CallBack gets the item, forgets it and reports id 0.
    if (!go) return true;  // they destroyed it
    if (!item->parent) engine::Current().KeepOnSceneLoad(go);
    item->go = go;
    item->destroyPolicy = WebGLBaseRes::GetGoDestroyPolicy(item->bundleName, item->assetName);
    // Entered before OnCreate and the hook, so that both can already look the object up.
    service.usingGoItemDic[go.InstanceId()] = item;
    service.waitDestroyList.Add(item);
    if (item->iRequester) item->iRequester->OnCreate(go);
    GoHooks::OnCreateSceneObject(item->bundleName, item->assetName, go, item->loadPriority);
    if (go) UpdateAttachLoadPriority(*go, *item);
    return true;
}

// What holds the object then, if anything does.
static Item CreateGo(const Item& request) {
    Item item = TryReuse(*request);
    // Gives the pooled item after a reuse, the request itself after an instantiation, and null if
    // the object was released at once.
    return item || !Instantiate(request) ? item : request;
}

// An object that has destroyed itself meanwhile is none.
static void CallBack(const Item& item) {
    // Taken out first, so it is called once at most and survives Forget, which empties the field.
    const auto complete = std::exchange(item->complete, {});
    const int32_t id = item->go ? item->id : 0;
    if (!id) Forget(*item);
    engine::Guarded([&] { complete(id, item->go); });
}

static void UpdateCreateGo(LoadPriority loadPriority) {
    const int32_t run = RunNumber::Current();
    const LimitCountGroup group =
        service.budget.GroupOf(loadPriority, WebGLGameEngineEvent::isInFullScreenView);
    service.budget.BeginList(group);
    std::vector<Item> created;
    std::vector<std::function<void()>> toTell;
    service.wiatCreateQueues.Walk(loadPriority, [&](const Item& item) {
        // A parent that was never set has instance id 0 and passes; one that was destroyed has
        // kept its id.
        if (!item->parent && item->parent.InstanceId()) {  // destroyed meanwhile; without one it would stay
            Fail(*item, toTell);
            return true;
        }
        // Without room the item keeps its place in the queue for a later frame. Priorities above
        // LastLimited are not held back.
        if (loadPriority <= LastLimited && SceneObjects::isUseBudgetLimit &&
            !service.budget.HasRoom(group, MaxTotalCreateCount))
            return false;
        service.budget.Take(group);
        // Removed before creation, since components may make requests that walk this queue again.
        service.wiatCreateQueues.Remove(*item);
        if (Item holder = CreateGo(item)) created.push_back(std::move(holder));
        return true;
    });
    engine::RunAll(toTell);
    for (const Item& item : created) {
        // A callback may have ended the game, and the remaining items then belong to a run that is
        // over.
        if (run != RunNumber::Current()) return;
        CallBack(item);
    }
}

// ---- requests -----------------------------------------------------------------------------------

// What was used before and waits in the pool needs no queue.
static bool TryReuseNow(GoItem& request) {
    // TryGet takes a reference. On a hit TryReuse gives one of the two back; on a miss it is
    // returned here.
    request.templateObject = TemplatePools::TryGet(request.bundleName, request.assetName);
    if (!request.templateObject) return false;
    const Item item = TryReuse(request);
    if (item)
        CallBack(item);
    else
        TemplatePools::Release(request.bundleName, request.assetName);
    return item != nullptr;
}

static int32_t Request(GoItem&& request) {
    AssetLoadPools::CheckPriority(request.loadPriority);
    if (!service.isInitialized) return 0;
    if (request.bundleName.empty() || request.assetName.empty() ||
        !WebGLAssetBundleManifest::IsExists(request.bundleName)) {
        WebGLLogs::LogError(WebGLLogType::Error_One,
                            base::Format("[SceneObjects] Create失败, 资源不在manifest中 {0}, {1}",
                                         request.bundleName, request.assetName));
        return 0;
    }
    const LoadPriority loadPriority = request.loadPriority;
    const int32_t id = request.id = ++service.goItemIncId;
    // On a hit the callback runs before the caller has received the id.
    if (loadPriority > LastLimited && !request.isPreloadAttach && TryReuseNow(request)) return id;
    // The priority and id were copied above, because the request is moved from here.
    const Item item = service.goItemIdDic[id] = std::make_shared<GoItem>(std::move(request));
    service.waitLoadLists.Add(item, loadPriority);
    // If the template is already loaded, the object can exist before this returns. Both calls
    // serve the whole queue of that priority, not just this request.
    if (loadPriority > LoadPriority::High) {
        UpdateLoad(loadPriority);
        UpdateCreateGo(loadPriority);
    }
    return id;
}

static Ref<SceneObject> OwnerOf(const Ref<Transform>& parent) {
    return parent ? Ref<SceneObject>(&parent->Owner()) : nullptr;
}

int32_t SceneObjects::Create(const std::string& bundleName, const std::string& assetName, bool useGoPool,
                             const Callback_int_SceneObject& complete, LoadPriority loadPriority,
                             const Ref<Transform>& parent) {
    return Request({bundleName, assetName, useGoPool, complete, loadPriority, OwnerOf(parent)});
}

int32_t SceneObjects::CreateInId(int32_t bundleNameId, int32_t assetNameId, bool useGoPool,
                                 const Callback_int_SceneObject& complete, LoadPriority loadPriority,
                                 const Ref<Transform>& parent) {
    return Create(StringPool::LuaText(bundleNameId), StringPool::LuaText(assetNameId), useGoPool, complete,
                  loadPriority, parent);
}

int32_t SceneObjects::CreateInIdWithRequester(int32_t bundleNameId, int32_t assetNameId, bool useGoPool,
                                              const Callback_int_SceneObject& complete,
                                              LoadPriority loadPriority,
                                              const std::shared_ptr<IRequester>& iRequester) {
    return Request({StringPool::LuaText(bundleNameId), StringPool::LuaText(assetNameId), useGoPool, complete,
                    loadPriority, nullptr, iRequester});
}

int32_t SceneObjects::CreateAndAttachInId(int32_t bundleNameId, int32_t assetNameId, bool useGoPool,
                                          const Callback_int_SceneObject& complete, LoadPriority loadPriority,
                                          const Ref<Transform>& parent) {
    // The last argument sets isPreloadAttach, so the object is queued for creation only after its
    // attached assets are preloaded.
    return Request({StringPool::LuaText(bundleNameId), StringPool::LuaText(assetNameId), useGoPool, complete,
                    loadPriority, OwnerOf(parent), nullptr, true});
}

int32_t SceneObjects::CreateAndAttachInIdWithRequester(int32_t bundleNameId, int32_t assetNameId,
                                                       bool useGoPool,
                                                       const Callback_int_SceneObject& complete,
                                                       LoadPriority loadPriority,
                                                       const std::shared_ptr<IRequester>& iRequester) {
    return Request({StringPool::LuaText(bundleNameId), StringPool::LuaText(assetNameId), useGoPool, complete,
                    loadPriority, nullptr, iRequester, true});
}

Ref<SceneObject> SceneObjects::TryGetOrCreate(const std::string& bundleName, const std::string& assetName,
                                              bool useGoPool, const Ref<Transform>& parent) {
    if (!service.isInitialized) return nullptr;
    // Without a template at hand this gives up at once: no request is queued and no id is used.
    const auto templateObject =
        TemplatePools::TryGetOrLoad(bundleName, assetName, LoadPriority::LogicSync, false);
    if (!templateObject) return nullptr;
    const auto item = std::make_shared<GoItem>(
        GoItem{bundleName, assetName, useGoPool, {}, LoadPriority::LogicSync, OwnerOf(parent)});
    item->id = ++service.goItemIncId;
    item->templateObject = templateObject;
    service.goItemIdDic[item->id] = item;
    const Item holder = CreateGo(item);
    if (!holder) return nullptr;
    CallBack(holder);
    // Can still be null, if the components or the callback destroyed the object.
    return holder->go;
}

Ref<SceneObject> SceneObjects::TryGetOrCreateInId(int32_t bundleNameId, int32_t assetNameId, bool useGoPool,
                                                  const Ref<Transform>& parent) {
    return TryGetOrCreate(StringPool::LuaText(bundleNameId), StringPool::LuaText(assetNameId), useGoPool,
                          parent);
}

// ---- releases -----------------------------------------------------------------------------------

static void TellPooled(const GoItem& item) {
    engine::Guarded([&] { SceneObjects::pooled.Raise(item.go, item.templateObject); });
}

// To the pool if it may and there is room, else for good.
static void PutAway(const Item& item) {
    // From here on the id is dead, even though the object may live on in the pool.
    LeaveUse(*item);
    item->complete = {};
    auto pool = service.goPool.find(item->templateObject);
    const bool hasRoom = pool == service.goPool.end() || pool->second.size() < MaxCountInPool;
    // An object without useGoPool, one whose template already has 100 waiting, or one that cannot
    // be moved under the pool root is destroyed.
    if (!item->useGoPool || !hasRoom || !item->go || !item->go->SetParent(service.goPoolRoot, false))
        return Forget(*item);
    if (!service.isInitialized) return;  // its components, as they were disabled, ended the run
    TellPooled(*item);
    item->state = State::LoadSuccAndCreatedButInPool;
    // Its time in the pool counts from here; CheckDestroy compares the difference with the
    // lifetimes.
    item->intoPoolTime = QELTime::GetFrameTime();
    service.goPool[item->templateObject].push_back(item);
    if (item->cleanup) service.waitCleanupList.Add(item);
}

void SceneObjects::Release(int32_t goItemId, const Callback_SceneObject& cleanup, bool isDelayDestroy) {
    const Item item = FindItem(goItemId);
    if (!item) return;
    // A request without an object yet is cancelled, and its callback hears nothing.
    if (item->state < State::LoadSuccAndCreated) return Forget(*item);
    item->cleanup = cleanup;
    if (isDelayDestroy)
        service.delayDestroyList.push_back(goItemId);
    else
        PutAway(item);
}

bool SceneObjects::ReleaseInObj(const Ref<engine::Object>& obj, const Callback_SceneObject& cleanup) {
    const auto go = engine::Cast<SceneObject>(obj);
    // Once the game has stopped there is no record of the object, so it is destroyed directly and
    // the result is false.
    if (!service.isInitialized) engine::Destroy(go);
    const Item item = FindUsed(go);
    if (!item) return false;
    item->cleanup = cleanup;
    PutAway(item);
    return true;
}

// ---- questions ----------------------------------------------------------------------------------

bool SceneObjects::TryGetGoAbAssetName(const Ref<SceneObject>& go, std::string& abName,
                                       std::string& assetName) {
    const Item item = FindUsed(go);
    abName = item ? item->bundleName : "";
    assetName = item ? item->assetName : "";
    return item != nullptr;
}

Ref<SceneObject> SceneObjects::TryGetGoTemplate(const Ref<SceneObject>& go) {
    const Item item = FindUsed(go);
    return item ? item->templateObject : nullptr;
}

SceneObjects::Counts SceneObjects::GetCounts() {
    Counts counts;
    for (const auto& [templateObject, items] : service.goPool) {
        counts.goCountInPool += int32_t(items.size());
        counts.goMemPolicyCountInPool += int32_t(std::count_if(items.begin(), items.end(), [](const Item& i) {
            return i->destroyPolicy != GoDestroyPolicy::Normal;
        }));
    }
    // With 5 objects in use and 3 in the pool, goCount is 8; requests still waiting are counted
    // separately.
    counts.goCount = int32_t(service.usingGoItemDic.size()) + counts.goCountInPool;
    counts.waitLoadCount = int32_t(service.waitLoadLists.Size());
    counts.waitCreatCount = int32_t(service.wiatCreateQueues.Size());
    return counts;
}

// ---- service ------------------------------------------------------------------------------------

void SceneObjects::Initialize() {
    if (service.isInitialized) return;
    service.isInitialized = true;
    // Read once, so memoryCapacity has to be set before and must index one of the three rows of
    // LifeTimes.
    service.lifeTimes = LifeTimes[size_t(WebGLMemory::memoryCapacity)];
    service.goPoolRoot = SceneObject::Create("WebGLGoPool");
    service.goPoolRoot->SetActive(false);
    engine::Current().KeepOnSceneLoad(service.goPoolRoot);
}

static Scanned CleanUp(const Item& item) {
    // Taken out first, which also frees the object for reuse. The cleanup is run only for an
    // object that is still in the pool.
    const auto cleanup = std::exchange(item->cleanup, {});
    if (item->state != State::LoadSuccAndCreatedButInPool || !cleanup) return {.leaves = true};
    engine::Guarded([&] { cleanup(item->go); });
    // Listeners heard of the object when it was pooled and hear again now, unless the cleanup
    // destroyed it or changed its state.
    if (item->go && item->state == State::LoadSuccAndCreatedButInPool) TellPooled(*item);
    return {.units = 11, .leaves = true};
}

static Scanned CheckDestroy(const Item& item) {
    // Forget does not search this list, so items that are over drop out here.
    if (item->state == State::None) return {.leaves = true};
    if (item->state == State::LoadSuccAndCreated && !item->go) {  // somebody else destroyed it
        Forget(*item);
        return {.units = 6, .leaves = true};
    }
    // Objects in use, and pooled ones whose time is not up, stay on the list for a later scan.
    if (item->state != State::LoadSuccAndCreatedButInPool ||
        !item->life.IsOver(QELTime::GetFrameTime() - item->intoPoolTime, service.lifeTimes,
                           WebGLMemory::curKillLessHpPercent))
        return {};
    if (!WebGLMemory::IsNeedDestroy(item->destroyPolicy)) {
        item->life.ForgetUses();
        return {};
    }
    // A pooled state means the item is in goPool, so the lookup needs no test. It has to go from
    // there before Forget, which leaves the pool alone.
    auto pool = service.goPool.find(item->templateObject);
    std::erase(pool->second, item);
    if (pool->second.empty()) service.goPool.erase(pool);
    Forget(*item);
    return {.units = 11, .leaves = true};
}

void SceneObjects::Update() {
    // Cleanups run before requests are served, so objects freed by them can be reused in the same
    // frame.
    service.waitCleanupList.Scan(9, CleanUp);
    // The list is swapped out first, because putting an object away can run code that adds to it.
    for (int32_t id : std::exchange(service.delayDestroyList, {}))
        if (const Item item = FindItem(id)) PutAway(item);
    service.waitDestroyList.Scan(19, CheckDestroy);

    service.budget.BeginFrame();
    // Both loops run from the highest priority down to 0. Loading goes first, so a template that
    // arrives now can be instantiated in this frame.
    for (int32_t priority = MaxPriorityCount; priority-- > 0;) UpdateLoad(LoadPriority(priority));
    for (int32_t priority = MaxPriorityCount; priority-- > 0;)
        if (LoadPriority(priority) > LastLimited || service.budget.Total() < MaxTotalCreateCount)
            UpdateCreateGo(LoadPriority(priority));
}

void SceneObjects::OnGameStop() {
    isUseBudgetLimit = true;
    // The service is emptied before anything is destroyed. Components that call back meanwhile
    // find it uninitialized: requests return 0, and lookups find nothing.
    const auto old = std::exchange(service, {});
    engine::Destroy(old.goPoolRoot);
    // With a parent they go with the scene; the others would outlive it.
    for (const auto& [instanceId, item] : old.usingGoItemDic)
        if (item->go && !item->go->Parent()) engine::Destroy(item->go);
}

}  // namespace QelEngine::WebGL
