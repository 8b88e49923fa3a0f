// Which sprites of the many small atlases are to be taken from a combined one, by the phase of the game.
#pragma once

#include <cstdint>
#include <string>

#include "base/ByteReader.h"

namespace QelEngine::WebGL {

class WebGLAliasAtlas {
public:
    enum class AliasAtlasType : int32_t { None, MainUI, MainUITask };  // what a caller prefers

    static constexpr int32_t aliasAtlasName_Xinshou0_Level = 3;
    static constexpr int32_t aliasAtlasName_Xinshou0_MaxLevel = 10;

    static constexpr const char* aliasAtlasName_Login = "Login";
    static constexpr const char* aliasAtlasName_Xinshou0 = "Xinshou0";
    static constexpr const char* aliasAtlasName_MainUI = "MainUI";
    static constexpr const char* aliasAtlasName_MainUITask = "MainUITask";
    static constexpr const char* aliasAtlasName_ItemIcon = "ItemIcon";
    static constexpr const char* aliasAtlasName_Common = "Common";

    static constexpr const char* aliasAtlasAbName_Login = "uis/icons/aliasatlas/login_atlas";
    static constexpr const char* aliasAtlasAbName_Xinshou0 = "uis/icons/aliasatlas/xinshou0_atlas";
    static constexpr const char* aliasAtlasAbName_MainUI = "uis/icons/aliasatlas/mainui_atlas";
    static constexpr const char* aliasAtlasAbName_MainUITask = "uis/icons/aliasatlas/mainuitask_atlas";
    static constexpr const char* atlasABName_MainUI = "uis/uires/res/j6ui/mainui_atlas";
    static constexpr const char* aName_SceneLoading = "uis/view2/miscpre_load/images_atlas";

    // Tells whether an atlas archive is loaded; the pool of sprite atlases sets it. None is while it is null.
    static inline bool (*isExistsAtlas)(const std::string& bundleName) = nullptr;

    static bool ReadDataInBuffer(base::ByteReader section);

    // False, and empty names, when the sprite is to be taken from its own atlas.
    static bool TryGetAliasName(const std::string& abName, const std::string& assetName,
                                AliasAtlasType useAliasAtlasType, std::string& aliasAbName,
                                std::string& aliasAssetName);

    // Reports sprites that belong into a combined atlas and aren't there; only with debug or authoring data.
    static bool IsNeedCheckAliasAtlasWarm();
    static void TryCheckAliasAtlasWarm(const std::string& abName, const std::string& spriteName,
                                       AliasAtlasType aliasAtlasType);
};

}  // namespace QelEngine::WebGL
