// Makes scene objects from templates, within what a frame may cost, and keeps released ones to hand out
// again.
#pragma once

#include <memory>
#include <string>

#include "core/LoadTypes.h"
#include "engine/SceneObject.h"
#include "script/CallbackTypes.h"

namespace QelEngine::WebGL {

class SceneObjects {
public:
    static constexpr base::TypeInfo Info{"QelEngine.WebGL.SceneObjects", &base::Typed::Info};

    // Ends the names of templates that components of ours ask for.
    static constexpr std::string_view templateExtension = ".prefab";
    // In seconds, until components ask again for what couldn't be loaded.
    static constexpr float GivenUpPause = 60;

    // Goes with a request and then with its object, of which it decides who may have it next.
    class IRequester {
    public:
        virtual ~IRequester() = default;
        virtual void OnCreate(const engine::Ref<engine::SceneObject>& go) = 0;
        // Got an object that was used before; `other`, if any, came with it.
        virtual void OnGetInPool(const std::shared_ptr<IRequester>& other) = 0;
        virtual bool IsCanGetInObjPool(const std::shared_ptr<IRequester>& other) const = 0;
        virtual void Dispose() = 0;
    };

    static void Initialize();
    static void Update();
    static void OnGameStop();

    // The request's number, by which the object is released later; 0 when there is no such archive.
    // `complete` gets the object, or null when its template can't be loaded or its parent is gone by then;
    // inside the call if the request is urgent. Without a parent the object survives scene loads. With
    // `useGoPool` it may have been used before, and may be used again.
    static int32_t Create(const std::string& bundleName, const std::string& assetName, bool useGoPool,
                          const Callback_int_SceneObject& complete, LoadPriority loadPriority,
                          const engine::Ref<engine::Transform>& parent = nullptr);
    static int32_t CreateInId(int32_t bundleNameId, int32_t assetNameId, bool useGoPool,
                              const Callback_int_SceneObject& complete, LoadPriority loadPriority,
                              const engine::Ref<engine::Transform>& parent = nullptr);
    static int32_t CreateInIdWithRequester(int32_t bundleNameId, int32_t assetNameId, bool useGoPool,
                                           const Callback_int_SceneObject& complete,
                                           LoadPriority loadPriority,
                                           const std::shared_ptr<IRequester>& iRequester);
    // These two wait until what the template's components need is loaded, too.
    static int32_t CreateAndAttachInId(int32_t bundleNameId, int32_t assetNameId, bool useGoPool,
                                       const Callback_int_SceneObject& complete, LoadPriority loadPriority,
                                       const engine::Ref<engine::Transform>& parent = nullptr);
    static int32_t CreateAndAttachInIdWithRequester(int32_t bundleNameId, int32_t assetNameId, bool useGoPool,
                                                    const Callback_int_SceneObject& complete,
                                                    LoadPriority loadPriority,
                                                    const std::shared_ptr<IRequester>& iRequester);
    // The object, if its template can be had at once. Released by ReleaseInObj.
    static engine::Ref<engine::SceneObject> TryGetOrCreate(
        const std::string& bundleName, const std::string& assetName, bool useGoPool,
        const engine::Ref<engine::Transform>& parent = nullptr);
    static engine::Ref<engine::SceneObject> TryGetOrCreateInId(
        int32_t bundleNameId, int32_t assetNameId, bool useGoPool,
        const engine::Ref<engine::Transform>& parent = nullptr);

    // What isn't made yet never will be. `cleanup` runs in a later update, before anybody else gets the
    // object, if it is kept at all. `isDelayDestroy` leaves the object as it is until the next update.
    static void Release(int32_t goItemId, const Callback_SceneObject& cleanup = {},
                        bool isDelayDestroy = false);
    static bool ReleaseInObj(const engine::Ref<engine::Object>& obj,
                             const Callback_SceneObject& cleanup = {});
    // Tells of an object that was released and is kept for somebody else, before he can get it, and of its
    // template; once more after a cleanup, which may have changed it.
    using Pooled = base::Delegate<void(const engine::Ref<engine::SceneObject>& go,
                                       const engine::Ref<engine::SceneObject>& templateObject)>;
    static inline base::Event<Pooled> pooled;

    // Of objects that are in use.
    static bool TryGetGoAbAssetName(const engine::Ref<engine::SceneObject>& go, std::string& abName,
                                    std::string& assetName);
    static engine::Ref<engine::SceneObject> TryGetGoTemplate(const engine::Ref<engine::SceneObject>& go);

    struct Counts {
        int32_t goCount = 0;  // all objects made here that live
        int32_t goCountInPool = 0;
        int32_t goMemPolicyCountInPool = 0;  // pooled ones that don't go by age alone
        int32_t waitLoadCount = 0;
        int32_t waitCreatCount = 0;
    };
    static Counts GetCounts();

    static inline bool isUseBudgetLimit = true;
};

}  // namespace QelEngine::WebGL
