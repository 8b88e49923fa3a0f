/*
 * Finds the Lua files written since they were last looked at and passes their module names to a
 * script function. TellScripts asks GetNeedUpdateList, which walks the packaged scripts' folder
 * through GetAllLuaFiles, and logs how the call ended. The searches share fileModifyTimeDic, so
 * each one uses up the changes that it finds. Without an earlier CacheAllFileModifyTime, the first
 * search lists each readable script as changed.
 */
#include "diagnostics/tools/DeveloperHotupdate.h"

#include <map>

#include "base/Format.h"
#include "diagnostics/RootAccess.h"
#include "engine/Engine.h"
#include "script/ScriptCall.h"

namespace fs = std::filesystem;

static std::map<std::string, fs::file_time_type> fileModifyTimeDic;  // by full path, as last told

static const fs::path& LuaDir() {
    static const fs::path luaDir = engine::Current().folders.packaged / "Game/Lua";
    return luaDir;
}

void DeveloperHotupdate::GetAllLuaFiles(const fs::path& entry, std::vector<std::string>& list) {
    std::error_code error;  // what can't be read is passed over
    // An error ends only this folder's walk: a nested call has its own, so a folder that can't be
    // opened costs its parent nothing.
    for (fs::directory_iterator at(entry, error), end; !error && at != end; at.increment(error)) {
        std::error_code unreadable;
        if (at->is_directory(unreadable)) {
            if (!at->is_symlink(unreadable)) GetAllLuaFiles(at->path(), list);  // it may lead in a circle
            continue;
        }
        if (at->path().extension() != ".lua") continue;
        const auto written = at->last_write_time(unreadable);
        if (unreadable) continue;
        const std::string path = at->path().string();
        // A path seen for the first time is listed. For a known one the exchange stores the new
        // time and gives back the old: a file saved at 10:00 and listed is skipped until a save at
        // 10:05 makes the two differ.
        const auto [known, isNew] = fileModifyTimeDic.try_emplace(path, written);
        if (!isNew && std::exchange(known->second, written) == written) continue;
        list.push_back(path);
    }
}

void DeveloperHotupdate::GetNeedUpdateList(std::vector<std::string>& list) {
    std::vector<std::string> files;
    GetAllLuaFiles(LuaDir(), files);
    for (const std::string& file : files)
        list.push_back(
            base::ReplaceAll(fs::path(file).lexically_relative(LuaDir()).generic_string(), ".lua"));
}

void DeveloperHotupdate::CacheAllFileModifyTime() {
    const float begin = engine::Current().time.Realtime();
    std::vector<std::string> ignored;
    GetAllLuaFiles(LuaDir(), ignored);
    engine::LogInfo(base::Format("[CacheAllFileModifyTime] cost time:{0}",
                                 int32_t(engine::Current().time.Realtime() - begin)));
}

// Calls the scripts' function with what changed; `run` does it, and tells whether there was anything to do.
template <class F>
static void TellScripts(const char* name, const char* function, F run) {
    // Without a state it ends before the search, so the changes stay for a later call.
    LuaState* const state = diagnostics::root.OpenState();
    if (!state) return;
    engine::LogInfo("Start Hotupdate");
    std::vector<std::string> modules;
    DeveloperHotupdate::GetNeedUpdateList(modules);
    for (std::string& module : modules) std::ranges::replace(module, '/', '.');
    const auto end = [&](const char* how) { engine::LogInfo(base::Format("{0} {1}", name, how)); };
    try {
        const ScriptRef receiver = state->GetFunction(function, true);
        end(receiver && run(receiver, modules) ? "Succ" : "Fail");
    } catch (const std::exception& e) {
        end("Error");
        engine::LogError(e.what());
    }
}

void DeveloperHotupdate::StartHotupdate() {
    TellScripts("Hotupdate", "ExecuteHotUpdate", [](const ScriptRef& receiver, const auto& modules) {
        // One call for each module; with nothing changed the log says Fail.
        for (const std::string& module : modules) script::Invoke(receiver, module);
        return !modules.empty();
    });
}

void DeveloperQuickRestart::Restart() {
    TellScripts("QuickRestart", "ExecuteQuickRestart", [](const ScriptRef& receiver, const auto& modules) {
        std::string all;
        // Each name gets a bar after it, the last one too: "Login.View|Main|". With no changes the
        // scripts are still called, with an empty text.
        for (const std::string& module : modules) all += module + "|";
        script::Invoke(receiver, all);
        return true;
    });
}
