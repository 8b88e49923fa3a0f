/*
 * Fetches and reads the packs of a start, driven by a small table that gives each load step its
 * pack, its log texts and its reading method. Load finds the row, builds a request whose file name
 * carries the asset version, and hands it to FetchPack; the answer comes back through two
 * callbacks, one that reads the data and one that reports success or failure to the load steps.
 * The asset version must therefore be chosen before the first pack is asked for. Copies found on
 * the device beforehand are remembered in oldCopies, so that a failed start can have them checked
 * and replaced.
 */
#include "root/StartPacks.h"

#include <algorithm>
#include <utility>

#include "assets/MaterialDatas.h"
#include "assets/ShaderWarmup.h"
#include "assets/TextWarmup.h"
#include "assets/UILods.h"
#include "assets/UIMinLods.h"
#include "assets/WebGLBaseRes.h"
#include "audio/AudioBackend.h"
#include "base/Format.h"
#include "delivery/StoredFiles.h"
#include "delivery/WebGLBundleCache.h"
#include "delivery/WebGLInitCfgLzmaBundle.h"
#include "delivery/WebGLLoadCache.h"
#include "delivery/WebGLLzmaBundles.h"
#include "delivery/WebGLUpdateUrl.h"
#include "engine/Engine.h"
#include "platform/WebGLChannelAgent.h"
#include "platform/WebGLPlayerPrefs.h"
#include "render/OptimizeShaderKeywordAsset.h"
#include "render/QualityConfig.h"
#include "root/ScriptPacks.h"
#include "widgets/emoji/EmojiTexts.h"

