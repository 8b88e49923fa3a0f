/*
 * Scans a scene's parts into items, each a direct child with its renderers, and shows or hides
 * them by distance from a center point. Initialize does the scan, and Update then sweeps through
 * the items in portions. Each change of a renderer's state goes on to the mesh and material
 * loaders, which load or cancel what it needs. With asset bundles, Update waits until
 * StartLoadMesh has made the mesh loader. Classes belong to items purely by position, so the scan
 * has to visit objects in the order in which the class list was written.
 */
#include "scene/SceneCullingModels.h"

#include <utility>

#include "assets/RendererVisibles.h"
#include "base/Format.h"
#include "core/GameLayers.h"
#include "core/SystemInfos.h"
#include "engine/Log.h"
#include "scene/SceneComponents.h"

namespace QelEngine::WebGL {

using engine::Ref;
using engine::Vector3;

// The order matters: the lists of classes, sizes and ids are matched by position to walks over
// these parts, so another order would pair entries with the wrong objects.
static constexpr const char* Parts[] = {"Models", "Waters", "Colliders"};

// ---- the scan -----------------------------------------------------------------------------------

static Vector3 SizeOf(const engine::SceneObject& object,
                      const std::vector<Ref<engine::Renderer>>& renderers) {
    if (renderers.empty()) return {};
    // With several renderers the object's own position counts into the box: parts from x 10 to 12
    // under an object at x 0 give a width of 12, not 2. A single renderer replaces this start with
    // its own bounds.
    engine::Bounds around{object.Transform().Position(), {}};
    if (renderers.size() == 1) around = renderers.front()->WorldBounds();
    for (const auto& renderer : renderers) around.Add(renderer->WorldBounds());
    return around.extents * 2;
}

// What was batched has its middle elsewhere.
static Vector3 PlaceOf(const engine::SceneObject& object) {
    const auto batch = object.Get<SceneBatchRenderer>();
    return batch ? batch->centerPosition : object.Transform().Position();
}

static CullingDisType CalcCullDistance(const engine::SceneObject& object, Vector3 size) {
    // Walkable ground is exempt from culling, whatever its size.
    if (object.layer == GameLayers::Walkable()) return CullingDisType::CullNone;
    // The size goes in as the squared diagonal: a box of 3 by 4 by 12 gives 9 + 16 + 144 = 169,
    // and its height of 4 passes the test for below 8.
    return CalcCullingDisType(Dot(size, size), object.layer, size.y < 8);
}

// Walks the scene's parts and, beside them, the list of classes.
class SceneCullingModels::Scan {
public:
    explicit Scan(const std::vector<int32_t>& types) : cullingDisTypes(types) {}

    // Takes one class for the object and then one for each valid renderer. An object with 2 valid
    // renderers that starts at index 5 uses 5, 6 and 7, and the next object starts at 8.
    CullingItem Read(const engine::SceneObject& object) {
        const auto renderers = object.GetInChildren<engine::Renderer>();
        CullingItem item{
            &object.Transform(), GetCullingDistance(object, SizeOf(object, renderers)), PlaceOf(object), {}};
        for (const auto& renderer : renderers) {
            // Skipped before a class is taken, so a renderer that is disabled at the scan must
            // have no entry in the list.
            if (!CalcIsRenererValid(*renderer)) continue;
            const engine::SceneObject& owner = renderer->Owner();
            // Judged by the layer and bounds of the renderer's own object, not by those of the
            // item.
            const CullingDisType type = GetCullingDistance(owner, renderer->WorldBounds().extents * 2);
            // Nobody loads materials for a scene that carries its own.
            const bool isMaterialReady = !renderer->SharedMaterial() || !SystemInfos::s_isAssetBundle;
            item.cullingRenderers.push_back(
                std::make_shared<CullingRenderItem>(renderer, type, PlaceOf(owner), isMaterialReady));
        }
        return item;
    }

private:
    CullingDisType GetCullingDistance(const engine::SceneObject& object, Vector3 size) {
        // Counts on even where the list isn't read or is too short, so the index in the error is
        // the true place in the walk.
        const size_t index = next++;
        if (!SystemInfos::s_isAssetBundle) return CalcCullDistance(object, size);
        if (index < cullingDisTypes.size()) return ToCullingDisType(cullingDisTypes[index]);
        if (!cullingDisTypes.empty())
            engine::LogError(base::Format("[SceneOptimize] CalcCullDistance失败, {0}  {1} {2}", object.Name(),
                                          index, cullingDisTypes.size()));
        // Whatever has no class stays uncullled by class. An entirely empty list gets here without
        // an error for each object.
        return CullingDisType::CullNone;
    }

