// Writes the description of a scene: the payload of its pack.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "content/StringTable.h"

namespace content {

using Float3 = std::array<float, 3>;
using Float4 = std::array<float, 4>;

// The defaults here and below count for sources as well: a member that a source leaves out keeps
// its value from here.
struct SceneNode {
    std::string tag = "Untagged";
    int layer = 0;
    Float3 position{}, scale{1, 1, 1};
    // A quaternion as x, y, z, w; the default is no rotation.
    Float4 rotation{0, 0, 0, 1};
    // The parent is given by its link, so a node that others hang on needs a link of its own.
    int link = 0, parent = 0;  // from 1; 0: none
};

// Colours are r, g, b, a; assets are named by their GUIDs.
struct Scene {
    struct Renderer {
        SceneNode node;
        // The material is an id from Materials::Add. Mesh and meshSize belong together:
        // SceneSource takes both from the mesh's place, with 0, 1 and 2 for the archives "base",
        // "own" and "high".
        int distance = 10, meshSize = 0, mesh = 0, material = 0;
        int lightmap = 255;
        // Two scales, then two offsets; the default leaves the coordinates as they are.
        Float4 lightmapScaleOffset{1, 1, 0, 0};
        int reflectionProbes = 0, lightProbes = 0;
        uint32_t renderingLayers = 1;
        bool collider = false;
    };
    struct Effect {
        SceneNode node;
        int distance = 10;
        std::string archive, asset;
    };
    struct Camera {
        SceneNode node;
        bool enabled = true, orthographic = false;
        float orthographicSize = 5;
        int clearFlags = 1;
        Float4 color{0, 0, 0, 1};
        // -1 has all bits set, so the default mask leaves out no layer.
        int32_t cullingMask = -1;
        float fieldOfView = 60, near = 0.3f, far = 1000, depth = 0;
        bool minimap = false;
        int minimapWidth = 0, minimapHeight = 0;
        float minimapAngle = 0;
    };
    struct Light {
        SceneNode node;
        int type = 1;
        Float4 color{1, 1, 1, 1};
        float intensity = 1;
        int32_t cullingMask = -1, renderingLayers = 1;
    };
    struct ReflectionProbe {
        SceneNode node;
        std::string cubemap;
        int importance = 1;
        float intensity = 1, blendDistance = 0;
        Float3 size{10, 10, 10}, center{};
    };
    struct Lightmap {
        std::string texture, small;
    };
    struct Environment {
        Float4 shadowColor{}, light{1, 1, 1, 1}, ground{}, equator{}, sky{};
        int ambientMode = 3;
        float intensity = 1;
        bool fog = false;
        Float4 fogColor{};
        int fogMode = 1;
        float fogDensity = 0, fogStart = 0, fogEnd = 0;
    };
    struct HeightFog {
        bool enabled = false;
        Float4 color{};
        float density = 0, rate = 0, heightStart = 0, heightEnd = 0, heightRate = 0;
        float depthStart = 0, depthEnd = 0, depthRate = 0;
    };
    // Tells which name belongs to the number that nodes carry as their link or parent.
    struct Link {
        std::string name;
        int link = 0;
    };

    // Also names the pack: Release serves the scene below "lzmas/" under this name.
    std::string name;
    Float3 shadowLightAngles{};
    std::string skyboxMesh, skyboxTexture, skyboxTextureSmall;
    Float4 skyboxScaleOffset{1, 1, 0, 0};
    std::vector<Lightmap> lightmaps;
    Environment environment;
    HeightFog heightFog;
    std::vector<Renderer> renderers;
    std::vector<Effect> effects;
    std::vector<Camera> cameras;
    std::vector<Light> lights;
    std::vector<ReflectionProbe> reflectionProbes;
    std::vector<SceneNode> empties;
    std::vector<Link> links;
};

// Adds the scene's strings to the table, and the result holds their ids, so the table has to be
// written after this and go along with it.
Bytes WriteScene(const Scene& scene, StringTable& strings);

}  // namespace content
