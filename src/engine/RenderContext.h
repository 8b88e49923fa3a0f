// What a render pipeline asks the engine for: what a camera sees, drawn by pass tags, queues and layers.
#pragma once

#include <array>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "engine/CanvasLayer.h"
#include "engine/Light.h"
#include "engine/Renderer.h"

namespace engine {

// What culling looks at.
enum CullingOption : int32_t {
    CullNothingMore = 0,
    CullNeedsLighting = 1,
    CullShadowCasters = 2,
    CullStereo = 4,
    CullOcclusion = 8
};
struct CullingParameters {
    const Camera* camera = nullptr;  // whose canvases are drawn, too
    FrustumPlanes planes;
    Vector3 origin;
    Matrix4x4 worldToCamera;
    int32_t cullingMask = -1;
    int32_t options = CullNeedsLighting | CullShadowCasters | CullStereo | CullOcclusion;
    float shadowDistance = 0;
    bool isOrthographic = false;
};
CullingParameters CullingParametersOf(const Camera& camera);

struct VisibleLight {
    Ref<Light> light;
    LightType type;
    Color finalColor;  // with the intensity
    float range;
    Matrix4x4 localToWorld;
};

// What one camera sees in this frame; drawing with it in a later one is a fault.
struct CullingResults {
    std::vector<VisibleLight> visibleLights;
    std::vector<int32_t> lightIndexMap;  // an entry a visible light: its number among an object's, or -1
    CullingParameters parameters;

private:
    friend class RenderContext;
    struct Item {
        Renderer* renderer;
        Material* material;
        int32_t queue;
        float distance;
        uint32_t layers;  // rendering layers
        int32_t layer;
    };
    struct Caster {
        Renderer* renderer;
        Bounds box;
    };
    std::vector<uint32_t> seen;  // boxes, by their numbers
    std::vector<Item> items;
    std::vector<Caster> casters;  // near enough for their shadows to be seen
    bool hasCasters = false;      // collected when somebody first asks
    int64_t frame = -1;
};
using CullingHandle = std::shared_ptr<CullingResults>;

enum SortingCriteria : int32_t {
    SortNothing = 0,
    SortOrder = 1,
    SortQueue = 2,
    SortBackToFront = 4,
    SortFrontToBack = 8,
    SortStateChanges = 16,
    SortCanvasOrder = 32,
    SortOpaque = 59,
    SortTransparent = 23
};
enum PerObjectData : int32_t { PerObjectNone = 0, PerObjectLit = 1307, PerObjectLitWithIndices = 1371 };

struct DrawingSettings {
    void AddTag(int32_t tag) {
        if (tagCount < int(tags.size())) tags[size_t(tagCount++)] = tag;
    }
    std::array<int32_t, 8> tags{};  // a pass of the first that a shader has is drawn, then of the next …
    int tagCount = 0;
    int32_t sorting = SortOpaque;
    int32_t mainLightIndex = -1;
    bool dynamicBatching = false, instancing = false;
    int32_t perObjectData = PerObjectNone;
    Ref<Material> overrideMaterial;
    int32_t overridePass = 0;
    bool canvases = false;  // the camera's own, too
};

struct QueueRange {
    int32_t first = 0, last = 5000;
    static constexpr QueueRange All() { return {}; }
    static constexpr QueueRange Opaque() { return {0, 2500}; }
    static constexpr QueueRange Transparent() { return {2501, 5000}; }
    bool operator==(const QueueRange&) const = default;
};
struct FilteringSettings {
    QueueRange queues;
    int32_t layerMask = -1;
    uint32_t renderingLayerMask = ~0u;
};

enum class DepthCompare : int32_t { LessEqual, Equal, Always };
struct DepthState {
    bool write = true;
    DepthCompare compare = DepthCompare::LessEqual;
    bool operator==(const DepthState&) const = default;
};
using RenderStateBlock = std::optional<DepthState>;  // nothing: the materials' own state

struct ShadowSplit {
    Matrix4x4 view, projection;
    Vector4 sphere;  // centre, radius: what it covers
};
struct ShadowSettings {
    CullingHandle results;
    int32_t lightIndex = 0;
    Vector4 sphere;
    bool testRenderingLayers = false;
};

class CommandBuffer;

class RenderContext {
public:
    void SetupCameraProperties(const Camera& camera);  // matrices and viewport
    void Submit();                                     // ends the temporary textures that were taken by name
    void Execute(const CommandBuffer& commands);

    CullingHandle Cull(const CullingParameters& parameters);
    void DrawRenderers(const CullingHandle& results, const DrawingSettings& drawing,
                       const FilteringSettings& filtering, const RenderStateBlock& state = {});
    void DrawSkybox(const Camera& camera);

    std::optional<Bounds> ShadowCasterBounds(const CullingHandle& results, int32_t lightIndex) const;
    // `ratios`: where the cascades end, as fractions of the shadow distance.
    std::optional<ShadowSplit> DirectionalShadow(const CullingHandle& results, int32_t lightIndex,
                                                 int32_t cascade, int32_t cascades, Vector3 ratios,
                                                 int32_t resolution, float nearPlane) const;
    void DrawShadows(const ShadowSettings& settings);

    bool isByHand = false;  // one camera is drawn by itself, beside the frame

private:
    bool IsStale(const CullingHandle& results) const;
    static void CollectItems(CullingResults& results);
    static void CollectLights(CullingResults& results);
    static const std::vector<CullingResults::Caster>& CastersOf(CullingResults& results);

    struct Key {
        uint64_t order;
        uint32_t item;
        int32_t pass;
    };
    void AddPasses(const Material& material, const DrawingSettings& drawing, uint64_t order, uint32_t item);
    void AddCanvases(const CullingResults& results, const DrawingSettings& drawing,
                     const FilteringSettings& filtering);

    std::vector<Key> keys;
    std::vector<const CanvasLayer*> canvases;    // of the camera, by their orders
    std::vector<const CanvasDraw*> canvasDraws;  // stand behind the renderers' items
    std::vector<CullingHandle> known;            // used again once nobody holds them
};

}  // namespace engine
