/*
 * Turns the setting's lists of archive and asset names into tables that tell how an asset may be
 * unloaded and how a game object may be destroyed. Initialize fills the tables afresh, and the
 * getters look names up in them. Templates marked to stay add entries later, once they are loaded,
 * for themselves and for the textures and meshes they use. Apart from that, the preload list of
 * the born scene is chosen here by the role's profession and sex. All of it lives in one static
 * state, which Dispose empties.
 */
#include "assets/WebGLBaseRes.h"

#include <charconv>
#include <optional>
#include <sstream>
#include <string_view>
#include <unordered_map>
#include <utility>

#include "assets/MaterialDatas.h"
#include "assets/MeshAttach.h"
#include "assets/TypedPools.h"
#include "base/Format.h"
#include "delivery/WebGLBundleCache.h"
#include "delivery/WebGLDatabase.h"
#include "engine/FieldVisitor.h"
#include "engine/Log.h"

namespace QelEngine::WebGL {

// The names are strings of their own, so renaming a member doesn't change what the visitor is
// given.
void WebGLBaseResSetting::Fields(engine::FieldVisitor& v) {
    v("cacheAbNames", cacheAbNames);
    v("unloadInMemWarmNames", unloadInMemWarmNames);
    v("unloadInMemDangerousNames", unloadInMemDangerousNames);
    v("notUnloadNames", notUnloadNames);
    v("destoryInMemWarmNames", destoryInMemWarmNames);
    v("destoryInMemDangerousNames", destoryInMemDangerousNames);
    v("notDestoryNames", notDestoryNames);
    v("notDestoryTemplateAndAttach", notDestoryTemplateAndAttach);
    v("enterBornScenePreloadAsset", enterBornScenePreloadAsset);
}

template <class Policy>
using Policies = std::unordered_map<std::string, Policy>;

namespace {
struct State {
    Policies<AssetUnloadPolicy> assetUnloadPolicyDic;
    Policies<GoDestroyPolicy> goDestroyPolicyDic;
    std::unordered_map<std::string, bool> donotDestroyGoAndAttachDic;  // false until the template is loaded
    WebGLBaseResSetting::Names enterBornScenePreloadAsset;
    std::vector<WebGLBaseRes::PreloadAssetItem> enterScenePreloadAssets;
};
State state;
}  // namespace

// The first list that holds a name decides.
template <class Policy>
static void Enter(Policies<Policy>& policies, const WebGLBaseResSetting::Names& names, Policy policy) {
    for (const std::string& name : names) policies.try_emplace(name, policy);
}

// Archive and asset names share one table and one key space. A hit for the archive ends the
// search, even when the asset has an entry with another policy.
template <class Policy>
static Policy Find(const Policies<Policy>& policies, const std::string& abName,
                   const std::string& assetName) {
    for (const std::string* name : {&abName, &assetName})
        if (auto found = policies.find(*name); found != policies.end()) return found->second;
    return Policy::Normal;
}

void WebGLBaseRes::Initialize(const WebGLBaseResSetting& setting) {
    // Built aside and moved in as a whole, so nothing of an earlier setting survives: entries
    // added for loaded templates and the chosen preload list go too.
    State next;
    // The order of these calls is the precedence. A name in both unloadInMemWarmNames and
    // notUnloadNames ends as UnloadInMemWarm, since the later entry is not taken.
    Enter(next.assetUnloadPolicyDic, setting.unloadInMemWarmNames, AssetUnloadPolicy::UnloadInMemWarm);
    Enter(next.assetUnloadPolicyDic, setting.unloadInMemDangerousNames,
          AssetUnloadPolicy::UnloadInMemDangerous);
    Enter(next.assetUnloadPolicyDic, setting.notUnloadNames, AssetUnloadPolicy::NotUnload);
    Enter(next.goDestroyPolicyDic, setting.destoryInMemWarmNames, GoDestroyPolicy::DestroyInMemWarm);
    Enter(next.goDestroyPolicyDic, setting.destoryInMemDangerousNames,
          GoDestroyPolicy::DestroyInMemDangerous);
    Enter(next.goDestroyPolicyDic, setting.notDestoryNames, GoDestroyPolicy::NotDestroy);
    // These have no effect on the policies yet; TryChangeDestroyPolicy adds the entries when it is
    // given the template.
    for (const std::string& name : setting.notDestoryTemplateAndAttach)
        next.donotDestroyGoAndAttachDic.try_emplace(name, false);
    next.enterBornScenePreloadAsset = setting.enterBornScenePreloadAsset;
    state = std::move(next);
    WebGLBundleCache::SetDontDestroy({setting.cacheAbNames.begin(), setting.cacheAbNames.end()});
}

void WebGLBaseRes::Dispose() {
    state = {};
    WebGLBundleCache::SetDontDestroy({});
}

bool WebGLBaseRes::IsHoldCacheAb(const std::string& abName) {
    return WebGLBundleCache::IsBundleDontDestory(abName);
}

AssetUnloadPolicy WebGLBaseRes::GetAssetUnloadPolicy(const std::string& abName,
                                                     const std::string& assetName) {
    return Find(state.assetUnloadPolicyDic, abName, assetName);
}

GoDestroyPolicy WebGLBaseRes::GetGoDestroyPolicy(const std::string& abName, const std::string& assetName) {
    return Find(state.goDestroyPolicyDic, abName, assetName);
}

// Pins go by the asset name alone. A name that is pinned already, by the setting or by an earlier
// call, returns at once.
void WebGLBaseRes::SetDonotDestroyGoAndAttach(const std::string& abName, const std::string& assetName) {
    if (!state.donotDestroyGoAndAttachDic.try_emplace(assetName, false).second) return;
    // When Detection gives no object, the pin stays false and a later call with the loaded
    // template completes it.
    TryChangeDestroyPolicy(assetName, TemplatePools::Detection(abName, assetName));
    WebGLAssetPools::OnAssetDestroyPolicyChange(abName, assetName, AssetUnloadPolicy::NotUnload);
}

// A GUID without a path is passed over. A policy that the asset name already has in the table
// stays as it is.
static void KeepAsset(int32_t guidStrId) {
    std::string abName, assetName;
    if (!WebGLDatabase::GuidToPath(guidStrId, abName, assetName)) return;
    state.assetUnloadPolicyDic.try_emplace(assetName, AssetUnloadPolicy::NotUnload);
    WebGLAssetPools::OnAssetDestroyPolicyChange(abName, assetName, AssetUnloadPolicy::NotUnload);
}

// Does its work once for a pinned name: it needs a loaded template and a pin that is still false.
// Names that aren't pinned are ignored.
void WebGLBaseRes::TryChangeDestroyPolicy(const std::string& assetName,
                                          const engine::Ref<engine::SceneObject>& templateObject) {
    auto pin = state.donotDestroyGoAndAttachDic.find(assetName);
    if (!templateObject || pin == state.donotDestroyGoAndAttachDic.end() || pin->second) return;
    pin->second = true;
    state.goDestroyPolicyDic.try_emplace(assetName, GoDestroyPolicy::NotDestroy);
    // Materials lead to their textures through the shared data of the material id, while meshes
    // are named by the component itself.
    if (const auto attach = templateObject->Get<MaterialAttach>())
        for (const auto& material : attach->materials)
            for (const auto& texture : *MaterialDatas::GetSharedMaterialAttachTextures(material.materialId))
                KeepAsset(texture.assetGuidStrId);
    if (const auto attach = templateObject->Get<MeshAttach>())
        for (const auto& mesh : attach->meshs) KeepAsset(mesh.guidStrId);
}

// ---- born scene ---------------------------------------------------------------------------------

// "1_0": profession and sex.
static bool ReadRole(std::string_view text, WebGLBaseRes::PreloadAssetItem& item) {
    // Reads "1_0" as 1, then '_', then 0, and the second number must reach the end of the text. So
    // "1", "_0" and "1_0x" are all refused.
    const char* end = text.data() + text.size();
    const auto prof = std::from_chars(text.data(), end, item.prof);
    if (prof.ec != std::errc() || prof.ptr == end || *prof.ptr != '_') return false;
    const auto sex = std::from_chars(prof.ptr + 1, end, item.sex);
    return sex.ec == std::errc() && sex.ptr == end;
}

void WebGLBaseRes::TryAddBornScenePreloadAsset(int32_t roleProf, int32_t roleSex) {
    // A list that has entries is kept, even for another role. When nothing matched, it is still
    // empty and the next call chooses again.
    if (!state.enterScenePreloadAssets.empty()) return;
    for (const std::string& line : state.enterBornScenePreloadAsset) {
        std::vector<std::string> parts;
        std::istringstream in(line);
        for (std::string part; std::getline(in, part, ',');) parts.push_back(part);
        // Lines with another number of parts are skipped without a message; a bad role in a line
        // of three is logged.
        if (parts.size() != 2 && parts.size() != 3) continue;
        // The last two parts are archive and asset. "ab,hero" leaves prof and sex at -1 and is
        // taken for any role; "1_0,ab,hero" is taken only for profession 1 and sex 0.
        PreloadAssetItem item{.bundleName = parts.end()[-2], .assetName = parts.back()};
        if (parts.size() == 3 && !ReadRole(parts[0], item))
            engine::LogError(base::Format("[WebGLBaseRes] TryAddBornScenePreloadAsset, Error!, {0}", line));
        else if (parts.size() == 2 || (item.prof == roleProf && item.sex == roleSex))
            state.enterScenePreloadAssets.push_back(std::move(item));
    }
}

const std::vector<WebGLBaseRes::PreloadAssetItem>& WebGLBaseRes::GetEnterScenePreloadAssets() {
    // A reference into the state, so its content changes with Initialize and Dispose.
    return state.enterScenePreloadAssets;
}

}  // namespace QelEngine::WebGL
