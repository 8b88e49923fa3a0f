// Numbers of the object layers that the client uses; -1 for one that the build doesn't have.
#pragma once

#include <cstdint>

class GameLayers {
public:
    static int32_t Default() { return 0; }
    static int32_t Walkable();
    static int32_t Clickable();
    static int32_t MainRole();
    static int32_t Role();
    static int32_t Water();
    static int32_t BigBuilding();
    static int32_t UI3D();
    static int32_t UI3DEffect();
    static int32_t UIEffect1();
    static int32_t UI3DTerrain();
    static int32_t UIScene();
    static int32_t ImportantCullingDec1();
    static int32_t ImportantCullingDec2();
    static int32_t ImportantCulling1();
    static int32_t ImportantCulling2();
    static int32_t ImportantCullingMax();
    static int32_t CastShadow();
    static int32_t Invisible();
    static int32_t FlyRoad();  // shares the layer of Invisible
    static int32_t Effects();
};
