#include "diagnostics/RegisterTypes.h"

#include "diagnostics/FPSSampler.h"
#include "diagnostics/ShowFPS.h"
#include "diagnostics/Statistics.h"
#include "diagnostics/tools/DeveloperGm.h"
#include "diagnostics/tools/DeveloperHotupdate.h"
#include "diagnostics/tools/DeveloperQuickLogin.h"
#include "diagnostics/tools/MarkerComponents.h"

void diagnostics::RegisterTypes(engine::Types& types) {
    types.Add<DeveloperGm>();
    types.Add<DeveloperHotupdate>();
    types.Add<DeveloperQuickLogin>();
    types.Add<DeveloperQuickRestart>();
    types.Add<FPSSampler>();
    types.Add<Kestrel::Statistics>();
    types.Add<LuaFileWatcher>();
    types.Add<ShowFPS>();
}
