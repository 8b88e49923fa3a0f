/*
 * Keeps small copies of UI pictures in memory, loaded from packs of archives, and hands them out
 * by name. A pack comes in through RequestPack, either for a template through TryLoadTemplateLod
 * or from the background list that Update works through one pack at a time. Its archives are then
 * emptied into textureDic and spriteAtlasDic, at once or over several Updates. All of this shares
 * one `state`: Initialize fills it, OnGameStop swaps it for a fresh one, and its texture total
 * decides whether templates may load more.
 */
#include "assets/UILods.h"

#include <algorithm>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <utility>

#include "assets/SceneObjects.h"
#include "base/Format.h"
#include "core/SystemInfos.h"
#include "delivery/FetchPack.h"
#include "delivery/StringPool.h"
#include "delivery/WebGLBundleCache.h"
#include "delivery/WebGLLzmaBundles.h"
#include "delivery/WebGLMemory.h"
#include "engine/Archive.h"
#include "engine/FieldVisitor.h"
#include "engine/Log.h"
#include "engine/SpriteAtlas.h"
#include "ui/graphics/UIData.h"

namespace QelEngine::WebGL {

using engine::Ref;
using engine::Sprite;
using engine::Texture;

// The budget is checked before a step and not after it, so the last step may overrun: three
// dropped archives and four pictures go 20, 19, 18, 17, 12, 7, 2, -3.
static constexpr int32_t FrameBudgetUnits = 20, AssetCost = 5, DropCost = 1;
static constexpr int32_t LargeTexture = 524288;  // pixels

namespace {

enum class LoadState { None, Loading, Loaded };

struct Template {
    std::vector<int32_t> packageStrIdList;
    LoadState loadState = LoadState::None;
};

struct SpriteAtlasItem {
    Ref<engine::SpriteAtlas> spriteAtlas;
    std::unordered_map<std::string, Ref<Sprite>>
        spriteDic;  // as they were asked for; null for those it lacks
};

// An archive of a pack, until all its pictures are loaded.
struct LoadABAssetsItem {
    std::string abName;
    std::vector<std::string> waitLoadQueue;
};

struct State {
    bool isInitialized = false;
    bool isUse = false;
    UILods::Totals totals;
    int64_t maxMemSizeLimit = 0;
    std::map<std::pair<std::string, std::string>, Template> templates;  // by archive and asset
    std::unordered_map<std::string, Ref<Texture>> textureDic;
    std::unordered_set<Ref<Texture>> countedTextures;  // these, and what atlases brought with their sprites
    std::unordered_map<std::string, SpriteAtlasItem> spriteAtlasDic;  // by the archive of the full atlas
    std::unordered_set<std::string> loadedPackage;                    // asked for by templates
    std::deque<LoadABAssetsItem> waitLoadAbAssetsQueue;

    bool isStartSteal = false;
    bool isStealing = false;
    std::deque<std::string> waitStealLodLzma;

