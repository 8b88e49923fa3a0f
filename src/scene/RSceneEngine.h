// Streams the game's scenes: builds the next one beside the one that is shown, from what that one leaves, and
// holds back the server's order to change the scene until that can be done at once.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/Light.h"
#include "engine/ReflectionProbe.h"
#include "engine/Transform.h"
#include "scene/MinimapCamera.h"
#include "scene/RSceneData.h"
#include "scene/RSceneDownloader.h"
#include "script/CallbackTypes.h"

namespace QelEngine::WebGL {

class RSceneEngine {
public:
    static constexpr base::TypeInfo Info{"QelEngine.WebGL.RSceneEngine", &base::Typed::Info};

    static void Initialize();
    static void Update();
    static void OnGameStop();

    static inline bool isLog = false;                // traces what holds back messages
    static GetSceneNameDelegate getSceneNameAction;  // maps a server's scene id to a scene name

    static std::shared_ptr<RSceneDownloader> GetOrCreateSceneDownloader(const std::string& sceneName);
    // The scene of the app package that all others are built in. May answer inside the call.
    static void TryCreateEmptyBaseScene(const Callback& complete);
    // Shows a scene whose assets are here. True also when some of them are missing, or when it is the one
    // that is shown.
    static void InitializeScene(const std::string& sceneName, const RSceneDatas::Data& sceneData,
                                const Callback_bool& complete);
    // For a client of the game server that is about to deliver an order to change the scene. True: it has to
    // wait, and to ask again once `setStop`, which has been called with true, is called with false; that may
    // have happened by then.
    static bool TryStopMsgForLoadScene(int32_t msgId, int32_t sceneId,
                                       const std::function<void(bool)>& setStop);

    static void SetUnloadUnusedAssetsTime(int32_t seconds);  // between two sweeps at least
    static void SetFocusTransform(
        const engine::Ref<engine::Transform>& transform);  // what is near it is shown

    // Of the scene that is shown; nothing and zeros without one.
    static void SetCullingDistanceFactor(float factor);
    static engine::Ref<engine::Transform> GetLinkTransform(const std::string& name);
    static void SetLinkTransformActive(const std::string& name, bool isActive);
    static engine::Ref<engine::ReflectionProbe> GetReflectionProbe();
    static engine::Ref<Kestrel::MinimapCamera> GetMinimapCamera();
    static engine::Ref<engine::Light> GetHeroLight();
    static engine::Vector3 GetShadowLightRotation();
    static engine::Vector2 TransformWorldToMinimapUV(engine::Vector3 position);
    static engine::Vector3 TransformMinimapUVToWorld(engine::Vector2 uv);
};

}  // namespace QelEngine::WebGL
