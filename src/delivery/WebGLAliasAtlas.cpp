/*
 * Answers, for a sprite named by archive and asset, which combined atlas holds a copy of it and
 * under what name. ReadDataInBuffer fills the table from records of string ids, so the string pool
 * has to be filled before. TryGetAliasName then tries the atlases in an order that depends on
 * login step, role level and the caller's preference, and the first that has the sprite wins. With
 * debug or authoring data the reading also keeps the way back from copy to source, which
 * TryCheckAliasAtlasWarm uses to name the source of a sprite it reports.
 */
#include "delivery/WebGLAliasAtlas.h"

#include <unordered_map>
#include <utility>

#include "base/Format.h"
#include "core/SystemInfos.h"
#include "core/WebGLGameEngineEvent.h"
#include "core/WebGLLogs.h"
#include "delivery/StringPool.h"
#include "engine/Log.h"

namespace QelEngine::WebGL {

namespace {

struct AliasAtlasItem {
    std::string aliasName, abName;
    std::unordered_map<std::string, int32_t> spriteDic;         // source key to the copy's name
    std::unordered_map<std::string, std::string> checkWarmDic;  // the way back, only while it is checked
};

struct Tables {
    std::unordered_map<std::string, AliasAtlasItem> aliasAtlasDic;
    // Source keys by archive and sprite: built once, not with each look-up.
    std::unordered_map<std::string, std::unordered_map<std::string, std::string>> atlasKeyDic;
};

Tables tables;

using LoginStepAction = WebGLGameEngineEvent::LoginStepAction;

bool IsLoginScreen() {
    // Relies on the order of the enum's values: each step up to and including OpenLoginView counts
    // as the login screen.
    return WebGLGameEngineEvent::loginStepAction <= LoginStepAction::LoginStep_OpenLoginView;
}

bool IsLoaded(const std::string& atlasAbName) {
    return WebGLAliasAtlas::isExistsAtlas && WebGLAliasAtlas::isExistsAtlas(atlasAbName);
}

AliasAtlasItem ReadItem(base::ByteReader& section, bool isCheck) {
    // The braces matter: their parts are evaluated from left to right, so the alias name is read
    // before the archive name. Arguments in parentheses would have no fixed order.
    AliasAtlasItem item{StringPool::GetString(section.I32()), StringPool::GetString(section.I32()), {}, {}};
    for (int32_t count = section.I32(); count > 0 && section.Ok(); --count) {
        const std::string& sourceKey = StringPool::GetString(section.I32());
        const int32_t aliasSpriteId = section.I32();
        item.spriteDic.emplace(sourceKey, aliasSpriteId);
        if (isCheck) item.checkWarmDic.emplace(StringPool::GetString(aliasSpriteId), sourceKey);
    }
    return item;
}

}  // namespace

bool WebGLAliasAtlas::ReadDataInBuffer(base::ByteReader section) {
    tables = {};
    const bool isCheck = IsNeedCheckAliasAtlasWarm();
    while (section.Left() > 0) {
        AliasAtlasItem item = ReadItem(section, isCheck);
        // An empty name is taken as damage; Fail makes the next line end the loop.
        if (item.aliasName.empty()) section.Fail();
        if (!section.Ok()) break;
        // Copied first, since the item that holds the name is moved in the next line. If the name
        // is taken, try_emplace leaves the item unmoved, which is why the log can still read its
        // other fields.
        const std::string aliasName = item.aliasName;
        auto [place, isNew] = tables.aliasAtlasDic.try_emplace(aliasName, std::move(item));
        if (!isNew)
            WebGLLogs::LogError(
                WebGLLogType::Error_One,
                base::Format("[WebGLAliasAtlas] ReadDataInBuffer：BigBug, aliasName重复 {0}, {1}, {2} ",
                             aliasName, item.abName, item.spriteDic.size()));
    }
    // After false, the records before the damaged one are still in the table.
    return section.Ok();
}

bool WebGLAliasAtlas::TryGetAliasName(const std::string& abName, const std::string& assetName,
                                      AliasAtlasType useAliasAtlasType, std::string& aliasAbName,
                                      std::string& aliasAssetName) {
    const AliasAtlasItem* atlas = nullptr;
    int32_t aliasSpriteId = 0;
    // Sets atlas and aliasSpriteId on a hit only, so a miss leaves nothing behind for the atlas
    // tried next.
    auto isIn = [&](const char* aliasName) {
        auto found = tables.aliasAtlasDic.find(aliasName);
        if (found == tables.aliasAtlasDic.end()) return false;
        // Archive "a/b" and sprite "c" give the key "a/b/c". An empty text marks a fresh entry, as
        // a finished key has at least its slash. Misses are kept too.
        std::string& key = tables.atlasKeyDic[abName][assetName];
        if (key.empty()) key = abName + "/" + assetName;
        auto sprite = found->second.spriteDic.find(key);
        if (sprite == found->second.spriteDic.end()) return false;
        atlas = &found->second;
        aliasSpriteId = sprite->second;
        return true;
    };
    auto choose = [&] {
        if (!SystemInfos::s_isAssetBundle || abName.empty() || assetName.empty()) return false;
        if (IsLoginScreen() && isIn(aliasAtlasName_Login)) return true;
        const bool isTask = useAliasAtlasType == AliasAtlasType::MainUITask;
        const bool isMainUI = useAliasAtlasType == AliasAtlasType::MainUI || abName == atlasABName_MainUI;
        // Up to role level 10 the main UI atlases come first only if they are loaded already. At
        // level 5, with MainUITask not loaded, a task sprite is taken from Xinshou0 if it is
        // there, and otherwise from MainUITask after all by the rules below.
        if (WebGLGameEngineEvent::loginStepAction >= LoginStepAction::LoginStep_CloseLoginView &&
            WebGLGameEngineEvent::roleLevel <= aliasAtlasName_Xinshou0_MaxLevel) {
            if (isTask && IsLoaded(aliasAtlasAbName_MainUITask) && isIn(aliasAtlasName_MainUITask))
                return true;
            if (isMainUI && IsLoaded(aliasAtlasAbName_MainUI) && isIn(aliasAtlasName_MainUI)) return true;
            if (isIn(aliasAtlasName_Xinshou0)) return true;
        }
        return (isTask && isIn(aliasAtlasName_MainUITask)) || (isMainUI && isIn(aliasAtlasName_MainUI)) ||
               (abName.starts_with("uis/images/") && isIn(aliasAtlasName_Common)) ||
               (abName.starts_with("uis/uires/res/j6ui/item_") && isIn(aliasAtlasName_ItemIcon));
    };
    // The results may be the very texts that were asked for.
    const bool isFound = choose();
    aliasAbName = isFound ? atlas->abName : std::string();
    aliasAssetName = isFound ? StringPool::GetString(aliasSpriteId) : std::string();
    return isFound;
}

bool WebGLAliasAtlas::IsNeedCheckAliasAtlasWarm() {
    // ReadDataInBuffer asks this too before it keeps the way back. If the mode is switched on
    // later, reports name the sprite just as it was passed in.
    return !SystemInfos::s_isAssetBundle || SystemInfos::GetIsDebugMode();
}

void WebGLAliasAtlas::TryCheckAliasAtlasWarm(const std::string& abName, const std::string& spriteName,
                                             AliasAtlasType aliasAtlasType) {
    if (!IsNeedCheckAliasAtlasWarm()) return;
    if (IsLoginScreen() && abName != aliasAtlasAbName_Login) return;

    const int32_t roleLevel = WebGLGameEngineEvent::roleLevel;
    std::string message;
    // The two cases never meet: this one needs a role level up to 3 and exactly the step
    // CloseLoginView, the other a level from 4 on and a task sprite.
    if (roleLevel <= aliasAtlasName_Xinshou0_Level &&
        WebGLGameEngineEvent::loginStepAction == LoginStepAction::LoginStep_CloseLoginView &&
        abName != aName_SceneLoading && abName != aliasAtlasAbName_Xinshou0)
        message = base::Format("[WebGLAliasAtlas] 在新手期使用了未收集的新手资源, 必须收集处理: {0}",
                               aliasAtlasName_Xinshou0);
    else if (aliasAtlasType == AliasAtlasType::MainUITask && roleLevel > aliasAtlasName_Xinshou0_Level &&
             abName != aliasAtlasAbName_MainUITask && abName != aliasAtlasAbName_Xinshou0)
        message = base::Format("[WebGLAliasAtlas] 资源漏收集影响DC:  {0}", aliasAtlasName_MainUITask);
    if (message.empty()) return;

    std::string sourceAbName = abName, sourceName = spriteName;
    for (const auto& [aliasName, atlas] : tables.aliasAtlasDic) {
        auto found = atlas.checkWarmDic.find(spriteName);
        if (atlas.abName != abName || found == atlas.checkWarmDic.end()) continue;
        const std::string& key = found->second;
        // Archive names contain slashes themselves, so the last one divides: "a/b/c" is sprite "c"
        // of archive "a/b".
        const size_t slash = key.rfind('/');
        if (slash == std::string::npos) continue;
        sourceAbName = key.substr(0, slash);
        sourceName = key.substr(slash + 1);
        break;
    }
    WebGLLogs::LogError(WebGLLogType::Error_One,
                        base::Format("{0} {1} {2}", message, sourceAbName, sourceName));
}

}  // namespace QelEngine::WebGL