namespace QelEngine::WebGL {

using Step = LoadSteps::LoadStepType;

// One row of the table in Load. The name is a reference, not a copy, so it has to be bound to a
// string that lives as long as the static table. The read member is called on the StartPacks that
// made the request.
struct StartPacks::PackStep {
    LoadSteps::LoadStepType step;
    const std::string& packName;
    const char* hostEndKey;
    const char* startText;  // these with the address; null: nothing is logged
    const char* succText;   // and the length
    const char* failText;
    bool (StartPacks::*read)(BufferHandle, const std::string& filePath);
};

void StartPacks::Load(LoadSteps::LoadStepType type) {
    static const PackStep PackSteps[] = {
        {Step::InitCfgLzma, WebGLInitCfgLzmaBundle::packName, "PRELOAD_INIT_CFG_END_FLAG_KEY",
         "[WebGLLoader] LoadInitCfg, Start {0}", "[WebGLLoader] LoadInitCfg Success {0}  {1} ",
         "[WebGLLoader] LoadInitCfg Fail {0}", &StartPacks::ReadInitCfg},
        {Step::InitResLzma, WebGLLzmaBundles::initResLzma, "PRELOAD_INIT_RES_END_FLAG_KEY", nullptr,
         "[WebGLLoader] LoadInitLzmaBundle Success {0}  {1} ", "[WebGLLoader] LoadInitResLzmaBundle Fail {0}",
         &StartPacks::ReadInitRes},
        {Step::LoginLuaLzma, ScriptPacks::loginLuaLzmaName, "PRELOAD_LUA_LOGIN_END_FLAG_KEY", nullptr,
         nullptr, "[WebGLLoader] LoadLoginLuaLzma Fail {0}", &StartPacks::ReadLoginLua},
    };
    const auto found = std::ranges::find(PackSteps, type, &PackStep::step);
    if (found == std::end(PackSteps)) return;
    const PackStep& step = *found;
    // Fetched by the host page just now: asked again until that has ended.
    if (loadParams.isLoadAssetBundle && WebGLChannelAgent::IsWeixin() &&
        WebGLPlayerPrefs::HasKey("PRELOAD_ASSET_START_FLAG_KEY") &&
        !WebGLPlayerPrefs::HasKey(step.hostEndKey))
        return;
    steps.OnLoadStepStart(type);
    // Without asset bundles there is nothing to fetch, so the step counts as done at once and the
    // next one can follow.
    if (!loadParams.isLoadAssetBundle) return steps.OnLoadStepSuccess(type);

    // Only the login scripts go through ProfileName; the other packs keep their table name. A name
    // "p" with asset version "7" gives the file path "p_7".
    const std::string packName =
        type == Step::LoginLuaLzma ? scriptPacks.ProfileName(step.packName) : step.packName;
    PackRequest request{.filePath = base::Format("{0}_{1}", packName, WebGLUpdateUrl::GetAssetVersion()),
                        .failedUrls = steps.failedUrls,
                        .startText = step.startText};
    // The path is captured by value because the request is local to this call, while step may be
    // held by reference since the table is static. This object must outlive the request.
    request.read = [this, &step, filePath = request.filePath](BufferHandle pack) {
        return (this->*step.read)(std::move(pack), filePath);
    };
    request.complete = [this, &step](const PackAnswer& answer) {
        // An answer may arrive after the loading has ended; it must then no longer move the steps.
        if (!steps.IsLoading()) return;
        if (answer.ok) {
            if (step.succText) engine::LogInfo(base::Format(step.succText, answer.url, answer.length));
            return steps.OnLoadStepSuccess(step.step);
        }
        engine::LogError(base::Format(step.failText, answer.url));
        if (answer.isDamaged)
            ReplaceOldCopies([] {});  // one of them may have led to this; the next start tells
        steps.OnLoadFail(step.step, "");
    };
    // Looked up before FetchPack, so that a copy stored by this very fetch isn't mistaken for an
    // old one.
    if (!WebGLLoadCache::FindCopy(request.filePath).empty()) oldCopies.push_back(request.filePath);
    FetchPack(request);
}

void StartPacks::ReplaceOldCopies(const std::function<void()>& wasDamaged) {
    // The list is emptied before the first call, so each copy is handed over once, even if this
    // method is entered again meanwhile.
    for (const std::string& filePath : std::exchange(oldCopies, {}))
        StoredFiles::Suspect(filePath, wasDamaged);
}

bool StartPacks::ReadInitCfg(BufferHandle pack, const std::string& filePath) {
    // The script items are built only if the configuration was read; a failure of either part
    // fails the pack.
    return WebGLInitCfgLzmaBundle::ReadLzma(WebGLInitCfgLzmaBundle::packName,
                                            WebGLUpdateUrl::GetAssetVersion(), std::move(pack), filePath) &&
           scriptPacks.BuildItems();
}

// The references taken here are never given back, so these archives stay until a restart.
static bool TryLoadAssets() {
    const auto misc = WebGLBundleCache::GetAssetBundle("misc/bundle");
    WebGLBundleCache::GetAssetBundle("misc/material");
    const auto shaders = WebGLBundleCache::GetAssetBundle("shaders");
    ShaderWarmup::Initialize(shaders);
    TextWarmup::Initialize(misc);
    MaterialDatas::Initialize(shaders);
    // A missing archive and a missing record both end in a null setting, and so in a return before
    // misc is dereferenced further down.
    const auto setting = misc ? misc->Load<WebGLBaseResSetting>("baseressetting.asset") : nullptr;
    if (!setting) {
        engine::LogError("[WebGLLoader] TryLoadAssets Fail, misc/bundle has no baseressetting.asset");
        return false;
    }
    WebGLBaseRes::Initialize(*setting);
    WebGLBundleCache::OnBaseResInitialize();
    // Both make themselves the current one.
    OptimizeShaderKeywordAsset::ClearInstance();
    misc->Load<OptimizeShaderKeywordAsset>("optimizeshaderkeywordasset.asset");
    Kestrel::QualityConfig::ClearInstance();
    misc->Load<Kestrel::QualityConfig>("qualityconfig.asset");
    engine::Guarded([&] { EmojiTextSpace::EmojiTexts::LoadAndBuildEmojiSetting(*misc); });
    // Both lod settings are optional: without the asset the service stays uninitialized and the
    // pack still counts as read.
    if (const auto lods = misc->Load<UILodsSetting>("uilodssetting.asset")) UILods::Initialize(*lods);
    if (const auto lods = misc->Load<UIMinLodsSetting>("uiminlodssetting.asset"))
        UIMinLods::Initialize(*lods);
    engine::Guarded([&] {  // one sound named twice doesn't stop the start
        AudioBackend::SetAudioSetting(misc->Load<WebGLWXAudioSetting>("wxaudiosetting.asset"));
    });
    return true;
}

// Succeeds only when the archives were loaded and the base assets in them were found. On failure
// the whole bundle cache is reset, so a further attempt starts with an empty one.
bool StartPacks::ReadInitRes(BufferHandle pack, const std::string& filePath) {
    if (WebGLLzmaBundles::ReadLzmaAndLoadAB(WebGLLzmaBundles::initResLzma, WebGLUpdateUrl::GetAssetVersion(),
                                            std::move(pack), filePath) &&
        TryLoadAssets())
        return true;
    WebGLBundleCache::OnGameStop();  // or the next copy's archives would find theirs taken
    WebGLBundleCache::Initialize();
    return false;
}

bool StartPacks::ReadLoginLua(BufferHandle pack, const std::string& filePath) {
    return scriptPacks.ReadLogin(std::move(pack), filePath);
}

}  // namespace QelEngine::WebGL
