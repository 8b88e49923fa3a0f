/*
 * Keeps one entry for each living object that carries an effect or an actor, and charges its
 * active time to the skinned meshes below it. Enable and disable hooks run the entry's clock, and
 * Update looks up the template name a little later. CalcSkins then moves the time into records
 * shared by all owners of the same template. It runs when an owner is destroyed and, for those
 * still living, when the table is written.
 */
#include "diagnostics/profiles/WebGLSkinProfile.h"

#include <algorithm>
#include <cmath>

#include "actors/IActorRender.h"
#include "assets/SceneObjects.h"
#include "base/Format.h"
#include "core/QELTime.h"
#include "diagnostics/profiles/AssetTexts.h"
#include "engine/SceneObject.h"

namespace QelEngine::WebGL {

using engine::Ref;
using engine::SceneObject;

void WebGLSkinProfile::ReceiveHooks() {
    Receive<&WebGLSkinProfile::OnEffectEnable>(SkinHooks::OnEffectEnable);
    Receive<&WebGLSkinProfile::OnEffectDisable>(SkinHooks::OnEffectDisable);
    Receive<&WebGLSkinProfile::OnEffectDestroy>(SkinHooks::OnEffectDestroy);
    Receive<&WebGLSkinProfile::OnActorRenderEnable>(SkinHooks::OnActorRenderEnable);
    Receive<&WebGLSkinProfile::OnActorRenderDisable>(SkinHooks::OnActorRenderDisable);
    Receive<&WebGLSkinProfile::OnActorRenderDestroy>(SkinHooks::OnActorRenderDestroy);
}

// ---- owners -------------------------------------------------------------------------------------

// Nobody told of those that ended since the last stop. Its report has their time until then.
void WebGLSkinProfile::Start() {
    TableProfile::Start();
    // Dead owners have to leave before the loop below, which calls IsActive through each reference
    // that is left.
    std::erase_if(goDic, [](const auto& known) { return !known.second.go; });
    for (auto& [id, item] : goDic)
        if (!item.go->IsActive()) item.active.Drop();
}

void WebGLSkinProfile::OnEffectEnable(const Ref<QELEffect>& effect) {
    OnObjectEnable(&effect->Owner()).effect = effect;
}
void WebGLSkinProfile::OnEffectDisable(const Ref<QELEffect>& effect) { OnObjectDisable(&effect->Owner()); }
void WebGLSkinProfile::OnEffectDestroy(const Ref<QELEffect>& effect) { OnObjectDestroy(&effect->Owner()); }

void WebGLSkinProfile::OnActorRenderEnable(const Actor& actorRender) {
    OnObjectEnable(actorRender->GetSceneObject()).actorRender = actorRender;
}
void WebGLSkinProfile::OnActorRenderDisable(const Actor& actorRender) {
    OnObjectDisable(actorRender->GetSceneObject());
}
void WebGLSkinProfile::OnActorRenderDestroy(const Actor& actorRender) {
    OnObjectDestroy(actorRender->GetSceneObject());
}

WebGLSkinProfile::GoItem& WebGLSkinProfile::OnObjectEnable(const Ref<SceneObject>& go) {
    // An object that is both an effect and an actor gets one entry and so one clock; the caller
    // fills in its own reference. The returned reference stays valid while other entries come and
    // go, as a std::map does not move its elements.
    GoItem& item = goDic[go.InstanceId()];
    item.go = go;
    item.active.Begin(QELTime::GetFrameTime());
    // An object enabled twice before the next Update is listed twice, which does no harm: the
    // second lookup finds the name already set.
    if (item.assetName.empty()) newOwners.push_back(go.InstanceId());
    return item;
}

void WebGLSkinProfile::OnObjectDisable(const Ref<SceneObject>& go) {
    if (const auto found = goDic.find(go.InstanceId()); found != goDic.end())
        found->second.active.End(QELTime::GetFrameTime());
}

void WebGLSkinProfile::OnObjectDestroy(const Ref<SceneObject>& go) {
    // The extracted node owns the entry until this method returns, so CalcSkins can still read it
    // though the map no longer has it.
    auto item = goDic.extract(go.InstanceId());
    if (item) CalcSkins(item.mapped());
}

// The pool knows an object's template from after its first enabling until before its last disabling.
void WebGLSkinProfile::Update() {
    // Each id gets one try here, and those destroyed in the meantime are skipped. If the name is
    // still unknown, the next enabling lists the id again, and CalcSkins tries once more.
    for (const int32_t id : std::exchange(newOwners, {}))
        if (const auto found = goDic.find(id); found != goDic.end()) TryCalcAbAssetName(found->second);
}

void WebGLSkinProfile::TryCalcAbAssetName(GoItem& item) {
    if (item.go && item.assetName.empty())
        SceneObjects::TryGetGoAbAssetName(item.go, item.abName, item.assetName);
}

// ---- records ------------------------------------------------------------------------------------

WebGLSkinProfile::Renderers WebGLSkinProfile::GetSkinnedMeshRenderers(const GoItem& item) {
    Renderers renderers;
    // The effect's renderers come before the actor's. This order matters, because CalcSkins
    // matches renderers to records by position.
    if (item.effect) renderers = item.effect->Owner().GetInChildren<engine::SkinnedMeshRenderer>();
    if (item.actorRender)
        std::ranges::copy(item.actorRender->GetSkinnedMeshRenderers(), std::back_inserter(renderers));
    return renderers;
}

static constexpr std::string_view LodEndings[] = {"_lod1", "_lod2"};

// Hands the owner's time over to the records of its renderers; one that shows none keeps it.
void WebGLSkinProfile::CalcSkins(GoItem& item) {
    if (!item.go) return;
    TryCalcAbAssetName(item);
    const Renderers renderers = GetSkinnedMeshRenderers(item);
    if (renderers.empty()) return;
    // Owners with the same key share their records, so two copies of one template that were active
    // for 10 s each add up to 20 s. Without a template name the object's own name has to serve as
    // the key.
    auto& records =
        skinRecordsDic[item.assetName.empty() ? item.go->Name()
                                              : base::Format("{0}#{1}", item.abName, item.assetName)];
    const float time = item.active.Total(QELTime::GetFrameTime());
    for (size_t i = 0; i < renderers.size(); ++i) {
        // The index passes the end by one at most, since a missing record is added at once: with
        // two records, the third renderer adds the third.
        if (i == records.size()) records.push_back({.name = renderers[i]->Name()});
        SkinRecordItem& record = records[i];
        record.totalActiveTime += time;
        const auto& mesh = renderers[i]->SharedMesh();
        // A renderer without a mesh still counts its time, but leaves the mesh name and triangles
        // of earlier owners as they were.
        if (!mesh) continue;
        record.meshName = mesh->Name();
        // A mesh named "body_lod1" fills slot 1 and "body" slot 0, so one record gathers all three
        // counts as the levels are seen. A later mesh of the same level overwrites the count.
        const size_t lod = record.meshName.ends_with(LodEndings[0])   ? 1
                           : record.meshName.ends_with(LodEndings[1]) ? 2
                                                                      : 0;
        record.triangleCounts[lod] = TriangleCount(*mesh);
    }
    // The time is now in the records; if the clock ran on from its old start, the next call would
    // add it again.
    item.active.Restart(QELTime::GetFrameTime());
}

static std::string Without(std::string text, std::initializer_list<std::string_view> parts) {
    for (const std::string_view part : parts) text = base::ReplaceAll(std::move(text), part);
    return text;
}

std::string WebGLSkinProfile::WriteTable() {
    // Living owners have not handed over their time yet, so without this pass they would be short
    // of it or absent.
    for (auto& [id, item] : goDic) CalcSkins(item);
    std::string table =
        "power, abName, assetName, skinName, meshName, totalActiveTime(s), triangleCount, triangleCountLod1, "
        "triangleCountLod2\n";
    auto orDash = [](int32_t count) { return count == 0 ? "-" : std::to_string(count); };
    for (const auto& [key, records] : skinRecordsDic) {
        const size_t split = key.find('#');
        // Only a key with exactly one '#' is split. Any other is written whole as the asset name,
        // with a dash for the archive.
        const bool isNamed = split != key.npos && split == key.rfind('#');
        const std::string abName = isNamed ? key.substr(0, split) : "-";
        const std::string assetName =
            Without(isNamed ? key.substr(split + 1) : key, {"(Clone)", SceneObjects::templateExtension});
        for (const SkinRecordItem& record : records) {
            const auto& counts = record.triangleCounts;
            // Rounded before use, so that the power agrees with the time in the same row.
            const double time = std::nearbyint(record.totalActiveTime);
            // Minutes weigh 0.8 and thousands of triangles 0.2, taking the largest of the three
            // counts: 120 s and 5000 triangles give 1.6 + 1.0 = 2.6.
            const double power = time / 60 * 0.8f + float(std::ranges::max(counts)) / 1000 * 0.2f;
            table += base::Format(
                "{0:0.0}, {1}, {2}, {3}, {4}, {5:0}, {6}, {7}, {8}\n", power, abName, assetName, record.name,
                record.meshName.empty() ? "-" : Without(record.meshName, {LodEndings[0], LodEndings[1]}),
                time, orDash(counts[0]), orDash(counts[1]), orDash(counts[2]));
        }
    }
    return table;
}

}  // namespace QelEngine::WebGL
