// Gives the script state its files out of the downloaded script packs.
#pragma once

#include <array>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <unordered_set>

#include "root/ScriptPacks.h"
#include "script/LuaFileUtils.h"

class LuaState;

class LuaBundleLoader final : public LuaFileUtils {
public:
    using Item = std::shared_ptr<QelEngine::WebGL::LuaAssetBundleItem>;

    LuaBundleLoader();

    void SetLuaState(const std::shared_ptr<LuaState>& state) { luaState = state; }
    bool ReadLuaFileInBundle() const;

    // The first pack of a name stays. Loads the texts that its scripts share.
    void TryAddLuaBundle(const std::string& bundleName, const Item& bundleItem);
    // By the name without folders, extension and upper-case letters; each script once from each pack.
    std::optional<ScriptBytes> ReadFile(const std::string& fileName) override;
    void Suspect(const std::string& packPath) const;  // that the device's copy of it is damaged
    void OnBrokenFile(const std::string& fileName) override;
    void RequireLuaFile(const std::string& luaName, const Item& pack);  // what it throws is logged

    void ReleaseLuaAbBuffer(const std::string& abName, QelEngine::WebGL::DestroyType destroyType);
    void OnEnterGameScene();  // the login scripts go
    bool IsBeforeGameScene() const;
    void OnExtendedListCreateSucc();
    void Update();

private:
    static constexpr size_t PackCount = 5;

    std::string GetAbName(const std::string& luaName);
    void BuildNameSets();

    std::map<std::string, Item> luabDic;
    std::weak_ptr<LuaState> luaState;
    // By the order of search: the scripts not served yet; unset until their pack came.
    std::array<std::optional<std::unordered_set<std::string>>, PackCount> luaNameSets;
    int32_t nextCheckLoginLuaAbUnloadStateTime = 0;  // on the frame clock; 0: nothing to check
};
