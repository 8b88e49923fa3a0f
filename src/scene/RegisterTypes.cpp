/*
 * Adds each scene component class to the engine's types in one call, including those that have no
 * fields of their own, such as SceneStaticBatchRenderer.
 */
#include "scene/RegisterTypes.h"

#include "scene/MinimapCamera.h"
#include "scene/SceneComponents.h"
#include "scene/SceneObjectAttach.h"
#include "scene/SceneOptimize.h"

void scene::RegisterTypes(engine::Types& types) {
    using namespace QelEngine::WebGL;
    types.Add<Kestrel::MinimapCamera>();
    types.Add<Game::SceneObjectAttach>();
    types.Add<SceneOptimize>();
    types.Add<MipmapControl>();
    types.Add<SceneBatchRenderer>();
    types.Add<SceneStaticBatchRenderer>();
    types.Add<StaticBatchStatistics>();
    types.Add<LimitSceneEffects>();
    types.Add<SceneLightSwitch>();
}
