/*
 * Serves scripts to the Lua state out of packs. TryAddLuaBundle registers a pack, and
 * BuildNameSets records which scripts it holds once its bundle is there; ReadFile then reduces a
 * path to a bare name, lets GetAbName pick the pack and loads the bytes. The login pack has to
 * come first, and its removal in OnEnterGameScene is also what IsBeforeGameScene goes by. Packs
 * whose scripts fail are passed to StoredFiles as suspect.
 */
#include "root/LuaBundleLoader.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Numbers.h"
#include "core/QELTime.h"
#include "core/SystemInfos.h"
#include "delivery/StoredFiles.h"
#include "engine/Log.h"
#include "root/GameRoot.h"
#include "script/DelegateFactory.h"
#include "script/LuaState.h"
#include "script/WebGLLuaConfuse.h"

using QelEngine::QELTime;
using QelEngine::SystemInfos;
using QelEngine::WebGL::DestroyType;
using QelEngine::WebGL::ScriptPacks;
using QelEngine::WebGL::StoredFiles;
using QelEngine::WebGL::WebGLLuaConfuse;

// In the order of search.
static const struct {
    const std::string& name;
    const char* strPool;  // the script with the texts that the others share
} Packs[] = {{ScriptPacks::loginLuaLzmaName, "login_strpool"},
             {ScriptPacks::xinshouLuaLzmaName, "xinshou_strpool"},
             {ScriptPacks::gameCfgLuaLzmaName, nullptr},
             {ScriptPacks::gameLuaLzmaName, nullptr},
             {ScriptPacks::miscLuaLzmaName, "game_strpool"}};

LuaBundleLoader::LuaBundleLoader() { WebGLLuaConfuse::isReadLuaInAssetBundle = true; }

bool LuaBundleLoader::ReadLuaFileInBundle() const { return SystemInfos::s_isAssetBundle; }

// ---- packs --------------------------------------------------------------------------------------

void LuaBundleLoader::TryAddLuaBundle(const std::string& bundleName, const Item& bundleItem) {
    luabDic.emplace(bundleName, bundleItem);
    BuildNameSets();
}

void LuaBundleLoader::BuildNameSets() {
    static_assert(std::size(Packs) == PackCount);
    for (size_t i = 0; i < PackCount; ++i) {
        auto pack = luabDic.find(Packs[i].name);
        // A pack may be registered before its bundle is loaded, so GetAbName runs this again, and
        // each set is filled once. A set outlives its pack, which keeps ReadFile's test of the
        // login set true after that pack is gone.
        if (luaNameSets[i] || pack == luabDic.end() || !pack->second->lzmaBundle) continue;
        const auto& names = pack->second->lzmaBundle->GetAllAssetNames();
        luaNameSets[i].emplace(names.begin(), names.end());
        // The set is filled before this, so a require that comes back through ReadFile finds the
        // pack and doesn't start the same work again.
        if (Packs[i].strPool && ReadLuaFileInBundle()) RequireLuaFile(Packs[i].strPool, pack->second);
    }
}

void LuaBundleLoader::ReleaseLuaAbBuffer(const std::string& abName, DestroyType destroyType) {
    if (!ReadLuaFileInBundle()) return;
    auto pack = luabDic.find(abName);
    if (pack == luabDic.end() || !pack->second->lzmaBundle)
        return engine::LogError(
            base::Format("[LuaBundleLoader] ClearLoadBuffer, 不存在luaAbItem {0}", abName));
    pack->second->lzmaBundle->ReleaseLoadedBuffer(destroyType);
}

void LuaBundleLoader::OnEnterGameScene() {
    // Taken out of the map before it is disposed, so no lookup meets a disposed pack; a second
    // call finds nothing.
    if (auto login = luabDic.extract(ScriptPacks::loginLuaLzmaName))
        login.mapped()->Dispose(DestroyType::Immediate);
    // At 12.7 seconds this gives 42; 0 means that no check is due.
    nextCheckLoginLuaAbUnloadStateTime = base::TruncToInt(QELTime::GetFrameTime()) + 30;
}

void LuaBundleLoader::OnExtendedListCreateSucc() {
    ReleaseLuaAbBuffer(ScriptPacks::gameLuaLzmaName, DestroyType::Immediate);
}

