/*
 * Copies a streamed scene's ambient light and fog settings into the engine's one main environment.
 * Colours come as ids that sceneData resolves, while numbers and modes are taken as they are.
 * Nothing is kept here, and sceneData is used without a check, so it mustn't be null.
 */
#include "scene/RSceneEnvironment.h"

#include "engine/SceneEnvironment.h"

namespace QelEngine::WebGL {

void RSceneEnvironment::Initialize(RSceneDatas::Data sceneData) {
    const RSceneData::Environment& item = sceneData->environment;
    // A reference, so each assignment below changes the live environment at once.
    engine::Environment& settings = engine::SceneEnvironment::Main();
    settings.subtractiveShadowColor = sceneData->Color(item.subtractiveShadowColorId);
    settings.ambientLight = sceneData->Color(item.ambientLightId);
    settings.ambientGroundColor = sceneData->Color(item.ambientGroundColorId);
    settings.ambientEquatorColor = sceneData->Color(item.ambientEquatorColorId);
    settings.ambientSkyColor = sceneData->Color(item.ambientSkyColorId);
    settings.ambientMode = item.ambientMode;
    settings.fogDensity = item.fogDensity;
    settings.fogColor = sceneData->Color(item.fogColorId);
    settings.fogMode = item.fogMode;
    settings.fogEnd = item.fogEndDistance;
    settings.fogStart = item.fogStartDistance;
    settings.fog = item.isEnableFog;
    settings.ambientIntensity = item.ambientIntensity;
}

}  // namespace QelEngine::WebGL
