// What a scene consists of, as its pack describes it.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "base/ByteReader.h"
#include "base/Typed.h"
#include "engine/Math.h"

namespace QelEngine::WebGL {

// How far away a thing is still seen; the distances stand where they are used.
enum class CullingDisType : uint8_t {
    Cull30,
    Cull50,
    Cull70,
    Cull90,
    Cull120,
    Cull150,
    Cull180,
    Cull220,
    Cull260,
    Cull300,
    CullNone,  // and all above
    MAX
};

// Never changes once it was read. In the records an ...Id is a place in one of the pools of vectors, a
// ...StrId a text of the string pool, a ...GuidStrId an asset by its GUID there. A record's place in its list
// is what the scene's parts know it by.
class RSceneData : public base::Typed {
    TYPED(RSceneData, base::Typed, "QelEngine.WebGL.RSceneData")

public:
    struct TransformItem {
        int32_t tagStrId = 0;
        uint8_t layer = 0;
        int16_t positionId = 0, rotationId = 0, scaleId = 0;
        int16_t linkId = 0, parentLinkId = 0;
    };
    struct RendererItem {
        TransformItem transform;
        CullingDisType cullingDisType = CullingDisType::CullNone;
        uint8_t meshSizeType = 0;
        int16_t meshId = 0, materialId = 0;
        uint8_t lightmapIndex = 0;  // 255 for none
        int16_t lightmapScaleOffsetId = 0;
        uint8_t reflectionProbeUsage = 0, lightProbeUsage = 0;
        uint32_t renderingLayerMask = 0;
        bool useCollider = false;
    };
    struct EffectItem {
        TransformItem transform;
        CullingDisType cullingDisType = CullingDisType::CullNone;
        int32_t abNameStrId = 0, assetNameStrId = 0;
    };
    struct CameraItem {
        TransformItem transform;
        bool enabled = false, orthographic = false;
        float orthographicSize = 0;
        uint8_t clearFlags = 0;
        int16_t colorId = 0;
        int32_t cullingMask = 0;
        float fieldOfView = 0, nearClipPlane = 0, farClipPlane = 0, depth = 0;
        bool isMinimapCamera = false;
        int32_t minimapTextureWidth = 0, minimapTextureHeight = 0;
        float minimapSnapEulerAnglesY = 0;  // 0: the camera's own
    };
    struct LightItem {
        TransformItem transform;
        uint8_t type = 0;
        int16_t colorId = 0;
        float intensity = 0;
        int32_t cullingMask = 0, renderingLayerMask = 0;
    };
    struct ReflectionProbeItem {
        TransformItem transform;
        int32_t guidStrId = 0, importance = 0;
        float intensity = 0, blendDistance = 0;
        int16_t sizeId = 0, centerId = 0;
    };
    struct LinkItem {
        int32_t nameStrId = 0;
        int16_t linkId = 0;
    };
    struct Environment {
        int16_t subtractiveShadowColorId = 0, ambientLightId = 0, ambientGroundColorId = 0;
        int16_t ambientEquatorColorId = 0, ambientSkyColorId = 0;
        uint8_t ambientMode = 0;
        float fogDensity = 0;
        int16_t fogColorId = 0;
        uint8_t fogMode = 0;
        float fogEndDistance = 0, fogStartDistance = 0;
        bool isEnableFog = false;
        float ambientIntensity = 0;
    };
    struct HeightFog {
        bool isEnable = false;
        int16_t heightColorId = 0;
        float fogDensity = 0, fogRate = 0, heightStart = 0, heightEnd = 0, heightRate = 0;
        float depthStart = 0, depthEnd = 0, depthRate = 0;
    };

    // False for a damaged container; what it lacks stays empty.
    bool ReadDataInBuffer(base::ByteReader container);

    // Zeros where the scene has no such vector, as for the parts that its container leaves out.
    engine::Vector3 Float3(int32_t id) const;
    engine::Vector4 Float4(int32_t id) const;
    engine::Quaternion Rotation(int32_t id) const;
    engine::Color Color(int32_t id) const;

    std::vector<engine::Vector3> float3Pool;
    std::vector<engine::Vector4> float4Pool;
    std::string sceneName;
    int16_t shadowLightRotationId = 0;
    int32_t skyboxMeshGuidStrId = 0, skyboxTextureGuidStrId = 0, skyboxTextureGuidStrIdLod = 0;
    int32_t skyboxMainTextureSTId = 0;
    std::vector<int32_t> lightmapGuidStrIds, lightmapGuidStrIdsLod;  // equally many
    Environment environment;
    std::vector<RendererItem> renderers;
    std::vector<EffectItem> effects;
    std::vector<CameraItem> cameras;
    std::vector<LightItem> lights;
    std::vector<ReflectionProbeItem> reflectionProbes;
    HeightFog heightFog;
    std::vector<TransformItem> emptys;
    std::vector<LinkItem> links;
};

// Keeps each description that was read until the client restarts.
class RSceneDatas {
public:
    using Data = std::shared_ptr<const RSceneData>;

    static void OnGameStop();
    static bool TryGetSceneData(const std::string& sceneName, Data& sceneData);
    // Reads nothing for a scene that is known. Null, and nothing kept, for a damaged container.
    static Data CreateSceneData(const std::string& sceneName, base::ByteReader container);
};

}  // namespace QelEngine::WebGL
