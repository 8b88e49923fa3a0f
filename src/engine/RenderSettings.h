// The scene's surroundings, as all shaders see them, and the device's quality settings.
#pragma once

#include <array>
#include <vector>

#include "engine/Light.h"
#include "engine/Material.h"
#include "engine/Texture.h"

namespace engine {

// Light from all sides: nine coefficients each for red, green and blue.
struct LightProbe {
    std::array<std::array<float, 9>, 3> coefficients{};
};

struct Lightmap {
    Ref<Texture> color, direction;
};

struct Environment {
    Ref<Light> sun;
    Ref<Material> skybox;
    LightProbe ambientProbe;
    int32_t ambientMode = 0;  // which of the next four count
    Color ambientLight{0.212f, 0.227f, 0.259f, 1}, ambientSkyColor{0.212f, 0.227f, 0.259f, 1};
    Color ambientEquatorColor{0.114f, 0.125f, 0.133f, 1}, ambientGroundColor{0.047f, 0.043f, 0.035f, 1};
    float ambientIntensity = 1;
    float reflectionIntensity = 1;
    Ref<Texture> customReflection;  // in place of the sky's
    Color subtractiveShadowColor{0.42f, 0.478f, 0.627f, 1};
    std::vector<Lightmap> lightmaps;
    bool fog = false;
    int32_t fogMode = 3;
    Color fogColor{0.5f, 0.5f, 0.5f, 1};
    float fogStart = 0, fogEnd = 300, fogDensity = 0.01f;

    // The light at each place: the surroundings' own while nothing was baked.
    std::vector<LightProbe> ProbesAt(const std::vector<Vector3>& places) const {
        return std::vector<LightProbe>(places.size(), ambientProbe);
    }
};

enum class AnisotropicFiltering : int32_t { Disable, Enable, ForceEnable };

struct QualitySettings {
    AnisotropicFiltering anisotropicFiltering = AnisotropicFiltering::Enable;
    int32_t antiAliasing = 0;
    bool billboardsFaceCameraPosition = true;
    int32_t skinWeights = 4;
    int32_t vSyncCount = 1;
    float lodBias = 2;
    int32_t maximumLODLevel = 0;
    int32_t particleRaycastBudget = 4096;
    int32_t maxQueuedFrames = 2;
    int32_t asyncUploadBufferSize = 4;
    int32_t asyncUploadTimeSlice = 2;

    int32_t masterTextureLimit = 0;  // mip levels left out
    int32_t shaderLod = 300;
    bool pipelineBatching = false;
    bool linearLightIntensity = false;
};

}  // namespace engine