    // A reference, so a Scan must not outlive the list it was given.
    const std::vector<int32_t>& cullingDisTypes;
    size_t next = 0;
};

bool SceneCullingModels::CalcIsRenererValid(const engine::Renderer& renderer) {
    return renderer.IsEnabled() && renderer.Owner().IsActive();
}

// Of this scene, whatever else is open beside it.
Ref<engine::SceneObject> SceneCullingModels::FindPart(const char* name) const {
    const auto part = rootGo ? rootGo->FindChild(name) : nullptr;
    // An inactive part counts as missing, so its children use up no classes.
    return part && part->IsActive() ? part : nullptr;
}

std::vector<SceneCullingModels::CullingItem> SceneCullingModels::GetAllObjects() const {
    std::vector<CullingItem> found;
    // One scan serves all the parts, so the index runs on from the last child of one part to the
    // first of the next.
    Scan scan(cullingDisTypes);
    for (const char* name : Parts)
        if (const auto part = FindPart(name))
            for (const engine::SceneObject* child : part->Children())
                if (child->IsActive()) found.push_back(scan.Read(*child));
    return found;
}

std::vector<Ref<engine::MeshFilter>> SceneCullingModels::GetCullingMeshFilters() const {
    // Unlike the scan, this walk doesn't ask whether a child is active or a renderer valid. The
    // size, mesh and material lists follow this order and can't be indexed by places in the class
    // list.
    std::vector<Ref<engine::MeshFilter>> found;
    for (const char* name : Parts)
        if (const auto part = FindPart(name))
            for (const auto& filter : part->GetInChildren<engine::MeshFilter>(true)) found.push_back(filter);
    return found;
}

std::map<CullingDisType, std::vector<Ref<engine::Transform>>> SceneCullingModels::GetFilterCullingObjects()
    const {
    std::map<CullingDisType, std::vector<Ref<engine::Transform>>> found;
    // Grouped by the item's own class; those of its renderers play no part. The scan is made anew,
    // apart from cullingList.
    for (const CullingItem& item : GetAllObjects()) found[item.cullingDisType].push_back(item.transform);
    return found;
}

void SceneCullingModels::CheckCullingCountMatch() const {
    size_t count = 0;
    // One entry for the item and one for each renderer: two items with 2 and 0 renderers need 3 +
    // 1 = 4. A mismatch is only logged.
    for (const CullingItem& item : cullingList) count += 1 + item.cullingRenderers.size();
    if (count != cullingDisTypes.size())
        engine::LogError(base::Format("[SceneCullingModels]裁剪数量配置不一致，请用工具生成, {0}  {1}", count,
                                      cullingDisTypes.size()));
}

void SceneCullingModels::Initialize(const Ref<engine::SceneObject>& main, std::vector<int32_t> disTypes,
                                    std::vector<int32_t> sizeTypes, std::vector<int32_t> itsMeshIds,
                                    std::vector<int32_t> itsMaterialIds) {
    rootGo = main;
    cullingDisTypes = std::move(disTypes);
    meshSizeTypes = std::move(sizeTypes);
    meshIds = std::move(itsMeshIds);
    materialIds = std::move(itsMaterialIds);
    isInitialized = true;
    // The scan reads rootGo and cullingDisTypes, so both have to be set by now.
    cullingList = GetAllObjects();
    CheckCullingCountMatch();
}

void SceneCullingModels::OnDestroy() {
    isInitialized = false;
    // The member is emptied before the call, so code reached from the loader's OnDestroy finds no
    // loader here. The list below is taken out in the same way.
    if (const auto loader = std::exchange(sceneMeshLoader, nullptr)) loader->OnDestroy();
    if (const auto loader = std::exchange(sceneMaterialLoader, nullptr)) loader->OnDestroy();
    for (const CullingItem& item : std::exchange(cullingList, {})) {
        if (item.transform) engine::Destroy(&item.transform->Owner());
        // Done even for an item whose object is already gone, since it goes by the renderer.
        for (const RenderItem& shown : item.cullingRenderers) RendererVisibles::UnRegister(shown->renderer);
    }
}

// ---- showing what is near -----------------------------------------------------------------------

void SceneCullingModels::Update() {
    // With bundles, a renderer shown before the mesh loader exists would never ask for its mesh,
    // because SetRendererActive passes on changes only.
    if (isInitialized && (!SystemInfos::s_isAssetBundle || sceneMeshLoader)) UpdateCull(200);
}

void SceneCullingModels::UpdateCull(int32_t maxCheckCount) {
    const auto center = centerPoint.Position();
    // Without a center everything keeps its present state.
    if (!center) return;
    sweep.Step(maxCheckCount, cullingList.size(), *center, [&](size_t index) {
        CullingItem& item = cullingList[index];
        if (!item.transform) return;
        // With culling off, each item becomes visible as the sweep reaches it.
        const bool isVisible =
            !isCullEnable || CalcDistanceVisible(ModelCullingDistances, cullingDistanceFactor,
                                                 item.cullingDisType, item.position, *center);
        SetCullingObjActive(item, *center, isCullEnable, isVisible);
    });
}

// Of a large thing, the small parts go out of sight before it does.
void SceneCullingModels::SetCullingObjActive(CullingItem& item, Vector3 center, bool isChildRule,
                                             bool isVisible) {
    constexpr float AlwaysVisible = 100;
    item.isActive = isVisible;
    // Parts can differ from their item only if it is visible and has at least two renderers. A
    // single renderer follows its item, and a hidden item hides all its parts.
    const bool isEachByItself = isChildRule && isVisible && item.cullingRenderers.size() > 1;
    for (const RenderItem& part : item.cullingRenderers) {
        const CullingDisType type = part->cullingDisType;
        // Classes are compared as numbers. For an item of value 10, a part of 7 is 3 below and
        // goes with the item, while one of 6 is 4 below and is judged by its own distance, unless
        // it lies above Cull180. A part with a higher class than its item also counts as large.
        const bool isLarge = type > CullingDisType::Cull180 || int(item.cullingDisType) - int(type) <= 3;
        SetRendererActive(part, isEachByItself && !isLarge
                                    ? CalcDistanceVisible(ModelCullingDistances, cullingDistanceFactor, type,
                                                          part->position, center, AlwaysVisible)
                                    : isVisible);
    }
}

void SceneCullingModels::SetRendererActive(const RenderItem& item, bool isVisible) {
    // Only a change gets past here, so repeated sweeps don't ask the loaders again for the same
    // renderer.
    if (item->IsActive() == isVisible) return;
    // Set before the loaders are told, so that the item given to the material loader already has
    // its new state.
    item->SetIsActive(isVisible);
    if (sceneMeshLoader)
        isVisible ? sceneMeshLoader->TryLoadMesh(item->renderer)
                  : sceneMeshLoader->TryCancelLoadMesh(item->renderer);
    if (sceneMaterialLoader)
        isVisible ? sceneMaterialLoader->TryLoadMaterial(item)
                  : sceneMaterialLoader->TryCancelLoadMaterial(item);
}

void SceneCullingModels::SetCullEnable(bool enable, bool immediately) {
    isCullEnable = enable;
    // The other cases are left to the sweeps that follow, which read isCullEnable.
    if (enable || !immediately || !sceneMeshLoader) return;
    // Each renderer follows its item here, as the child rule is off, so the zero center is never
    // used. Items of class CullNone are left to the sweep.
    for (CullingItem& item : cullingList)
        if (item.cullingDisType < CullingDisType::CullNone && item.transform)
            SetCullingObjActive(item, {}, false, true);
}

// ---- content ------------------------------------------------------------------------------------

void SceneCullingModels::StartLoadMesh(const std::string& bundleName,
                                       const Callback& highPriorityMeshLoadComplete) {
    if (sceneMeshLoader) return;
    // Kept even if its initialization returns false, which lets Update begin culling all the same.
    sceneMeshLoader = std::make_shared<SceneMeshLoader>();
    // A bundle "town_main" has its meshes in "town/scenemeshs".
    const std::string directory = base::ReplaceAll(bundleName, "_main", "/scenemeshs");
    if (!sceneMeshLoader->InitializeMeshRenderers(GetCullingMeshFilters(), meshSizeTypes, meshIds, directory,
                                                  highPriorityMeshLoadComplete))
        highPriorityMeshLoadComplete(false);
}

void SceneCullingModels::StartLoadMaterial(const std::string& bundleName, bool isUseLod,
                                           const Callback& loadComplete) {
    // Made at the first call only. A later one, say with another isUseLod, starts a load on the
    // same loader.
    if (!sceneMaterialLoader) {
        sceneMaterialLoader = std::make_shared<SceneMaterialLoader>();
        if (!sceneMaterialLoader->InitializeMeshRenderers(GetCullingMeshFilters(), materialIds, bundleName,
                                                          rootGo->Get<MaterialAttach>())) {
            if (loadComplete) loadComplete(false);
            return;
        }
    }
    // The copy keeps the loader alive should the callback lead to OnDestroy, which lets go of the
    // member.
    const auto loader = sceneMaterialLoader;
    loader->StartLoadMaterial(bundleName, isUseLod, loadComplete);
}

void SceneCullingModels::StartCullingForLoad() {
    // Set directly and not through SetRendererActive, so the loaders get no cancel calls. The
    // sweep below then sees a change for each visible renderer and asks for its content.
    for (const CullingItem& item : cullingList)
        for (const RenderItem& part : item.cullingRenderers) part->SetIsActive(false);
    // The high limit lets one call reach the whole list, where Update would need several.
    UpdateCull(99999);
    UpdateAssetLoader();
}

// A loader may tell somebody who ends the scene.
void SceneCullingModels::UpdateAssetLoader() {
    // The copy holds the loader until its Update returns. The material loader is looked up only
    // afterwards, so if the scene was ended meanwhile it is null and skipped.
    if (const auto loader = sceneMeshLoader) loader->Update();
    if (const auto loader = sceneMaterialLoader) loader->Update();
}

}  // namespace QelEngine::WebGL
