/*
 * Adds the script side's three component types to the engine's type registry.
 */
#include "script/RegisterTypes.h"

#include "script/ListenTrigger.h"
#include "script/LuaLooper.h"

void script::RegisterTypes(engine::Types& types) {
    types.Add<ListenTrigger>();
    types.Add<LuaLooper>();
    types.Add<TrailRendererController>();
}
