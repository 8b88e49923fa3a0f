/*
 * Hands out sprites from atlases, one atlas to an archive, and counts them so that an atlas goes
 * back to the asset pool when its last sprite does. TryLoadSprite gets the atlas and records the
 * sprite, TryGetSprite counts it, and ReleaseSprite undoes that. When the pool unloads an atlas,
 * it calls AtlasParts::OnUnloadAsset, which clears the record and leaves the sprites for Update to
 * destroy. All records are in the static `state`, so Initialize must come before loading and
 * Update must keep running.
 */
#include "assets/SpriteAtlasPools.h"

#include <algorithm>
#include <array>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "assets/AssetLoadPools.h"
#include "base/Format.h"
#include "core/SystemInfos.h"
#include "core/WebGLGameEngineEvent.h"
#include "core/WebGLLogs.h"
#include "engine/Log.h"
#include "engine/SpriteAtlas.h"

namespace QelEngine::WebGL {

using engine::Ref;
using engine::Sprite;

static const std::string imageAtlasName = "images_atlas.spriteatlas";  // the one atlas of its archive

namespace {

enum class LoadState { None, Loading, Loaded };
enum class ReloadState { None, WaitReload, Reload };  // the last until the run's end

// What is known of one archive's atlas. However many sprites are out, the item holds a single
// reference in the pool, and does so exactly while loadState is Loaded.
struct SpriteAtlasItem {
    Ref<engine::SpriteAtlas> atlas;
    LoadState loadState = LoadState::None;
    LoadPriority loadPriority = LoadPriority::UISprite;
    MemoryTag memoryTag = MemoryTag::Defualt;
    std::unordered_map<std::string, Ref<Sprite>> sprites;
    std::unordered_set<std::string> errorSprite;  // that the atlas lacks
    std::vector<Ref<engine::Texture>> atlasTextures;
    // The sum of what AddAtlasTexture counted, kept so that unloading subtracts the same amount.
    int32_t textureMemSize = 0;
    int32_t refCount = 0;  // sprites handed out
    // Requests still waiting for the atlas, counted apart from refCount, which is about sprites
    // already given.
    int32_t reqLoadCount = 0;
};

struct State {
    bool isInitialized = false;
    std::unordered_map<std::string, SpriteAtlasItem> spriteAtlasDic;
    std::vector<Ref<Sprite>> waitDestroySprites;
    SpriteAtlasPools::Totals totals;
    std::unordered_set<Ref<IAliasAtlasImage>> aliasXinshou0AtlasImageAttachs;
    ReloadState xinshuo0AliasAtalsReloadState = ReloadState::None;
    // Set during a load and acted on in the next Update.
    bool isReloadDue = false;
    bool isNeedCheckAliasAtlasWarm = true;
};
State state;

class AtlasParts final : public WebGLAssetPools::IAssetPool {
    void OnUnloadAsset(const std::string& bundleName, const std::string& assetName,
                       const Ref<engine::Object>&) override;
};
AtlasParts parts;
WebGLAssetPools pools;

}  // namespace

// The pointer survives the adding of other archives, as unordered_map doesn't move its elements,
// but not the erase in OnUnloadAsset.
static SpriteAtlasItem* Find(const std::string& bundleName) {
    auto found = state.spriteAtlasDic.find(bundleName);
    return found == state.spriteAtlasDic.end() ? nullptr : &found->second;
}

// ---- loading ------------------------------------------------------------------------------------

static LoadPriority PriorityFor(const std::string& bundleName, LoadPriority loadPriority) {
    // Only the default priority is refined by archive name; a caller who chose another one gets
    // it. Of the default ones, the four listed archives get WxSync, others under the four folders
    // UIRenderSync, and the rest stay as they are.
    if (loadPriority != LoadPriority::UISprite) return loadPriority;
    static constexpr std::array<std::string_view, 4> combined{
        WebGLAliasAtlas::aliasAtlasAbName_Xinshou0, WebGLAliasAtlas::aliasAtlasAbName_MainUI,
        WebGLAliasAtlas::atlasABName_MainUI, WebGLAliasAtlas::aliasAtlasAbName_MainUITask};
    static constexpr std::array<std::string_view, 4> views{"uis/view2/", "uis/images/",
                                                           "uis/icons/aliasatlas/", "uis/uires/res/"};
    auto isIn = [&](std::string_view folder) { return bundleName.starts_with(folder); };
    if (std::find(combined.begin(), combined.end(), bundleName) != combined.end())
        return LoadPriority::WxSync;
    return std::any_of(views.begin(), views.end(), isIn) ? LoadPriority::UIRenderSync : loadPriority;
}

static SpriteAtlasItem& FindOrAdd(const std::string& bundleName, LoadPriority loadPriority) {
    auto [place, isNew] = state.spriteAtlasDic.try_emplace(bundleName);
    SpriteAtlasItem& item = place->second;
    // The first request settles priority and memory tag; a later one with another priority doesn't
    // change them.
    if (isNew) {
        item.loadPriority = PriorityFor(bundleName, loadPriority);
        if (item.loadPriority == LoadPriority::UISprite) item.memoryTag = MemoryTag::UIIconSpriteAtlas;
    }
    return item;
}

static bool TryLoadAtlas(const std::string& bundleName, SpriteAtlasItem& item, bool isRetryDownloadAgain) {
    const bool isHeld = item.loadState == LoadState::Loaded;
    if (isHeld && item.atlas) return true;
    // A held atlas that was destroyed stays Loaded while its replacement is fetched, so the
    // reference held for it isn't forgotten.
    if (!isHeld) item.loadState = LoadState::Loading;
    auto atlas = pools.TryGetOrLoadAsset(bundleName, imageAtlasName, item.loadPriority, isRetryDownloadAgain,
                                         item.memoryTag);
    if (!atlas) return false;
    if (isHeld) pools.ReleaseAsset(bundleName, imageAtlasName);  // the one that somebody has destroyed
    item.atlas = engine::Cast<engine::SpriteAtlas>(atlas);
    item.loadState = LoadState::Loaded;
    return true;
}

static void GiveBackUnused(const std::string& bundleName, SpriteAtlasItem& item) {
    // The state is None before the release runs, so a second call can't release again. Sprites and
    // textures stay on record until the pool reports the unloading.
    if (item.refCount == 0 && std::exchange(item.loadState, LoadState::None) == LoadState::Loaded)
        pools.ReleaseAsset(bundleName, imageAtlasName);
}

static void AddAtlasTexture(const std::string& bundleName, SpriteAtlasItem& item,
                            const Ref<engine::Texture>& texture) {
    auto& textures = item.atlasTextures;
    // Sprites of one atlas mostly share a texture, which must count once: ten sprites on one
    // texture add its size a single time.
    if (!texture || std::find(textures.begin(), textures.end(), texture) != textures.end()) return;
    const int32_t size = WebGLMemory::CalcAssetMemSize(texture);
    textures.push_back(texture);
    item.textureMemSize += size;
    ++state.totals.atlasCount;
    state.totals.atlasMemSize += size;
    // Unlike atlasMemSize, this isn't reduced when an atlas is unloaded.
    state.totals.totalLoadAssetSize += size;
    WebGLMemory::graphicMem += size;
    WebGLMemory::IncMemoryTagSize(item.memoryTag, size, imageAtlasName);
    if (!SystemInfos::GetIsDebugMode()) return;
    texture->SetName(bundleName);
    if (textures.size() >= 2)
        engine::LogError(
            base::Format("[SpriteAtlasPools] 为了加载速度和内存释放，不建议使用1张以上2048图集，"
                         "请拆分: {0}, {1}张2048",
                         bundleName, textures.size()));
}

// Images of the beginners' atlas go over to their own ones, once a run. Not from inside a load: the image
// that asked for it may be among them.
static void ReloadXinshou0AliasAtlas() {
    // Set first, so that images which try to attach again while they reload are turned away.
    state.xinshuo0AliasAtalsReloadState = ReloadState::Reload;
    state.isNeedCheckAliasAtlasWarm = false;
    // The set is taken out before the loop, so an image that removes itself meanwhile changes the
    // new, empty set and not the one being walked.
    for (const auto& image : std::exchange(state.aliasXinshou0AtlasImageAttachs, {}))
        if (image) engine::Guarded([&] { image->ReloadAliasAtlas(); });
    state.isNeedCheckAliasAtlasWarm = true;
}

// True means that the sprite is on record, not that it is counted; for that the caller needs
// TryGetSprite. False may mean not yet, or never if the atlas lacks the sprite.
bool SpriteAtlasPools::TryLoadSprite(const std::string& bundleName, const std::string& spriteName,
                                     AliasAtlasType aliasAtlasType, LoadPriority loadPriority,
                                     bool isRetryDownloadAgain) {
    if (!state.isInitialized) return false;
    SpriteAtlasItem& item = FindOrAdd(bundleName, loadPriority);
    if (item.errorSprite.contains(spriteName)) return false;
    if (!TryLoadAtlas(bundleName, item, isRetryDownloadAgain)) return false;
    // operator[] leaves an empty entry for an unknown name, which is filled or erased below.
    if (item.sprites[spriteName]) return true;
    auto sprite = item.atlas->GetSprite(spriteName);
    if (!sprite) {
        // Must be noted before the atlas is given back: should that unload it, OnUnloadAsset keeps
        // the item only if errorSprite has entries.
        item.errorSprite.insert(spriteName);
        item.sprites.erase(spriteName);
        GiveBackUnused(bundleName, item);
        WebGLLogs::LogError(
            WebGLLogType::Error_One,
            base::Format("[SpriteAtlasPools] TryLoadSprite，不存在Sprite {0} {1}", bundleName, spriteName));
        return false;
    }
    item.sprites[spriteName] = sprite;
    if (SystemInfos::s_isAssetBundle) {
        AddAtlasTexture(bundleName, item, sprite->texture);
        // Only marks the reload as due, since the image being served by this call may be one of
        // those to reload.
        if (state.xinshuo0AliasAtalsReloadState == ReloadState::WaitReload &&
            WebGLGameEngineEvent::roleLevel > WebGLAliasAtlas::aliasAtlasName_Xinshou0_MaxLevel)
            state.isReloadDue = true;
    }
    if (state.isNeedCheckAliasAtlasWarm)
        WebGLAliasAtlas::TryCheckAliasAtlasWarm(bundleName, spriteName, aliasAtlasType);
    return true;
}

// ---- references ---------------------------------------------------------------------------------

Ref<Sprite> SpriteAtlasPools::TryGetSprite(const std::string& bundleName, const std::string& spriteName) {
    // Also assures that the item is there and the sprite on record, so the lines below need no
    // checks. Each sprite returned calls for one ReleaseSprite.
    if (!IsExistsSprite(bundleName, spriteName)) return nullptr;
    SpriteAtlasItem* item = Find(bundleName);
    ++item->refCount;
    return item->sprites.at(spriteName);
}

Ref<Sprite> SpriteAtlasPools::TryGetOrLoadSprite(const std::string& bundleName, const std::string& spriteName,
                                                 AliasAtlasType aliasAtlasType, LoadPriority loadPriority,
                                                 bool isRetryDownloadAgain) {
    // A sprite whose atlas was given back isn't found here, though still on record; TryLoadSprite
    // then takes the atlas from the pool anew.
    if (auto sprite = TryGetSprite(bundleName, spriteName)) return sprite;
    if (!TryLoadSprite(bundleName, spriteName, aliasAtlasType, loadPriority, isRetryDownloadAgain))
        return nullptr;
    return TryGetSprite(bundleName, spriteName);
}

void SpriteAtlasPools::ReleaseSprite(const std::string& bundleName, const std::string& spriteName) {
    SpriteAtlasItem* item = Find(bundleName);
    if (!item) return;
    if (--item->refCount < 0)
        engine::LogError(
            base::Format("[SpriteAtlasPools] ReleaseSprite!!! {0} {1}，引用小于0", bundleName, spriteName));
    // With two sprites out, the first release leaves refCount at 1 and changes nothing more; the
    // second brings it to 0 and gives the atlas back.
    GiveBackUnused(bundleName, *item);
}

void SpriteAtlasPools::IncReqLoadCount(const std::string& bundleName) {
    // Counts only for an archive that has an item, so TryLoadSprite has to come first.
    // TryCancleLoadAsset is the counterpart.
    if (SpriteAtlasItem* item = Find(bundleName)) ++item->reqLoadCount;
}

void SpriteAtlasPools::TryCancleLoadAsset(const std::string& bundleName, const std::string& assetName) {
    SpriteAtlasItem* item = Find(bundleName);
    if (!item) return;
    if (--item->reqLoadCount < 0)
        engine::LogError(
            base::Format("[SpriteAtlasPools] TryCancleLoadAsset BigBug, 引用计数小于0, {0}, {1}, {2}",
                         bundleName, assetName, item->reqLoadCount));
    // The load is shared, so it is cancelled only when the last one waiting drops out: of two, the
    // first leaves it running.
    if (item->reqLoadCount == 0 && item->loadState == LoadState::Loading)
        pools.TryCancleLoadAsset(bundleName, imageAtlasName);
}

bool SpriteAtlasPools::IsExistsSprite(const std::string& bundleName, const std::string& spriteName) {
    const SpriteAtlasItem* item = Find(bundleName);
    // A recorded sprite isn't enough: once the atlas is given back nothing holds it, and the pool
    // may unload it.
    if (!item || item->loadState != LoadState::Loaded) return false;
    const auto found = item->sprites.find(spriteName);
    return found != item->sprites.end() && found->second;
}

bool SpriteAtlasPools::IsExistsAtlas(const std::string& bundleName) {
    const SpriteAtlasItem* item = Find(bundleName);
    // Asks for the atlas alone, so it also holds for one that was given back but isn't unloaded
    // yet.
    return item && item->atlas;
}

bool SpriteAtlasPools::IsLoadGivenUp(const std::string& bundleName) {
    return pools.IsLoadAssetGivenUp(bundleName, imageAtlasName);
}

// ---- unloading ----------------------------------------------------------------------------------

void AtlasParts::OnUnloadAsset(const std::string& bundleName, const std::string& assetName,
                               const Ref<engine::Object>&) {
    SpriteAtlasItem* known = Find(bundleName);
    if (!known) return;
    // The item is emptied before anything is destroyed; the rest works on the copy.
    const SpriteAtlasItem item = std::exchange(*known, {});
    // Images that wait for a sprite it lacks don't ask for the atlas again.
    *known = {.loadPriority = item.loadPriority,
              .memoryTag = item.memoryTag,
              .errorSprite = item.errorSprite,
              .reqLoadCount = item.reqLoadCount};
    // Without missing sprites to remember, the item has no further use, and the next request
    // starts a new one.
    if (item.errorSprite.empty()) state.spriteAtlasDic.erase(bundleName);
    if (item.refCount != 0)
        engine::LogError(base::Format("[SpriteAtlasPools] OnUnloadAsset BigBug!!! {0} {1} {2}，引于不为0",
                                      bundleName, assetName, item.refCount));
    for (const auto& texture : item.atlasTextures)
        if (!WebGLAssetPools::IsInUse(texture)) engine::DestroyImmediate(texture);
    // Not destroyed here but a few per update, to spread the cost of a large atlas.
    for (const auto& [name, sprite] : item.sprites) state.waitDestroySprites.push_back(sprite);
    state.totals.atlasCount -= int32_t(item.atlasTextures.size());
    state.totals.atlasMemSize -= item.textureMemSize;
    WebGLMemory::graphicMem -= item.textureMemSize;
    WebGLMemory::DecMemoryTagSize(item.memoryTag, item.textureMemSize, imageAtlasName);
}

// ---- the beginners' atlas -----------------------------------------------------------------------

void SpriteAtlasPools::TryAddXinshou0AliasAtlasImageAttach(const Ref<IAliasAtlasImage>& imageAttach,
                                                           const std::string& bundleName) {
    // Images are gathered only for this one archive, and no longer once the reload has begun.
    if (bundleName != WebGLAliasAtlas::aliasAtlasAbName_Xinshou0 ||
        state.xinshuo0AliasAtalsReloadState == ReloadState::Reload)
        return;
    state.aliasXinshou0AtlasImageAttachs.insert(imageAttach);
    // From now on TryLoadSprite checks the role's level after each newly fetched sprite.
    state.xinshuo0AliasAtalsReloadState = ReloadState::WaitReload;
}

void SpriteAtlasPools::TryRemoveXinshou0AliasAtlasImageAttach(const Ref<IAliasAtlasImage>& imageAttach) {
    state.aliasXinshou0AtlasImageAttachs.erase(imageAttach);
}

// ---- service ------------------------------------------------------------------------------------

void SpriteAtlasPools::Initialize() {
    static constexpr WebGLAssetPools::Setting setting{.loadRequester = LoadRequester::SpriteAtlasPool,
                                                      .maxLoadCountInFrames = {1, 1, 3, 5, 8},
                                                      .maxTotalLoadCountInFrame = 7,
                                                      .assetPool = &parts};
    state.isInitialized = true;
    pools.Initialize(engine::SpriteAtlas::Info, setting);
    AssetLoadPools::AddBuiltinAssetPool(engine::SpriteAtlas::Info, pools);
    // Lets the alias code ask whether an atlas is there.
    WebGLAliasAtlas::isExistsAtlas = &IsExistsAtlas;
}

void SpriteAtlasPools::Update() {
    pools.Update();
    // Runs outside of any TryLoadSprite call, and the flag is cleared first, so one mark gives one
    // reload.
    if (std::exchange(state.isReloadDue, false)) ReloadXinshou0AliasAtlas();
    // At most two per update: five waiting sprites are gone after three updates, the last added
    // first.
    for (int i = 0; i < 2 && !state.waitDestroySprites.empty(); ++i) {
        engine::DestroyImmediate(state.waitDestroySprites.back());
        state.waitDestroySprites.pop_back();
    }
}

void SpriteAtlasPools::OnGameStop() {
    // Comes before the state is dropped, so that unloads reported on the way still find their
    // items. Afterwards TryLoadSprite refuses until Initialize is called again.
    pools.Destroy();
    auto old = std::exchange(state, {});
}

SpriteAtlasPools::Totals SpriteAtlasPools::GetTotals() { return state.totals; }

}  // namespace QelEngine::WebGL
