// The object layers of this build; their places in the list are the numbers that authored data uses.
#pragma once

#include <string>
#include <vector>

namespace app {

inline std::vector<std::string> ObjectLayers() {
    return {"Default",
            "Walkable",
            "Clickable",
            "MainRole",
            "Water",
            "Role",
            "BigBuilding",
            "UI3D",
            "UI3DEffect",
            "UIEffect1",
            "UI3DTerrain",
            "UIScene",
            "ImportantCullingDec1",
            "ImportantCullingDec2",
            "ImportantCullingInc1",
            "ImportantCullingInc2",
            "ImportantCullingMax",
            "CastShadow",
            "Invisible",
            "Effects"};
}

}  // namespace app