void LuaBundleLoader::Update() {
    if (nextCheckLoginLuaAbUnloadStateTime > 0 && ReadLuaFileInBundle() &&
        QELTime::GetFrameTime() >= float(nextCheckLoginLuaAbUnloadStateTime)) {
        nextCheckLoginLuaAbUnloadStateTime = 0;
        if (luabDic.contains(ScriptPacks::loginLuaLzmaName))
            engine::LogError(
                base::Format("[LuaBundleLoader] 优化失效, 没有释放掉loginLuaAb，将占用额外内存, "
                             "请重新收集, {0}",
                             ScriptPacks::loginLuaLzmaName));
    }
    for (const auto& [name, item] : luabDic)
        if (item->lzmaBundle) item->lzmaBundle->TryCompactionBuffer();
}

// ---- scripts ------------------------------------------------------------------------------------

// "Game/UI/Main.Panel.lua" is "main".
static std::string ToLuaName(const std::string& fileName) {
    // Without a slash rfind gives npos, and npos + 1 wraps to 0, so the whole name is kept.
    std::string name = fileName.substr(fileName.rfind('/') + 1);
    name.resize(std::min(name.find('.'), name.size()));
    std::ranges::transform(name, name.begin(),
                           [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; });
    return name;
}

std::string LuaBundleLoader::GetAbName(const std::string& luaName) {
    BuildNameSets();
    // erase tests and removes in one step, so a pack serves a name once. If two packs hold "main",
    // the first request goes to the earlier and the next to the later; after that the name falls
    // through to "lua/m".
    for (size_t i = 0; i < PackCount; ++i)
        if (luaNameSets[i] && luaNameSets[i]->erase(luaName)) return Packs[i].name;
    return base::Format("lua/{0}", luaName.substr(0, 1));
}

std::optional<ScriptBytes> LuaBundleLoader::ReadFile(const std::string& fileName) {
    if (!ReadLuaFileInBundle() || luabDic.empty()) return LuaFileUtils::ReadFile(fileName);
    if (!luaNameSets[0]) {
        engine::LogError(
            base::Format("[LuaBundleLoader] BigBug,  loginAB还没有初始完毕？不符合预期， {0}", fileName));
        return LuaFileUtils::ReadFile(fileName);
    }
    const std::string luaName = ToLuaName(fileName), abName = GetAbName(luaName);
    auto pack = luabDic.find(abName);
    const auto bundle = pack == luabDic.end() ? nullptr : pack->second->lzmaBundle;
    if (!bundle) {
        // Either the pack isn't registered or its bundle is gone; neither case falls back to
        // LuaFileUtils.
        const char* text = pack == luabDic.end()
                               ? "[LuaBundleLoader] ReadFile, 不存在luaAbItem {0} , {1}, {2}"
                               : "[LuaBundleLoader] ReadFile, AB已被释放，无法再请求加载 {0} , {1},  {2}";
        engine::LogError(base::Format(text, fileName, abName, luaName));
        return std::nullopt;
    }
    auto bytes = bundle->LoadLuaBytes(luaName);
    return bytes ? std::optional(ScriptBytes{bundle, *bytes}) : std::nullopt;
}

bool LuaBundleLoader::IsBeforeGameScene() const { return luabDic.contains(ScriptPacks::loginLuaLzmaName); }

void LuaBundleLoader::Suspect(const std::string& packPath) const {
    // The lambda captures nothing and looks up GameRoot when it runs, so it doesn't depend on this
    // loader still existing.
    StoredFiles::Suspect(packPath, [] { GameRoot::Instance->OnScriptsReplaced(); });
}

void LuaBundleLoader::OnBrokenFile(const std::string& fileName) {
    // Asks the bundle's full list, as GetAbName erases served names from the sets. Every pack that
    // holds the name is suspected, not just the one that served it.
    for (const auto& [name, item] : luabDic)
        if (item->lzmaBundle && std::ranges::count(item->lzmaBundle->GetAllAssetNames(), ToLuaName(fileName)))
            Suspect(item->FilePath());
}

void LuaBundleLoader::RequireLuaFile(const std::string& luaName, const Item& pack) {
    const std::shared_ptr<LuaState> state = luaState.lock();
    if (!state || state->IsClosed()) return;
    // Caught here so that a failing shared script doesn't stop BuildNameSets halfway through the
    // packs.
    try {
        state->DoString(base::Format("require(\"{0}\")", luaName), luaName);
    } catch (const ScriptError& e) {
        engine::LogError(e.what());
        Suspect(pack->FilePath());
    }
}
