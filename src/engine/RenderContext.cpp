/*
 * Finds what a camera sees and draws it by pass tags, queues and layers. Cull fills a
 * CullingResults from Visuals: boxes that meet the planes give an item for each material, and
 * lights are added if asked for. DrawRenderers filters the items, makes sortable keys of them and
 * hands the draws to Graphics in order. DrawShadows works on casters instead, which are gathered
 * when first needed. Results are good only for the frame in which they were culled, and IsStale
 * guards that.
 */
#include "engine/RenderContext.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "base/Format.h"
#include "engine/Engine.h"
#include "engine/Graphics.h"
#include "engine/Visuals.h"

namespace engine {

// Options and shadow distance stay at their defaults. That distance is 0, with which
// DirectionalShadow gives nothing, so a caller who wants shadows sets it before Cull.
CullingParameters CullingParametersOf(const Camera& camera) {
    CullingParameters parameters;
    parameters.camera = &camera;
    parameters.planes = PlanesOf(camera.CullingMatrix());
    parameters.origin = camera.Transform().Position();
    parameters.worldToCamera = camera.WorldToCamera();
    parameters.cullingMask = camera.cullingMask;
    parameters.isOrthographic = camera.orthographic;
    return parameters;
}

void RenderContext::SetupCameraProperties(const Camera& camera) {
    Graphics& graphics = *Current().graphics;
    // What was bound before is dropped first, so that Prepare doesn't start from the last camera's
    // state.
    graphics.bound = {};
    graphics.Prepare(camera);
    graphics.Trace("camera", [&] { return camera.Name(); });
}
void RenderContext::Submit() { Current().graphics->SubmitNamed(); }
void RenderContext::Execute(const CommandBuffer& commands) { Current().graphics->Execute(commands); }

// ---- culling ------------------------------------------------------------------------------------

namespace {

// Tests a box against all planes at once, as Intersects does one by one: without a jump to be guessed wrong.
class PlaneTest {
public:
    explicit PlaneTest(const FrustumPlanes& planes) {
        for (size_t i = 0; i < 8; ++i) {
            // Six planes fill eight lanes; lanes 6 and 7 repeat plane 5, which can't change the
            // answer.
            const Vector4& plane = planes[std::min<size_t>(i, 5)];
            Part& part = parts[i / 4];
            const size_t lane = i % 4;
            part.x[lane] = plane.x;
            part.y[lane] = plane.y;
            part.z[lane] = plane.z;
            part.w[lane] = plane.w;
            part.reachX[lane] = std::fabs(plane.x);
            part.reachY[lane] = std::fabs(plane.y);
            part.reachZ[lane] = std::fabs(plane.z);
        }
    }
    bool IsInside(const Bounds& box) const {
        const Flags outside = parts[0].Outside(box) | parts[1].Outside(box);
        // Read as two 64-bit halves, any bit left means that some plane has the whole box behind
        // it.
        const auto halves = std::bit_cast<std::array<uint64_t, 2>>(outside);
        return (halves[0] | halves[1]) == 0;
    }

private:
    using Four = float __attribute__((vector_size(16)));
    using Flags = int32_t __attribute__((vector_size(16)));  // all bits set where it holds
    struct Part {
        Four x, y, z, w, reachX, reachY, reachZ;
        Flags Outside(const Bounds& box) const {
            // How far the box extends along the plane's normal; the absolute parts pick the corner
            // farthest inside. With the normal along x, w 0, a centre at -3 and an extent of 2,
            // the sum is -1 and the box is outside. With an extent of 3 it is 0, so a box that
            // just touches is kept.
            const Four reach = reachX * box.extents.x + reachY * box.extents.y + reachZ * box.extents.z;
            return x * box.center.x + y * box.center.y + z * box.center.z + w + reach < 0;
        }
    };
    std::array<Part, 2> parts;
};

}  // namespace

// Written for every box, and kept where the next one doesn't take its place.
static void CollectBetween(const FrustumPlanes& planes, std::span<const Bounds> boxes,
                           std::vector<uint32_t>& found) {
    const PlaneTest test(planes);
    found.resize(boxes.size() + 1);
    size_t count = 0;
    for (size_t i = 0; i < boxes.size(); ++i) {
        // If of four boxes 1 and 3 are inside, slot 0 takes 0 and then 1, slot 1 takes 2 and then
        // 3, and the count ends at 2. The count never passes `i`, so the write stays in range.
        found[count] = uint32_t(i);
        count += test.IsInside(boxes[i]);
    }
    found.resize(count);
}

void RenderContext::CollectItems(CullingResults& results) {
    const CullingParameters& look = results.parameters;
    Visuals& visuals = Current().visuals;
    const std::span<const Bounds> boxes = visuals.Boxes();
    const std::span<Renderer* const> renderers = visuals.Renderers();
    // The numbers found serve for both lists, so box and renderer of the same number have to
    // belong together.
    CollectBetween(look.planes, boxes, results.seen);
    for (const uint32_t i : results.seen) {
        Renderer& renderer = *renderers[i];
        // Kept within 0 to 31, since a shift by more bits than the mask has is undefined.
        const int32_t layer = renderer.Owner().layer & 31;
        if (renderer.forceRenderingOff || !(uint32_t(look.cullingMask) >> layer & 1)) continue;
        visuals.Saw(renderer);
        // Without perspective only the depth along the view counts, negated because the camera
        // looks along -z; otherwise it is the straight way from the camera.
        const float distance = look.isOrthographic ? -look.worldToCamera.Point(boxes[i].center).z
                                                   : (boxes[i].center - look.origin).Length();
        for (const Ref<Material>& material : renderer.sharedMaterials)
            if (Material* m = material.Get())
                results.items.push_back(
                    {&renderer, m, m->RenderQueue(), distance, uint32_t(renderer.renderingLayerMask), layer});
    }
}

void RenderContext::CollectLights(CullingResults& results) {
    for (Light* light : Current().visuals.lights) {
        const Transform& place = light->Transform();
        // A cube that holds the light's whole range, whatever way the light points. Directional
        // lights reach everywhere and skip the test.
        const Bounds reach{place.Position(), {light->range, light->range, light->range}};
        if (light->type != LightType::Directional && !Intersects(results.parameters.planes, reach)) continue;
        const Color c = light->color;
        const float by = light->intensity;
        // Taken before the light is added, so the size is the light's own number and the map
        // starts out as 0, 1, 2 and so on.
        results.lightIndexMap.push_back(int32_t(results.visibleLights.size()));
        results.visibleLights.push_back({light,
                                         light->type,
                                         {c.r * by, c.g * by, c.b * by, c.a},
                                         light->range,
                                         Matrix4x4::Place(place.Position(), place.Rotation(), {1, 1, 1})});
    }
}

CullingHandle RenderContext::Cull(const CullingParameters& parameters) {
    // A count of 1 means that only `known` still holds the results. They are filled again and keep
    // their vectors' memory, while results that a caller holds are never overwritten.
    auto free = std::find_if(known.begin(), known.end(), [](const auto& k) { return k.use_count() == 1; });
    if (free == known.end()) free = known.insert(known.end(), std::make_shared<CullingResults>());
    CullingResults& results = **free;
    // `seen` isn't among the lists cleared here, because CollectBetween sets its size itself.
    results.items.clear();
    results.casters.clear();
    results.hasCasters = false;
    results.visibleLights.clear();
    results.lightIndexMap.clear();
    results.parameters = parameters;
    results.frame = Current().visuals.Frame();
    CollectItems(results);
    if (parameters.options & CullNeedsLighting) CollectLights(results);
    return *free;
}

bool RenderContext::IsStale(const CullingHandle& results) const {
    // A null handle counts as stale too, so callers may use the results once this has returned
    // false.
    if (results && results->frame == Current().visuals.Frame()) return false;
    Graphics::Fault("Draw", "what another frame saw can't be drawn");
    return true;
}

// ---- drawing ------------------------------------------------------------------------------------

// Orders of positive numbers as their bits do.
static uint32_t DistanceBits(float distance) { return std::bit_cast<uint32_t>(std::max(distance, 0.0f)); }

static uint64_t SortKey(int32_t criteria, int32_t order, int32_t queue, float distance, int32_t material) {
    uint64_t key = 0;
    // Each field pushes the earlier ones up, so what is appended first weighs most. The mask keeps
    // a value from spilling into its neighbours. Keys can be compared only if they were made with
    // the same criteria, since these decide the widths; with a distance the fields fill 64 bits,
    // as 16 + 13 + 32 + 3 or 16 + 13 + 11 + 24.
    auto append = [&](uint64_t value, int bits) {
        key = key << bits | (value & ((uint64_t(1) << bits) - 1));
    };
    // Shifted to be positive, so that order -1 becomes 0x7fff and sorts before order 0 at 0x8000.
    append(criteria & SortOrder ? uint64_t(std::clamp(order, -0x8000, 0x7fff) + 0x8000) : 0, 16);
    append(criteria & SortQueue ? uint64_t(queue) : 0, 13);
    // Inverting the bits puts the farthest first. Front to back keeps only the exponent and two
    // bits of the fraction: between 4 and 8 the steps are 4, 5, 6 and 7, so 4.2 and 4.9 count as
    // equally far.
    if (criteria & SortBackToFront)
        append(~DistanceBits(distance), 32);
    else if (criteria & SortFrontToBack)
        append(DistanceBits(distance) >> 21, 11);  // coarse, so that equal materials stay together
    // Only the low bits of the number fit. That is enough to bring draws of one material together,
    // though different materials may share a value.
    append(criteria & SortStateChanges ? uint64_t(material) : 0, criteria & SortBackToFront ? 3 : 24);
    return key;
}

void RenderContext::AddPasses(const Material& material, const DrawingSettings& drawing, uint64_t order,
                              uint32_t item) {
    // Callers have made sure that there is a shader. Each match adds a key, so a material with two
    // matching passes is drawn twice, and one without a match not at all.
    const auto& passes = material.shader->passes;
    for (int t = 0; t < drawing.tagCount; ++t)
        for (size_t pass = 0; pass < passes.size(); ++pass)
            if (passes[pass].tagId == drawing.tags[size_t(t)]) keys.push_back({order, item, int32_t(pass)});
}

// A canvas is one thing among the others, the nearest of its order; inside, its draws keep theirs. It belongs
// to its camera, whatever layers that one looks at. Canvases keep their order also where it doesn't count.
void RenderContext::AddCanvases(const CullingResults& results, const DrawingSettings& drawing,
                                const FilteringSettings& filtering) {
    canvasDraws.clear();
    canvases.clear();
    for (const CanvasLayer& layer : Current().visuals.canvases)
        if (layer.camera && layer.camera.Get() == results.parameters.camera) canvases.push_back(&layer);
    // Equal orders are settled by address, because std::sort may otherwise leave them in any
    // order.
    std::sort(canvases.begin(), canvases.end(), [](const CanvasLayer* a, const CanvasLayer* b) {
        return a->order != b->order ? a->order < b->order : a < b;
    });
    for (const CanvasLayer* layer : canvases) {
        // All draws of a canvas share this key and differ only by item number, which keeps them in
        // sequence. The queue is the same 3000 for all, so that their materials' queues, which
        // only filter below, can't scatter them. Sorted back to front, a distance of 0 puts the
        // canvas last within its order and queue.
        const uint64_t order = SortKey(drawing.sorting, layer->order, 3000, 0, 0);
        for (const CanvasDraw& draw : *layer->draws) {
            if (!draw.drawable || !draw.material || !draw.material->shader || !draw.drawable->VertexCount())
                continue;
            const int32_t queue = draw.material->RenderQueue();
            if (queue < filtering.queues.first || queue > filtering.queues.last) continue;
            // Canvas draws are numbered on from the renderers' items: after 10 items the third
            // draw is 12. The number has to be taken before the draw is added to the list.
            AddPasses(*draw.material, drawing, order, uint32_t(results.items.size() + canvasDraws.size()));
            canvasDraws.push_back(&draw);
        }
    }
}
// Of the part that the renderer draws with this material of its own.
static int64_t Triangles(const Renderer& renderer, const Material* material) {
    const Ref<Mesh> mesh = renderer.DrawnMesh();
    if (!mesh) return 0;
    const auto& materials = renderer.sharedMaterials;
    // The material's place in the renderer's list is also the number of the mesh part that is
    // counted.
    const auto own = std::ranges::find(materials, material, [](const auto& m) { return m.Get(); });
    return Graphics::TriangleCount(*mesh, size_t(own - materials.begin()));
}
static std::string Details(const CanvasDraw& draw) {
    std::string text = base::Format(", {0}, {1} vertices", draw.texture ? draw.texture->Name() : "white",
                                    draw.drawable->VertexCount());
    if (draw.alpha != 1) text += base::Format(", alpha {0:0.00}", draw.alpha);
    if (const auto& r = draw.clip)
        text += base::Format(", inside {0:0} {1:0} {2:0} {3:0}", r->x, r->y, r->width, r->height);
    return text;
}

void RenderContext::DrawRenderers(const CullingHandle& results, const DrawingSettings& drawing,
                                  const FilteringSettings& filtering, const RenderStateBlock& state) {
    // A call without tags has nothing to draw and leaves before stale results could raise a fault.
    if (drawing.tagCount == 0 || IsStale(results)) return;
    Graphics& graphics = *Current().graphics;
    keys.clear();
    for (uint32_t i = 0; i < results->items.size(); ++i) {
        const auto& item = results->items[i];
        if (item.queue < filtering.queues.first || item.queue > filtering.queues.last) continue;
        if (!(item.layers & filtering.renderingLayerMask) ||
            !(uint32_t(filtering.layerMask) >> item.layer & 1))
            continue;
        // Items hold plain pointers from the time of culling, and either object may have ended
        // since. Reading `life` needs their memory to outlast the results.
        if (item.renderer->life != Life::Alive || item.material->life != Life::Alive ||
            !item.material->shader)
            continue;
        AddPasses(*item.material, drawing,
                  SortKey(drawing.sorting, item.renderer->sortingOrder, item.queue, item.distance,
                          item.material->InstanceId()),
                  i);
    }
    if (drawing.canvases) AddCanvases(*results, drawing, filtering);
    // Item and pass settle what the key leaves equal, so the same input gives the same order each
    // time.
    std::sort(keys.begin(), keys.end(), [](const Key& a, const Key& b) {
        return a.order != b.order ? a.order < b.order : a.item != b.item ? a.item < b.item : a.pass < b.pass;
    });
    const bool isOverridden = bool(drawing.overrideMaterial);
    for (const Key& key : keys) {
        const size_t beyond = results->items.size();
        // Numbers beyond the items belong to canvas draws, as AddCanvases gave them out.
        const CanvasDraw* canvas = key.item < beyond ? nullptr : canvasDraws[key.item - beyond];
        const Material* own = canvas ? canvas->material.Get() : results->items[key.item].material;
        // An override replaces what is drawn, not what is chosen: the object's own material has
        // already had to pass the queue filter and match a tag.
        const Material* material = isOverridden ? drawing.overrideMaterial.Get() : own;
        const int32_t pass = isOverridden ? drawing.overridePass : key.pass;
        // A refused draw ends the whole call, and the keys after it aren't drawn.
        if (!graphics.CheckDraw("Draw", material, pass)) return;
        graphics.CountDraw(material, pass, [&] {
            // A quad has four vertices and two triangles, so 8 vertices count as 4 triangles.
            return canvas ? int64_t(canvas->drawable->VertexCount() / 2)  // of quads
                          : Triangles(*results->items[key.item].renderer, own);
        });
        graphics.Trace("draw", [&] {
            std::string text = base::Format(
                "{0} with {1}",
                canvas ? canvas->drawable->Description() : results->items[key.item].renderer->Name(),
                material->Name());
            if (pass >= 0) text += ":" + material->shader->passes[size_t(pass)].name;
            if (canvas) text += Details(*canvas);
            if (state) text += state->write ? "" : ", depth equal";
            if (graphics.invertCulling) text += ", mirrored";
            return text;
        });
    }
}

void RenderContext::DrawSkybox(const Camera& camera) {
    Graphics& graphics = *Current().graphics;
    auto own = camera.Get<Skybox>();
    // The camera's own Skybox goes first, but only if it has a material; otherwise the
    // environment's is used, and with neither there is no sky.
    const Ref<Material>& sky = own && own->material ? own->material : graphics.environment.skybox;
    if (!sky || !graphics.CheckDraw("DrawSkybox", sky.Get(), -1)) return;
    graphics.CountDraw(sky.Get(), -1, [] { return 12; });  // a cube
    graphics.Trace("draw", [&] { return "sky with " + sky->Name(); });
}

// ---- shadows ------------------------------------------------------------------------------------

const std::vector<CullingResults::Caster>& RenderContext::CastersOf(CullingResults& results) {
    // The flag is raised at once and its old value tested, so an empty list is remembered as well
    // and not gathered again. Cull lowers it when the results are used anew.
    if (std::exchange(results.hasCasters, true)) return results.casters;
    const CullingParameters& look = results.parameters;
    const Visuals& visuals = Current().visuals;
    // Goes through all boxes instead of the seen ones, since something outside the view can still
    // throw its shadow into it.
    for (size_t i = 0; i < visuals.Boxes().size(); ++i) {
        const Bounds& box = visuals.Boxes()[i];
        // The box counts as the sphere around it: with a shadow distance of 50 and extents of
        // length 5, a centre up to 55 away is kept.
        if ((box.center - look.origin).Length() > look.shadowDistance + box.extents.Length()) continue;
        Renderer& renderer = *visuals.Renderers()[i];
        if (renderer.castShadows && !renderer.forceRenderingOff &&
            (uint32_t(look.cullingMask) >> (renderer.Owner().layer & 31) & 1))
            results.casters.push_back({&renderer, box});
    }
    return results.casters;
}

std::optional<Bounds> RenderContext::ShadowCasterBounds(const CullingHandle& results,
                                                        int32_t lightIndex) const {
    // The light's number is only checked; the bounds are the same for any light of these results.
    if (IsStale(results) || lightIndex < 0 || size_t(lightIndex) >= results->visibleLights.size())
        return std::nullopt;
    if (!(results->parameters.options & CullShadowCasters)) return std::nullopt;
    const auto& casters = CastersOf(*results);
    if (casters.empty()) return std::nullopt;
    // Starts from a real box, as an empty one at the origin would stretch the bounds to there.
    Bounds around = casters.front().box;
    for (const auto& caster : casters) around.Add(caster.box);
    return around;
}

// The sphere around the part of the view that the cascade covers, seen from the light.
std::optional<ShadowSplit> RenderContext::DirectionalShadow(const CullingHandle& results, int32_t lightIndex,
                                                            int32_t cascade, int32_t cascades, Vector3 ratios,
                                                            int32_t resolution, float nearPlane) const {
    if (IsStale(results) || lightIndex < 0 || size_t(lightIndex) >= results->visibleLights.size())
        return std::nullopt;
    if (cascade < 0 || cascade >= cascades || resolution <= 0) return std::nullopt;
    const CullingParameters& look = results->parameters;
    // With ratios 0.1, 0.25 and 0.5 and a distance of 100, cascade 1 of four goes from 10 to 25.
    // The last one ends at 100 whatever the ratios say.
    const float ends[] = {0, ratios.x, ratios.y, ratios.z};
    const float from = ends[std::min(cascade, 3)] * look.shadowDistance;
    const float to = (cascade + 1 == cascades ? 1 : ends[std::min(cascade + 1, 3)]) * look.shadowDistance;
    // Written this way round, the test also turns away NaN.
    if (!(to > from)) return std::nullopt;

    const Vector3 forward = look.worldToCamera.Inverse().Direction({0, 0, -1});
    // How wide the view gets: between its left and right, and its bottom and top planes.
    const float slopeX =
        std::fabs(Dot(Vector3{look.planes[0].x, look.planes[0].y, look.planes[0].z}, forward));
    const float slopeY =
        std::fabs(Dot(Vector3{look.planes[2].x, look.planes[2].y, look.planes[2].z}, forward));
    // A plane's unit normal against the view direction gives the sine of the half angle: at 90
    // degrees it is 0.707 and the tangent 1. The lower limit keeps a very wide view from dividing
    // by zero. One plane of each pair is used, so the view is taken to be symmetric.
    auto tangent = [](float sine) { return sine / std::sqrt(std::max(1 - sine * sine, 1e-4f)); };
    // The distance from the axis to a corner at the far end. With tangents 0.3 and 0.4 and a part
    // from 14 to 24, it is 12, half the depth is 5 and the radius 13. The near corners lie closer
    // to the axis, so the sphere holds them too.
    const float wide = std::hypot(tangent(slopeX), tangent(slopeY)) * to, half = (to - from) / 2;
    const float radius = std::hypot(wide, half);
    const Vector3 center = look.origin + forward * (from + half);

    const Matrix4x4& light = results->visibleLights[size_t(lightIndex)].localToWorld;
    const Vector3 along = light.Direction({0, 0, 1});
    Matrix4x4 flip;
    // The light's place looks along +z, but a view looks along -z, so z is turned round.
    flip.m[2][2] = -1;
    ShadowSplit split;
    // The eye stands before the sphere by the radius and the near plane. With a radius of 13 and a
    // near plane of 2 the sphere covers depths 2 to 28, and the projection ends at just 28.
    split.view = flip * Matrix4x4::Place(center - along * (radius + nearPlane),
                                         LookRotation(along, light.Direction({0, 1, 0})), {1, 1, 1})
                            .Inverse();
    split.projection = Matrix4x4::Orthographic(-radius, radius, -radius, radius, 0, 2 * radius + nearPlane);
    split.sphere = {center.x, center.y, center.z, radius};
    return split;
}

void RenderContext::DrawShadows(const ShadowSettings& settings) {
    const int32_t tag = Shader::PropertyToID("ShadowCaster");
    if (IsStale(settings.results)) return;
    const auto& lights = settings.results->visibleLights;
    if (settings.lightIndex < 0 || size_t(settings.lightIndex) >= lights.size()) return;
    const Ref<Light>& light = lights[size_t(settings.lightIndex)].light;
    // With the test off, or the light gone, all bits are set and only renderers without any layer
    // are left out.
    const int32_t layers = light && settings.testRenderingLayers ? light->renderingLayerMask : -1;
    const Vector3 center{settings.sphere.x, settings.sphere.y, settings.sphere.z};
    Graphics& graphics = *Current().graphics;
    for (const auto& [renderer, box] : CastersOf(*settings.results)) {
        // The same test by spheres as in CastersOf, now against the part that this cascade covers.
        if ((box.center - center).Length() > settings.sphere.w + box.extents.Length()) continue;
        // The casters may have been gathered earlier in the frame, so the renderer can have ended
        // since.
        if (renderer->life != Life::Alive || !(renderer->renderingLayerMask & layers)) continue;
        for (const Ref<Material>& material : renderer->sharedMaterials) {
            if (!material || !material->shader) continue;
            const auto& passes = material->shader->passes;
            // Only the first pass with the tag is drawn, unlike in AddPasses, where each match
            // counts.
            auto caster =
                std::find_if(passes.begin(), passes.end(), [&](const auto& p) { return p.tagId == tag; });
            if (caster == passes.end()) continue;
            if (!graphics.CheckDraw("DrawShadows", material.Get(), int32_t(caster - passes.begin()))) return;
            graphics.CountDraw(material.Get(), int32_t(caster - passes.begin()),
                               [&, r = renderer] { return Triangles(*r, material.Get()); });
            graphics.Trace("shadow", [&, r = renderer] { return r->Name() + " with " + material->Name(); });
        }
    }
}

}  // namespace engine