    std::unordered_set<std::string> collectWarmedNameSet;  // textures looked at for the authors
    std::vector<std::string> excludeCollectRawimagePrefixList;
    std::unordered_set<std::string> excludeAbSet, excludeTemplateAbSet;
};
State state;

}  // namespace

// ---- settings -----------------------------------------------------------------------------------

void UILodsSetting::TemplateItem::Fields(engine::FieldVisitor& v) {
    v("abNameStrId", abNameStrId);
    v("assetNameStrId", assetNameStrId);
    v("packageStrIdList", packageStrIdList);
}
void UILodsSetting::Fields(engine::FieldVisitor& v) {
    v("isUse", isUse);
    v("lowMemSizeLimit", lowMemSizeLimit);
    v("normalMemSizeLimit", normalMemSizeLimit);
    v("bigMemSizeLimit", bigMemSizeLimit);
    v("stealLoadPackage", stealLoadPackage);
    v("templates", templates);
    v("excludeCollectRawimagePrefixList", excludeCollectRawimagePrefixList);
    v("excludeAbList", excludeAbList);
    v("excludeTemplateAbList", excludeTemplateAbList);
}

static void ReportPackages(const std::string& assetName, const std::vector<int32_t>& packages) {
    if (!SystemInfos::GetIsDebugMode() || packages.size() <= 4) return;
    engine::LogError(base::Format("[UILods] {0}依赖了过多LOD包,  {1}个", assetName, packages.size()));
    for (int32_t id : packages)
        engine::LogInfo(base::Format("[UILods] {0}依赖LOD包{1}", assetName, StringPool::GetString(id)));
}

void UILods::Initialize(const UILodsSetting& setting) {
    state.isInitialized = true;
    state.isUse = setting.isUse;
    state.waitStealLodLzma.assign(setting.stealLoadPackage.begin(), setting.stealLoadPackage.end());
    state.excludeCollectRawimagePrefixList = setting.excludeCollectRawimagePrefixList;
    state.excludeAbSet = {setting.excludeAbList.begin(), setting.excludeAbList.end()};
    state.excludeTemplateAbSet = {setting.excludeTemplateAbList.begin(), setting.excludeTemplateAbList.end()};
    // By memory capacity.
    const int64_t limits[] = {setting.bigMemSizeLimit, setting.normalMemSizeLimit, setting.lowMemSizeLimit};
    // memoryCapacity serves as the index, so it must be 0, 1 or 2, for big, normal and low. The
    // shift turns MiB into bytes: 20 becomes 20971520.
    state.maxMemSizeLimit = limits[size_t(WebGLMemory::memoryCapacity)] << 20;
    for (const auto& item : setting.templates) {
        const std::string& assetName = StringPool::GetString(item.assetNameStrId);
        state.templates.try_emplace({StringPool::GetString(item.abNameStrId), assetName},
                                    Template{item.packageStrIdList});
        ReportPackages(assetName, item.packageStrIdList);
    }
}

void UILods::OnGameStop() {
    // The state is emptied before anything is destroyed. isInitialized is false from here on,
    // which makes RequestPack drop answers that are still under way.
    const State old = std::exchange(state, {});
    // textureDic needs no loop of its own, as TryLoadTexture passes each texture it stores to
    // Count, which puts it in this set.
    for (const auto& texture : old.countedTextures) engine::DestroyImmediate(texture);
    for (const auto& [name, item] : old.spriteAtlasDic) {
        for (const auto& [spriteName, sprite] : item.spriteDic) engine::DestroyImmediate(sprite);
        engine::DestroyImmediate(item.spriteAtlas);
    }
}

UILods::Totals UILods::GetTotals() { return state.totals; }

// ---- pictures -----------------------------------------------------------------------------------

static void Count(const Ref<Texture>& texture) {
    // Sprites of one atlas may share a texture; insert() lets its size into the totals just once.
    if (!texture || !state.countedTextures.insert(texture).second) return;
    const int32_t size = WebGLMemory::CalcAssetMemSize(texture);
    ++state.totals.totalTextureCount;
    state.totals.totalTextureSize += size;
    WebGLMemory::graphicMem += size;
}

static bool TryLoadTexture(engine::Archive& assetBundle, const std::string& textureName) {
    // The key is the asset's name without its archive, so the first texture of a name stays.
    // Returning true here also keeps LoadPicture from trying the name as an atlas.
    if (state.textureDic.contains(textureName)) return true;
    const auto texture = assetBundle.Load<Texture>(textureName);
    if (!texture) return false;
    state.textureDic.emplace(textureName, texture);
    Count(texture);
    return true;
}

static void TryLoadSpriteAtlas(engine::Archive& assetBundle, const std::string& abName,
                               const std::string& atlasName) {
    // `uis/lods/bag` is filed as `uis/bag`, the name that TryGetLodSprite must be given. One atlas
    // is kept per archive, the first to load.
    const std::string fullAbName = base::ReplaceAll(abName, "uis/lods/", "uis/");
    if (state.spriteAtlasDic.contains(fullAbName)) return;
    if (const auto atlas = assetBundle.Load<engine::SpriteAtlas>(atlasName))
        state.spriteAtlasDic.emplace(fullAbName, SpriteAtlasItem{atlas, {}});
}

static void LoadPicture(engine::Archive& assetBundle, const std::string& abName,
                        const std::string& assetName) {
    if (!TryLoadTexture(assetBundle, assetName)) TryLoadSpriteAtlas(assetBundle, abName, assetName);
}

Ref<Texture> UILods::TryGetLodTexture(const std::string& assetName) {
    const auto found = state.textureDic.find(assetName);
    return state.isUse && found != state.textureDic.end() ? found->second : nullptr;
}

Ref<Sprite> UILods::TryGetLodSprite(const std::string& bundleName, const std::string& assetName) {
    const auto found = state.spriteAtlasDic.find(bundleName);
    if (!state.isUse || found == state.spriteAtlasDic.end()) return nullptr;
    SpriteAtlasItem& item = found->second;
    // try_emplace starts with a null sprite, so a name that the atlas lacks is remembered and
    // GetSprite runs once per name. The atlas's texture enters the totals here, with a sprite, and
    // not when the atlas is loaded.
    const auto [known, isNew] = item.spriteDic.try_emplace(assetName);
    if (isNew && item.spriteAtlas) known->second = item.spriteAtlas->GetSprite(assetName);
    const Ref<Sprite>& sprite = known->second;
    if (isNew && sprite) Count(sprite->texture);
    return sprite;
}

// ---- packs --------------------------------------------------------------------------------------

// What a read pack brought into the archive cache. Each archive goes once its pictures are loaded.
static std::vector<LoadABAssetsItem> ArchivesOf(const std::string& lzmaName) {
    std::vector<LoadABAssetsItem> items;
    if (const auto* abNames = WebGLLzmaBundles::GetAllABName(lzmaName))
        for (const std::string& abName : *abNames)
            if (const auto archive = WebGLBundleCache::PeekAssetBundle(abName))
                items.push_back({abName, archive->AssetNames()});
    return items;
}

static void SyncLoadLzmaAllAssets(const std::string& lzmaName) {
    // All pictures are loaded within the call, outside the frame budget. An archive is unloaded
    // after its last picture, since LoadPicture reads from it.
    for (const LoadABAssetsItem& item : ArchivesOf(lzmaName)) {
        const auto archive = WebGLBundleCache::PeekAssetBundle(item.abName);
        for (const std::string& name : item.waitLoadQueue) LoadPicture(*archive, item.abName, name);
        WebGLBundleCache::TryAssetBundleUnloadFalse(item.abName);
    }
}

static void AsyncLoadLzmaAllAssets(const std::string& lzmaName) {
    // An archive without assets is not queued, because UpdateLoadAbAssets takes back() of the
    // names without a check.
    for (LoadABAssetsItem& item : ArchivesOf(lzmaName))
        if (!item.waitLoadQueue.empty()) state.waitLoadAbAssetsQueue.push_back(std::move(item));
}

// One picture of the first archive that waits. Gives what that costs.
static int32_t UpdateLoadAbAssets() {
    LoadABAssetsItem& item = state.waitLoadAbAssetsQueue.front();
    const auto archive = WebGLBundleCache::PeekAssetBundle(item.abName);
    // The archive may have left the cache since it was queued; its remaining names are then given
    // up.
    if (!archive) {
        state.waitLoadAbAssetsQueue.pop_front();
        return DropCost;
    }
    LoadPicture(*archive, item.abName, item.waitLoadQueue.back());
    item.waitLoadQueue.pop_back();
    if (item.waitLoadQueue.empty()) {
        // `item` refers into the queue, so its name has to be used before pop_front destroys it.
        WebGLBundleCache::TryAssetBundleUnloadFalse(item.abName);
        state.waitLoadAbAssetsQueue.pop_front();
    }
    return AssetCost;
}

// `complete` hears of the end in any case, unless the run is over by then.
static void RequestPack(const std::string& lzmaName, LoadPriority loadPriority, bool isInBackground,
                        std::function<void()> complete) {
    const std::string md5 = WebGLLzmaBundles::GetLzmaMd5(lzmaName);
    const std::string filePath = base::Format("{0}_{1}", lzmaName, md5);
    // The lambda copies what it uses, as it may run after this call has returned. In the
    // background the pictures are queued for later Updates; otherwise they are loaded before it
    // returns.
    auto read = [=](BufferHandle pack) {
        if (isInBackground)
            return WebGLLzmaBundles::AsyncReadLzmaAndLoadAB(lzmaName, md5, std::move(pack), filePath,
                                                            [=] { AsyncLoadLzmaAllAssets(lzmaName); });
        if (!WebGLLzmaBundles::ReadLzmaAndLoadAB(lzmaName, md5, std::move(pack), filePath)) return false;
        SyncLoadLzmaAllAssets(lzmaName);
        return true;
    };
    // The answer is not looked at, so a failed pack completes like a good one. After OnGameStop a
    // template's callback would look for an entry that is gone, hence the check.
    auto done = [complete = std::move(complete)](const PackAnswer&) {
        if (state.isInitialized) complete();
    };
    FetchPack({.filePath = filePath,
               .read = read,
               .complete = done,
               .tryCount = 1,
               .timeout = 15,
               .loadPriority = loadPriority,
               .useHostCache = loadPriority > LoadPriority::High,
               .isOptional = true});
}

void UILods::StartSteal() { state.isStartSteal = true; }

void UILods::Update() {
    for (int32_t left = FrameBudgetUnits; left > 0 && !state.waitLoadAbAssetsQueue.empty();)
        left -= UpdateLoadAbAssets();
    if (!state.isStartSteal || state.isStealing || state.waitStealLodLzma.empty()) return;
    const std::string lzmaName = state.waitStealLodLzma.front();
    state.waitStealLodLzma.pop_front();
    // Set before the request: if the answer came inside the call, setting it afterwards would
    // leave it true and stop the background for good.
    state.isStealing = true;
    RequestPack(lzmaName, LoadPriority::Normal, true, [] { state.isStealing = false; });
}

// ---- templates ----------------------------------------------------------------------------------

static Template* FindTemplate(const std::string& bundleName, const std::string& assetName) {
    // Null means either that small copies are off or that the template is not listed. The pointer
    // stays good while other templates are added, because std::map does not move its elements.
    if (!state.isUse) return nullptr;
    const auto found = state.templates.find({bundleName, assetName});
    return found == state.templates.end() ? nullptr : &found->second;
}

bool UILods::IsNeedLoadTemplateLod(const std::string& bundleName, const std::string& assetName) {
    // The limit is checked before a load, not during it. With 10 MiB allowed and 9 MiB held, a
    // pack of 3 MiB still comes in whole and makes 12; after that the answer is false.
    return FindTemplate(bundleName, assetName) && state.totals.totalTextureSize < state.maxMemSizeLimit;
}

bool UILods::IsTemplateLodLoadComplete(const std::string& bundleName, const std::string& assetName) {
    const Template* item = FindTemplate(bundleName, assetName);
    // Also false for a template that is not listed, or that TryLoadTemplateLod turned away at the
    // limit, so a caller that waits for true needs IsNeedLoadTemplateLod first.
    return item && item->loadState == LoadState::Loaded;
}

// A pack is asked for once a run, whatever comes of it.
void UILods::TryLoadTemplateLod(const std::string& bundleName, const std::string& assetName,
                                LoadPriority loadPriority) {
    Template* item = FindTemplate(bundleName, assetName);
    if (!item || item->loadState == LoadState::Loaded ||
        state.totals.totalTextureSize >= state.maxMemSizeLimit)
        return;
    std::vector<std::string> packages;
    for (int32_t id : item->packageStrIdList)
        if (state.loadedPackage.insert(StringPool::GetString(id)).second)
            packages.push_back(StringPool::GetString(id));
    // Set before the requests, so that an answer inside the call can still move it on to Loaded.
    item->loadState = packages.empty() ? LoadState::Loaded : LoadState::Loading;
    // The copies of `done` share one counter. If a template lists three packs and one was asked
    // for earlier, two requests go out and the counter runs 2, 1, 0; the last answer, good or bad,
    // sets Loaded.
    auto done = [=, left = std::make_shared<size_t>(packages.size())] {
        if (--*left == 0) FindTemplate(bundleName, assetName)->loadState = LoadState::Loaded;
    };
    for (const std::string& lzmaName : packages)
        RequestPack(lzmaName, loadPriority, loadPriority == LoadPriority::Steal, done);
}

// ---- for authors --------------------------------------------------------------------------------

void UILods::OnCollectLoadTexture(const engine::SceneObject& image, const std::string& bundleName,
                                  const std::string& assetName, const Ref<Texture>& texture) {
    // The order of the tests counts: insert() comes after the test for a small copy but before the
    // one for size, so a texture that is too small is remembered as well. A texture of 1024 x 512
    // is exactly at the limit and goes on to the report.
    if (!state.isUse || !SystemInfos::s_isAssetBundle || !SystemInfos::GetIsDebugMode() ||
        state.textureDic.contains(assetName) || !state.collectWarmedNameSet.insert(assetName).second ||
        !texture || int64_t(texture->width) * texture->height < LargeTexture)
        return;
    const auto data = image.GetInParents<UIData>(true);
    std::string templateAb, templateAsset;
    if (!data || !SceneObjects::TryGetGoAbAssetName(&data->Owner(), templateAb, templateAsset) ||
        state.excludeAbSet.contains(bundleName) || state.excludeTemplateAbSet.contains(templateAb) ||
        std::ranges::any_of(state.excludeCollectRawimagePrefixList,
                            [&](const std::string& prefix) { return bundleName.starts_with(prefix); }))
        return;
    engine::LogError(base::Format("[UILod] 动态加载的LodRawimage漏收集:{0} {1} {2}", templateAb,
                                  templateAsset, bundleName));
}

}  // namespace QelEngine::WebGL
