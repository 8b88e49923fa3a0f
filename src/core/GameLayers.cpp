/*
 * Builds the layer accessors from a single macro. Each one keeps its number in a function-local
 * static, so the lookup waits for the first call and later calls return the stored number. The
 * engine must therefore be current, with its layers known, before a layer is first asked for.
 */
#include "core/GameLayers.h"

#include "engine/Engine.h"

// Asks the engine once, also for a layer that is missing.
#define LAYER(member, name)                                               \
    int32_t GameLayers::member() {                                        \
        static const int32_t layer = engine::Current().LayerByName(name); \
        return layer;                                                     \
    }

// The method and the engine's name for the layer may differ, as they do for ImportantCulling1.
LAYER(Walkable, "Walkable")
LAYER(Clickable, "Clickable")
LAYER(MainRole, "MainRole")
LAYER(Role, "Role")
LAYER(Water, "Water")
LAYER(BigBuilding, "BigBuilding")
LAYER(UI3D, "UI3D")
LAYER(UI3DEffect, "UI3DEffect")
LAYER(UIEffect1, "UIEffect1")
LAYER(UI3DTerrain, "UI3DTerrain")
LAYER(UIScene, "UIScene")
LAYER(ImportantCullingDec1, "ImportantCullingDec1")
LAYER(ImportantCullingDec2, "ImportantCullingDec2")
LAYER(ImportantCulling1, "ImportantCullingInc1")
LAYER(ImportantCulling2, "ImportantCullingInc2")
LAYER(ImportantCullingMax, "ImportantCullingMax")
LAYER(CastShadow, "CastShadow")
LAYER(Invisible, "Invisible")
LAYER(FlyRoad, "Invisible")
LAYER(Effects, "Effects")
